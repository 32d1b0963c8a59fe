namespace Tallowmere.Tests;

/// <summary>A clock whose time the test sets.</summary>
public sealed class WallClock : TimeProvider
{
    public TimeSpan Time { get; set; }

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch + Time;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => Time.Ticks;
}
