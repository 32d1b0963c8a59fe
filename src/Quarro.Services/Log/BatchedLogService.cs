using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>
/// Queues log records and performance metrics from any thread, and sends them in batches. A call succeeds as soon as its entry is queued.
/// Each record is also in a file until the service has accepted it; records that this run could not send are sent by the next one.
/// </summary>
public sealed class BatchedLogService : LogServiceBase
{
    public const string BatchModifiersPreferencesKey = "BatchedLogService_batchModifiers";

    /// <summary>
    /// Held while a record is added to the queue and its file, and while a batch is removed from both, so that each record is either in
    /// both or in neither.
    /// </summary>
    readonly Lock queueLock = new();

    readonly ILogService service = null!;
    readonly IBatchedJobStorage<LogEntry>? fileLogStorage;
    readonly IBatchedJobStorage<LogEntry>? fileQueueStorage;
    readonly Batcher<LogEntry> logBatcher = null!;
    readonly Batcher<IPerformanceMetric> performanceBatcher = null!;
    readonly PreferencesBase? prefs;
    Dictionary<string, string> cachedBatchModifiers = [];

    /// <param name="service">Sends the batches. It is disposed together with this service.</param>
    /// <param name="heartBeat">Triggers the sending of batches.</param>
    /// <param name="logSettings">How records are batched; null for the default settings.</param>
    /// <param name="performanceSettings">How metrics are batched; null for the default settings.</param>
    /// <param name="fileLogStorage">Stores the queued records. Null for none.</param>
    /// <param name="fileQueueStorage">
    /// Stores the records that <paramref name="service"/> queues while nobody is signed in; initialised here. Null for none.
    /// </param>
    /// <param name="prefs">Stores the modifiers of the next batch. Null for none.</param>
    public BatchedLogService(
        ILogService service, IHeartBeat heartBeat, BatcherSettings? logSettings, BatcherSettings? performanceSettings,
        IBatchedJobStorage<LogEntry>? fileLogStorage, IBatchedJobStorage<LogEntry>? fileQueueStorage, PreferencesBase? prefs)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(service, "service");
        checks.NotNull(heartBeat, "heartBeat");
        if (!checks.IsSuccessful)
        {
            Dispose();   // all later calls are refused
            return;
        }

        (this.service, this.fileLogStorage, this.fileQueueStorage, this.prefs) = (service, fileLogStorage, fileQueueStorage, prefs);
        logBatcher = new(heartBeat, RunLogJobs, logSettings ?? DefaultSettings);
        performanceBatcher = new(heartBeat, RunPerformanceJobs, performanceSettings ?? DefaultSettings);
        LoadBatchModifiers();
        logBatcher.OnJobDropped += HandleOnJobDropped;
        foreach (var storage in new[] { fileLogStorage, fileQueueStorage }.OfType<IBatchedJobStorage<LogEntry>>())
        {
            storage.OnInsufficientJobStorage += HandleInsufficientJobStorage;
            storage.OnJobLoaded += HandleLogMessagesLoaded;
            storage.Init();
        }
        if (service is not LogServiceBase direct) return;
        direct.BeginLog += RaiseBeginLog;
        direct.BeginLogBatch += RaiseBeginLogBatch;
    }

    public event EventHandler<LogEntryDroppedEventArgs>? OnCallDropped;

    /// <summary>Raised when the disk is full. Records are still sent, but those that are not sent in this run may be lost.</summary>
    public event EventHandler<InsufficientJobStorageArgs<LogEntry>>? OnInsufficientFileStorage;

    internal static BatcherSettings DefaultSettings => new(64000, 16, 2000, 5, 3);

    public override Task<Result> Log(string level, Dictionary<string, string> entry)
    {
        if (ProblemWith(level, entry) is { } problem) return Answer(problem);

        Enqueue([new(level, entry)]);
        return Answer(null);
    }

    public override Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null)
    {
        if (ProblemWith(entries, "entries") is { } problem) return Answer(0, problem);

        if (batchModifiers is { Count: > 0 })
            lock (queueLock)
            {
                foreach (var (name, value) in batchModifiers) cachedBatchModifiers[name] = value;
                SaveBatchModifiers();
            }
        var all = entries.ToList();
        Enqueue(all);
        return Answer(all.Count, null);
    }

    public override Task<Result> LogPerformance(IPerformanceMetric metric)
    {
        if (ProblemWith(metric, "metric") is { } problem) return Answer(problem);

        performanceBatcher.Add(metric);
        return Answer(null);
    }

    public override Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics)
    {
        if (ProblemWith(metrics, "metrics") is { } problem) return Answer(0, problem);

        var all = metrics.ToList();
        performanceBatcher.Add(all);
        return Answer(all.Count, null);
    }

    public void PauseBatchers()
    {
        logBatcher.Pause();
        performanceBatcher.Pause();
    }

    public void ResumeBatchers()
    {
        logBatcher.Resume();
        performanceBatcher.Resume();
    }

    /// <summary>Sends the queued records now, even while paused.</summary>
    public void Flush() => logBatcher.SendBatchImmediately();

    public void ClearCachedModifiers()
    {
        lock (queueLock)
        {
            cachedBatchModifiers = [];
            SaveBatchModifiers();
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (!disposing || service is null) return;

        if (service is LogServiceBase direct)
        {
            direct.BeginLog -= RaiseBeginLog;
            direct.BeginLogBatch -= RaiseBeginLogBatch;
        }
        service.Dispose();
        logBatcher.Dispose();
        (fileLogStorage as IDisposable)?.Dispose();
        (fileQueueStorage as IDisposable)?.Dispose();
        performanceBatcher.Dispose();
    }

    // ---- Records ----

    void Enqueue(List<LogEntry> entries)
    {
        lock (queueLock)
        {
            logBatcher.Add(entries);
            foreach (var entry in entries) fileLogStorage?.Store(entry);
        }
    }

    void RunLogJobs(IEnumerable<LogEntry> jobs, Action<bool> callback)
    {
        var sent = jobs.ToList();
        int batch;
        Dictionary<string, string> modifiers;
        lock (queueLock)
        {
            batch = fileLogStorage is null ? 0 : BeginBatch(fileLogStorage, sent);
            modifiers = cachedBatchModifiers;
            ClearCachedModifiers();
        }
        service.Log(sent, modifiers).Callback(ended =>
        {
            if (IsDisposed) return;   // the next start reads the batch's file
            lock (queueLock)
            {
                FinishLogJobs(sent, ended.IsCompletedSuccessfully ? ended.Result : null, callback);
                fileLogStorage?.EndBatch(batch);
            }
        });
    }

    /// <summary>
    /// Moves the records of a batch to a stored batch of their own, and returns its id. Records have no id, so one that is in two files
    /// would be sent twice.
    /// </summary>
    int BeginBatch(IBatchedJobStorage<LogEntry> storage, List<LogEntry> sent)
    {
        var batch = storage.BeginBatch();
        if (logBatcher.WaitingJobs is not { Count: > 0 } waiting) return batch;

        storage.Store(sent);
        var own = storage.BeginBatch();
        storage.Store(waiting);
        storage.EndBatch(batch);
        return own;
    }

    /// <summary>Stores the records that have to be sent again in the current batch or for the next start, before the file of their batch is deleted.</summary>
    /// <param name="result">Null if the outcome is unknown.</param>
    void FinishLogJobs(List<LogEntry> sent, LogBatchResult? result, Action<bool> callback)
    {
        var isRetried = result is { IsSuccessful: false };
        callback(isRetried);
        if (isRetried)
        {
            var sentEntries = new HashSet<LogEntry>(sent, ReferenceEqualityComparer.Instance);   // records that were sent too often are not in the queue again
            fileLogStorage?.Store(logBatcher.WaitingJobs.Where(sentEntries.Contains));
        }
        else fileLogStorage?.StoreRefused(sent, result);
    }

    void HandleOnJobDropped(object? sender, JobDroppedEventArgs<LogEntry> args)
    {
        if (args.Cause is JobDroppedCause.MaxRetriesReached) fileLogStorage?.StoreForNextStart(args.Job);

        var (cause, reason) = (args.Cause, args.CancelReason) switch
        {
            (JobDroppedCause.QueueSizeExceeded, _) => (LogEntryDroppedCause.QueueSizeExceeded, null),
            (JobDroppedCause.MaxRetriesReached, _) => (LogEntryDroppedCause.MaxRetriesReached, null),
            (JobDroppedCause.Canceled, nameof(LogEntryDroppedCause.CallsSentMaxFloodControl)) => (LogEntryDroppedCause.CallsSentMaxFloodControl, null),
            (JobDroppedCause.Canceled, nameof(LogEntryDroppedCause.BatchesSentMaxFloodControl)) => (LogEntryDroppedCause.BatchesSentMaxFloodControl, null),
            (JobDroppedCause.Canceled, var cancelReason) => (LogEntryDroppedCause.Canceled, cancelReason),
            _ => (LogEntryDroppedCause.Canceled, "unknown"),
        };
        OnCallDropped?.Invoke(this, new(args.Job, cause, reason));
    }

    void HandleLogMessagesLoaded(object? sender, JobEventArgs<LogEntry> args)
    {
        if (Preconditions.False(IsDisposed, "disposed")) Log(args.Job.Level, args.Job.Entry);
    }

    void HandleInsufficientJobStorage(object? sender, InsufficientJobStorageArgs<LogEntry> args)
    {
        if (!IsDisposed) OnInsufficientFileStorage?.Invoke(sender, args);
    }

    void LoadBatchModifiers()
    {
        foreach (var (name, value) in Json.DeserializeObject(prefs?.GetString(BatchModifiersPreferencesKey, ""), out _) ?? [])
            cachedBatchModifiers[name] = StringUtil.ToStringInvariant(value);
    }

    void SaveBatchModifiers()
    {
        prefs?.SetString(BatchModifiersPreferencesKey, Json.Serialize(cachedBatchModifiers));
        prefs?.Save();
    }

    // ---- Metrics ----

    void RunPerformanceJobs(IEnumerable<IPerformanceMetric> jobs, Action<bool> callback)
    {
        var sent = jobs.ToList();
        service.LogPerformance(sent).Callback(ended => callback(FinishPerformanceJobs(sent, ended)));
    }

    /// <summary>Logs failures, and returns whether the metrics have to be sent again.</summary>
    static bool FinishPerformanceJobs(List<IPerformanceMetric> sent, Task<LogBatchResult> ended)
    {
        if (ended.IsFaulted) Log<BatchedLogService>.Error(ended.Exception, "Exception occurred while sending logs to the Log service.  Dropping log messages.");
        else if (ended.IsCanceled) Log<BatchedLogService>.Error("Sending logs to the Log service was canceled.");
        else if (!ended.Result.IsSuccessful)
        {
            Log<BatchedLogService>.Error("Error while sending logs to the Log service: {0}", ended.Result.ErrorInfo);
            return true;
        }
        else
            foreach (var (metric, result) in sent.Zip(ended.Result.EntryResults!))
                if (!result.IsSuccessful) Log<BatchedLogService>.Error("Log failed in batch; dropped.  {0}", metric);
        return false;
    }
}
