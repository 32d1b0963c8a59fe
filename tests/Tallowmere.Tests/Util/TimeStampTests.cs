using System.Globalization;
using Tallowmere.Progress;
using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

public class TimeStampTests
{
    const long Day = TimeStamp.TicksPerDay, Second = TimeStamp.TicksPerSecond;

    [Theory]
    [InlineData(0, "1970-01-01 00:00:00.0000000", "1970-01-01 00:00:00")]
    [InlineData(15, "1970-01-01 00:00:00.0000015", "1970-01-01 00:00:00.0000015")]
    [InlineData(Second, "1970-01-01 00:00:01.0000000", "1970-01-01 00:00:01")]
    [InlineData(-Day, "1969-12-31 00:00:00.0000000", "1969-12-31 00:00:00")]
    public void Stamps_are_written_as_utc_dates_and_read_back(long ticks, string text, string json)
    {
        var stamp = new TimeStamp(ticks);
        Assert.Equal(text, stamp.ToString());
        Assert.Equal($"\"{json}\"", JsonUtils.SerializeAsString(stamp));
        Assert.Equal(stamp, TimeStamp.Parse(text));
        Assert.Equal(stamp, JsonUtils.DeserializeFromString<TimeStamp>($"\"{json}\""));
    }

    [Theory]
    [InlineData("\"2020-05-17\"", "2020-05-17 00:00:00.0000000")]
    [InlineData("\"2020-05-17 08:30:00.25\"", "2020-05-17 08:30:00.2500000")]
    [InlineData("\"12345\"", "1970-01-01 00:00:00.0012345")]
    [InlineData("12345", "1970-01-01 00:00:00.0012345")]
    [InlineData("12345.9", "1970-01-01 00:00:00.0012345")]
    [InlineData("null", "1970-01-01 00:00:00.0000000")]
    [InlineData("true", "1970-01-01 00:00:00.0000000")]
    [InlineData("[7]", "1970-01-01 00:00:00.0000000")]
    public void Json_holds_a_date_or_a_number_of_ticks(string json, string expected) =>
        Assert.Equal([expected, "1970-01-01 00:00:00.0000008"], JsonUtils.DeserializeFromString<TimeStamp[]>($"[{json},8]")!.Select(static stamp => stamp.ToString()));

    [Theory]
    [InlineData("\"2020-05-17T08:30:00\"")]
    [InlineData("\"\"")]
    [InlineData("\"٣\"")]
    public void Other_texts_in_json_are_refused(string json) =>
        Assert.Throws<FormatException>(() => JsonUtils.DeserializeFromString<TimeStamp>(json));

    [Fact]
    public void Date_and_time_properties_are_in_UTC()
    {
        var stamp = new TimeStamp(new DateTime(2021, 3, 4, 5, 6, 7, 89, DateTimeKind.Utc));
        Assert.Equal((18690, 5, 6, 7, 89), (stamp.Days, stamp.Hours, stamp.Minutes, stamp.Seconds, stamp.Milliseconds));
        Assert.Equal((2021, 63, 10, DayOfWeek.Thursday), (stamp.Year, stamp.DayOfYear, stamp.WeekNumber, stamp.DayOfWeek));
        Assert.Equal(-2, new TimeStamp(-2 * Second).Seconds);
        Assert.Equal(0, new TimeStamp(-1).Days);
        Assert.Equal(922337203685477d, TimeStamp.MaxValue.TotalMilliseconds);
    }

    [Fact]
    public void Sums_throw_an_exception_on_overflow_and_differences_wrap_around()
    {
        Assert.Equal(TimeSpan.FromTicks(-1), TimeStamp.MaxValue - TimeStamp.MinValue);
        Assert.Equal(new TimeStamp(Second), TimeStamp.Zero + TimeSpan.FromSeconds(1));
        Assert.Throws<OverflowException>(() => TimeStamp.MaxValue + TimeSpan.FromTicks(1));
        Assert.Throws<ArgumentOutOfRangeException>(() => TimeStamp.MaxValue.ToDateTime());
    }

    [Theory]
    [InlineData("2020-05-17 10:00:00 +02:00", true, "2020-05-17 08:00:00.0000000")]
    [InlineData("soon", false, "1970-01-01 00:00:00.0000000")]
    public void Free_texts_are_utc_unless_they_name_a_zone(string text, bool read, string expected)
    {
        Assert.Equal(read, TimeStamp.TryParse(text, out var stamp));
        Assert.Equal(expected, stamp.ToString());
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1234567890123)]
    [InlineData(-1)]
    [InlineData(253402300799999)]
    public void Unix_milliseconds_are_the_same_after_conversion_to_a_date_and_back(long milliseconds) =>
        Assert.Equal(milliseconds, TimeUtils.DateTimeToUnixTimeStamp(TimeUtils.UnixTimeStampToDateTime(milliseconds)));

    [Fact]
    public void Stamps_are_written_and_read_the_same_in_every_language()
    {
        var before = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new("ar-SA");
        try { Stamps_are_written_as_utc_dates_and_read_back(Second, "1970-01-01 00:00:01.0000000", "1970-01-01 00:00:01"); }
        finally { CultureInfo.CurrentCulture = before; }
    }
}
