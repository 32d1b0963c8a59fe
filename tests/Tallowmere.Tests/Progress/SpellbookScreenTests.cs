/*
 * Tests the full spellbook popup and the compact one through their controllers. AddPage registers
 * a page, hands it to the player and marks words as found; Open then shows the book, and Read
 * turns its active slots into a text in which "!" marks a found word. Effects appear only after
 * some time, so the tests step frames between their checks.
 */
using Tallowmere.Progress;
using Tallowmere.Progress.Spellbook;
using Tallowmere.App.Events;
using Tallowmere.Tests.UI;
using Vessel;

namespace Tallowmere.Tests.Progress;

/// <summary>Tests the spellbook and the compact one for levels.</summary>
public sealed class SpellbookScreenTests : ScreenTest
{
    readonly WordCollectionManager words;

    public SpellbookScreenTests() => words = App.WordCollectionManager;

    /// <summary>Gives the player a page with these words, some of which are already found.</summary>
    void AddPage(string id, string[] all, params string[] found)
    {
        // The order matters: the model must exist before the page is collected, and the page must
        // be collected before its words are marked, because finds do not count for a page the
        // player lacks.
        ModelDatabase.AddModel(new WordCollectionPageData { ModelId = id, Words = [.. all] });
        words.SetPageCollected(id, 1);
        foreach (var word in found) words.TryMarkWordComplete(id, new() { Word = word });
    }

    SpellbookController Open()
    {
        UI.OpenSpellbookPopup();
        return UI.SpellbookController!;
    }

    static IEnumerable<SpellbookWordSlot> Slots(SceneObject list) => list.GetAllBelow<SpellbookWordSlot>().Where(static slot => slot.Object.IsActive);

    static string Read(SceneObject list) => string.Join(" ", Slots(list).Select(static slot => slot.Text!.Content + (slot.Checkmark!.IsActive ? "!" : "")));

    [Fact]
    public void Found_words_come_first_in_the_spellbook_and_last_in_the_compact_one()
    {
        AddPage("e_a", ["orb", "ash", "mist"], "mist");
        // Within the found and the open words the order is alphabetical, not that of the page:
        // orb, ash, mist becomes ASH ORB beside MIST.
        Assert.Equal("MIST! ASH ORB", Read(Open().LayoutGroup));
        var compactBook = UI.SpellbookLiteController!;
        compactBook.Object.SetActive(true);
        compactBook.Setup();
        Assert.Equal("ASH ORB MIST!", Read(compactBook._listController.Object));
    }

    [Theory]
    [InlineData(0, "0 of 0", "")]
    [InlineData(1, "1 of 1", "")]
    [InlineData(3, "1 of 3", ">")]
    public void The_arrows_lead_from_the_first_page_to_the_last(int pages, string counter, string arrows)
    {
        for (var i = 0; i < pages; i++) AddPage($"e_{i}", [$"word{i}"]);
        var book = Open();
        Assert.Equal((counter, arrows), (book.PageText!.Content, Arrows()));
        // Nine steps are more than there are pages, so this also shows that the book stops at the
        // last page and does not start over.
        for (var i = 0; i < 9; i++) book.OnRightArrow();
        Assert.Equal(($"{pages} of {pages}", pages > 1 ? "<" : ""), (book.PageText.Content, Arrows()));
        book.OnLeftArrow();
        // One step back from page 3 of 3 leads to page 2, where both arrows work. With one page or
        // none there is nowhere to go.
        Assert.Equal(pages > 2 ? "<>" : "", Arrows());
        Frames(1);
        Assert.Equal(Math.Min(pages, 1), Slots(book.LayoutGroup).Count());

        string Arrows()
        {
            // Each arrow has an active and a disabled picture, and exactly one of them must be
            // visible.
            Assert.NotEqual(book.LeftArrowActive!.IsActive, book.LeftArrowDisabled!.IsActive);
            Assert.NotEqual(book.RightArrowActive!.IsActive, book.RightArrowDisabled!.IsActive);
            return (book.LeftArrowActive.IsActive ? "<" : "") + (book.RightArrowActive.IsActive ? ">" : "");
        }
    }

    [Fact]
    public void New_words_and_complete_pages_are_celebrated_once_and_only_on_their_own_page()
    {
        AddPage("e_a", ["orb"], "orb");
        AddPage("e_b", ["ash", "elm"]);
        var book = Open();
        Assert.Equal(0, words.GetNumUnseenPages());
        Frames(50);   // the spellbook has opened
        Assert.True(book.PageComplete!.IsActive);
        // The celebration comes in steps: after 50 frames the page is marked complete but its word
        // has no effect yet, and 40 frames later it has.
        Assert.False(Slots(book.LayoutGroup).Single().WordCompletePFX!.IsActive);
        Frames(40);
        Assert.True(Slots(book.LayoutGroup).Single().WordCompletePFX!.IsActive);
        book.OnRightArrow();
        Assert.False(book.PageComplete.IsActive);

        book.CloseImmediate();
        // The pages may be sorted differently now that they have been seen, so the loop turns to
        // the one with ORB. It moves once at most, as the counter then no longer reads "1 of 2".
        book = Open();
        while (book.PageText!.Content == "1 of 2" && !Read(book.LayoutGroup).Contains("ORB", StringComparison.Ordinal)) book.OnRightArrow();
        // Longer than the 90 frames in which both effects appeared the first time, so a late
        // repetition would be noticed.
        Frames(100);
        Assert.False(book.PageComplete!.IsActive);
        Assert.All(Slots(book.LayoutGroup), static slot => Assert.False(slot.WordCompletePFX!.IsActive));
    }

    [Fact]
    public void The_board_is_disabled_while_the_compact_spellbook_is_open()
    {
        AddPage("e_a", ["orb"]);
        var compactBook = UI.SpellbookLiteController!;
        compactBook.Setup();
        compactBook.Object.SetActive(true);
        Assert.True(UI.GridDisabled);
        App.SystemEventManager.RaiseEvent(SystemEventType.ReturnToLevelMenu);
        Frames(2);
        Assert.Equal((false, false), (UI.GridDisabled, compactBook.Object.IsActive));
    }

    [Fact]
    public void The_story_of_a_page_shows_the_words_of_the_page_in_another_colour()
    {
        var text = new FlavorText();
        text.Setup("The Orb, glows");
        // "Orb," matches "orb" despite its capital and comma, and keeps the comma inside its
        // colour. Words of the page get the first colour, the others the second.
        Assert.Equal("<color=#B>The</color> <color=#A>Orb,</color> <color=#B>glows</color>", text.BuildText(["orb"], "A", "B"));
    }
}
