using System.Globalization;
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;

namespace Tallowmere.Progress.Spellbook;

/// <summary>
/// Manages the player's spellbook. Players get pages by grants. Spelled words are marked as found on their page, and a
/// complete page gives its rewards. All of this is saved in "system" counters.
/// </summary>
public class WordCollectionManager : BaseManager
{
    const string pagesCollected = "system.pages_collected", pagesCompleted = "system.pages_completed";

    static GameState Counters => GameState.GetGameState();

    // ---- Words ----

    /// <summary>Counts a spelled word for the day, and marks it as found if it is on one of the player's pages.</summary>
    public virtual void RegisterWord(WordContext context)
    {
        var word = context.Word!;
        Counters.incrementCounter(FormattableString.Invariant($"day.words_spelled_length_{word.Length}"), 1);
        for (var length = 1; length <= word.Length; length++) Counters.incrementCounter(FormattableString.Invariant($"day.words_spelled_length_gte_{length}"), 1);

        context.Word = word = word.ToLowerInvariant();
        var page = CheckWord(word);
        if (Counters.isWord(word) && page?.ModelId is { } id && Counters.getValid()) TryMarkWordComplete(id, context);
    }

    /// <summary>Returns the first of the player's pages that contains the word, or null.</summary>
    public WordCollectionPageData? CheckWord(string word) => GetCollectedPages().Find(page => page.Words?.Contains(word) == true);

    public void TryMarkWordComplete(string page, WordContext context)
    {
        if (GetWordComplete(page, context.Word!) == 1) return;
        SetWordComplete(page, context, 1);
        SetPageUnseen(page, 1);
        SetWordUnseen(page, context.Word!, 1);
        ShowWordCompleteFlyoutText();
        if (EvaluatePageCompleteStatus(page) == 1) MarkPageComplete(page, context);
    }

    public int GetWordComplete(string page, string word) => Counters.getCounter(WordKey(page, word, "complete"));

    public void SetWordComplete(string page, WordContext context, int val)
    {
        Counters.setCounter(WordKey(page, context.Word!, "complete"), val);
        Report("spell_restored", page, context);
    }

    public bool IsWordComplete(string page, string word) => GetWordComplete(page, word) == 1;

    /// <summary>Whether the word was found on any of the player's pages.</summary>
    public bool IsWordComplete(string word) => IsWordComplete(GetCollectedPages(), word);

    /// <summary>Whether the word was found on any of the given pages. For callers that check many words, and get the player's pages only once.</summary>
    public bool IsWordComplete(List<WordCollectionPageData> collected, string word) => collected.Exists(page => IsWordComplete(page.ModelId!, word));

    /// <summary>Returns 1 if the word was found, but the spellbook has not shown that yet.</summary>
    public int GetWordUnseen(string page, string word) => Counters.getCounter(WordKey(page, word, "seen"));

    public void SetWordUnseen(string page, string word, int val) => Counters.setCounter(WordKey(page, word, "seen"), val);

    public void ShowWordCompleteFlyoutText() =>
        _appManager.UIManager.ShowFlyoutText(_appManager.LocalizationManager.Localize("flyout_text", LocPackage.Spellbook), Vector3.Zero, FlyoutGroup.Unique)?.UseSpellbookIcon();

    // ---- Pages ----

    public WordCollectionPageData? GetPageById(string? id) => ModelDatabase.TryGetModel<WordCollectionPageData>(id, out var page) ? page : null;

    public List<WordCollectionPageData> GetCollectedPages() => ModelDatabase.GetAllOfType<WordCollectionPageData>().FindAll(page => GetPageCollected(page.ModelId!));

    public bool GetPageCollected(string page) => Counters.getCounter(PageKey(page, "collected")) == 1;

    public void SetPageCollected(string page, int val)
    {
        Counters.setCounter(PageKey(page, "collected"), val);
        if (GetPageById(page) is { } model) AppManager.data.countCall(StatsCommon.Spellbook, "new_page_granted", model.Words?.Count ?? 0, page);
    }

    /// <summary>Marks a page as complete, and grants its rewards.</summary>
    public void MarkPageComplete(string id, WordContext context)
    {
        if (GetPageById(id) is not { } page) return;
        SetPageComplete(id, 1, context);
        IncrementTotalNumberCompletedPages();
        _appManager.GrantManager.Execute(page.Rewards, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
    }

    public int GetPageComplete(string page) => Counters.getCounter(PageKey(page, "complete"));

    public void SetPageComplete(string page, int val, WordContext context)
    {
        Counters.setCounter(PageKey(page, "complete"), val);
        Report("page_completed", page, context);
    }

    /// <summary>Returns how many words of the page are still to be found, despite the name.</summary>
    public int GetTotalCompleteWords(string id) => GetTotalCompleteWords(GetCollectedPages(), id);

    int GetTotalCompleteWords(List<WordCollectionPageData> collected, string id) =>
        GetPageById(id)?.Words?.Count(word => !IsWordComplete(collected, word)) ?? 0;

    /// <summary>Returns the share of the page's words that were found, from 0 to 1.</summary>
    public float EvaluatePageCompleteStatus(string id) => EvaluatePageCompleteStatus(GetCollectedPages(), id);

    float EvaluatePageCompleteStatus(List<WordCollectionPageData> collected, string id) =>
        GetPageById(id)?.Words is { Count: > 0 } words ? 1 - (float)GetTotalCompleteWords(collected, id) / words.Count : 1;

    /// <summary>Returns the share of the page's words that are not newly found, from 0 to 1.</summary>
    public float EvaluatePageUnseenStatus(string id) =>
        GetPageById(id)?.Words is { Count: > 0 } words ? 1 - (float)words.Count(word => GetWordUnseen(id, word) == 1) / words.Count : 0;

    /// <summary>Compares two pages for sorting: pages with newly found words come first, then those with the fewest found words.</summary>
    public int SortPages(WordCollectionPageData a, WordCollectionPageData b)
    {
        var collected = GetCollectedPages();
        return GetSortKey(collected, a).CompareTo(GetSortKey(collected, b));
    }

    /// <summary>Sorts a list in the same order, but calculates the sort key of each page only once.</summary>
    public void SortPages(List<WordCollectionPageData> pages)
    {
        var collected = GetCollectedPages();
        var keys = pages.ToDictionary(static page => page, page => GetSortKey(collected, page));
        pages.Sort((a, b) => keys[a].CompareTo(keys[b]));
    }

    (float Unseen, float Complete) GetSortKey(List<WordCollectionPageData> collected, WordCollectionPageData page) =>
        (EvaluatePageUnseenStatus(page.ModelId!), EvaluatePageCompleteStatus(collected, page.ModelId!));

    /// <summary>Returns 1 if words of the page were found, but the spellbook has not shown that yet.</summary>
    public int GetPageUnseen(string page) => Counters.getCounter(PageKey(page, "seen"));

    public void SetPageUnseen(string page, int val) => Counters.setCounter(PageKey(page, "seen"), val);

    public int GetNumUnseenPages() => GetCollectedPages().Count(page => GetPageUnseen(page.ModelId!) == 1);

    // ---- Totals ----

    public int GetTotalNumberCollectedPages() => Counters.getCounter(pagesCollected);

    public void SetTotalNumberCollectedPages(int val) => Counters.setCounter(pagesCollected, val);

    public void IncrementTotalNumberCollectedPages() => Counters.incrementCounter(pagesCollected, 1);

    public int GetTotalNumberCompletedPages() => Counters.getCounter(pagesCompleted);

    public void SetTotalNumberCompletedPages(int val) => Counters.setCounter(pagesCompleted, val);

    public void IncrementTotalNumberCompletedPages() => Counters.incrementCounter(pagesCompleted, 1);

    // ---- Counter names ----

    static string PageKey(string page, string what) => $"system.{page}_{what}";

    static string WordKey(string page, string word, string what) => $"system.{page}_{word}_{what}";

    static void Report(string what, string page, WordContext context)
    {
        if (!string.IsNullOrEmpty(context.Level))
            AppManager.data.countCall(StatsCommon.Game, what, context.Score, page, context.Level, context.Time.ToString(CultureInfo.InvariantCulture), context.Word);
    }
}
