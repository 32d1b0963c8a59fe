namespace Quarro.Core.Util;

/// <summary>Durations from numbers, to the millisecond, halves away from zero. <see cref="TimeSpan"/> itself would keep the dust.</summary>
public static class Duration
{
    public static TimeSpan FromSeconds(double seconds) => FromMilliseconds(seconds * 1000);

    public static TimeSpan FromMilliseconds(double milliseconds) =>
        TimeSpan.FromMilliseconds(Math.Round(milliseconds, MidpointRounding.AwayFromZero));
}
