namespace Tallowmere.Util;

/// <summary>Converts between dates and Unix time in milliseconds.</summary>
public static class TimeUtils
{
    public static readonly DateTime UnixEpoch = DateTime.UnixEpoch;

    /// <summary>Converts a date to Unix time in milliseconds. The date is treated as UTC, whatever its kind is.</summary>
    public static long DateTimeToUnixTimeStamp(DateTime time) => (time - UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeStampToDateTime(long milliseconds) => milliseconds is >= TimeStamp.MinMilliSeconds and <= TimeStamp.MaxMilliSeconds
        ? UnixEpoch + new TimeSpan(milliseconds * TimeSpan.TicksPerMillisecond)
        : throw new OverflowException("TimeSpan overflowed because the duration is too long.");
}
