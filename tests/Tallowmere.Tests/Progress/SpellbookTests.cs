using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Tests.Rules.Runtime;

namespace Tallowmere.Tests.Progress;

public sealed class SpellbookTests : HeadlessLevel
{
    readonly WordCollectionManager spellbook;

    public SpellbookTests()
    {
        ModelDatabase.AddModel(new WordCollectionPageData { ModelId = "e_other", Words = ["cats"] });
        ModelDatabase.AddModel(new WordCollectionPageData
        {
            ModelId = "e_page", Words = ["cat", "tea", "xyzzy"],
            Rewards = [new() { Type = GrantType.CounterIncrement, Data = "system.paid", Amount = 1 }],
        });
        spellbook = App.WordCollectionManager;
        Start(["CAT", "TEA"]);
        spellbook.SetPageCollected("e_page", 1);
    }

    void Spell(params string[] words)
    {
        foreach (var word in words)
        {
            State.setValid(word);   // as it glows on the board
            spellbook.RegisterWord(new() { Word = word, Level = "level" });
        }
    }

    [Fact]
    public void Every_word_counts_for_the_day()
    {
        Spell("CAT", "TEA", "XYZZY");
        Assert.Equal((2, 1, 3, 1), (Day("3"), Day("5"), Day("gte_3"), Day("gte_4")));

        int Day(string length) => State.getCounter("day.words_spelled_length_" + length);
    }

    [Fact]
    public void A_page_is_complete_when_its_last_word_was_found_and_pays_once()
    {
        Spell("CAT", "XYZZY", "CAT");   // one of them is no word
        Assert.Equal((2, 1, 0), (spellbook.GetTotalCompleteWords("e_page"), spellbook.GetNumUnseenPages(), State.getCounter("system.paid")));
        Assert.Equal(1 / 3f, spellbook.EvaluatePageCompleteStatus("e_page"), .001f);

        spellbook.TryMarkWordComplete("e_page", new() { Word = "xyzzy" });
        Spell("TEA", "TEA");
        Assert.Equal((1, 1, 1), (spellbook.GetPageComplete("e_page"), spellbook.GetTotalNumberCompletedPages(), State.getCounter("system.paid")));
    }

    [Fact]
    public void A_page_that_the_player_does_not_have_takes_no_words()
    {
        Spell("CATS");
        Assert.Equal(0, spellbook.GetWordComplete("e_other", "cats"));
        spellbook.SetPageCollected("e_other", 1);
        Spell("CAT");
        var pages = spellbook.GetCollectedPages();
        Assert.True(spellbook.SortPages(pages[0], pages[1]) > 0);   // the second has news
        spellbook.SortPages(pages);
        Assert.Equal(["e_page", "e_other"], pages.Select(static page => page.ModelId));

        spellbook.SetWordUnseen("e_page", "cat", 0);
        spellbook.SortPages(pages);
        Assert.Equal(["e_other", "e_page"], pages.Select(static page => page.ModelId));   // without news, the one with more to find
    }
}
