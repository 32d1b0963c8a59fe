using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>The numbers of a storage's batches. They go round, and pass over those of batches that have not ended.</summary>
sealed class BatchNumbers(BatcherSettings settings)
{
    readonly HashSet<int> begun = [];

    /// <summary>That of the batch that is being filled.</summary>
    public int Current { get; private set; }

    /// <summary>Gives the number of the batch that was filled until now.</summary>
    public int Begin()
    {
        var closed = Current;
        begun.Add(closed);
        for (Current = closed < settings.MaxConcurrentBatches ? closed + 1 : 0; begun.Contains(Current);) Current++;
        return closed;
    }

    public void End(int number) => begun.Remove(number);
}
