using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

/// <summary>Sends each report at once, and does not store it. The result shows whether the service has accepted it.</summary>
public sealed partial class TrackServiceJson : TrackServiceCommon
{
    const string preconditionFailed = "Precondition failed";
    const string sessionMissing = "serviceClient.Session must be set";
    const string propertiesMissing = "Failed to write standard properties to service request";

    static readonly Task<Result> preconditionFailedTask = Failed(preconditionFailed);

    readonly ServiceClientBase serviceClient = null!;
    readonly JsonTrackCallFactory trackCallFactory = new();
    readonly StandardPropsStrategyBase standardPropsStrategy = null!;
    readonly TrackAppLoadIdProviderBase appLoadIdProvider = null!;
    readonly TrackHooks trackHooks = null!;

    /// <param name="standardPropsStrategy">Null for <see cref="Draft5StandardPropsStrategy"/>.</param>
    /// <param name="appTransparencyProvider">Not used by this service.</param>
    public TrackServiceJson(
        ServiceClientBase serviceClient, TrackAppLoadIdProviderBase appLoadIdProvider, TrackHooks trackHooks,
        StandardPropsStrategyBase? standardPropsStrategy, TrackAppTransparencyProviderBase? appTransparencyProvider)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(appLoadIdProvider, "appLoadIdProvider");
        checks.NotNull(trackHooks, "trackHooks");
        if (!checks.IsSuccessful) return;

        Log<TrackServiceJson>.Trace("Constructing TrackServiceJson with {0}", serviceClient);
        (this.serviceClient, this.appLoadIdProvider, this.trackHooks) = (serviceClient, appLoadIdProvider, trackHooks);
        this.standardPropsStrategy = standardPropsStrategy ?? new Draft5StandardPropsStrategy(serviceClient);
        IsThisDraft4Strategy = this.standardPropsStrategy.GetType() == typeof(Draft4StandardPropsStrategy);
    }

    protected override ServiceSession? Session => serviceClient.Session;

    protected override Logger Logger => Log<TrackServiceJson>.Instance;

    protected override string ExceptionMessage => "Exception has been thrown in TrackServiceJson.";

    /// <summary>Does nothing, since this service has no queue.</summary>
    public override void SendImmediately() { }

    public override TrackCallFactoryBase GetTrackCallFactory() => trackCallFactory;

    // ---- App-load ids. Their own reports go through this service, too, each event in a separate request. ----

    public override long? AppLoadId => appLoadIdProvider.ColdAppLoadId(this);

    public override long? CurrentAppLoadId => appLoadIdProvider.CurrentAppLoadId(this);

    public override long? InitializeAppLoadId(string? action, bool analyticsTriggered = false) =>
        appLoadIdProvider.InitializeAppLoadId(this, action, analyticsTriggered);

    public override long? RefreshAppLoadId(string? action, bool analyticsTriggered = false) =>
        appLoadIdProvider.RefreshAppLoadId(this, action, analyticsTriggered);

    // ---- Several reports at once ----

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) => Guarded(() =>
    {
        if (!Preconditions.NotNull(trackCalls, "trackCalls")) return FailedMulti(preconditionFailed);

        TrackEvent[] items = [.. trackCalls.Select(static call => new TrackEvent(call))];
        Array.ForEach(items, RaiseGenerated);
        Logger.Trace("LogMulti called with {0} calls.", items.Length);
        return SendMulti("/track/logMulti", Key.Data, items, static (data, item) => WriteRecord(data, item, withIndex: false));
    }, FailedMultiResult);

    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls) => Guarded(() =>
    {
        if (!Preconditions.NotNull(trackCalls, "trackCalls")) return Failed(preconditionFailed);

        TrackEvent[] items = [.. trackCalls.Select(static call => new TrackEvent(call))];
        return SendBatches("/track/logBatch", items, "LogBatch called with {0} batches.") is { } sent
            ? sent.CallbackOrForwardErrors(answer => ExtractLogBatchResult(items, answer.Result))
            : Failed(propertiesMissing);

        static Task<Result<LogBatchResult, LogBatchError>> Failed(string message) =>
            Task.FromResult(Result<LogBatchResult, LogBatchError>.Error(new LogBatchError(false), message));
    }, e => Result<LogBatchResult, LogBatchError>.Error(new LogBatchError(false), ExceptionMessage, exception: e));

    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents) => Guarded(() =>
    {
        if (!Preconditions.NotNull(trackEvents, "trackEvents")) return Failed(preconditionFailed);

        TrackEvent[] items = [.. trackEvents.OfType<TrackEvent>()];
        if (!Preconditions.True(items.Length == trackEvents.Count(), "tEvent is TrackEvent")) return Failed(preconditionFailed);

        return SendBatches("/track/events", items, "LogEvents called with {0} batches.") is { } sent
            ? sent.CallbackOrForwardErrors(answer => ExtractLogEventsResult(items, answer.Result))
            : Failed(propertiesMissing);

        static Task<Result<LogEventsResult, LogEventsError>> Failed(string message) =>
            Task.FromResult(Result<LogEventsResult, LogEventsError>.Error(new LogEventsError(false), message));
    }, e => Result<LogEventsResult, LogEventsError>.Error(new LogEventsError(false), ExceptionMessage, exception: e));

    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => Guarded(() =>
    {
        Logger.Trace("LogEvent called with eventName: {0}, eventVersion: {1}", trackEvent.EventName, trackEvent.EventVersion);
        return LogEvents([trackEvent]).CallbackOrForwardErrors(sent => sent.Result switch
        {
            { IsSuccessful: true } result => result.SuccessValue.EventResults[0],
            { ErrorInfo.Exception: { } e } => UnknownError(e),
            var result => Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, null, result.ErrorInfo),
        });
    }, UnknownError);

    // ---- Requests ----

    static JsonFragment NewRequest()
    {
        var request = new JsonFragment();
        request.ObjectBegin();
        return request;
    }

    void WriteAppLoadId(JsonFragment request) => request.PutIfSet(Key.AppLoadId, CurrentAppLoadId, asText: true);

    /// <summary>Completes a request with the current app-load id, and sends it.</summary>
    Task<ServiceClientResult<string>> Send(string path, JsonFragment request)
    {
        WriteAppLoadId(request);
        request.ObjectEnd();
        return serviceClient.RequestString(path, WebMethod.Post, request.ToString());
    }

    Task<TrackMultiResult> SendMulti(string path, string list, TrackEvent[] items, Action<JsonFragment, TrackEvent> write)
    {
        var request = NewRequest();
        request.PutArray(list, items, write);
        return standardPropsStrategy.Write(request)
            ? Send(path, request).CallbackOrForwardErrors(static answer => ExtractTrackMultiResult(answer.Result))
            : FailedMulti(sessionMissing);
    }

    /// <summary>Groups the records by their batch ids, and sends all batches. Records without an id get a new one. Returns null if nobody is signed in.</summary>
    Task<ServiceClientResult<string>>? SendBatches(string path, TrackEvent[] items, string line)
    {
        var batches = new OrderedDictionary<string, JsonFragment>();
        var newUuid = Guid.NewGuid().ToString();
        var nextIndex = 0;
        foreach (var item in items)
        {
            RaiseGenerated(item);
            if (string.IsNullOrEmpty(item.BatchUuid) || item.BatchIndex < 0) item.BatchUuidAndIndex(newUuid, nextIndex++);
            if (!batches.TryGetValue(item.BatchUuid!, out var batch))
            {
                batches.Add(item.BatchUuid!, batch = NewRequest());
                batch.Put("batchUuid", item.BatchUuid);
                batch.ObjectKey("records");
                batch.ArrayBegin();
            }
            WriteRecord(batch, item, withIndex: true);
        }
        Logger.Trace(line, batches.Count);

        var request = NewRequest();
        request.PutArray("batches", batches.Values, static (array, batch) =>
        {
            batch.ArrayEnd();
            batch.ObjectEnd();
            array.Write(batch);
        });
        return standardPropsStrategy.Write(request) ? Send(path, request) : null;
    }

    static void WriteRecord(JsonFragment records, TrackEvent item, bool withIndex)
    {
        records.ObjectBegin();
        records.Write(item.Data);
        records.Put(Key.QtrackEvent, string.IsNullOrEmpty(item.EventVersion) ? item.EventName : $"{item.EventName}.{item.EventVersion}");
        if (withIndex) records.Put(Key.Index, item.BatchIndex);
        if (item.TrackCall?.Tag.HasFlag(TrackCallTag.HeartbeatStat) is true) records.Put(Key.Phylum, TimeUtil.CurrentTimestamp());
        records.ObjectEnd();
    }

    /// <summary>Raises <see cref="TrackHooksBase.TrackCallsGenerated"/> for a track call, unless the batched service has already done so.</summary>
    void RaiseGenerated(TrackEvent item)
    {
        if (item.TrackCall is { } call && !call.Tag.HasFlag(TrackCallTag.ProcessedThroughBatchedTrackService))
            trackHooks.RaiseTrackCallsGenerated(call.TrackType!, 1);
    }

    static Task<Result> Failed(string message) => Task.FromResult(Result.Error(new ErrorInfo(null, message)));

    static Task<TrackMultiResult> FailedMulti(string message) => Task.FromResult(new TrackMultiResult(new ErrorInfo(null, message), isRetryable: false));

    TrackMultiResult FailedMultiResult(Exception e) => new(new ErrorInfo(null, ExceptionMessage), isRetryable: false);

    Result<TrackEventError> UnknownError(Exception e) => Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, ExceptionMessage, exception: e);
}
