using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>The kit's one clock, and its dates as the services count them: seconds or milliseconds since 1970.</summary>
public static class TimeUtil
{
    public static readonly DateTime Epoch = DateTime.UnixEpoch;

    static readonly Lock overrideDateTimeUtcLockObject = new();
    static DateTime? overrideDateTimeUtc;

    static readonly Lock startTimeLockObject = new();
    static DateTime? startTime;

    /// <summary>Where the kit's dates, delays and timers take their time from; a test sets one that it steps.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>Holds the kit's dates at this time; none lets them go by the clock. Delays and timers run on.</summary>
    public static DateTime? OverrideDateTimeUtc
    {
        get { lock (overrideDateTimeUtcLockObject) return overrideDateTimeUtc; }
        set { lock (overrideDateTimeUtcLockObject) overrideDateTimeUtc = value; }
    }

    /// <summary>Seconds since the first time that somebody asked.</summary>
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

    /// <summary>Whole seconds, cut off towards 1970.</summary>
    public static long DateTimeToTimestamp(DateTime date)
    {
        var seconds = DateTimeToTimestampDouble(date);
        Preconditions.True(seconds is >= long.MinValue and <= long.MaxValue, "double timestamp range");
        return (long)seconds;   // stops at the bounds
    }

    /// <summary>Seconds with their fraction. A date of no known zone counts as local.</summary>
    public static double DateTimeToTimestampDouble(DateTime date) => (date.ToUniversalTime() - Epoch).TotalSeconds;

    public static double DateTimeToMillisecondsTimestamp(DateTime date) => (date.ToUniversalTime() - Epoch).TotalMilliseconds;

    public static DateTime TimestampToDateTime(long timestamp) => TimestampToDateTime((double)timestamp);

    /// <summary>The date to the millisecond.</summary>
    public static DateTime TimestampToDateTime(double timestampInSeconds) => MillisecondsTimestampToDateTime(timestampInSeconds * 1000);

    /// <summary>The nearest date there is; the smallest for what is not a number.</summary>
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
