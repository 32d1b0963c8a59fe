using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>Counts what has passed within the last while. Any thread may ask.</summary>
sealed class FloodWindow
{
    readonly Lock windowLock = new();
    readonly Queue<(int Count, DateTime Timestamp)> passed = new();
    int total;

    /// <summary>Gives how many of these are too many; the others have passed. Without a time or a limit, none are.</summary>
    public int CheckFloodControl(int count, int max, TimeSpan floodTime)
    {
        if (floodTime <= TimeSpan.Zero) return 0;

        lock (windowLock)
        {
            var now = TimeUtil.CurrentDateTime();
            while (passed.TryPeek(out var oldest) && (oldest.Timestamp < now - floodTime || oldest.Timestamp > now))   // the clock was set back
                total -= passed.Dequeue().Count;

            var excess = max < 1 ? 0 : Math.Clamp(total + count - max, 0, count);
            if (count > excess) passed.Enqueue((count - excess, now));
            total += count - excess;
            return excess;
        }
    }
}
