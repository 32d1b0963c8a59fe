#:project ../../src/Tallowmere/Tallowmere.csproj

// Generates the game's word lists from those of the Debian package "scowl", which are graded by how well a word is known:
//   dotnet run tools/WordLists/WordLists.cs -- FOLDER-OF-SCOWL-LISTS content/Dictionaries
//
// default   the words that the game accepts: those of the lists up to size 70, in all English spellings and their common
//           variants, without those of removed.txt, and those of added.txt. Accents are removed: "café" becomes "cafe".
// ftue      the words that the first levels accept: those of default, and rare words of up to 6 letters, so that a new
//           player who finds one by chance is not refused.
// nohint    words that are accepted but never hinted: words that few people know, words with accents, and those that match
//           a line of offensive.txt.
//
// The words of unproposed.txt are accepted but never hinted, too: they have no signature, by which the game finds hints.

using System.Buffers.Binary;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Tallowmere.Rules.Runtime;

const int everyday = 40, common = 70, rare = 80;   // sizes of scowl's lists: the larger the size, the less known the words
const int shortestWord = 3, longestChanceFind = 6, longestHint = 7;   // the game hints words of up to 5 letters

if (args is not [var source, var target]) return Fail("usage: WordLists FOLDER-OF-SCOWL-LISTS TARGET-FOLDER");

var offensive = ReadWords("offensive.txt").ToList();
var unproposed = ReadWords("unproposed.txt").ToHashSet();
var removed = ReadWords("removed.txt").ToHashSet();
string[] spellings =
[
    "english", "american", "british", "british_z", "canadian", "australian",
    "variant_1", "british_variant_1", "canadian_variant_1", "australian_variant_1",
    "variant_2", "british_variant_2", "canadian_variant_2", "australian_variant_2",
];
var known = Words(everyday, ["english", "american", "british"], static word => word);
var words = Words(common, spellings, WithoutAccents).Union(ReadWords("added.txt")).ToHashSet();
var beginner = Words(rare, spellings, WithoutAccents).Where(word => word.Length <= longestChanceFind).Union(words).ToHashSet();
var unhinted = beginner.Where(word => IsOffensive(word) || word.Length <= longestHint && !known.Contains(word));

Write("dictionary_default_en", words);
Write("dictionary_ftue_en", beginner);
Write("dictionary_nohint_en", unhinted);
return 0;

HashSet<string> Words(int largestSize, string[] kinds, Func<string, string> spell) =>
[
    .. from file in Directory.EnumerateFiles(source)
       where kinds.Any(kind => Path.GetFileName(file).StartsWith(kind + "-words.", StringComparison.Ordinal)) && int.Parse(Path.GetExtension(file)[1..], CultureInfo.InvariantCulture) <= largestSize
       from line in File.ReadLines(file)
       let word = spell(line)
       where word.Length >= shortestWord && word.All(char.IsAsciiLetterLower) && !removed.Contains(word)
       select word,
];

static string WithoutAccents(string word) => Ascii.IsValid(word) ? word
    : string.Concat(word.Normalize(NormalizationForm.FormD).Where(static letter => CharUnicodeInfo.GetUnicodeCategory(letter) != UnicodeCategory.NonSpacingMark));

// A line of offensive.txt is a word, "stem*" for all words that start with it, or "*stem*" for all words that contain it.
bool IsOffensive(string word) => offensive.Any(line => (line[0], line[^1]) switch
{
    ('*', '*') => word.Contains(line[1..^1], StringComparison.Ordinal),
    (_, '*') => word.StartsWith(line[..^1], StringComparison.Ordinal),
    _ => word == line,
});

void Write(string name, IEnumerable<string> list)
{
    var entries = list.OrderBy(SortKey).ThenBy(static word => word, StringComparer.Ordinal).Select(word => $"\"{word}\":{{{Signature(word)}}}").ToList();
    File.WriteAllText(Path.Combine(target, name + ".json"), $"{{\n{string.Join(",\n", entries)}\n}}\n");
    Console.WriteLine($"{name}: {entries.Count} words");
}

// Returns the sort key of a word: a hash, which mixes the words in the same order in each run. The game takes the hints of a
// board from neighbouring words, which would all start with the same letter in an alphabetical list.
static ulong SortKey(string word) => BinaryPrimitives.ReadUInt64BigEndian(SHA256.HashData(Encoding.ASCII.GetBytes(word)));

// Returns the product of the primes of a word's letters, as a JSON property; empty for words that are never hinted, and if it needs more than 64 bits.
string Signature(string word)
{
    if (unproposed.Contains(word)) return "";
    UInt128 product = 1;
    foreach (var letter in word)
        if ((product *= WordDictionary.PrimeLetters[char.ToUpperInvariant(letter)]) > ulong.MaxValue) return "";
    return FormattableString.Invariant($"\"p\":\"{product}\"");
}

// Returns the words of a file beside this one, without comments.
IEnumerable<string> ReadWords(string file) => File.ReadLines(Path.Combine(Path.GetDirectoryName(SourceFile())!, file))
    .Where(line => !line.StartsWith('#')).SelectMany(line => line.Split(' ', StringSplitOptions.RemoveEmptyEntries));

static string SourceFile([System.Runtime.CompilerServices.CallerFilePath] string path = "") => path;

static int Fail(string why)
{
    Console.Error.WriteLine(why);
    return 1;
}
