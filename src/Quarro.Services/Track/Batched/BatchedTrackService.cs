/*
 * Puts track calls and track events into a normal or a high-priority queue and hands their batches
 * to the track service. New reports and those loaded from disk meet in AddTrackEvent, which
 * completes, checks and queues them. MakeQueue wires the batcher of a queue so that
 * HandleOnBeforeBatch cancels reports, SendTrackBatch sends the rest and answers with a retry
 * type, and HandleOnJobDropped turns what the batcher gives up into events. Both queues share the
 * rate limiters and the refused token.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

/// <inheritdoc/>
/// <remarks>
/// Each report is stored in a file until the service has responded to it, or until it is dropped, which raises an event. A report that has
/// reached the maximum number of retries stays there for the next start.
/// </remarks>
public sealed partial class BatchedTrackService : BatchedTrackServiceBase
{
    const int LOG_EVENTS_UNIQUE_BATCH_SIZE = 100;
    const int LOG_EVENTS_HIGH_PRIORITY_UNIQUE_BATCH_SIZE = 50;

    // The reasons for which this service itself cancels events of a batch.
    const string callsSentFlood = "CallsSentMaxFloodControl";
    const string batchesSentFlood = "BatchesSentMaxFloodControl";

    /// <summary>
    /// If the constructor refuses its arguments, this field and the others marked null! stay null
    /// while disposed is true, so IsAlive has to be checked before they are used.
    /// </summary>
    readonly TrackServiceBase trackService = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly NetStatusBase netStatus = null!;
    readonly BatchedTrackSettings batchedTrackSettings = null!;
    readonly TrackAppLoadIdProviderBase appLoadIdProvider = null!;
    readonly TrackHooks trackHooks = null!;
    readonly Func<TrackCallBase, bool> checkHighPriority = null!;
    readonly TrackQueue normalQueue = null!;
    readonly TrackQueue highPriorityQueue = null!;
    readonly RateLimiter batchFloodWindow = new();
    /// <summary>
    /// Counts track events as well as track calls, since HandleOnBeforeBatch passes the number of
    /// all jobs that are still wanted.
    /// </summary>
    readonly RateLimiter callSentFloodWindow = new();
    readonly RateLimiter callQueuedFloodWindow = new();
    readonly HashSet<(string BatchUuid, int BatchIndex)> loaded = [];
    string? refusedToken;   // the last token that the service refused; nothing is sent until the session has another one
    bool disposed;

    /// <param name="trackService">Sends the batches.</param>
    /// <param name="checkHighPriority">Decides whether a track call has high priority; null if none has.</param>
    /// <param name="appTransparencyProvider">Required, but not used by this service.</param>
    public BatchedTrackService(
        TrackServiceBase trackService, ServiceClientBase serviceClient, NetStatusBase netStatus, IHeartBeat heartBeat, BatchedTrackSettings batchedTrackSettings,
        IBatchedTrackStorage normalPriorityStorage, IBatchedTrackStorage highPriorityStorage, Func<TrackCallBase, bool>? checkHighPriority,
        TrackAppLoadIdProviderBase appLoadIdProvider, TrackHooks trackHooks, TrackAppTransparencyProviderBase appTransparencyProvider)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(trackService, "trackService");
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(netStatus, "netStatus");
        checks.NotNull(heartBeat, "heartBeat");
        checks.NotNull(batchedTrackSettings, "batchedTrackSettings");
        checks.NotNull(normalPriorityStorage, "normalPriorityStorage");
        checks.NotNull(highPriorityStorage, "highPriorityStorage");
        checks.NotNull(appLoadIdProvider, "appLoadIdProvider");
        checks.NotNull(appTransparencyProvider, "appTransparencyProvider");
        checks.NotNull(trackHooks, "trackHooks");
        if (!checks.IsSuccessful)
        {
            disposed = true;   // all later calls are refused
            return;
        }

        this.trackService = trackService;
        this.serviceClient = serviceClient;
        this.netStatus = netStatus;
        this.batchedTrackSettings = batchedTrackSettings;
        this.appLoadIdProvider = appLoadIdProvider;
        this.trackHooks = trackHooks;
        this.checkHighPriority = checkHighPriority ?? (static _ => false);
        normalQueue = MakeQueue(heartBeat, batchedTrackSettings.NormalPrioritySettings, normalPriorityStorage, false, LOG_EVENTS_UNIQUE_BATCH_SIZE);
        highPriorityQueue = MakeQueue(heartBeat, batchedTrackSettings.HighPrioritySettings, highPriorityStorage, true, LOG_EVENTS_HIGH_PRIORITY_UNIQUE_BATCH_SIZE);
        // Init comes last because QueueOf may pick either queue for a loaded event, whichever
        // storage it came from. Both queues and the subscriptions made in MakeQueue must exist by
        // then.
        normalPriorityStorage.Init();
        highPriorityStorage.Init();
    }

    public override event EventHandler<CancelableTrackBatchEventArgs>? OnBeforeSend;
    public override event EventHandler<TrackCallDroppedEventArgs>? OnCallDropped;
    public override event EventHandler<TrackBatchEventArgs>? OnAfterSent;
    public override event EventHandler<TrackCallEventArgs>? OnTrackCallLoaded;
    public override event EventHandler<OnBatchFlushEventArgs>? OnBatchFlush;
    public override event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;
    public override event EventHandler<TrackEventEventArgs>? OnTrackEventLoaded;

    /// <summary>The service that sends the batches.</summary>
    public TrackServiceBase TrackService => trackService;

    protected override ServiceSession? Session => serviceClient.Session;

    protected override Logger Logger => Log<BatchedTrackService>.Instance;

    protected override string ExceptionMessage => "Exception has been thrown in BatchedTrackService.";

    bool IsAlive => Preconditions.False(disposed, "disposed");

    // ---- Adding events ----

    void AddTrackCall(TrackCallBase call)
    {
        if (Preconditions.True(call is JsonTrackCall, "call is JsonTrackCall")) AddTrackEvent(new TrackEvent(call), isNew: true);
    }

    /// <summary>
    /// Completes an event and queues it. With isNew false, the event comes from disk: it keeps the
    /// app load id of the run that created it, and trackHooks does not count it again.
    /// </summary>
    void AddTrackEvent(TrackEventBase? trackEventBase, bool isNew)
    {
        if (!Preconditions.True(trackEventBase is TrackEvent, "trackEventBase is TrackEvent")) return;

        var item = (TrackEvent)trackEventBase!;
        if (isNew && !string.IsNullOrEmpty(item.BatchUuid)) item = item.CopyWithoutBatch();   // it was logged before and may still be queued, so a copy is added
        var queue = QueueOf(item);
        if (isNew) PutOnce(item.Data, Key.AppLoadId, appLoadIdProvider.CurrentAppLoadId(this));   // the first access queues other events, which come first
        // A loaded event without a batch uuid gets its id here too; one that has a uuid keeps it
        // across the restart.
        if (isNew || string.IsNullOrEmpty(item.BatchUuid)) queue.AssignId(item);
        if (isNew && item.TrackCall is { } call) trackHooks.RaiseTrackCallsGenerated(call.TrackType!, 1);
        // Unlike the app load id, the player id is also added to loaded events that lack one, such
        // as events stored before a player was known.
        if (!trackService.IsThisDraft4Strategy && Session is { HasPlayerId: true } session) PutOnce(item.Data, Key.PlayerId, session.PlayerId.Value);

        // One event is asked for, so the result is 0 or 1. With a limit of 500 and 500 events
        // passed within the flood time, 500 + 1 - 500 gives 1 and the event is dropped.
        if (callQueuedFloodWindow.CheckFloodControl(1, batchedTrackSettings.MaxCallsQueuedBeforeFlood, batchedTrackSettings.FloodTime) > 0)
            RaiseDropped(item, queue, TrackCallDroppedCause.CallsQueuedMaxFloodControl);
        else if (IsValid(item)) queue.Add(item);
    }

    /// <summary>Adds a member unless it exists. Events that were loaded from a file already have these members.</summary>
    static void PutOnce(JsonFragment data, string key, long? value)
    {
        if (value is not null && !data.Has(key)) data.PutIfSet(key, value, asText: true);
    }

    /// <summary>
    /// The conditional binds last: an event goes to the high-priority queue if its own flag is set,
    /// or if it holds a track call that checkHighPriority accepts. Plain track events depend on
    /// their flag alone.
    /// </summary>
    TrackQueue QueueOf(TrackEventBase item) =>
        item.HighPriority || item.TrackCall is { } call && checkHighPriority(call) ? highPriorityQueue : normalQueue;

    /// <summary>
    /// An event that fails is logged and not queued; unlike with flood control, no dropped event is
    /// raised for it. The type is checked just for events that hold a track call.
    /// </summary>
    bool IsValid(TrackEvent item) =>
        Check(!string.IsNullOrEmpty(item.EventName), "Track name is null or empty")
        && (item.TrackCall is not { } call
            || Check(!string.IsNullOrEmpty(call.TrackType), "Track type is null or empty")
            && Check(!call.TrackType!.Contains('\0'), "Track type contains char(s) with code 0x00 : {0}", call.TrackType));

    bool Check(bool condition, string complaint, string? value = null)
    {
        if (!condition) Logger.Error(complaint, value);
        return condition;
    }

    /// <summary>Queues an event of an earlier run. Skips duplicates, since a crash may leave an event in two files.</summary>
    void HandleTrackEventsLoaded(object? sender, TrackEventEventArgs args)
    {
        // HashSet.Add returns false for a known pair, so a second copy of, say, uuid A with index
        // 3 ends here without raising an event. Events without a uuid cannot be compared and pass.
        if (args.TrackEvent is not { } item || item.BatchUuid is { Length: > 0 } uuid && !loaded.Add((uuid, item.BatchIndex))) return;

        var queue = QueueOf(item);
        if (queue.Storage.IsDisposed)
        {
            // The wording follows the listener that RaiseDropped will choose, which is
            // OnCallDropped if the item holds a track call and someone listens there.
            RaiseDropped(item, queue, TrackCallDroppedCause.ServiceDisposed, item.TrackCall is not null && OnCallDropped is not null
                ? "Loaded a track call from disk, but when dispatched, service was disposed."
                : "Loaded a track event from disk, but when dispatched, service was disposed.");
            return;
        }

        AddTrackEvent(item, isNew: false);
        if (item.TrackCall is { } call && OnTrackCallLoaded is { } listeners) listeners(this, new(call));
        else OnTrackEventLoaded?.Invoke(this, args);
    }

    // ---- Sending batches ----

    TrackQueue MakeQueue(IHeartBeat heartBeat, BatcherSettings? settings, IBatchedTrackStorage storage, bool isHighPriority, int sharedIds)
    {
        // The batcher needs the queue in its send delegate, and the queue needs the batcher in its
        // constructor. The lambda captures the variable rather than its value, so it sees the
        // queue that is assigned afterwards.
        TrackQueue queue = null!;
        var batcher = new Batcher<TrackEventBase>(heartBeat, (items, answer) => SendTrackBatch(items, answer, queue), settings);
        queue = new(batcher, storage, isHighPriority, sharedIds);
        batcher.OnBeforeBatch += (_, args) => HandleOnBeforeBatch(args.Jobs, queue);
        batcher.OnJobDropped += (_, args) => HandleOnJobDropped(args, queue);
        storage.OnTrackEventsLoaded += HandleTrackEventsLoaded;
        return queue;
    }

    /// <summary>Cancels the events that listeners do not want to be sent, and those that exceed the limits.</summary>
    void HandleOnBeforeBatch(IEnumerable<CancelableJob<TrackEventBase>> jobs, TrackQueue queue)
    {
        // Listeners see track calls in new wrappers, so a cancellation there does not reach the
        // job itself. Each wrapper is kept with its job to copy the cancellation back later.
        // Without a listener the list stays empty.
        var calls = new List<(CancelableJob<TrackCallBase> Shown, CancelableJob<TrackEventBase> Job)>();
        if (OnBeforeSend is { } listeners)
        {
            calls.AddRange(jobs.Where(static job => job.Job.TrackCall is not null).Select(static job => (new CancelableJob<TrackCallBase>(job.Job.TrackCall!), job)));
            listeners(this, new([.. calls.Select(static call => call.Shown)], [.. jobs.Where(static job => job.Job.TrackCall is null)], queue.IsHighPriority));
        }

        var (settings, floodTime) = (batchedTrackSettings, batchedTrackSettings.FloodTime);
        // A batch counts as one, whatever listeners have cancelled in it. With a limit of 10 and
        // 10 batches passed, the excess is 1 and the whole batch is cancelled. The wrappers are
        // not copied back yet, so track calls that a listener cancelled get the flood reason too.
        if (batchFloodWindow.CheckFloodControl(1, settings.MaxBatchesSentBeforeFlood, floodTime) > 0)
        {
            foreach (var job in jobs.Where(static job => !job.IsCanceled)) Cancel(job, batchesSentFlood);
            return;
        }

        // Has to precede the count below, so that cancelled calls do not use up the limit.
        foreach (var (shown, job) in calls.Where(static call => call.Shown.IsCanceled)) Cancel(job, shown.CancelReason);
        var wanted = jobs.Where(static job => !job.IsCanceled).ToList();
        // With a limit of 100, 95 passed and 10 wanted, the excess is 95 + 10 - 100 = 5: the first
        // five stay in the batch and are counted, the last five are cancelled.
        var excess = callSentFloodWindow.CheckFloodControl(wanted.Count, settings.MaxCallsSentBeforeFlood, floodTime);
        foreach (var job in wanted.TakeLast(excess)) Cancel(job, callsSentFlood);

        static void Cancel(CancelableJob<TrackEventBase> job, string? reason) => (job.IsCanceled, job.CancelReason) = (true, reason);
    }

    void SendTrackBatch(IEnumerable<TrackEventBase> items, Action<BatchRetryType> callback, TrackQueue queue)
    {
        if (!CanSend)
        {
            // Nothing was sent, so this attempt must not count towards the retries that end in
            // MaxRetriesReached. Listeners still hear of a failed flush.
            callback(BatchRetryType.UncountedRetry);
            RaiseOnBatchFlush(success: false, queue);
            return;
        }

        // Set before LogEvents, so that the calls carry the tag when they are sent. A retry sets
        // the same bit again, which changes nothing.
        foreach (var call in items.Select(static item => item.TrackCall).OfType<TrackCallBase>()) call.Tag |= TrackCallTag.ProcessedThroughBatchedTrackService;
        // Taken before the request starts. If the session gets a new token meanwhile, the old one
        // is marked as refused and the new one can still be used. CanSend has made sure that there
        // is a session.
        var token = Session!.Token;
        var batchId = queue.BeginBatch();
        trackService.LogEvents(items).Callback(sent =>
        {
            var retry = RetryAfter(sent);
            if (retry == BatchRetryType.UncountedRetry) refusedToken = token;
            callback(retry);
            if (!queue.EndBatch(batchId, items)) Logger.Warn("Attempting to end batch but trackStorage has already been disposed.");
            // None also stands for an error that does not allow a retry, so this event and a
            // successful flush mean that the batch is finished, not that the service accepted it.
            if (retry == BatchRetryType.None) OnAfterSent.SafeInvoke(Logger, this, new(items, queue.IsHighPriority));
            if (disposed) Logger.Warn("Attempting to raise event on batch flush but service has already been disposed.");
            else RaiseOnBatchFlush(retry == BatchRetryType.None, queue);
        });
    }

    /// <summary>Whether a batch can be sent now. A player is required: the service would refuse a batch without one, and that would count as its response.</summary>
    bool CanSend => netStatus.IsOnline && serviceClient.HasUserAuth && Session!.Token != refusedToken
        && (Session.HasPlayerId || trackService.IsThisDraft4Strategy);

    /// <summary>
    /// Returns whether to send a batch again: if the service has not responded, if its response allows a retry, or if it has refused the token,
    /// which does not count as a retry.
    /// </summary>
    static BatchRetryType RetryAfter(Task<Result<LogEventsResult, LogEventsError>> sent) =>
        !sent.IsCompletedSuccessfully ? BatchRetryType.CountedRetry
        : sent.Result.IsSuccessful ? BatchRetryType.None
        : ServiceUtils.IsTokenRefused(sent.Result.ErrorInfo) ? BatchRetryType.UncountedRetry
        : sent.Result.ErrorValue.IsRetryable ? BatchRetryType.CountedRetry
        : BatchRetryType.None;

    void RaiseOnBatchFlush(bool success, TrackQueue queue)
    {
        if (!Preconditions.False(disposed, "BatchedTrackService was already disposed when calling RaiseOnBatchFlush()")) return;
        // Exceptions of listeners stop here, so they do not reach the send path that raised the
        // event.
        try { OnBatchFlush?.Invoke(this, new(success, queue.IsHighPriority)); }
        catch (Exception e) { Logger.Error(e, "OnBatchFlush() failed"); }
    }

    void HandleOnJobDropped(JobDroppedEventArgs<TrackEventBase> args, TrackQueue queue)
    {
        // Runs before the event is raised, so the item has been handed to the storage when
        // listeners hear of it.
        if (args.Cause == JobDroppedCause.MaxRetriesReached && !queue.Storage.IsDisposed) queue.Storage.StoreForNextStart(args.Job);
        // The flood constants must come before the general Canceled arm, which would otherwise
        // report them as a listener's cancellation. A job cancelled with callsSentFlood thus
        // becomes the cause CallsSentMaxFloodControl with a null reason.
        var (cause, reason) = (args.Cause, args.CancelReason) switch
        {
            (JobDroppedCause.QueueSizeExceeded, _) => (TrackCallDroppedCause.QueueSizeExceeded, null),
            (JobDroppedCause.MaxRetriesReached, _) => (TrackCallDroppedCause.MaxRetriesReached, null),
            (JobDroppedCause.Canceled, callsSentFlood) => (TrackCallDroppedCause.CallsSentMaxFloodControl, null),
            (JobDroppedCause.Canceled, batchesSentFlood) => (TrackCallDroppedCause.BatchesSentMaxFloodControl, null),
            (JobDroppedCause.Canceled, var cancelReason) => (TrackCallDroppedCause.Canceled, cancelReason),
            _ => (TrackCallDroppedCause.Canceled, "unknown"),
        };
        RaiseDropped(args.Job, queue, cause, reason);
    }

    /// <summary>
    /// The cast between the causes goes by number, so both enums must keep the same order;
    /// MaxRetriesReached, for instance, is 1 in both.
    /// </summary>
    void RaiseDropped(TrackEventBase item, TrackQueue queue, TrackCallDroppedCause cause, string? reason = null)
    {
        if (item.TrackCall is { } call && OnCallDropped is { } listeners) listeners(this, new(call, queue.IsHighPriority, cause, reason));
        else OnTrackEventDropped?.Invoke(this, new(item, queue.IsHighPriority, (TrackEventDroppedCause)cause, reason));
    }
}
