/*
 * Accepts reports from callers, puts them into queues and answers at once, so a success here means
 * accepted and not delivered. Single calls come in through Report, while sequences and events go
 * through AddEach; both check first that the service is alive and turn exceptions into error
 * results. Reports about messages wait until the service client is ready before they are queued.
 * Requests that need an answer bypass the queues and go straight to the wrapped trackService.
 * App-load ids come from a provider that reports through this same instance, so asking for an id
 * can itself queue events.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

// The operations for callers. They do not wait for the network, except for requests that need a response from the service.
public partial class BatchedTrackService
{
    /// <summary>
    /// These completed tasks are shared by all calls, which saves an allocation for each report.
    /// </summary>
    static readonly Task<Result> successTask = Task.FromResult(Result.Success().DropErrors()!);
    static readonly Task<Result> serviceDisposedTask = Task.FromResult(Result.Error(Refusal.Disposed.OfCall!));
    static readonly Task<Result> preconditionFailedTask = Task.FromResult(Result.Error(Refusal.Precondition.OfCall!));

    /// <summary>
    /// Both message kinds need a player's id, but under different keys: the sender's for
    /// LogMessage, the target's for LogMessageClick. Other kinds are created and queued
    /// immediately.
    /// </summary>
    protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create)
    {
        if (!IsAlive) return serviceDisposedTask;

        // The values are logged before the lambda because a span cannot be captured by one.
        TraceCall(line, values);
        return Guarded(
            () => kind == TrackApi.LogMessage ? ReportMessage(create, Key.FromPlayerId)
                : kind == TrackApi.LogMessageClick ? ReportMessage(create, Key.TargetPlayerId)
                : Add(create(trackService.GetTrackCallFactory()!)),
            Failure);
    }

    /// <summary>
    /// Queues a report about a message once the player is known, since it has to contain the player's id. It gets the app-load id of the
    /// time of this call.
    /// </summary>
    Task<Result> ReportMessage(Func<TrackCallFactoryBase, TrackCallBase?> create, string player)
    {
        // Read before the wait, because the game may return to the foreground meanwhile and the
        // report would then get a later id than the one it belongs to.
        var appLoadId = CurrentAppLoadId;
        // The callback runs after the outer Guarded call has returned, so it needs its own to turn
        // an exception into a result.
        return serviceClient.WaitForReady()!.CallbackOrForwardErrors(_ => Guarded(() =>
        {
            // Checked again, since the service may have been disposed during the wait.
            if (!IsAlive) return serviceDisposedTask;
            // The call is created only now, when the player's id can be filled in. If the factory
            // gives null, another type of call, or JSON without the player key, the report is
            // refused instead of being queued without a player.
            if (create(trackService.GetTrackCallFactory()!) is not JsonTrackCall call || !call.Json.Has(player)) return preconditionFailedTask;

            PutOnce(call.Json, Key.AppLoadId, appLoadId);
            return Add(call);
        }, Failure));
    }

    /// <summary>
    /// A null call means that the factory refused the arguments, which becomes a failed
    /// precondition.
    /// </summary>
    Task<Result> Add(TrackCallBase? call)
    {
        if (call is null) return preconditionFailedTask;
        AddTrackCall(call);
        return successTask;
    }

    // ---- Several reports at once ----

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) => AddEach(
        trackCalls, "trackCalls", AddTrackCall, "LogMulti called with {0} calls.",
        static count => new TrackMultiResult([.. Enumerable.Repeat(true, count)]),
        static refusal => new TrackMultiResult(refusal.OfCall ?? new ErrorInfo(null, refusal.Message), isRetryable: false));

    /// <summary>
    /// Takes the same path as LogMulti, so these calls also appear in the log under that name.
    /// </summary>
    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> track) => LogMulti(track);

    /// <summary>
    /// The result holds one success for each queued call: three calls give three entries, made
    /// before anything is known about delivery.
    /// </summary>
    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls) => AddEach(
        trackCalls, "trackCalls", AddTrackCall, "LogBatch called with {0} calls.",
        static count => Result<LogBatchResult, LogBatchError>.Success(LogBatchResult.Success([.. Enumerable.Repeat(Result<LogBatchCallError>.Success(), count)])),
        static refusal => Result<LogBatchResult, LogBatchError>.Error(new LogBatchError(false), refusal.Message, refusal.OfCall, refusal.Exception));

    /// <summary>
    /// Differs from LogBatch in that items go through AddNewEvent and refusals carry the event form
    /// of the cause.
    /// </summary>
    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents) => AddEach(
        trackEvents, "trackEvents", AddNewEvent, "LogEvents called with {0} calls.",
        static count => Result<LogEventsResult, LogEventsError>.Success(LogEventsResult.Success([.. Enumerable.Repeat(Result<TrackEventError>.Success(), count)])),
        static refusal => Result<LogEventsResult, LogEventsError>.Error(new LogEventsError(false), refusal.Message, refusal.OfEvent, refusal.Exception));

    /// <summary>
    /// Wraps the event in a list to share the checks of AddEach. The list itself is never null; a
    /// null event instead throws when its name is read, and comes back as UnknownTrackEventError.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => AddEach(
        [trackEvent], "", item =>
        {
            Logger.Trace("LogEvent called with eventName: {0}, eventVersion: {1}", item.EventName, item.EventVersion);
            AddNewEvent(item);
        }, null,
        static _ => Result<TrackEventError>.Success(),
        static refusal => Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, refusal.Message, refusal.OfEvent, refusal.Exception));

    void AddNewEvent(TrackEventBase item) => AddTrackEvent(item, isNew: true);

    /// <param name="line">The text for the log, with the number of items as its argument.</param>
    Task<TResult> AddEach<T, TResult>(IEnumerable<T> items, string name, Action<T> add, string? line, Func<int, TResult> accept, Func<Refusal, TResult> refuse)
    {
        // Disposal is tested before the null check, so a disposed service reports that cause even
        // for a null sequence.
        if (!IsAlive) return Task.FromResult(refuse(Refusal.Disposed));
        if (!Preconditions.NotNull(items, name)) return Task.FromResult(refuse(Refusal.Precondition));
        return Guarded(() =>
        {
            // Counting while adding means the sequence is enumerated once, which matters for lazy
            // ones. An empty sequence succeeds with a count of 0. If the third item throws, the
            // first two have already been added, yet the caller gets one refusal for the whole
            // sequence.
            var count = 0;
            foreach (var item in items)
            {
                add(item);
                count++;
            }
            Logger.Trace(line, count);
            return Task.FromResult(accept(count));
        }, e => refuse(new(ExceptionMessage, Exception: e)));
    }

    /// <summary>Why a report was refused.</summary>
    sealed record Refusal(string Message, TrackCallDroppedCause? Cause = null, Exception? Exception = null)
    {
        public static readonly Refusal Disposed = new("BatchedTrackService disposed", TrackCallDroppedCause.ServiceDisposed);
        public static readonly Refusal Precondition = new("Precondition failed", TrackCallDroppedCause.PreconditionFailed);

        /// <summary>
        /// Null when the refusal comes from an exception, which has no cause; the message and the
        /// exception then describe it.
        /// </summary>
        public ErrorInfo? OfCall => Cause is { } cause ? new(cause, Details) : null;
        /// <summary>
        /// The cast relies on both enums giving the same number to the same cause, so they have to
        /// be changed together.
        /// </summary>
        public ErrorInfo? OfEvent => Cause is { } cause ? new((TrackEventDroppedCause)cause, Details) : null;

        string Details => Cause == TrackCallDroppedCause.ServiceDisposed ? "BatchedTrackService is disposed" : Message;
    }

    // ---- Requests that need a response ----

    public override Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid, Qid? toQid,
        Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId) =>
        Request("BuildSendKey called.", service => service.BuildSendKey(
            channel, taxonomy, externalSendId, fromClientId, toClientId, toGameId, toSnid, toQid, fromPlayerId, targetPlayerId, sendPlayerId),
            static error => new SendKeyResult(error));

    public override Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1, string? overrideKey2,
        string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId, Pid? overrideSendPlayerId) =>
        Request("RebuildSendKey called.", service => service.RebuildSendKey(
            sendKeyOld, overrideChannel, overrideTaxonomy, overrideExternalSendId, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            setNewSendTime, overrideFromClientId, overrideToClientId, overrideToGameId, overrideToSnid, overrideToQid, overrideFromPlayerId,
            overrideTargetPlayerId, overrideSendPlayerId),
            static error => new SendKeyResult(error));

    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId) =>
        Request("GetAnalyticsFlow called.", service => service.GetAnalyticsFlow(appId), static error => new AnalyticsFlowResult(error));

    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string? appId) =>
        Request("GetSandboxAndAnalyticsFlow called.", service => service.GetSandboxAndAnalyticsFlow(appId), static error => new AnalyticsFlowResult(error));

    /// <summary>
    /// Hands the request to the wrapped service and returns its answer. Each caller supplies the
    /// function that builds its own result type from an error, for a disposed service as well as
    /// for an exception.
    /// </summary>
    Task<T> Request<T>(string line, Func<TrackServiceBase, Task<T>> request, Func<ErrorInfo, T> refuse)
    {
        if (!IsAlive) return Task.FromResult(refuse(Refusal.Disposed.OfCall!));

        Logger.Trace(line);
        // The exception itself is not passed on; the caller sees just the general message, without
        // a cause.
        return Guarded(() => request(trackService), _ => refuse(new(null, ExceptionMessage)));
    }

    // ---- Reports that only iOS devices would send ----

    public override Task<Result> LogConversionValue(int value)
    {
        // Answers with success although nothing is queued, so callers need no platform check of
        // their own.
        Logger.Trace("BTS LogConversionValue called");
        return successTask;
    }

    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) => successTask;

    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attSurface) => successTask;

    public override Task<Result> LogIosAdNetworkAttributionRegistration() => successTask;

    // ---- App-load ids; null after disposal ----

    public override long? AppLoadId => IsAlive ? appLoadIdProvider.ColdAppLoadId(this) : null;

    /// <summary>
    /// Passing this instance makes the provider's reports go through LogEvent and into the queues.
    /// The first read creates the ids, and so triggers those reports.
    /// </summary>
    public override long? CurrentAppLoadId => IsAlive ? appLoadIdProvider.CurrentAppLoadId(this) : null;

    public override long? InitializeAppLoadId(string? action, bool analyticsTriggered = false) =>
        IsAlive ? appLoadIdProvider.InitializeAppLoadId(this, action, analyticsTriggered) : null;

    /// <summary>
    /// Returns the new current id, whereas InitializeAppLoadId returns the cold one. Null can also
    /// mean that the refresh failed.
    /// </summary>
    public override long? RefreshAppLoadId(string? action, bool analyticsTriggered = false) =>
        IsAlive ? appLoadIdProvider.RefreshAppLoadId(this, action, analyticsTriggered) : null;

    // ---- Queues ----

    public override TrackCallFactoryBase? GetTrackCallFactory() => IsAlive ? trackService.GetTrackCallFactory() : null;

    public override void SendImmediately()
    {
        if (!IsAlive) return;
        // The high-priority queue goes first, so its batch is started before the normal one.
        highPriorityQueue.Batcher.SendBatchImmediately();
        normalQueue.Batcher.SendBatchImmediately();
    }

    public override void PauseBatchers()
    {
        if (!IsAlive) return;
        normalQueue.Batcher.Pause();
        highPriorityQueue.Batcher.Pause();
    }

    public override void ResumeBatchers()
    {
        if (!IsAlive) return;
        normalQueue.Batcher.Resume();
        highPriorityQueue.Batcher.Resume();
    }

    /// <summary>Stops sending. Queued events are sent after the next start.</summary>
    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        // Set before the queues are disposed, so that a repeated call returns early and does not
        // dispose them twice.
        disposed = true;
        // Without disposing, the call comes from a finalizer, where other managed objects must not
        // be touched.
        if (!disposing) return;

        normalQueue.Dispose();
        highPriorityQueue.Dispose();
    }
}
