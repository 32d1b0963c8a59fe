/*
 * Tests the counting, completion, rewards and sorting of spellbook pages without a screen. The
 * constructor registers two pages but hands out only e_page, whose reward raises system.paid by
 * one. Spell sends words through RegisterWord as a level does, while TryMarkWordComplete marks a
 * word directly.
 */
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
            State.setValid(word);   // as the rules do before a word is registered
            spellbook.RegisterWord(new() { Word = word, Level = "level" });
        }
    }

    [Fact]
    public void Spelled_words_are_counted_by_length_for_the_day()
    {
        Spell("CAT", "TEA", "XYZZY");
        // The gte counters add up lengths: all three words have at least 3 letters, but only XYZZY
        // has 4 or more.
        Assert.Equal((2, 1, 3, 1), (Day("3"), Day("5"), Day("gte_3"), Day("gte_4")));

        int Day(string length) => State.getCounter("day.words_spelled_length_" + length);
    }

    [Fact]
    public void A_page_is_complete_when_its_last_word_is_found_and_is_rewarded_once()
    {
        Spell("CAT", "XYZZY", "CAT");   // XYZZY is not in the dictionary
        // CAT counts twice in the total of finds, but once in the completed share below, which is
        // 1 of 3.
        Assert.Equal((2, 1, 0), (spellbook.GetTotalCompleteWords("e_page"), spellbook.GetNumUnseenPages(), State.getCounter("system.paid")));
        Assert.Equal(1 / 3f, spellbook.EvaluatePageCompleteStatus("e_page"), .001f);

        // Marks the word without the dictionary, so that TEA is the last one missing. The second
        // TEA must not pay again.
        spellbook.TryMarkWordComplete("e_page", new() { Word = "xyzzy" });
        Spell("TEA", "TEA");
        Assert.Equal((1, 1, 1), (spellbook.GetPageComplete("e_page"), spellbook.GetTotalNumberCompletedPages(), State.getCounter("system.paid")));
    }

    [Fact]
    public void Words_do_not_count_for_pages_that_the_player_does_not_have()
    {
        Spell("CATS");
        Assert.Equal(0, spellbook.GetWordComplete("e_other", "cats"));
        spellbook.SetPageCollected("e_other", 1);
        Spell("CAT");
        var pages = spellbook.GetCollectedPages();
        Assert.True(spellbook.SortPages(pages[0], pages[1]) > 0);   // the second page has an unseen word, so it comes first
        spellbook.SortPages(pages);
        Assert.Equal(["e_page", "e_other"], pages.Select(static page => page.ModelId));

        // With no unseen word left, e_other with 0 of 1 found comes before e_page with 1 of 3,
        // although e_page has two words open and e_other one.
        spellbook.SetWordUnseen("e_page", "cat", 0);
        spellbook.SortPages(pages);
        Assert.Equal(["e_other", "e_page"], pages.Select(static page => page.ModelId));   // without unseen words, the page with more words left to find comes first
    }
}
