/*
 * Tests the word lists: which words they accept and which they find as hints on a board. A word is
 * matched by the product of its letters' primes, so a board contains it if the product of the
 * board's letters is divisible by the word's. Read builds small dictionaries from JSON, Board
 * makes the grid, and Found turns a search into one text that is easy to compare. The last test
 * runs the same searches on the lists of the game.
 */
using System.Text;
using System.Text.Json;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Rules.Runtime;

public class WordDictionaryTests : GameTest
{
    /// <summary>
    /// "p" is the product as text: "ac" has 10 and "cat" 710, so T counts 71, and "tact" with its
    /// second T has 710 * 71 = 50410. The entries from "odd" on have no usable product: it is
    /// missing, too large for 64 bits or not a text.
    /// </summary>
    const string words = """{"cat":{"p":"710"},"act":{"p":"710"},"ac":{"x":["p"],"p":"10"},"tact":{"p":"50410"},"odd":{},"long":{"p":"99999999999999999999"},"bare":5,"listed":["p","2"],"number":{"p":10}}""";

    static WordDictionary Read(string json) => WordDictionary.Read(new MemoryStream(Encoding.UTF8.GetBytes(json)));

    /// <summary>A board with a row for each text, a tile for each of its characters; "." is an empty cell.</summary>
    static TileObject[,] Board(params string[] rows)
    {
        // The column is the first index. The first text sets the width, so no other may be longer.
        var grid = new TileObject[rows[0].Length, rows.Length];
        for (var y = 0; y < rows.Length; y++)
            for (var x = 0; x < rows[y].Length; x++)
                grid[x, y] = new(TileObject.TileState.Empty, null, rows[y][x] == '.' ? "" : rows[y][x].ToString(), x, y);
        return grid;
    }

    /// <summary>
    /// "none" stands for a null list, which a search returns if the rows hold no letters. An empty
    /// text means that there were letters but no word. The default end of 9 may lie beyond the last
    /// row.
    /// </summary>
    static string Found(WordDictionary dictionary, TileObject[,] grid, int first = 0, int end = 9, int maxLetters = 0, int maxWords = 9, WordDictionary? without = null) =>
        string.Join(' ', dictionary.FindInGrid(grid, first, end, false, maxLetters, maxWords, without).Words ?? ["none"]);

    [Fact]
    public void Every_entry_is_a_word_but_only_those_with_a_prime_product_are_found_on_boards()
    {
        var dictionary = Read(words);
        Assert.All(["cat", "odd", "long", "bare", "listed", "number"], word => Assert.True(dictionary.isWord(word)));
        Assert.False(dictionary.isWord("Cat") || dictionary.isWord("p"));
        Assert.Equal("cat act ac", Found(dictionary, Board("TAC")));

        // Dictionaries that are already parsed follow the same rule: the number 10L is not a text,
        // so "odd" is a word that is not found on boards.
        var parsed = new WordDictionary(WordDictionary.JsonDictionaryToData(new Dictionary<string, object?>
        {
            ["cat"] = new Dictionary<string, object?> { ["p"] = "710" }, ["odd"] = new Dictionary<string, object?> { ["p"] = 10L }, ["bare"] = null,
        }));
        Assert.True(parsed.isWord("bare"));
        Assert.Equal("cat", Found(parsed, Board("TAC")));
    }

    /// <summary>
    /// The first two are valid JSON but no object, the others end too early.
    /// </summary>
    [Theory]
    [InlineData("[]")]
    [InlineData("5")]
    [InlineData("{\"cat\":{")]
    [InlineData("")]
    public void A_file_that_is_no_word_list_throws_an_exception(string json) => Assert.ThrowsAny<JsonException>(() => Read(json));

    [Fact]
    public void Words_are_found_from_the_letters_of_the_given_rows()
    {
        var dictionary = Read(words);
        // Only the capital letters C, A, T and T count; the lower-case a, the digit and the dash
        // do not.
        var grid = Board("C.1", "aA-", "..T", ".T.");
        Assert.Equal("cat act ac tact", Found(dictionary, grid));
        // The end row is exclusive: rows 0 and 1 hold C and A, which suffice for "ac" only. From
        // row 2 on there are just two T's.
        Assert.Equal("ac", Found(dictionary, grid, 0, 2));
        Assert.Equal("", Found(dictionary, grid, 2));
        Assert.Equal("none", Found(dictionary, Board("..", "-1")));
        Assert.Equal("cat", Found(dictionary, grid, maxWords: 1));
        Assert.Equal("ac", Found(dictionary, grid, maxLetters: 2));
        Assert.Equal("act ac tact", Found(dictionary, grid, without: Read("""{"cat":{}}""")));
        Assert.Equal("cat act ac tact", Found(dictionary, grid));   // the words left out before are back
        // The product of C, A, T and T, the same as that of "tact".
        Assert.Equal(710 * 71, dictionary.FindInGrid(grid, 0, 9, false, 0, 9, null).WindowPrimeProduct);
        Assert.Equal("FindInGrid maxWords must be greater than 0", Assert.Throws<ArgumentException>(() => Found(dictionary, grid, maxWords: 0)).Message);
    }

    [Fact]
    public void A_search_with_a_random_start_finds_different_words_but_the_same_ones_with_the_same_seed()
    {
        var dictionary = Read(words);
        var grid = Board("TAC");
        var first = Search(seed: 1);
        // With one word per search, 50 searches reach all three words that the letters allow.
        // "tact" would need a second T.
        Assert.Equal(["ac", "act", "cat"], first.Distinct().Order());
        Assert.Equal(first, Search(seed: 1));

        List<string> Search(int seed)
        {
            // The search draws its start from this shared generator, so a new one with the same
            // seed repeats the whole sequence.
            SharedRandom.Generator = new(seed);
            return [.. Enumerable.Range(0, 50).Select(_ => dictionary.FindInGrid(grid, 0, 1, true, 5, 1, null).Words!.Single())];
        }
    }

    [Fact]
    public void The_games_word_lists_accept_what_players_try_and_give_no_rude_hints()
    {
        Assert.Throws<FileNotFoundException>(() => WordDictionary.IngestDictionary("dictionary_default_xx"));
        var lists = WordDictionary.IngestAllDictionaries();
        WordDictionary usual = lists["dictionary_default_en"], first = lists["dictionary_ftue_en"], unhinted = lists["dictionary_nohint_en"];
        string[] tried = ["cat", "cats", "colour", "color", "yay", "donut", "haha", "maths", "selfie", "quiz", "shit", "cafe", "spellbook", "bannister", "saturn"];
        Assert.All(tried, word => Assert.True(usual.isWord(word) && first.isWord(word), word));
        Assert.False(usual.isWord("xqz") || first.isWord("csch"));

        // Two equal rows provide each of the letters twice.
        var letters = Board("SHITFUCKAREPNODWLG", "SHITFUCKAREPNODWLG");
        foreach (var list in new[] { usual, first })
        {
            // No limit on the number of words, so that every possible hint of up to five letters
            // is examined. Words in the third list are accepted when played but must not be
            // hinted.
            var hints = list.FindInGrid(letters, 0, 2, false, 5, int.MaxValue, unhinted).Words!;
            Assert.Contains("first", hints);
            Assert.DoesNotContain(hints, word => word is "shit" or "fuck" or "arse" or "nude" or "rape" or "pharo" or "groin" or "acrid");
            // The start is not random here, so the order of the list itself has to be mixed: each
            // full group of ten hints needs at least three different first letters. A shorter rest
            // is not checked.
            Assert.All(Enumerable.Range(0, hints.Count / 10), start => Assert.True(hints.Skip(start * 10).Take(10).DistinctBy(static word => word[0]).Count() > 2, "Neighbours begin with the same letter."));
        }
    }
}
