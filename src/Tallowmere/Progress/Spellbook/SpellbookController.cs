using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.Spellbook;

/// <summary>The spellbook popup, which shows one page at a time. Found words come first, and new ones are celebrated.</summary>
public class SpellbookController : Popup
{
    const string FlipSound = "e_sfx_flip_page";

    /// <summary>The pitch of the sound when the player turns back a page.</summary>
    const float BackwardPitch = .92f;

    /// <summary>The time in which each layer of the story text fades in.</summary>
    const float FlavorSeconds = 2;

    /// <summary>Switches between the list of words and the page's story text.</summary>
    public StateSwitch WordTextStateSwitch = null!;

    /// <summary>The container of the page's words.</summary>
    public SceneObject LayoutGroup = null!;

    /// <summary>The template of a word.</summary>
    public SceneObject WordSlotPrefab = null!;

    /// <summary>The layer of the story text that shows the words of the page.</summary>
    public Text? FlavorTextWords;

    /// <summary>The layer of the story text that shows all words between them.</summary>
    public Text? FlavorTextFiller;

    public SceneObject? PageComplete, LeftArrowActive, RightArrowActive, LeftArrowDisabled, RightArrowDisabled;
    public Text? PageText;
    public Color FoundColor, NotFoundColor;

    readonly List<SceneObject> words = [];
    int pageIndex;
    List<WordCollectionPageData> pages = [];
    WordCollectionManager wcm = null!;
    WordCollectionPageData? currentPage;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen() => Setup();

    protected override void OnAfterOpen()
    {
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnSpellbookOpened);
        base.OnAfterOpen();
    }

    public void Setup()
    {
        wcm = _appManager.WordCollectionManager;
        pages = wcm.GetCollectedPages();
        wcm.SortPages(pages);
        pageIndex = 0;
        EnterSpellbook();
        AppManager.data.countCall(StatsCommon.Spellbook, "open", wcm.GetTotalNumberCompletedPages().ToString(CultureInfo.InvariantCulture), wcm.GetTotalNumberCollectedPages().ToString(CultureInfo.InvariantCulture));
    }

    public void EnterSpellbook()
    {
        AppManager.data.countCall(StatsCommon.Spellbook, "enter");
        RenderPage(null);
    }

    public override void OnCloseClicked() => Close();

    public new void Close()
    {
        AppManager.data.countCall(StatsCommon.Spellbook, "close");
        base.Close();
    }

    // ---- Pages ----

    public void OnRightArrow() => Turn(1, 1);

    public void OnLeftArrow() => Turn(-1, BackwardPitch);

    void Turn(int step, float pitch)
    {
        if (pageIndex + step < 0 || pageIndex + step >= pages.Count) return;
        pageIndex += step;
        RenderPage(null);
        _appManager.AudioManager.PlaySFX(FlipSound, pitch);
    }

    /// <param name="page">The page to show; null for the current one.</param>
    public void RenderPage(WordCollectionPageData? page)
    {
        foreach (var slot in words) slot.Destroy();
        words.Clear();
        UIUtils.SafeSetActive([PageComplete, FlavorTextWords?.Object, FlavorTextFiller?.Object], false);
        UIUtils.SafeSetText(PageText, FormattableString.Invariant($"{Math.Min(pageIndex + 1, pages.Count)} of {pages.Count}"));
        RenderButtons();
        currentPage = page ?? (pages.Count > 0 ? pages[pageIndex] : null);
        if (currentPage is not { ModelId: { } id }) return;   // the player has no page yet

        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnSpellbookPageViewed, id);
        AppManager.data.countCall(StatsCommon.Spellbook, "page", currentPage.Words?.Count ?? 0, id, wcm.GetTotalCompleteWords(id).ToString(CultureInfo.InvariantCulture));
        SetupWordList(id, currentPage.Words ?? []);
        wcm.SetPageUnseen(id, 0);
    }

    public void RenderButtons()
    {
        bool isFirst = pageIndex == 0, isLast = pageIndex >= pages.Count - 1;
        UIUtils.SafeSetActive(LeftArrowActive, !isFirst);
        UIUtils.SafeSetActive(LeftArrowDisabled, isFirst);
        UIUtils.SafeSetActive(RightArrowActive, !isLast);
        UIUtils.SafeSetActive(RightArrowDisabled, isLast);
    }

    void SetupWordList(string page, List<string> words)
    {
        WordTextStateSwitch.State = "WordList";
        words.Sort(SortWords);
        var collected = wcm.GetCollectedPages();
        foreach (var word in words)
        {
            var slot = WordSlotPrefab.Clone(LayoutGroup);
            this.words.Add(slot);
            slot.Get<SpellbookWordSlot>()!.Setup(_appManager, this, page, word, wcm.IsWordComplete(collected, word));
        }
    }

    /// <summary>Compares two words for sorting: words that were found come first, then the order is alphabetical.</summary>
    public int SortWords(string a, string b)
    {
        var page = currentPage!.ModelId!;
        var byFound = wcm.GetWordComplete(page, b).CompareTo(wcm.GetWordComplete(page, a));
        return byFound != 0 ? byFound : string.Compare(a, b, StringComparison.CurrentCulture);
    }

    /// <summary>Plays the effects for words that were found since the player last saw the page, and for the page when it has become complete.</summary>
    public void TryPlayPFX()
    {
        if (IsClosing || currentPage is not { ModelId: { } id }) return;   // if the book is closing, the celebration waits until the next time
        var counters = GameState.GetGameState();
        var seen = $"system.{id}_complete_seen";
        if (wcm.GetPageComplete(id) == 1 && counters.getCounter(seen) == 0)
        {
            UIUtils.SafeSetActive(PageComplete, true);
            counters.setCounter(seen, 1);
        }
        foreach (var slot in words)
            if (slot.Get<SpellbookWordSlot>() is { } word) word.TryAnimateWord(id, word.GetWord());
    }

    // ---- The story text of a page ----

    public void SetupFlavorText(WordCollectionPageData page, bool complete)
    {
        WordTextStateSwitch.State = "FlavorText";
        if (complete) UIUtils.SafeSetActive(PageComplete, true);
        BuildFlavorText(_appManager.LocalizationManager.Localize(page.LocKey ?? "", LocPackage.Spellbook));
        if (wcm.GetPageUnseen(page.ModelId!) == 1) AnimateFlavorText();
    }

    public void BuildFlavorText(string text)
    {
        UIUtils.SafeSetActive([FlavorTextWords, FlavorTextFiller], true);
        var flavor = new FlavorText();
        flavor.Setup(text);
        var words = currentPage?.Words ?? [];
        UIUtils.SafeSetText(FlavorTextWords, flavor.BuildText(words, "FF77AA", "FF77AA00"));
        UIUtils.SafeSetText(FlavorTextFiller, flavor.BuildText(words, "FFFFFF00", "FFFFFF"));
    }

    /// <summary>Fades in the page's own words first, then the words between them.</summary>
    public void AnimateFlavorText()
    {
        foreach (var (label, delay) in new[] { (FlavorTextWords, 0), (FlavorTextFiller, FlavorSeconds) })
        {
            if (!label.Exists()) continue;
            label.Tint = label.Tint.WithAlpha(0);
            label.FadeTo(1, FlavorSeconds).After(delay);
        }
    }
}
