using Microsoft.Extensions.Time.Testing;
using Quarro.Core.Util;

namespace Quarro.Core.Tests;

/// <summary>Classes that set the kit's clock run when nothing else does: there is only one.</summary>
[CollectionDefinition(nameof(KitClock), DisableParallelization = true)]
public sealed class KitClock : IDisposable
{
    readonly SetClock time = new();

    public KitClock() => TimeUtil.Clock = time;

    /// <summary>The date; setting it ends no delay, as when somebody sets the computer's clock.</summary>
    public DateTime Now
    {
        get => TimeUtil.CurrentDateTime();
        set => time.Set(value);
    }

    /// <summary>Lets time pass, and runs what was due by then.</summary>
    public void Pass(double seconds) => time.Advance(TimeSpan.FromSeconds(seconds));

    public void Dispose() => TimeUtil.Clock = TimeProvider.System;

    /// <summary>Its time stamps go on evenly, whatever the date.</summary>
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
