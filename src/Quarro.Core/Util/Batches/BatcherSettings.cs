namespace Quarro.Core.Util;

/// <param name="interval">In seconds.</param>
public class BatcherSettings(int maxQueuedJobs, int maxConcurrentBatches, int maxBatchSize, float interval, int maxRetries)
{
    /// <summary>The size of the queue. When it is full, adding a job drops the oldest one.</summary>
    public int MaxQueuedJobs { get; set; } = maxQueuedJobs;

    /// <summary>The number of batches that the runner may be sending at the same time.</summary>
    public int MaxConcurrentBatches { get; set; } = maxConcurrentBatches;

    /// <summary>The number of jobs in a full batch, which is sent without waiting for the interval.</summary>
    public int MaxBatchSize { get; set; } = maxBatchSize;

    /// <summary>The number of counted retries after which a job is dropped.</summary>
    public int MaxRetries { get; set; } = maxRetries;

    public TimeSpan IntervalTimeSpan { get; set; } = Duration.FromSeconds(interval);
}
