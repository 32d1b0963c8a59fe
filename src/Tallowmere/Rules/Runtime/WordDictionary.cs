using System.Buffers;
using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// A word list. It tells whether a text is a word, and finds words that can be spelled from the letters lying on a board:
/// each word has a signature, the product of one prime for each of its letters, and can be spelled from a heap of letters
/// exactly when its signature divides theirs.
/// </summary>
public sealed class WordDictionary
{
    /// <summary>The prime of each letter; only "A" to "Z" have one.</summary>
    public static readonly IReadOnlyDictionary<char, uint> PrimeLetters = new uint[]
    {
        2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53, 59, 61, 67, 71, 73, 79, 83, 89, 97, 101,
    }.Select(static (prime, i) => ((char)('A' + i), prime)).ToDictionary();

    const string Folder = "Dictionaries/";

    readonly Dictionary<string, WordData> dictionary;
    HintWords? hintWords;

    /// <summary>Takes the map over: nobody changes it any more.</summary>
    public WordDictionary(Dictionary<string, WordData> dictionary) =>
        this.dictionary = dictionary ?? throw new ArgumentException("dictionary cannot be null");

    /// <summary>Whether the list holds a word, in just this spelling; the lists are in lower case.</summary>
    public bool isWord(ReadOnlySpan<char> word) => dictionary.GetAlternateLookup<ReadOnlySpan<char>>().ContainsKey(word);

    // ---- Loading ----

    /// <summary>Loads a list of the game's content by its name.</summary>
    public static WordDictionary IngestDictionary(string filename) => Open(Folder + filename);

    /// <summary>Loads all lists of the game's content, by their names.</summary>
    public static Dictionary<string, WordDictionary> IngestAllDictionaries() =>
        Content.PathsBelow(Folder).ToDictionary(static path => Path.GetFileName(path), Open);

    static WordDictionary Open(string path)
    {
        using var text = Content.OpenText(path) ?? throw new FileNotFoundException($"There is no word list '{path}'.");
        return Read(text);
    }

    /// <summary>Makes a word list of JSON that is parsed already. A word without a readable signature is never a hint.</summary>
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

    /// <summary>Reads a word list, {"cat":{"p":"710"},...}, without holding its text in memory.</summary>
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
                words.Take(ref reader);
                state = reader.CurrentState;
                filled -= (int)reader.BytesConsumed;
                buffer.AsSpan((int)reader.BytesConsumed, filled).CopyTo(buffer);
            }
        }
        finally { ArrayPool<byte>.Shared.Return(buffer); }
        return new(words.Words);
    }

    /// <summary>Gathers the words from the tokens of a list, however the text is cut into blocks.</summary>
    sealed class WordReader
    {
        public readonly Dictionary<string, WordData> Words = [];
        string word = "";
        ulong signature;
        bool signatureFollows;

        public void Take(ref Utf8JsonReader reader)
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
    /// <param name="randomDictionaryLookup">Whether to start somewhere in the list, to find other words each time.</param>
    /// <param name="maxLetters">The longest word wanted; 0 for any.</param>
    /// <param name="maxWords">How many words are enough.</param>
    /// <param name="excludeWords">Words that must not be found.</param>
    public WordSearchResult FindInGrid(
        TileObject[,] grid, int windowMinIndex, int windowMaxIndex, bool randomDictionaryLookup, int maxLetters, int maxWords, WordDictionary? excludeWords)
    {
        if (maxWords < 1) throw new ArgumentException("FindInGrid maxWords must be greater than 0");
        var product = LetterProduct(grid, windowMinIndex, windowMaxIndex);
        if (product <= 1) return new(0, null, BigInteger.One);

        var start = randomDictionaryLookup ? Chance.Generator.Next(dictionary.Count) : 0;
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

    /// <summary>What is known of a word besides its spelling.</summary>
    /// <param name="PrimeProduct">The product of its letters' primes; 0 when the list gives none.</param>
    /// <param name="WordLength">The number of its letters.</param>
    public readonly record struct WordData(ulong PrimeProduct, int WordLength);

    /// <param name="WordsFound">How many words were found.</param>
    /// <param name="Words">The words, or null when the rows hold no letters at all.</param>
    /// <param name="WindowPrimeProduct">The product of the primes of all letters in the rows.</param>
    public readonly record struct WordSearchResult(int WordsFound, List<string>? Words, BigInteger WindowPrimeProduct);

    /// <summary>The words of a list that can be hints, picked out once: a search must not go through all the others.</summary>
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

        /// <summary>Goes once round the list, from a place in the whole dictionary on.</summary>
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
