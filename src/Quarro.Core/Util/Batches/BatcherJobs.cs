namespace Quarro.Core.Util;

/// <summary>What is to become of a batch that the runner is done with.</summary>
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

/// <summary>Sends a batch and answers once, on any thread, with what is to become of it.</summary>
public delegate void RunJobRetryTypeDelegate<T>(IEnumerable<T> jobs, Action<BatchRetryType> callbackWithRetry);

/// <summary>Answers whether the batch is to be sent again, as a counted retry.</summary>
public delegate void RunJobRetryDelegate<T>(IEnumerable<T> jobs, Action<bool> callbackWithRetry);

/// <summary>Answers when it is done; nothing is sent again.</summary>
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

    /// <summary>What the listener gave that canceled the job.</summary>
    public string? CancelReason { get; } = cancelReason;
}
