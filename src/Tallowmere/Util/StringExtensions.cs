using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text.RegularExpressions;

namespace Tallowmere.Util;

public static class StringExtensions
{
    /// <summary>The number of characters as a reader counts them: with their marks, and surrogate pairs as one.</summary>
    public static int GetLengthUnicode(this string value) => new StringInfo(value).LengthInTextElements;

    /// <summary>A part of the text, counted as <see cref="GetLengthUnicode"/> counts.</summary>
    public static string SubstringUnicode(this string value, int offset, int length) => new StringInfo(value).SubstringByTextElements(offset, length);

    public static bool ContainsIgnoreCase(this string value, string str) => value.Contains(str, StringComparison.CurrentCultureIgnoreCase);

    /// <summary>Compares the whole text with a pattern: "*" stands for any characters, "?" for one; case is ignored.</summary>
    public static bool Like(this string value, string pattern) => Regex.IsMatch(value,
        $@"\A{Regex.Escape(pattern).Replace(@"\*", ".*").Replace(@"\?", ".")}\z",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant | RegexOptions.Singleline);

    /// <summary>Where a character stands for the n-th time, counted from 1; -1 when it does not.</summary>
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
