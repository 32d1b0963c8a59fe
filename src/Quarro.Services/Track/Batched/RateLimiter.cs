using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>Limits how many items may pass within a period. Thread-safe.</summary>
sealed class RateLimiter
{
    readonly Lock windowLock = new();
    readonly Queue<(int Count, DateTime Timestamp)> passed = new();
    int total;

    /// <summary>Returns how many of the new items exceed the limit, and counts the others as passed. Returns 0 if there is no period or no limit.</summary>
    public int CheckFloodControl(int count, int max, TimeSpan floodTime)
    {
        if (floodTime <= TimeSpan.Zero) return 0;

        lock (windowLock)
        {
            var now = TimeUtil.CurrentDateTime();
            while (passed.TryPeek(out var oldest) && (oldest.Timestamp < now - floodTime || oldest.Timestamp > now))   // a time in the future means that the clock was set back
                total -= passed.Dequeue().Count;

            var excess = max < 1 ? 0 : Math.Clamp(total + count - max, 0, count);
            if (count > excess) passed.Enqueue((count - excess, now));
            total += count - excess;
            return excess;
        }
    }
}
