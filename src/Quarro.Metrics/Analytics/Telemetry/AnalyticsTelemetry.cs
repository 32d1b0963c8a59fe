/*
 * Measures how long operations of the game take and how its code flows end. Beginning an operation
 * stores it under a new id with its key and start time; ending it removes the id, adds the result
 * to the collected reports and raises a hook. OnHeartBeat gives up on operations that were never
 * ended, and the pause and resume methods keep pauses out of event durations. If the settings
 * require it, calls of the log service are measured in the same way through its events. Operations
 * are refused before the game has started and after Dispose.
 */
using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;
using LogServiceBase = Quarro.Metrics.Analytics.Adapters.LogServiceBase;

namespace Quarro.Metrics.Analytics;

/// <inheritdoc/>
public sealed partial class AnalyticsTelemetry : DefaultAnalyticsTelemetryBase
{
    /// <summary>
    /// Ids start at 1, so NextId never hands out 0.
    /// </summary>
    const uint FirstValidId = 1;

    readonly SharedState sharedState = null!;
    readonly AnalyticsHooks hooks = null!;

    // In the order in which they were begun.
    readonly OrderedDictionary<RecordedEventId, BegunEvent> begunEvents = [];
    readonly OrderedDictionary<CodeFlowId, Begun> begunFlows = [];

    uint nextEventId = FirstValidId;
    uint nextFlowId = FirstValidId;
    TimeSpan lastHeartBeatTime;
    bool disposed;

    public AnalyticsTelemetry(SharedState sharedState, AnalyticsHooks hooks)
    {
        // Uses & instead of &&, so that both arguments are checked even if the first is null.
        if (!(Preconditions.NotNull(sharedState, "sharedState") & Preconditions.NotNull(hooks, "hooks"))) return;

        (this.sharedState, this.hooks) = (sharedState, hooks);
        if (MeasuredService is not { } service) return;
        service.BeginLog += OnBeginLog;
        service.BeginLogBatch += OnBeginLogBatch;
    }

    /// <summary>Replaces the clock of the shared state; null uses that clock.</summary>
    public Func<TimeSpan>? ElapsedTimeFunction { get; set; }

    /// <summary>The user data for the measurements of log calls.</summary>
    public string? LogServiceUserData { get; set; }

    public override bool IsActive => !disposed && sharedState.HasStarted;

    AnalyticsSettings Settings => sharedState.Settings;

    /// <summary>
    /// Start and end times are compared with each other, so the clock must not be replaced while
    /// operations are begun.
    /// </summary>
    TimeSpan Elapsed => ElapsedTimeFunction?.Invoke() ?? sharedState.Elapsed;

    LogServiceBase? MeasuredService => Settings.LogServiceAnalyticsRequired ? sharedState.LogServiceFacade : null;

    // ---- Recorded events ----

    public override bool BeginRecordedEvent(string? eventName, string? eventUserData, out RecordedEventId id)
    {
        id = default;
        // The & operators run every check even if an earlier one fails. The limit here applies to
        // events that are begun but not ended, separately from the limit on collected keys.
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(eventName), "EventName can't be null or empty.")
              & Preconditions.True(begunEvents.Count < Settings.TelemetryRecordEventLimit, eventLimitReached, Settings.TelemetryRecordEventLimit))) return false;

        Log<AnalyticsTelemetry>.Trace("Analytics Telemetry: BeginRecordedEvent('{0}')", eventName);
        id = new(NextId(ref nextEventId));
        // The key takes the phase and user data of this moment, so the event is still reported
        // under them if the phase changes before it ends.
        begunEvents.Add(id, new(CurrentKey(eventName, eventUserData), Elapsed));
        return true;
    }

    public override bool EndRecordedEvent(RecordedEventId id)
    {
        if (!IsReady()) return false;
        // Removing the id makes a second call with it fail, as does a call after the heartbeat has
        // discarded the event.
        if (!Preconditions.True(begunEvents.Remove(id, out var begun), "Analytics Telemetry: EndRecordedEvent('unknown')")) return false;

        Log<AnalyticsTelemetry>.Trace("Analytics Telemetry: EndRecordedEvent('{0}')", begun!.Key.Name);
        return Record(begun.Key, begun.GetDuration(Elapsed));
    }

    /// <summary>
    /// Takes a duration that the caller has measured, so no id is needed and no pauses are
    /// subtracted.
    /// </summary>
    public override bool OnRecordedEvent(string? eventName, string? eventUserData, TimeSpan duration)
    {
        if (!IsReady()) return false;
        Log<AnalyticsTelemetry>.Trace("Analytics Telemetry: EndRecordedEvent('{0}')", eventName);
        return Record(CurrentKey(eventName, eventUserData), duration);
    }

    /// <summary>
    /// The caller's name is used in the error log if something fails. The sample is added before
    /// the hook is raised, so it is kept even if a listener throws and the result is false. A
    /// sample dropped because of the limit still reaches the hooks.
    /// </summary>
    bool Record(Key key, TimeSpan duration, [CallerMemberName] string operation = "") => Attempt(operation, () =>
    {
        AddSample(key, (float)duration.TotalMilliseconds);
        hooks.RaiseRecordedEvent(key.Phase, key.UserData, key.Name, key.NameUserData, duration);
    });

    // ---- Code flows ----

    public override bool BeginCodeFlow(string? codeFlowName, string? codeFlowUserData, out CodeFlowId id)
    {
        id = default;
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(codeFlowName), "CodeFlowName can't be null or empty.")
              & Preconditions.True(begunFlows.Count < Settings.TelemetryCodeFlowLimit, flowLimitReached, Settings.TelemetryCodeFlowLimit))) return false;

        Log<AnalyticsTelemetry>.Trace("Analytics Telemetry: BeginCodeFlow('{0}')", codeFlowName);
        id = new(NextId(ref nextFlowId));
        begunFlows.Add(id, new(CurrentKey(codeFlowName, codeFlowUserData), Elapsed));
        return true;
    }

    public override bool EndCodeFlowWithSuccess(CodeFlowId id, string? successInfo) => EndCodeFlow(id, CodeFlowState.Success, successInfo);

    /// <summary>
    /// The check comes first, so a call without an error text leaves the flow begun, and it can
    /// still be ended properly.
    /// </summary>
    public override bool EndCodeFlowWithFailure(CodeFlowId id, string? errorInfo) =>
        Preconditions.False(string.IsNullOrEmpty(errorInfo), "CodeFlowError can't be null or empty.") && EndCodeFlow(id, CodeFlowState.Failure, errorInfo);

    bool EndCodeFlow(CodeFlowId id, CodeFlowState state, string? info, [CallerMemberName] string operation = "")
    {
        if (!IsReady(operation, disposedName: nameof(EndCodeFlow))) return false;
        // An unknown id is logged only as information, because the heartbeat may already have
        // removed the flow and counted it as missing.
        if (!begunFlows.Remove(id, out var begun))
        {
            Log<AnalyticsTelemetry>.Info("Analytics Telemetry: {0}('unknown') was already removed", operation);
            return false;
        }

        var key = begun.Key;
        Log<AnalyticsTelemetry>.Trace("Analytics Telemetry: {0}('{1}')", operation, key.Name);
        return Attempt(operation, () =>
        {
            // A missing info is counted as an empty text, while the hook below receives the null.
            AddOutcome(key, state, info ?? "", maySend: true);
            hooks.RaiseCodeFlow(key.Phase, key.UserData, key.Name, key.NameUserData, state, info);
        });
    }

    // ---- The life cycle of the game ----

    /// <summary>Resets the intervals between reports, which are short at first and grow with each report.</summary>
    public override bool BeginProcessing()
    {
        var now = Elapsed;
        (lastTimeSentEvents, lastTimeSentFlows) = (now, now);
        (eventsLimiter, flowsLimiter) = (1, 1);
        return true;
    }

    public override bool OnAppPaused()
    {
        // Code flows are left out, so their timeout goes on during a pause.
        foreach (var begun in begunEvents.Values) begun.RecordAppPausedTime(Elapsed);
        return true;
    }

    public override bool OnAppResumed()
    {
        // Each resume must follow its own pause, because it subtracts the time since the last
        // recorded pause. An event begun at 10 s, paused at 12 s, resumed at 20 s and ended at 25
        // s lasts 25 - 10 - 8 = 7 s.
        foreach (var begun in begunEvents.Values) begun.RecordAppResumedTime(Elapsed);
        return true;
    }

    public override bool OnHeartBeat()
    {
        var now = Elapsed;
        // Heartbeats within the period count as successful without doing anything. False is
        // returned only if giving up on an operation throws.
        if (now - lastHeartBeatTime < Settings.TelemetryHeartBeatPeriod) return true;
        lastHeartBeatTime = now;
        return begunEvents.Count + begunFlows.Count == 0 || GiveUpWaiting(now);
    }

    /// <summary>
    /// If a listener throws while events are discarded, the flows wait until the next heartbeat
    /// that is due.
    /// </summary>
    bool GiveUpWaiting(TimeSpan now) => Attempt(nameof(OnHeartBeat), () =>
    {
        DiscardLeakingEvents(now);
        CountMissingFlows(now);
    });

    void DiscardLeakingEvents(TimeSpan now)
    {
        var timeout = Settings.DiscardRecordedEventTimeSpan;
        // Looking at the oldest event is enough: a later one can't have run longer, so the loop
        // stops at the first that is within the timeout.
        while (begunEvents.Count > 0 && begunEvents.GetAt(0).Value is var begun && begun.GetDuration(now) >= timeout)
        {
            // Removed before the hook is raised, so an event whose listener throws isn't discarded
            // again. No sample is added, which keeps the timeout out of the averages.
            begunEvents.RemoveAt(0);
            var key = begun.Key;
            Log<AnalyticsTelemetry>.Warn("Recorded event '{0}' was begun but not ended after {1} seconds. Presumed leaking. Discarding.", key.Name, timeout.TotalSeconds);
            hooks.RaiseDiscardedRecordedEvent(key.Phase, key.UserData, key.Name, key.NameUserData);
        }
    }

    void CountMissingFlows(TimeSpan now)
    {
        var timeout = Settings.MissingCodeFlowTimeSpan;
        while (IsMissing())
        {
            var key = begunFlows.GetAt(0).Value.Key;
            Log<AnalyticsTelemetry>.Warn("Code flow '{0}' was begun but not ended after {1} seconds. State will be marked as missing.", key.Name, timeout.TotalSeconds);
            // Must come before the next call of IsMissing, which then looks at the following flow.
            begunFlows.RemoveAt(0);
            AddOutcome(key, CodeFlowState.Missing, "", maySend: !IsMissing());   // sends only once, after the last missing flow
            hooks.RaiseMissingCodeFlow(key.Phase, key.UserData, key.Name, key.NameUserData);
        }

        // With a timeout of 60 s, a flow begun at 5 s is missing from 65 s on, whether or not the
        // game was paused.
        bool IsMissing() => begunFlows.Count > 0 && begunFlows.GetAt(0).Value.BeginTime + timeout <= now;
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        // Set first, so that repeated calls do nothing and new operations are refused from here
        // on.
        disposed = true;
        if (!disposing) return;

        sharedState.LogServiceFacade?.ClearTelemetryEvents();
        // Finds the service through the same setting as the constructor, which must not have
        // changed if the handlers are to be removed.
        if (MeasuredService is not { } service) return;
        service.BeginLog -= OnBeginLog;
        service.BeginLogBatch -= OnBeginLogBatch;
    }

    // ---- Log calls ----

    /// <summary>Starts measuring a call as a code flow and a recorded event, both with the name of the method.</summary>
    public TelemetryData BeginTelemetry(string methodId) => new AnalyticsTelemetryWrapper(this, LogServiceUserData).BeginTelemetry(methodId);

    void OnBeginLog(object? sender, LogEventArgs<Result> args) => Measure(args.LogTask, args.MethodName);

    void OnBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> args) => Measure(args.LogTask, args.MethodName);

    /// <summary>
    /// Begins the measurement when the log service announces the call and finishes it in the
    /// callback with the call's result. The type parameter lets single calls and batches share
    /// this.
    /// </summary>
    void Measure<T>(Task<T> call, string methodName) where T : Result
    {
        var begun = BeginTelemetry(methodName);
        call.Callback(ended => begun.Finish(this, ended));
    }

    // ---- Shared by all operations ----

    bool IsReady([CallerMemberName] string operation = "", string? disposedName = null) =>
        Preconditions.False(disposed, "AnalyticsTelemetry was already disposed when calling {0}()", disposedName ?? operation) & sharedState.CheckStarted(operation);

    /// <summary>
    /// Turns an exception from the work, including one from a hook's listener, into a log entry and
    /// false, so that it doesn't reach the caller. What the work did before the exception remains.
    /// </summary>
    static bool Attempt(string operation, Action work)
    {
        try
        {
            work();
            return true;
        }
        catch (Exception e)
        {
            Log<AnalyticsTelemetry>.Error(e, "{0}() failed", operation);
            return false;
        }
    }

    /// <summary>
    /// Null texts become empty, so null and "" fall into the same group and the reports can test
    /// the length.
    /// </summary>
    Key CurrentKey(string? name, string? nameUserData) => new(sharedState.CurrentGamePhase, sharedState.CurrentUserData, name ?? "", nameUserData ?? "");

    static uint NextId(ref uint next)
    {
        var id = next++;
        // After 4294967295 the counter overflows to 0, which is skipped, so the next id is 1.
        if (next == 0) next = FirstValidId;
        return id;
    }
}
