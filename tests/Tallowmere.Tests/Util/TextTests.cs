using System.Globalization;
using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

public class TextTests
{
    [Theory]
    [InlineData("ab", "abc", -1)]
    [InlineData("a", "a", 0)]
    [InlineData(null, "a", -1)]
    [InlineData("a", null, 1)]
    [InlineData("a", "B", 1)]
    public void Texts_are_compared_character_by_character(string? a, string? b, int expected) =>
        Assert.Equal(expected, Math.Sign(StringUtils.Compare(a, b)));

    [Theory]
    [InlineData("levelStart", "LEVEL_START", "LevelStart")]
    [InlineData("ABC", "A_B_C", "ABC")]
    [InlineData("", "", "")]
    public void Names_are_converted_between_camel_case_and_upper_case(string camel, string upper, string back)
    {
        Assert.Equal(upper, StringUtils.CamelCaseToUpperCase(camel));
        Assert.Equal(back, StringUtils.UpperCaseToCamelCase(upper));
    }

    [Theory]
    [InlineData(1023, "1023B")]
    [InlineData(1536, "1.5KB")]
    [InlineData(-2048, "-2KB")]
    [InlineData(1048576, "1MB")]
    [InlineData(long.MaxValue, "7.999EB")]
    [InlineData(long.MinValue, "-8EB")]
    public void Sizes_are_written_in_the_largest_unit(long bytes, string expected)
    {
        var format = NumberFormatInfo.CurrentInfo;   // sizes are written with the player's decimal separator and minus sign
        Assert.Equal(expected.Replace(".", format.NumberDecimalSeparator).Replace("-", format.NegativeSign), StringUtils.BytesToString(bytes));
    }

    [Theory]
    [InlineData("1.05:07:00", "1d 5h")]
    [InlineData("01:30:00", "1h 30m")]
    [InlineData("00:02:03", "2m 3s")]
    [InlineData("00:00:59.9", "59s")]
    public void Durations_are_written_in_two_units(string duration, string expected) =>
        Assert.Equal(expected, StringUtils.ToSimpleTimeString(TimeSpan.Parse(duration, CultureInfo.InvariantCulture)));

    [Theory]
    [InlineData("Level12", "level*", true)]
    [InlineData("ab", "a?c", false)]
    [InlineData("a\nb", "A?b", true)]
    [InlineData("a.b", "a.b", true)]
    [InlineData("axb", "a.b", false)]
    [InlineData("ab", "a", false)]
    public void Patterns_have_to_match_the_whole_text(string text, string pattern, bool like) => Assert.Equal(like, text.Like(pattern));

    [Fact]
    public void Characters_are_counted_as_a_reader_sees_them()
    {
        const string text = "e\u0301👍z";
        Assert.Equal(3, text.GetLengthUnicode());
        Assert.Equal("👍z", text.SubstringUnicode(1, 2));
        Assert.Equal([0, 2, -1], new[] { 1, 2, 3 }.Select(nth => "aba".GetNthIndex('a', nth)));
        Assert.Throws<ArgumentOutOfRangeException>(() => "a".GetNthIndex('a', 0));
        Assert.True("".IsDigitsOnly() && "12".IsDigitsOnly() && "äb".IsLettersOnly() && !"1a".IsDigitsOnly());
        Assert.Equal("1, 2", StringUtils.JoinLog(", ", [1, 2]).ToString());
    }
}
