using System.Buffers;
using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// A word list, which also finds the words that can be spelled from the letters on a board. Each letter has a prime
/// number, and the signature of a word is the product of its letters' primes: a word can be spelled from a set of letters
/// exactly if its signature divides theirs.
/// </summary>
public sealed class WordDictionary
{
    /// <summary>The prime number of each letter from "A" to "Z".</summary>
    public static readonly IReadOnlyDictionary<char, uint> PrimeLetters = new uint[]
    {
        2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53, 59, 61, 67, 71, 73, 79, 83, 89, 97, 101,
    }.Select(static (prime, i) => ((char)('A' + i), prime)).ToDictionary();

    const string Folder = "Dictionaries/";

    readonly Dictionary<string, WordData> dictionary;
    HintWords? hintWords;

    /// <summary>Uses the dictionary without copying it, so callers must not change it afterwards.</summary>
    public WordDictionary(Dictionary<string, WordData> dictionary) =>
        this.dictionary = dictionary ?? throw new ArgumentException("dictionary cannot be null");

    /// <summary>Whether the list contains a word. Upper and lower case differ, and the lists are in lower case.</summary>
    public bool isWord(ReadOnlySpan<char> word) => dictionary.GetAlternateLookup<ReadOnlySpan<char>>().ContainsKey(word);

    // ---- Loading ----

    /// <summary>Loads a word list from the game's content by its name.</summary>
    public static WordDictionary IngestDictionary(string filename) => Open(Folder + filename);

    /// <summary>Loads all word lists from the game's content, by name.</summary>
    public static Dictionary<string, WordDictionary> IngestAllDictionaries() =>
        Content.PathsBelow(Folder).ToDictionary(static path => Path.GetFileName(path), Open);

    static WordDictionary Open(string path)
    {
        using var text = Content.OpenText(path) ?? throw new FileNotFoundException($"There is no word list '{path}'.");
        return Read(text);
    }

    /// <summary>Converts parsed JSON into the entries of a word list. Words without a valid signature are never hints.</summary>
    public static Dictionary<string, WordData> JsonDictionaryToData(IReadOnlyDictionary<string, object?> json)
    {
        var words = new Dictionary<string, WordData>(json.Count);
        foreach (var (word, value) in json)
        {
            var signature = value is IReadOnlyDictionary<string, object?> entry && entry.GetValueOrDefault("p") is string text
                && ulong.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var product) ? product : 0;
            words[word] = new(signature, word.Length);
        }
        return words;
    }

    /// <summary>Parses a word list such as {"cat":{"p":"710"},...} from a stream, without loading the whole text into memory.</summary>
    public static WordDictionary Read(Stream stream)
    {
        var words = new WordReader();
        var buffer = ArrayPool<byte>.Shared.Rent(1 << 16);
        try
        {
            var state = new JsonReaderState();
            for (int filled = 0, read = -1; read != 0;)
            {
                if (filled == buffer.Length) throw new JsonException("A word list holds a text that is too long.");
                read = stream.Read(buffer, filled, buffer.Length - filled);
                filled += read;
                var reader = new Utf8JsonReader(buffer.AsSpan(0, filled), isFinalBlock: read == 0, state);
                words.ReadTokens(ref reader);
                state = reader.CurrentState;
                filled -= (int)reader.BytesConsumed;
                buffer.AsSpan((int)reader.BytesConsumed, filled).CopyTo(buffer);
            }
        }
        finally { ArrayPool<byte>.Shared.Return(buffer); }
        return new(words.Words);
    }

    /// <summary>Collects the words from JSON tokens, block by block.</summary>
    sealed class WordReader
    {
        public readonly Dictionary<string, WordData> Words = [];
        string word = "";
        ulong signature;
        bool signatureFollows;

        public void ReadTokens(ref Utf8JsonReader reader)
        {
            while (reader.Read())
            {
                switch (reader.CurrentDepth, reader.TokenType)
                {
                    case (0, not (JsonTokenType.StartObject or JsonTokenType.EndObject)):
                        throw new JsonException("A word list must be a JSON object.");
                    case (1, JsonTokenType.PropertyName):
                        (word, signature, signatureFollows) = (reader.GetString()!, 0, false);
                        break;
                    case (1, not (JsonTokenType.StartObject or JsonTokenType.StartArray)):
                        Words[word] = new(signature, word.Length);
                        break;
                    case (2, JsonTokenType.PropertyName):
                        signatureFollows = reader.ValueTextEquals("p"u8);
                        break;
                    case (2, JsonTokenType.String) when signatureFollows:
                        ulong.TryParse(reader.ValueSpan, NumberStyles.Integer, CultureInfo.InvariantCulture, out signature);
                        signatureFollows = false;
                        break;
                }
            }
        }
    }

    // ---- Hints ----

    /// <summary>
    /// Finds words that the letters of some rows of a board can spell, wherever they lie.
    /// </summary>
    /// <param name="grid">The board, [column, row].</param>
    /// <param name="windowMinIndex">The first row.</param>
    /// <param name="windowMaxIndex">The row after the last.</param>
    /// <param name="randomDictionaryLookup">Whether to start at a random place in the list, so that each search finds other words.</param>
    /// <param name="maxLetters">The maximum length of a word; 0 for no limit.</param>
    /// <param name="maxWords">The number of words after which the search ends.</param>
    /// <param name="excludeWords">Words to leave out.</param>
    public WordSearchResult FindInGrid(
        TileObject[,] grid, int windowMinIndex, int windowMaxIndex, bool randomDictionaryLookup, int maxLetters, int maxWords, WordDictionary? excludeWords)
    {
        if (maxWords < 1) throw new ArgumentException("FindInGrid maxWords must be greater than 0");
        var product = LetterProduct(grid, windowMinIndex, windowMaxIndex);
        if (product <= 1) return new(0, null, BigInteger.One);

        var start = randomDictionaryLookup ? SharedRandom.Generator.Next(dictionary.Count) : 0;
        if (hintWords is null || !hintWords.IsFor(maxLetters, excludeWords)) hintWords = new(this, maxLetters, excludeWords);
        var words = hintWords.Find(product, start, maxWords);
        return new(words.Count, words, product);
    }

    static BigInteger LetterProduct(TileObject[,] grid, int windowMinIndex, int windowMaxIndex)
    {
        int columns = grid.GetLength(0), rows = grid.GetLength(1);
        var first = Math.Min(Math.Max(0, windowMinIndex), Math.Min(rows - 1, windowMaxIndex));
        var end = Math.Max(windowMinIndex, Math.Min(windowMaxIndex, rows));
        var product = BigInteger.One;
        for (var row = Math.Max(0, first); row < Math.Min(end, rows); row++)
            for (var column = 0; column < columns; column++)
                if (grid[column, row] is { IsLettertile: true } tile && tile.GetCharacter() is [var letter] && PrimeLetters.TryGetValue(letter, out var prime))
                    product *= prime;
        return product;
    }

    /// <summary>The signature and the length of a word.</summary>
    /// <param name="PrimeProduct">The signature, the product of its letters' primes; 0 if the list has none.</param>
    /// <param name="WordLength">The number of its letters.</param>
    public readonly record struct WordData(ulong PrimeProduct, int WordLength);

    /// <param name="WordsFound">How many words were found.</param>
    /// <param name="Words">The words, or null when the rows hold no letters at all.</param>
    /// <param name="WindowPrimeProduct">The product of the primes of all letters in the rows.</param>
    public readonly record struct WordSearchResult(int WordsFound, List<string>? Words, BigInteger WindowPrimeProduct);

    /// <summary>The words of a list that can be hints, selected once so that a search does not check all the others.</summary>
    sealed class HintWords
    {
        readonly int maxLetters;
        readonly WordDictionary? excluded;
        readonly List<(int Place, string Word, BigInteger Signature)> candidates = [];

        public HintWords(WordDictionary dictionary, int maxLetters, WordDictionary? excluded)
        {
            (this.maxLetters, this.excluded) = (maxLetters, excluded);
            var place = 0;
            foreach (var (word, (signature, length)) in dictionary.dictionary)
            {
                if (signature > 1 && (maxLetters <= 0 || length <= maxLetters) && excluded?.isWord(word) != true) candidates.Add((place, word, signature));
                place++;
            }
        }

        public bool IsFor(int maxLetters, WordDictionary? excluded) => this.maxLetters == maxLetters && this.excluded == excluded;

        /// <summary>
        /// Returns up to <paramref name="maxWords"/> words that can be spelled. Starts at a position in the whole
        /// dictionary, and wraps around at its end.
        /// </summary>
        public List<string> Find(BigInteger product, int start, int maxWords)
        {
            var found = new List<string>();
            var first = candidates.FindIndex(candidate => candidate.Place >= start);
            for (var i = 0; i < candidates.Count && found.Count < maxWords; i++)
            {
                var (_, word, signature) = candidates[(Math.Max(0, first) + i) % candidates.Count];
                if ((product % signature).IsZero) found.Add(word);
            }
            return found;
        }
    }
}
