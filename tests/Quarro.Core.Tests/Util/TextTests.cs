/*
 * Checks that text conversion, number parsing, query handling, hashing and culture lookup give
 * fixed results whatever the language of the machine. Each test runs under German culture, where
 * comma and point swap roles, so code that used the current culture by mistake would give
 * different text. The constructor sets that culture and Dispose restores the earlier one.
 */
using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public sealed class TextTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor body, so this still captures the culture that
    /// was set before the test.
    /// </summary>
    readonly CultureInfo before = CultureInfo.CurrentCulture;

    public TextTests() => CultureInfo.CurrentCulture = new("de-DE");   // writes 0,5 and 1.000

    public void Dispose() => CultureInfo.CurrentCulture = before;

    /// <summary>
    /// Doubles are rounded to 15 significant digits, which turns 0.30000000000000004 into 0.3. They
    /// change to exponent form at 1e15, while 1e14 is written in full; floats already do so at 1e7.
    /// A decimal keeps its trailing zero, and dates put the month first.
    /// </summary>
    public static TheoryData<object?, string> Values => new()
    {
        { null, "" },
        { true, "True" },
        { -12, "-12" },
        { 0.1 + 0.2, "0.3" },
        { 2 / 3d, "0.666666666666667" },
        { 1e15, "1E+15" },
        { 0.00001, "1E-05" },
        { 100000000000000d, "100000000000000" },
        { 0.1f + 0.2f, "0.3" },
        { 1e7f, "1E+07" },
        { 1.50m, "1.50" },
        { new DateTime(2024, 5, 1), "05/01/2024 00:00:00" },
        { DayOfWeek.Friday, "Friday" },
        { new Version(1, 2), "1.2" },
    };

    [Theory, MemberData(nameof(Values))]
    public void Values_are_written_the_same_in_every_language(object? value, string text) => Assert.Equal(text, StringUtil.ToStringInvariant(value));

    [Fact]
    public void A_number_is_written_into_a_buffer_as_it_is_written_as_text()
    {
        // The values are picked for their length: sign, 15 digits, point and exponent of the
        // second take 22 characters. TryFormat would return false if MaxLength were too small.
        Span<char> buffer = stackalloc char[NumberText.MaxLength];
        foreach (var value in new[] { -double.MaxValue, -1.23456789012345e-300, double.NegativeInfinity })
        {
            Assert.True(NumberText.TryFormat(value, buffer, out var length));
            Assert.Equal(NumberText.Of(value), buffer[..length].ToString());
        }
    }

    /// <summary>
    /// "1e99" is beyond the largest float, about 3.4e38, and gives the default instead of infinity,
    /// although the word "Infinity" is read as such.
    /// </summary>
    [Theory]
    [InlineData("1,5", 15)]        // a comma separates groups
    [InlineData("(2.5)", -2.5)]
    [InlineData(" 1e3 ", 1000)]
    [InlineData("Infinity", float.PositiveInfinity)]
    [InlineData("1e99", 7)]
    [InlineData("abc", 7)]
    [InlineData(null, 7)]
    public void Unreadable_numbers_become_the_default(string? text, float value) => Assert.Equal(value, StringUtil.ParseFloat(text, 7));

    [Fact]
    public void Unreadable_integers_and_truth_values_become_the_default()
    {
        // "1.5" is not a whole number and 3000000000 is above int.MaxValue, 2147483647, so both
        // give 7, as null does.
        Assert.Equal([12, 7, 7, 7], new[] { " 12 ", "1.5", "3000000000", null }.Select(text => StringUtil.ParseInt(text, 7)));
        // "1" is not accepted as a truth value; the last true is the default.
        Assert.Equal([true, false, true], new[] { " TRUE ", "False", "1" }.Select(text => StringUtil.ParseBool(text, true)));
    }

    /// <summary>
    /// Pairs are separated by &amp; or ; and split at the first run of equals signs. In the second
    /// case the outer question marks and the empty part go, "a=b=c" keeps "b=c" as its value,
    /// "a==b" gives a and b, and "=b" loses its leading sign and becomes a key without a value.
    /// </summary>
    [Theory]
    [InlineData("?a=1&b=2;c", "a:1 b:2 c:")]
    [InlineData("??a=b=c&&a==b&=b&=a=b?", "a:b=c a:b b: a:b")]
    [InlineData("?a=%20+", "a:%20+")]
    [InlineData("", "")]
    public void A_query_is_split_into_pairs_without_decoding_them(string query, string pairs)
    {
        Assert.Equal(pairs, string.Join(' ', UriUtils.GetQueryInfoList(new("https://host/path" + query))!.Select(pair => $"{pair.Key}:{pair.Value}")));
        // A relative address gives null, where reading Uri.Query itself would throw.
        Assert.Null(UriUtils.GetQueryInfoList(new("path" + query, UriKind.Relative)));
    }

    [Fact]
    public void Pairs_are_added_to_a_query()
    {
        var (plain, asked) = (new Uri("https://host/path"), new Uri("https://host/path?a=1"));
        // The new pairs follow an existing query after &, and start one with ? if there is none. A
        // null value still writes its equals sign, and an empty list returns the same Uri
        // instance.
        Assert.Equal("https://host/path?a=1&b=2&c=", UriUtils.AddQueryInfoList(asked, new KeyValueList<string, string> { { "b", "2" }, { "c", null! } })!.ToString());
        Assert.Equal("https://host/path?x=y", UriUtils.AddQueryInfoList(plain, [new("x", "y")])!.ToString());
        Assert.Same(plain, UriUtils.AddQueryInfoList(plain, []));
    }

    [Fact]
    public void Hashes_match_known_values_and_cultures_are_found_by_name()
    {
        Assert.Equal("A9993E364706816ABA3E25717850C26C9CD0D89D", Convert.ToHexString(CryptoUtil.ComputeSHA1Hash("abc"u8.ToArray())));
        Assert.Equal("F7BC83F430538424B13298E6AA6FB143EF4D59A14946175997479DBC2D1A3CD8",
            Convert.ToHexString(CryptoUtil.ComputeHMACSHA256Hash("key"u8.ToArray(), "The quick brown fox jumps over the lazy dog"u8.ToArray())));
        // The dollar format must come from the returned culture, since the current one is German.
        Assert.Equal("$1.50", 1.5m.ToString("C", CultureUtil.GetCultureInfo("en-US")));
        Assert.Throws<CultureNotFoundException>(() => CultureUtil.GetCultureInfo("xx-nowhere"));
    }
}
