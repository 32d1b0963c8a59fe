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

/// <summary>The spellbook, to turn its pages. Found words come first on each, and news are celebrated.</summary>
public class SpellbookController : Popup
{
    const string FlipSound = "e_sfx_flip_page";
    const float BackwardPitch = .92f, FlavorSeconds = 2;

    /// <summary>Between the list of words and what they tell together.</summary>
    public StateSwitch WordTextStateSwitch = null!;

    /// <summary>Holds the words of the page, each made from the template.</summary>
    public SceneObject LayoutGroup = null!, WordSlotPrefab = null!;

    /// <summary>One lies over the other: the words of the page, and what stands between them.</summary>
    public Text? FlavorTextWords, FlavorTextFiller;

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

    /// <param name="page">By default the one to which the book is open.</param>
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

    /// <summary>What was found on this page comes first.</summary>
    public int SortWords(string a, string b)
    {
        var page = currentPage!.ModelId!;
        var byFound = wcm.GetWordComplete(page, b).CompareTo(wcm.GetWordComplete(page, a));
        return byFound != 0 ? byFound : string.Compare(a, b, StringComparison.CurrentCulture);
    }

    /// <summary>Celebrates what was found since the page was last seen.</summary>
    public void TryPlayPFX()
    {
        if (IsLeaving || currentPage is not { ModelId: { } id }) return;   // who closes the book at once sees it next time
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

    // ---- What the words tell together ----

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

    /// <summary>First the page's own words appear, then all others around them.</summary>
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
