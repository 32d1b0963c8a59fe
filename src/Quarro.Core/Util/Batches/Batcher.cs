using System.Collections.Concurrent;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>
/// Collects jobs and hands them to a runner in batches: at a beat, when a full batch waits or the interval has passed. After an
/// uncounted retry only the interval counts. Jobs leave it only by being sent, drained or dropped, and every drop is told. They
/// may be added on any thread.
/// </summary>
public class Batcher<TJob> : IDisposable
{
    static readonly DateTime longAgo = DateTime.UnixEpoch;

    readonly BatcherSettings settings;
    readonly RunJobRetryTypeDelegate<TJob> runJob;
    readonly IHeartBeat heartBeat;

    // What waits, oldest first: jobs that a pass has set aside to send, then those added since. A pass leaves the latter alone,
    // or a runner that hands its jobs back at once would keep it busy for ever.
    readonly ConcurrentQueue<QueuedJob> setAside = new(), queuedJobs = new();

    int numRunning;
    int updating;   // 1 while a pass runs
    volatile bool isRefused;   // the runner gave a batch back uncounted: it can send nothing now, so nothing hurries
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

    /// <summary>
    /// The jobs that nobody has in hand, oldest first. A runner that asks gets those which are left behind the batch it was given.
    /// </summary>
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

    /// <summary>Sends what waits, also while paused, as far as the runner may take more batches.</summary>
    public void SendBatchImmediately()
    {
        if (!CheckNotDisposed()) return;
        TimeOfLastBatch = longAgo;
        ProcessQueue(ignorePaused: true);
    }

    /// <summary>From the next beat on, only <see cref="SendBatchImmediately"/> sends.</summary>
    public void Pause() => IsPaused = true;

    public void Resume() => IsPaused = false;

    /// <summary>What each beat does.</summary>
    public void Update()
    {
        if (CheckNotDisposed() && !IsPaused) ProcessQueue(ignorePaused: false);
    }

    /// <summary>Takes the waiting jobs out, batch by batch. They are the caller's from then on: nobody else is told of them.</summary>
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
        // What a pass has set aside is on its way out: it neither counts nor is dropped.
        var passing = Volatile.Read(ref updating) != 0;
        while (queuedJobs.Count + (passing ? 0 : setAside.Count) >= settings.MaxQueuedJobs
               && (passing ? queuedJobs.TryDequeue(out var oldest) : TryTakeOldest(out oldest)))
            Drop(oldest!, JobDroppedCause.QueueSizeExceeded);
        queuedJobs.Enqueue(job);
    }

    bool TryTakeOldest(out QueuedJob? job) => setAside.TryDequeue(out job) || queuedJobs.TryDequeue(out job);

    void ProcessQueue(bool ignorePaused)
    {
        if (Interlocked.Exchange(ref updating, 1) != 0) return;   // a listener or a runner asks for a pass within the pass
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
            while (isRefused && setAside.TryDequeue(out var job)) queuedJobs.Enqueue(job);   // stays behind what was given back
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

    /// <summary>Nothing is thrown out of a beat, or it would skip everyone behind the batcher.</summary>
    static void LogFailure(Exception e) => Log<BatcherSettings>.Error<Exception>("A listener or the runner of a batcher has failed: {0}", e);

    /// <summary>A job keeps its count while it is sent again and again.</summary>
    sealed class QueuedJob(TJob job)
    {
        public TJob Job => job;
        public int Retries { get; set; }
    }
}
