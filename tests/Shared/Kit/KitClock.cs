using Microsoft.Extensions.Time.Testing;
using Quarro.Core.Util;

namespace Quarro.Core.Tests;

/// <summary>
/// Replaces the kit's clock by one that the test advances. The whole program shares it, so the test classes that use it do not run in
/// parallel with others.
/// </summary>
[CollectionDefinition(nameof(KitClock), DisableParallelization = true)]
public sealed class KitClock : IDisposable
{
    readonly SetClock time = new();

    public KitClock() => TimeUtil.Clock = time;

    /// <summary>The current date. Setting it completes no delays, like setting the clock of a computer.</summary>
    public DateTime Now
    {
        get => TimeUtil.CurrentDateTime();
        set => time.Set(value);
    }

    /// <summary>Advances the clock, and runs the timers that are due.</summary>
    public void Pass(double seconds) => time.Advance(TimeSpan.FromSeconds(seconds));

    public void Dispose() => TimeUtil.Clock = TimeProvider.System;

    /// <summary>A clock whose time stamps do not jump when the date is set.</summary>
    sealed class SetClock() : FakeTimeProvider(new(2026, 1, 1, 0, 0, 0, TimeSpan.Zero))
    {
        TimeSpan shift;

        public void Set(DateTimeOffset date)
        {
            shift += date - GetUtcNow();
            AdjustTime(date);
        }

        public override long GetTimestamp() => base.GetTimestamp() - shift.Ticks;
    }
}
