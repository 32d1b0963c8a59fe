#:project ../../src/Tallowmere/Tallowmere.csproj

// Makes the game's word lists from the graded lists of Debian's package "scowl":
//   dotnet run tools/WordLists/WordLists.cs -- FOLDER-OF-SCOWL-LISTS content/Dictionaries
//
// default   what is a word in the game: everything up to size 70, in every English spelling and its common variants, and
//           what added.txt holds, but not what removed.txt holds. Accents are left out: "café" is the word "cafe".
// ftue      the same for the first levels, which must not refuse what a newcomer tries: also the rare short words that
//           a finger finds by chance.
// nohint    what is accepted but never hinted: words that few people know, those that are written with accents, and those
//           that offensive.txt describes.
//
// The words of unproposed.txt have no signature in any list, so they count but are never hinted.

using System.Buffers.Binary;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Tallowmere.Rules.Runtime;

const int everyday = 40, common = 70, rare = 80;   // sizes of the lists: the larger, the less known their words
const int shortestWord = 3, longestChanceFind = 6, longestHint = 7;   // the game hints words of up to 5 letters

if (args is not [var source, var target]) return Fail("usage: WordLists FOLDER-OF-SCOWL-LISTS TARGET-FOLDER");

var offensive = Lines("offensive.txt").ToList();
var unproposed = Lines("unproposed.txt").ToHashSet();
var removed = Lines("removed.txt").ToHashSet();
string[] spellings =
[
    "english", "american", "british", "british_z", "canadian", "australian",
    "variant_1", "british_variant_1", "canadian_variant_1", "australian_variant_1",
    "variant_2", "british_variant_2", "canadian_variant_2", "australian_variant_2",
];
var known = Words(everyday, ["english", "american", "british"], static word => word);
var words = Words(common, spellings, WithoutAccents).Union(Lines("added.txt")).ToHashSet();
var newcomer = Words(rare, spellings, WithoutAccents).Where(word => word.Length <= longestChanceFind).Union(words).ToHashSet();
var unhinted = newcomer.Where(word => IsOffensive(word) || word.Length <= longestHint && !known.Contains(word));

Write("dictionary_default_en", words);
Write("dictionary_ftue_en", newcomer);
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

// A line is a word, "stem*" for all words that begin so, or "*stem*" for all that hold it.
bool IsOffensive(string word) => offensive.Any(line => (line[0], line[^1]) switch
{
    ('*', '*') => word.Contains(line[1..^1], StringComparison.Ordinal),
    (_, '*') => word.StartsWith(line[..^1], StringComparison.Ordinal),
    _ => word == line,
});

void Write(string name, IEnumerable<string> list)
{
    var entries = list.OrderBy(Scatter).ThenBy(static word => word, StringComparer.Ordinal).Select(word => $"\"{word}\":{{{Signature(word)}}}").ToList();
    File.WriteAllText(Path.Combine(target, name + ".json"), $"{{\n{string.Join(",\n", entries)}\n}}\n");
    Console.WriteLine($"{name}: {entries.Count} words");
}

// The place of a word in a list. The hints of a board are neighbours there: in alphabetical order, all would begin with the
// same letter. A hash keeps the order the same from run to run.
static ulong Scatter(string word) => BinaryPrimitives.ReadUInt64BigEndian(SHA256.HashData(Encoding.ASCII.GetBytes(word)));

// A word too long for a signature of 64 bits gets none, either.
string Signature(string word)
{
    if (unproposed.Contains(word)) return "";
    UInt128 product = 1;
    foreach (var letter in word)
        if ((product *= WordDictionary.PrimeLetters[char.ToUpperInvariant(letter)]) > ulong.MaxValue) return "";
    return FormattableString.Invariant($"\"p\":\"{product}\"");
}

IEnumerable<string> Lines(string file) => File.ReadLines(Path.Combine(Path.GetDirectoryName(Here())!, file))
    .Where(line => !line.StartsWith('#')).SelectMany(line => line.Split(' ', StringSplitOptions.RemoveEmptyEntries));

static string Here([System.Runtime.CompilerServices.CallerFilePath] string path = "") => path;

static int Fail(string why)
{
    Console.Error.WriteLine(why);
    return 1;
}
