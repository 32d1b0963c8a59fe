namespace Quarro.Core.Util;

/// <param name="interval">In seconds.</param>
public class BatcherSettings(int maxQueuedJobs, int maxConcurrentBatches, int maxBatchSize, float interval, int maxRetries)
{
    /// <summary>Adding beyond it drops the oldest job.</summary>
    public int MaxQueuedJobs { get; set; } = maxQueuedJobs;

    /// <summary>How many batches the runner may have in hand.</summary>
    public int MaxConcurrentBatches { get; set; } = maxConcurrentBatches;

    /// <summary>So many waiting jobs are sent without waiting for the interval.</summary>
    public int MaxBatchSize { get; set; } = maxBatchSize;

    /// <summary>How often a job is sent again when the runner asks for a counted retry.</summary>
    public int MaxRetries { get; set; } = maxRetries;

    public TimeSpan IntervalTimeSpan { get; set; } = Duration.FromSeconds(interval);
}
