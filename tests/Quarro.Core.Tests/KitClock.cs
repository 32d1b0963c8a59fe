using Quarro.Core.Util;

namespace Quarro.Core.Tests;

/// <summary>Classes that set the kit's clock run when nothing else does: there is only one.</summary>
[CollectionDefinition(nameof(KitClock), DisableParallelization = true)]
public sealed class KitClock : IDisposable
{
    public KitClock() => Now = new DateTime(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public DateTime Now
    {
        get => TimeUtil.CurrentDateTime();
        set => TimeUtil.OverrideDateTimeUtc = value;
    }

    public void Pass(double seconds) => Now += TimeSpan.FromSeconds(seconds);

    public void Dispose() => TimeUtil.OverrideDateTimeUtc = null;
}
