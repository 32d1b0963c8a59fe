using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text.RegularExpressions;

namespace Tallowmere.Util;

public static class StringExtensions
{
    /// <summary>Returns the number of visible characters: combining marks and surrogate pairs do not count separately.</summary>
    public static int GetLengthUnicode(this string value) => new StringInfo(value).LengthInTextElements;

    /// <summary>Returns a part of the text. Offset and length are in visible characters, as in <see cref="GetLengthUnicode"/>.</summary>
    public static string SubstringUnicode(this string value, int offset, int length) => new StringInfo(value).SubstringByTextElements(offset, length);

    public static bool ContainsIgnoreCase(this string value, string str) => value.Contains(str, StringComparison.CurrentCultureIgnoreCase);

    /// <summary>Whether the whole text matches a pattern, in which "*" stands for any characters and "?" for one. Ignores case.</summary>
    public static bool Like(this string value, string pattern) => Regex.IsMatch(value,
        $@"\A{Regex.Escape(pattern).Replace(@"\*", ".*").Replace(@"\?", ".")}\z",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant | RegexOptions.Singleline);

    /// <summary>Returns the index of the n-th occurrence of a character, counted from 1; -1 if there are fewer.</summary>
    public static int GetNthIndex(this string value, char match, int occurence)
    {
        if (occurence < 1) throw new ArgumentOutOfRangeException(nameof(occurence), "Value must be greater than zero");
        var index = -1;
        for (; occurence > 0; occurence--)
        {
            index = value.IndexOf(match, index + 1);
            if (index < 0) break;
        }
        return index;
    }

    public static bool IsDigitsOnly(this string value) => value.All(char.IsDigit);

    public static bool IsLettersOnly(this string value) => value.All(char.IsLetter);

    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? s) => string.IsNullOrEmpty(s);

    public static bool IsNotNullOrEmpty([NotNullWhen(true)] this string? s) => !string.IsNullOrEmpty(s);
}
