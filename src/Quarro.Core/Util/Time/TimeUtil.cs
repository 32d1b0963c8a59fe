using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>The clock of the kit, and conversions between dates and timestamps in seconds or milliseconds since 1970.</summary>
public static class TimeUtil
{
    public static readonly DateTime Epoch = DateTime.UnixEpoch;

    static readonly Lock overrideDateTimeUtcLockObject = new();
    static DateTime? overrideDateTimeUtc;

    static readonly Lock startTimeLockObject = new();
    static DateTime? startTime;

    /// <summary>The source of time for the kit's dates, delays and timers. Tests set one that they step.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>Fixes the kit's current date at this time; null follows the clock. Delays and timers are not affected.</summary>
    public static DateTime? OverrideDateTimeUtc
    {
        get { lock (overrideDateTimeUtcLockObject) return overrideDateTimeUtc; }
        set { lock (overrideDateTimeUtcLockObject) overrideDateTimeUtc = value; }
    }

    /// <summary>The seconds since this property was first read.</summary>
    public static float CurrentTime
    {
        get
        {
            lock (startTimeLockObject)
            {
                startTime ??= CurrentDateTime();
                return (float)(CurrentDateTime() - startTime.Value).TotalSeconds;
            }
        }
    }

    public static DateTime CurrentDateTime() => OverrideDateTimeUtc ?? Clock.GetUtcNow().UtcDateTime;

    public static long CurrentTimestamp() => DateTimeToTimestamp(CurrentDateTime());

    public static double CurrentTimestampDouble() => DateTimeToTimestampDouble(CurrentDateTime());

    /// <summary>Returns whole seconds, without the fraction.</summary>
    public static long DateTimeToTimestamp(DateTime date)
    {
        var seconds = DateTimeToTimestampDouble(date);
        Preconditions.True(seconds is >= long.MinValue and <= long.MaxValue, "double timestamp range");
        return (long)seconds;   // limits the value to the range of the type
    }

    /// <summary>Returns seconds with their fraction. A date without a time zone counts as local time.</summary>
    public static double DateTimeToTimestampDouble(DateTime date) => (date.ToUniversalTime() - Epoch).TotalSeconds;

    public static double DateTimeToMillisecondsTimestamp(DateTime date) => (date.ToUniversalTime() - Epoch).TotalMilliseconds;

    public static DateTime TimestampToDateTime(long timestamp) => TimestampToDateTime((double)timestamp);

    /// <summary>Returns the date, rounded to the millisecond.</summary>
    public static DateTime TimestampToDateTime(double timestampInSeconds) => MillisecondsTimestampToDateTime(timestampInSeconds * 1000);

    /// <summary>Returns the date, limited to the range of <see cref="DateTime"/>. NaN returns the smallest date.</summary>
    public static DateTime MillisecondsTimestampToDateTime(double timestamp)
    {
        const long lowest = long.MinValue / TimeSpan.TicksPerMillisecond, highest = long.MaxValue / TimeSpan.TicksPerMillisecond;
        if (!Preconditions.False(timestamp <= lowest || double.IsNaN(timestamp), "timestamp min ms")) return Smallest;
        if (!Preconditions.False(timestamp >= highest, "timestamp max ms")) return Largest;

        var ticks = Duration.FromMilliseconds(timestamp).Ticks;
        if (!Preconditions.False(ticks >= DateTime.MaxValue.Ticks - Epoch.Ticks, "timestamp max ticks")) return Largest;

        return ticks < -Epoch.Ticks ? Smallest : Epoch.AddTicks(ticks);
    }

    static DateTime Smallest => DateTime.SpecifyKind(DateTime.MinValue, DateTimeKind.Utc);

    static DateTime Largest => DateTime.SpecifyKind(DateTime.MaxValue, DateTimeKind.Utc);
}
