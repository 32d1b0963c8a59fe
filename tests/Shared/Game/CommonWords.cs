using Newtonsoft.Json.Linq;

namespace Tallowmere.Tests;

/// <summary>The common words of up to six letters that most players know, with a fast search for those that given letters can spell.</summary>
static class CommonWords
{
    const int MostLetters = 6;

    static readonly Lazy<Entry[]> entries = new(static () =>
        [.. Words("dictionary_default_en").Except(Words("dictionary_nohint_en")).Where(static word => word.Length <= MostLetters).Select(static word => new Entry(word.ToUpperInvariant()))]);

    static readonly Lazy<HashSet<string>> words = new(static () => [.. entries.Value.Select(static entry => entry.Word)]);

    static readonly Lazy<HashSet<string>> beginnings = new(static () => [.. entries.Value.SelectMany(static entry => Enumerable.Range(1, entry.Word.Length).Select(length => entry.Word[..length]))]);

    public static bool Knows(string word) => words.Value.Contains(word);

    /// <summary>Whether at least one word begins with a text.</summary>
    public static bool Begins(string text) => beginnings.Value.Contains(text);

    /// <summary>The words for which there are enough of each letter.</summary>
    /// <param name="amounts">How many there are of each letter, from A to Z.</param>
    public static IEnumerable<string> Spellable(int[] amounts) => entries.Value.Where(entry => entry.Fits(amounts)).Select(static entry => entry.Word);

    /// <summary>Returns the words of a word list, in small letters.</summary>
    public static IEnumerable<string> Words(string list) =>
        JObject.Parse(File.ReadAllText(Path.Combine(Content.Folder, "Dictionaries", list + ".json"))).Properties().Select(static word => word.Name);

    sealed class Entry(string word)
    {
        readonly (int Letter, int Amount)[] needs = [.. word.GroupBy(static letter => letter - 'A').Select(static group => (group.Key, group.Count()))];

        public string Word => word;

        public bool Fits(int[] amounts)
        {
            foreach (var (letter, amount) in needs)
                if (amounts[letter] < amount) return false;
            return true;
        }
    }
}
