using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Assigns the numbers of a storage's batches. Numbers are reused in a cycle, except for those of batches that have not ended.</summary>
sealed class BatchNumbers(BatcherSettings settings)
{
    readonly HashSet<int> openBatches = [];

    /// <summary>The number of the batch that is being filled.</summary>
    public int Current { get; private set; }

    /// <summary>Begins the next batch, and returns the number of the previous one.</summary>
    public int Begin()
    {
        var closed = Current;
        openBatches.Add(closed);
        for (Current = closed < settings.MaxConcurrentBatches ? closed + 1 : 0; openBatches.Contains(Current);) Current++;
        return closed;
    }

    public void End(int number) => openBatches.Remove(number);
}
