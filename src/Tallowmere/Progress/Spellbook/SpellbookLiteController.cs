using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.Spellbook;

/// <summary>The pocket edition of the spellbook for levels: a list of the words of all pages, with those first that were not found yet.</summary>
public class SpellbookLiteController : Component
{
    const float FadeSeconds = .5f;

    static readonly SystemEventType[] endsOfLevels = [SystemEventType.QuitToLevelMenu, SystemEventType.ReturnToLevelMenu];

    [Cloned] internal PrefabListController _listController = null!;
    public Color FoundColor, NotFoundColor;
    public CanvasGroup? CanvasGroup;
    AppManager appManager = AppManager.singleton;

    /// <summary>Fills the list, and disables touches on the board until the book is closed.</summary>
    public void Setup()
    {
        var book = appManager.WordCollectionManager;
        appManager.UIManager.GridDisabled = true;
        foreach (var end in endsOfLevels)
        {
            appManager.SystemEventManager.Unsubscribe(end, Close);
            appManager.SystemEventManager.Subscribe(end, Close);
        }

        List<WordSlotPair> words = [];
        var collected = book.GetCollectedPages();
        foreach (var page in collected)
            foreach (var word in page.Words ?? []) words.Add(new(word, book.IsWordComplete(collected, word)));
        words.Sort(SortWordSlots);
        _listController.ClearList();
        for (var i = 0; i < words.Count; i++)
        {
            var slot = _listController.GetOrMake<SpellbookWordSlot>(i);
            slot.Object.SetActive(true);
            slot.Setup(appManager, this, words[i].Word, words[i].Complete);
        }
    }

    public void Close()
    {
        appManager.UIManager.GridDisabled = false;
        CanvasGroup?.FadeTo(0, FadeSeconds);
        Object.SetActive(false);
    }

    /// <summary>Closes the book when the level ends.</summary>
    public void Close(SystemEvent systemEvent) => Close();

    public int SortWordSlots(WordSlotPair a, WordSlotPair b) =>
        a.Complete != b.Complete ? a.Complete.CompareTo(b.Complete) : string.Compare(a.Word, b.Word, StringComparison.CurrentCulture);
}

/// <summary>A word, and whether it was found.</summary>
public readonly record struct WordSlotPair(string Word, bool Complete);
