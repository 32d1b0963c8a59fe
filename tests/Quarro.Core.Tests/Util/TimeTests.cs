/*
 * Checks conversion between dates and Unix timestamps, and that the current time follows a
 * simulated clock or an override. The collection is the one TimerTests uses, so xUnit does not run
 * the two classes in parallel while they replace the clock.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

[Collection(nameof(KitClock))]
public class TimeTests
{
    /// <summary>
    /// RoundtripKind keeps a date ending in Z as UTC; by default Parse would convert it to local
    /// time.
    /// </summary>
    static DateTime Utc(string text) => DateTime.Parse(text, null, System.Globalization.DateTimeStyles.RoundtripKind);

    /// <summary>
    /// Fractions are cut towards zero, so half a second before 1970 gives 0 and not -1.
    /// </summary>
    [Theory]
    [InlineData("1970-01-01T00:00:00Z", 0), InlineData("1969-12-31T23:59:59.5Z", 0), InlineData("1970-01-01T01:00:00Z", 3600)]
    public void Dates_are_converted_to_timestamps_in_whole_seconds(string date, long timestamp)
    {
        Assert.Equal(timestamp, TimeUtil.DateTimeToTimestamp(Utc(date)));
        Assert.Equal(TimeUtil.DateTimeToTimestampDouble(Utc(date)), TimeUtil.DateTimeToTimestampDouble(Utc(date).ToLocalTime()));
    }

    /// <summary>
    /// Times are rounded to milliseconds, so 1.0005 becomes 1.001. Values out of range are clamped:
    /// 1e12 seconds is more than a TimeSpan can hold, while -1e11 would fit one but lies before
    /// year 1. NaN gives the earliest date.
    /// </summary>
    [Theory]
    [InlineData(0, "1970-01-01T00:00:00Z"), InlineData(1.0005, "1970-01-01T00:00:01.001Z"), InlineData(-1, "1969-12-31T23:59:59Z")]
    [InlineData(1e15, "9999-12-31T23:59:59.9999999Z"), InlineData(1e12, "9999-12-31T23:59:59.9999999Z"), InlineData(double.PositiveInfinity, "9999-12-31T23:59:59.9999999Z")]
    [InlineData(-1e15, "0001-01-01T00:00:00Z"), InlineData(-1e11, "0001-01-01T00:00:00Z"), InlineData(double.NaN, "0001-01-01T00:00:00Z")]
    public void Timestamps_are_converted_to_the_nearest_possible_date(double timestamp, string date)
    {
        var read = TimeUtil.TimestampToDateTime(timestamp);
        // Equality of DateTime ignores Kind, so it is compared separately.
        Assert.Equal((Utc(date), DateTimeKind.Utc), (read, read.Kind));
    }

    [Fact]
    public void All_dates_follow_the_clock_unless_they_are_overridden()
    {
        using var clock = new KitClock { Now = Utc("1970-01-02T00:00:00Z") };
        Assert.Equal(86400, TimeUtil.CurrentTimestamp());

        var before = TimeUtil.CurrentTime;
        clock.Pass(4096);   // CurrentTime may count from a time years away, where a float is exact only to minutes
        Assert.InRange(TimeUtil.CurrentTime - before, 4000, 4200);

        TimeUtil.OverrideDateTimeUtc = Utc("2000-01-01T00:00:00Z");
        // The override hides this second but does not stop it: 4096 + 1 seconds after midnight is
        // the 01:08:17 expected below.
        clock.Pass(1);
        Assert.Equal("2000-01-01 00:00:00Z", $"{clock.Now:u}");
        TimeUtil.OverrideDateTimeUtc = null;
        Assert.Equal("1970-01-02 01:08:17Z", $"{clock.Now:u}");
    }
}
