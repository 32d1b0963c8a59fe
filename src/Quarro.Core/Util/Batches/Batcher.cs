using System.Collections.Concurrent;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>
/// Collects jobs and passes them to a runner in batches. On each heartbeat, it sends jobs if there are enough for a full batch or the
/// interval has passed; after an uncounted retry, only the interval counts. <see cref="OnJobDropped"/> reports jobs that are dropped. Jobs
/// may be added on any thread.
/// </summary>
public class Batcher<TJob> : IDisposable
{
    static readonly DateTime longAgo = DateTime.UnixEpoch;

    readonly BatcherSettings settings;
    readonly RunJobRetryTypeDelegate<TJob> runJob;
    readonly IHeartBeat heartBeat;

    /// <summary>The waiting jobs that a pass of <see cref="ProcessQueue"/> has set aside to send. They are older than the <see cref="queuedJobs"/>.</summary>
    readonly ConcurrentQueue<QueuedJob> setAside = new();

    /// <summary>
    /// The waiting jobs that were added since that pass began. The pass ignores them; otherwise a runner that returns its jobs at once would
    /// keep it busy for ever.
    /// </summary>
    readonly ConcurrentQueue<QueuedJob> queuedJobs = new();

    int numRunning;
    int updating;   // 1 while ProcessQueue runs
    volatile bool isRefused;   // since an uncounted retry: the runner cannot send now, so a full batch waits for the interval, too
    bool disposed;

    public Batcher(IHeartBeat heartBeat, RunJobRetryTypeDelegate<TJob> runJob, BatcherSettings? settings = null)
    {
        (this.heartBeat, this.runJob, this.settings) = (heartBeat, runJob, settings ?? new(64000, 16, 2000, 5, 3));
        if (Preconditions.NotNull(heartBeat, "heartBeat") & Preconditions.NotNull(runJob, "runJob")) heartBeat.HeartBeat += Update;
        else disposed = true;
    }

    public Batcher(IHeartBeat heartBeat, RunJobDelegate<TJob> runJob, BatcherSettings? settings = null)
        : this(heartBeat, runJob is null ? null! : (jobs, answer) => runJob(jobs, () => answer(BatchRetryType.None)), settings) { }

    public Batcher(IHeartBeat heartBeat, RunJobRetryDelegate<TJob> runJob, BatcherSettings? settings = null)
        : this(heartBeat, runJob is null ? null! : (jobs, answer) => runJob(jobs, retry => answer(retry ? BatchRetryType.CountedRetry : BatchRetryType.None)), settings) { }

    public event EventHandler<JobDroppedEventArgs<TJob>>? OnJobDropped;

    /// <summary>Raised before a batch is sent. Listeners may cancel jobs in it.</summary>
    public event EventHandler<JobBatchEventArgs<TJob>>? OnBeforeBatch;

    public bool IsPaused { get; private set; }

    public DateTime TimeOfLastBatch { get; private set; } = longAgo;

    public int QueuedJobs => CheckNotDisposed() ? setAside.Count + queuedJobs.Count : 0;

    /// <summary>The jobs in the queue, oldest first, without those that the runner is sending.</summary>
    public IReadOnlyList<TJob> WaitingJobs => CheckNotDisposed() ? [.. setAside.Concat(queuedJobs).Select(static queued => queued.Job)] : [];

    public int MaxQueuedJobs
    {
        get => CheckNotDisposed() ? settings.MaxQueuedJobs : 0;
        set { if (CheckNotDisposed() & Preconditions.True(value > 0, "value > 0")) settings.MaxQueuedJobs = value; }
    }

    public int MaxConcurrentBatches
    {
        get => CheckNotDisposed() ? settings.MaxConcurrentBatches : 0;
        set { if (CheckNotDisposed() & Preconditions.True(value > 0, "value > 0")) settings.MaxConcurrentBatches = value; }
    }

    public int MaxBatchSize
    {
        get => CheckNotDisposed() ? settings.MaxBatchSize : 0;
        set { if (CheckNotDisposed() & Preconditions.True(value > 0, "value > 0")) settings.MaxBatchSize = value; }
    }

    public int MaxRetries
    {
        get => CheckNotDisposed() ? settings.MaxRetries : 0;
        set { if (CheckNotDisposed() & Preconditions.True(value >= 0, "value >= 0")) settings.MaxRetries = value; }
    }

    public TimeSpan IntervalTimeSpan
    {
        get => CheckNotDisposed() ? settings.IntervalTimeSpan : TimeSpan.Zero;
        set { if (CheckNotDisposed() & Preconditions.True(value >= TimeSpan.Zero, "value >= TimeSpan.Zero")) settings.IntervalTimeSpan = value; }
    }

    public void Add(TJob job)
    {
        if (CheckNotDisposed()) Enqueue(new(job));
    }

    public void Add(IEnumerable<TJob> jobs)
    {
        if (!(CheckNotDisposed() & Preconditions.NotNull(jobs, "jobs"))) return;
        foreach (var job in jobs) Add(job);
    }

    /// <summary>Sends the waiting jobs now, even while paused, in as many batches as <see cref="MaxConcurrentBatches"/> allows.</summary>
    public void SendBatchImmediately()
    {
        if (!CheckNotDisposed()) return;
        TimeOfLastBatch = longAgo;
        ProcessQueue(ignorePaused: true);
    }

    /// <summary>Stops sending on heartbeats. <see cref="SendBatchImmediately"/> still works.</summary>
    public void Pause() => IsPaused = true;

    public void Resume() => IsPaused = false;

    /// <summary>Sends the jobs that are due, unless paused. Called on each heartbeat.</summary>
    public void Update()
    {
        if (CheckNotDisposed() && !IsPaused) ProcessQueue(ignorePaused: false);
    }

    /// <summary>
    /// Removes the waiting jobs and returns them in batches. They are neither sent nor reported as dropped. Returns none while the runner
    /// has <see cref="MaxConcurrentBatches"/> to send.
    /// </summary>
    public IEnumerator<IEnumerable<TJob>> DrainBatches()
    {
        if (!CheckNotDisposed()) yield break;
        while (numRunning < settings.MaxConcurrentBatches && PrepareBatch(TryTakeOldest) is { Count: > 0 } batch) yield return ToJobs(batch);
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing) heartBeat.HeartBeat -= Update;
        disposed = true;
    }

    delegate bool Take(out QueuedJob? job);

    bool CheckNotDisposed() => Preconditions.False(disposed, "disposed");

    void Enqueue(QueuedJob job)
    {
        // Jobs that a running pass has set aside are about to be sent, so they neither count nor are dropped.
        var passing = Volatile.Read(ref updating) != 0;
        while (queuedJobs.Count + (passing ? 0 : setAside.Count) >= settings.MaxQueuedJobs
               && (passing ? queuedJobs.TryDequeue(out var oldest) : TryTakeOldest(out oldest)))
            Drop(oldest!, JobDroppedCause.QueueSizeExceeded);
        queuedJobs.Enqueue(job);
    }

    bool TryTakeOldest(out QueuedJob? job) => setAside.TryDequeue(out job) || queuedJobs.TryDequeue(out job);

    void ProcessQueue(bool ignorePaused)
    {
        if (Interlocked.Exchange(ref updating, 1) != 0) return;   // a pass is running, and a listener or the runner has called this from it
        try
        {
            var now = TimeUtil.CurrentDateTime();
            if (!IsDue(now)) return;

            isRefused = false;
            for (var left = queuedJobs.Count; left > 0 && queuedJobs.TryDequeue(out var job); left--) setAside.Enqueue(job);
            var hasSent = false;
            while (numRunning < settings.MaxConcurrentBatches && (ignorePaused || !IsPaused) && !isRefused
                   && PrepareBatch(setAside.TryDequeue) is { Count: > 0 } batch)
            {
                Send(batch);
                hasSent = true;
            }
            if (hasSent) TimeOfLastBatch = now;
            while (isRefused && setAside.TryDequeue(out var job)) queuedJobs.Enqueue(job);   // added behind the batch that the runner returned
        }
        finally { Volatile.Write(ref updating, 0); }
    }

    bool IsDue(DateTime now)
    {
        var waiting = setAside.Count + queuedJobs.Count;
        if (waiting == 0) return false;
        var passed = now - TimeOfLastBatch;
        return (waiting >= settings.MaxBatchSize && !isRefused) || passed >= settings.IntervalTimeSpan
            || passed < TimeSpan.Zero;   // the clock was set back: it may take years to catch up
    }

    List<QueuedJob> PrepareBatch(Take take)
    {
        var batch = new List<QueuedJob>();
        do
        {
            if (!take(out var job)) break;
            batch.Add(job!);
        }
        while (batch.Count < settings.MaxBatchSize);
        return batch;
    }

    static IEnumerable<TJob> ToJobs(List<QueuedJob> batch) => batch.ConvertAll(static queued => queued.Job);

    void Send(List<QueuedJob> batch)
    {
        try
        {
            if (OnBeforeBatch is { } listeners)
            {
                var cancelable = batch.ConvertAll(static queued => new CancelableJob<TJob>(queued.Job));
                listeners(this, new(cancelable));
                batch = FilterOutCanceledJobs(batch, cancelable);
            }
        }
        catch (Exception e)
        {
            LogFailure(e);
            Retry(batch, counted: true);
            return;
        }
        if (batch.Count > 0) RunBatch(batch);
    }

    List<QueuedJob> FilterOutCanceledJobs(List<QueuedJob> batch, List<CancelableJob<TJob>> cancelable)
    {
        var kept = new List<QueuedJob>(batch.Count);
        foreach (var (queued, seen) in batch.Zip(cancelable))
            if (seen.IsCanceled) Drop(queued, JobDroppedCause.Canceled, seen.CancelReason);
            else kept.Add(queued);
        return kept;
    }

    void RunBatch(List<QueuedJob> batch)
    {
        var answered = 0;
        Interlocked.Increment(ref numRunning);
        try { runJob(ToJobs(batch), Answer); }
        catch (Exception e)
        {
            LogFailure(e);
            Answer(BatchRetryType.CountedRetry);
        }

        void Answer(BatchRetryType retry)
        {
            if (Interlocked.Exchange(ref answered, 1) != 0) return;
            if (retry == BatchRetryType.UncountedRetry) isRefused = true;
            if (retry != BatchRetryType.None) Retry(batch, counted: retry == BatchRetryType.CountedRetry);
            Interlocked.Decrement(ref numRunning);
        }
    }

    void Retry(List<QueuedJob> batch, bool counted)
    {
        if (disposed) return;
        foreach (var job in batch)
        {
            if (counted && job.Retries >= settings.MaxRetries)
            {
                Drop(job, JobDroppedCause.MaxRetriesReached);
                continue;
            }
            if (counted) job.Retries++;
            Enqueue(job);
        }
    }

    void Drop(QueuedJob job, JobDroppedCause cause, string? reason = null)
    {
        try { OnJobDropped?.Invoke(this, new(job.Job, cause, reason)); }
        catch (Exception e) { LogFailure(e); }
    }

    /// <summary>Logs an exception instead of throwing it, because it would skip the other handlers of the heartbeat.</summary>
    static void LogFailure(Exception e) => Log<BatcherSettings>.Error<Exception>("A listener or the runner of a batcher has failed: {0}", e);

    /// <summary>A waiting job and the number of its counted retries.</summary>
    sealed class QueuedJob(TJob job)
    {
        public TJob Job => job;
        public int Retries { get; set; }
    }
}
