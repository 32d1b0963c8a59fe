/*
 * Compares reading the word list, and searching it for hints, with plain baselines. Both classes
 * use the same file: WordListLoading times the reading itself, while HintSearch reads it once in
 * SetUp and keeps a number for each word. EveryWord then tests those numbers against the product
 * of the letters on the board, and HintsOnly has the game search the same board.
 */
using System.Globalization;
using System.Numerics;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Tallowmere.Rules.Runtime;

namespace Benchmarks.Rules;

/// <summary>Loads the game's word list. The baseline reads the same file with .NET's <see cref="JsonSerializer"/>; the game may take at most twice as long.</summary>
[MemoryDiagnoser]
public class WordListLoading
{
    static readonly string list = Path.Combine(AppContext.BaseDirectory, "content", "Dictionaries", "dictionary_default_en.json");

    /// <summary>
    /// The property is named after the key in the file. It stays null for a word without one.
    /// </summary>
    public record struct Entry(string? p);

    [Benchmark(Baseline = true)]
    public Dictionary<string, Entry> FlatMap()
    {
        using var file = File.OpenRead(list);
        return JsonSerializer.Deserialize<Dictionary<string, Entry>>(file)!;
    }

    [Benchmark]
    public WordDictionary WordList()
    {
        using var file = File.OpenRead(list);
        return WordDictionary.Read(file);
    }
}

/// <summary>Searches for hints on a board on which few words can be spelled. The baseline checks every word of the list.</summary>
[MemoryDiagnoser]
public class HintSearch
{
    readonly Dictionary<string, WordDictionary> lists = WordDictionary.IngestAllDictionaries();
    readonly Dictionary<string, ulong> signatures = [];
    readonly TileObject[,] board = new TileObject[7, 6];

    WordDictionary Words => lists["dictionary_default_en"];
    WordDictionary Unhinted => lists["dictionary_nohint_en"];

    [GlobalSetup]
    public void SetUp()
    {
        // Fills column by column within a row: tile 9 lands in column 2, row 1, with the letter C.
        for (var i = 0; i < board.Length; i++) board[i % 7, i / 7] = new(TileObject.TileState.Empty, null, "QXZVKJWBBC"[i % 10].ToString(), i % 7, i / 7);
        using var file = File.OpenRead(Path.Combine(AppContext.BaseDirectory, "content", "Dictionaries", "dictionary_default_en.json"));
        // Words without a number get 0, which EveryWord skips.
        foreach (var (word, entry) in JsonSerializer.Deserialize<Dictionary<string, WordListLoading.Entry>>(file)!)
            signatures[word] = entry.p is null ? 0 : ulong.Parse(entry.p, CultureInfo.InvariantCulture);
    }

    [Benchmark(Baseline = true)]
    public int EveryWord()
    {
        // The product of 42 letters does not fit in a ulong.
        var letters = BigInteger.One;
        foreach (var tile in board) letters *= WordDictionary.PrimeLetters[tile.GetCharacter()[0]];
        var found = 0;
        // A word passes if its number divides the product, wherever its letters lie: a product of
        // 45 admits 9 but not 25. Numbers below 2 are skipped first, since the remainder by 0
        // would throw. The tenth find ends the search.
        foreach (var (word, signature) in signatures)
            if (signature > 1 && word.Length <= 5 && !Unhinted.isWord(word) && (letters % signature).IsZero && ++found == 10) break;
        return found;
    }

    [Benchmark]
    public int HintsOnly() => Words.FindInGrid(board, 0, 6, true, 5, 10, Unhinted).WordsFound;
}
