/*
 * Checks the shipped spellbook pages against the shipped levels and events. Both tests work on the
 * parsed JSON in two static collections, without starting a game. One looks at the words of the
 * pages, the other follows the grants that hand pages out.
 */
using Newtonsoft.Json.Linq;

namespace Tallowmere.Tests.Progress;

/// <summary>The pages of the spellbook, as they are shipped.</summary>
public sealed class SpellbookPagesTests
{
    const int MostWords = 14;

    static readonly Dictionary<string, JObject> pages = Content.Ids("Spellbook").ToDictionary(static id => id, static id => Content.Entity("Spellbook", id));

    static readonly List<(string Id, JObject Level)> levels =
        [.. Content.Ids("Levels").Select(static id => (id, JObject.Parse(Content.Component("Levels", id, "level"))))];

    static IEnumerable<string> Words(JObject page) => page["words"]!.Values<string>()!;

    [Fact]
    public void A_word_stands_on_one_page_and_can_be_spelled_somewhere()
    {
        // Counts the letter tiles of each level without regard to case. A lookup gives an empty
        // group for an absent letter, so a word with two e's needs two e tiles on one and the same
        // board.
        var boards = levels.ConvertAll(static level => level.Level["gridLayout"]!.SelectMany(static row => row.Values<string>()!).Where(static tile => tile!.Length == 1).ToLookup(static tile => char.ToLowerInvariant(tile![0])));
        var mistakes = pages.SelectMany(static page => Words(page.Value)).GroupBy(static word => word).Where(word =>
            word.Count() > 1 || !boards.Exists(board => word.Key.GroupBy(static letter => letter).All(letter => board[letter.Key].Count() >= letter.Count())));
        Assert.Empty(mistakes.Select(static word => word.Key));
        Assert.All(pages.Values, static page => Assert.InRange(Words(page).Count(), 1, MostWords));   // the two leaves have room for no more
    }

    /// <summary>By a chapter, by a level, or by another page that is full.</summary>
    [Fact]
    public void Every_page_is_handed_out()
    {
        var givers = Content.Ids("Events").Select(static id => JObject.Parse(Content.Component("Events", id, "event"))).Concat(levels.Select(static level => level.Level));
        var reached = new HashSet<string>();
        var next = new Queue<string>(givers.SelectMany(Given));
        // Follows pages that give further pages. Add returns false for a page already reached,
        // which ends circles; a granted id without a page makes the lookup throw.
        while (next.TryDequeue(out var page))
            if (reached.Add(page)) foreach (var given in Given(pages[page])) next.Enqueue(given);
        // Only the right side is sorted here, so Content.Ids has to list the pages in that order
        // already.
        Assert.Equal(pages.Keys, reached.Order());

        static IEnumerable<string> Given(JObject giver) =>
            giver.Descendants().OfType<JObject>().Where(static grant => (string?)grant["type"] == "Page").Select(static grant => (string)grant["data"]!);
    }
}
