namespace Quarro.Core.Util;

/// <summary>
/// What the batcher does with a batch when the runner has finished: nothing more, or send it again. An uncounted retry does not count
/// towards the job's limit.
/// </summary>
public enum BatchRetryType
{
    None = 0,
    CountedRetry = 1,
    UncountedRetry = 2,
}

public enum JobDroppedCause
{
    QueueSizeExceeded = 0,
    MaxRetriesReached = 1,
    Canceled = 2,
}

/// <summary>Sends a batch, then calls back once, on any thread, with whether to send it again and whether that retry counts.</summary>
public delegate void RunJobRetryTypeDelegate<T>(IEnumerable<T> jobs, Action<BatchRetryType> callbackWithRetry);

/// <summary>Sends a batch, then calls back with whether to send it again, as a counted retry.</summary>
public delegate void RunJobRetryDelegate<T>(IEnumerable<T> jobs, Action<bool> callbackWithRetry);

/// <summary>Sends a batch, then calls back. The batch is never sent again.</summary>
public delegate void RunJobDelegate<T>(IEnumerable<T> jobs, Action callback);

/// <summary>A job about to be sent, which a listener may cancel.</summary>
public class CancelableJob<TJob>(TJob job)
{
    public TJob Job { get; } = job;
    public bool IsCanceled { get; set; }
    public string? CancelReason { get; set; }
}

public class JobBatchEventArgs<TJob>(IEnumerable<CancelableJob<TJob>> jobs) : EventArgs
{
    public IEnumerable<CancelableJob<TJob>> Jobs { get; } = jobs;
}

public class JobDroppedEventArgs<TJob>(TJob job, JobDroppedCause cause, string? cancelReason) : EventArgs
{
    public TJob Job { get; } = job;
    public JobDroppedCause Cause { get; } = cause;

    /// <summary>The reason of the listener that cancelled the job, if it gave one.</summary>
    public string? CancelReason { get; } = cancelReason;
}
