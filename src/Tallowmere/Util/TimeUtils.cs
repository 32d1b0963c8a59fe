namespace Tallowmere.Util;

/// <summary>Dates as Unix milliseconds, for the code that keeps time as such.</summary>
public static class TimeUtils
{
    public static readonly DateTime UnixEpoch = DateTime.UnixEpoch;

    /// <summary>Takes the date as it stands, whatever zone it is marked with.</summary>
    public static long DateTimeToUnixTimeStamp(DateTime time) => (time - UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeStampToDateTime(long milliseconds) => milliseconds is >= TimeStamp.MinMilliSeconds and <= TimeStamp.MaxMilliSeconds
        ? UnixEpoch + new TimeSpan(milliseconds * TimeSpan.TicksPerMillisecond)
        : throw new OverflowException("TimeSpan overflowed because the duration is too long.");
}
