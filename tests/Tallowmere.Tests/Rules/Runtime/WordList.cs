using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Rules.Runtime;

static class WordList
{
    /// <summary>Creates a dictionary of the given words, each of which can be a hint.</summary>
    public static WordDictionary Of(params string[] words) => new(words.ToDictionary(static word => word, static word =>
        new WordDictionary.WordData(word.ToUpperInvariant().Aggregate(1UL, static (product, letter) => product * WordDictionary.PrimeLetters[letter]), word.Length)));
}
