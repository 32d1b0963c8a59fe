namespace Quarro.Core.Util;

/// <summary>
/// Creates durations that are rounded to the millisecond, halves away from zero. <see cref="TimeSpan"/> itself would keep the rounding
/// errors of floating-point numbers.
/// </summary>
public static class Duration
{
    public static TimeSpan FromSeconds(double seconds) => FromMilliseconds(seconds * 1000);

    public static TimeSpan FromMilliseconds(double milliseconds) =>
        TimeSpan.FromMilliseconds(Math.Round(milliseconds, MidpointRounding.AwayFromZero));
}
