#:project ../../src/Tallowmere/Tallowmere.csproj

// Makes the game's word lists from the graded lists of Debian's package "scowl":
//   dotnet run tools/WordLists/WordLists.cs -- FOLDER-OF-SCOWL-LISTS content/Dictionaries
//
// default   what is a word in the game: everything up to size 70, in every English spelling, and what added.txt holds.
// ftue      the same for the first levels, which must not refuse what a newcomer tries: also the rare short words that
//           a finger finds by chance.
// nohint    what is accepted but never hinted: words that few people know, and those that offensive.txt describes.

using System.Globalization;
using System.Text;
using Tallowmere.Rules.Runtime;

const int everyday = 40, common = 70, rare = 80;   // sizes of the lists: the larger, the less known their words
const int shortestWord = 3, longestChanceFind = 6, longestHint = 7;   // the game hints words of up to 5 letters

if (args is not [var source, var target]) return Fail("usage: WordLists FOLDER-OF-SCOWL-LISTS TARGET-FOLDER");

var offensive = Lines("offensive.txt").ToList();
string[] spellings = ["english", "american", "british", "british_z", "canadian", "australian"];
var known = Words(everyday, ["english", "american", "british"]);
var words = Words(common, spellings).Union(Lines("added.txt")).ToHashSet();
var newcomer = Words(rare, spellings).Where(word => word.Length <= longestChanceFind).Union(words).ToHashSet();
var unhinted = newcomer.Where(word => IsOffensive(word) || word.Length <= longestHint && !known.Contains(word));

Write("dictionary_default_en", words);
Write("dictionary_ftue_en", newcomer);
Write("dictionary_nohint_en", unhinted);
return 0;

HashSet<string> Words(int largestSize, string[] kinds) =>
[
    .. from file in Directory.EnumerateFiles(source)
       where kinds.Any(kind => Path.GetFileName(file).StartsWith(kind + "-words.", StringComparison.Ordinal)) && int.Parse(Path.GetExtension(file)[1..], CultureInfo.InvariantCulture) <= largestSize
       from word in File.ReadLines(file, Encoding.Latin1)
       where word.Length >= shortestWord && word.All(char.IsAsciiLetterLower)
       select word,
];

// A line is a word, "stem*" for all words that begin so, or "*stem*" for all that hold it.
bool IsOffensive(string word) => offensive.Any(line => (line[0], line[^1]) switch
{
    ('*', '*') => word.Contains(line[1..^1], StringComparison.Ordinal),
    (_, '*') => word.StartsWith(line[..^1], StringComparison.Ordinal),
    _ => word == line,
});

void Write(string name, IEnumerable<string> list)
{
    var entries = list.Order(StringComparer.Ordinal).Select(word => $"\"{word}\":{{{Signature(word)}}}").ToList();
    File.WriteAllText(Path.Combine(target, name + ".json"), $"{{\n{string.Join(",\n", entries)}\n}}\n");
    Console.WriteLine($"{name}: {entries.Count} words");
}

// A word too long for a signature of 64 bits gets none: it counts, but is never a hint.
static string Signature(string word)
{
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
