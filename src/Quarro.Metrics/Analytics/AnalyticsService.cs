/*
 * Follows the life cycle of the game and turns it into sessions, which it reports to the track
 * service. OnAppStarted continues or opens a session and must come first; pause, resume, renewal
 * and shutdown then extend, replace or end it. Heartbeats refresh the stored possible end while
 * the game runs. The operations check their preconditions and do their work through Attempt or
 * Run, so that an exception is logged and becomes a result of false. Session dates are taken from
 * Now(), which also corrects the earlier ones when the system clock is changed.
 */
using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Vessel;
using Taxonomy = Quarro.Qdk.Services.Track.Taxonomy;

namespace Quarro.Metrics.Analytics;

/// <inheritdoc/>
/// <remarks>
/// The length of a session is known only at its end. Its possible end is therefore stored in the preferences: if the game starts again
/// soon, the session continues; a later start closes it.
/// </remarks>
public sealed partial class AnalyticsService : AnalyticsServiceBase
{
    public const string ClientVersion = "2.1.4";

    const string installedTime = "installed_utc_timestamp";
    const string trackedVersion = "package_tracking_app_version";
    const string previousStart = "previous_start_utc_timestamp";
    const string previousActive = "previous_active_utc_timestamp";
    const string previousId = "previous_session_id";

    /// <summary>The value of a time that is not set.</summary>
    static readonly DateTime zeroUtcValue = new(0, DateTimeKind.Utc);

    /// <summary>
    /// A completed task that the rejected calls of LogEvent share.
    /// </summary>
    static readonly Task<Result<TrackEventError>> preconditionFailedTask = Task.FromResult(Result<TrackEventError>.Error(
        TrackEventError.UnknownTrackEventError, "Precondition Failed.", new ErrorInfo(TrackEventDroppedCause.PreconditionFailed, null)));

    /// <summary>
    /// These stay null if the constructor rejects its arguments. The service then counts as
    /// disposed, and the operations return before they touch them.
    /// </summary>
    readonly AnalyticsHooks hooks = null!;
    readonly AnalyticsSampler sampler = null!;
    readonly DefaultAnalyticsTelemetryBase telemetry = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly string previousEnd = "";   // a preferences key, kept because it is read in every frame

    /// <summary>
    /// Zero until a session is opened or continued. activeSession may stay zero for a whole
    /// session, which TrackSessionEnd then reports as null.
    /// </summary>
    DateTime startSession = zeroUtcValue;
    DateTime activeSession = zeroUtcValue;
    DateTime startSubSession;      // a subsession is the period between two pauses
    DateTime endSubSession;
    DateTime lastDate;             // the date at the last call of Now, from the system clock
    TimeSpan lastElapsed;          // the time at that call, from a clock that users cannot change
    GameState lastState;
    AutoTrack? autoTrack;
    /// <summary>
    /// While true, heartbeats and Dispose leave the recorded end of the session alone, so that time
    /// in the background is not added to it.
    /// </summary>
    bool isPaused;
    bool disposed;

    /// <param name="settings">Ignored; the settings of the shared state are used.</param>
    public AnalyticsService(
        SharedState sharedState, AnalyticsHooks hooks, AnalyticsSampler sampler, DefaultAnalyticsTelemetryBase telemetry, ServiceClientBase serviceClient,
        AnalyticsSettings? settings)
    {
        // All arguments are checked before giving up, so that several nulls show in a single run.
        var checks = new MultiPreconditions();
        checks.NotNull(sharedState, "sharedState");
        checks.NotNull(hooks, "hooks");
        checks.NotNull(sampler, "sampler");
        checks.NotNull(telemetry, "telemetry");
        checks.NotNull(serviceClient, "serviceClient");
        if (!checks.IsSuccessful)
        {
            disposed = true;   // rejects all calls
            return;
        }

        Log<AnalyticsService>.Trace("Analytics Service constructed.");
        // Must be set before the lines below, because Settings, Preferences and GetPrefsKey read
        // through it.
        SharedState = sharedState;
        this.hooks = hooks;
        this.sampler = sampler;
        this.telemetry = telemetry;
        this.serviceClient = serviceClient;
        previousEnd = GetPrefsKey("previous_end_utc_timestamp");
        Settings.UserAcquisitionAdapter?.Bind(hooks, telemetry);
        // Sets the flag that LogInstalled tests, so that no install is reported for a game that
        // the settings declare as already installed.
        if (Settings.WasAlreadyInstalled) MarkInstallLogged();
    }

    enum GameState { StartedApp, ShutDownApp, PausedApp, ResumedApp, StartedInteractive, StoppedInteractive }

    public SharedState SharedState { get; } = null!;

    /// <summary>
    /// Returns null once the service is disposed. After OnAppShutdown the shared id is null as
    /// well.
    /// </summary>
    public override string? SessionId =>
        Preconditions.False(disposed, "AnalyticsService was already disposed when getting SessionId") ? SharedState.SessionId : null;

    AnalyticsSettings Settings => SharedState.Settings;
    PreferencesBase Preferences => SharedState.Preferences;
    TrackServiceBase Track => SharedState.TrackService;

    // ---- The life cycle of the game ----

    public override bool OnAppStarted()
    {
        // The right side runs even if the service is not alive, so the pattern must also cope with
        // a SharedState that is null.
        if (!(IsAlive() & Preconditions.False(SharedState is { HasStarted: true }, "OnAppStarted() has been called twice."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnAppStarted()");
        return Attempt(() =>
        {
            var now = Now();
            lastState = GameState.StartedApp;
            (SharedState.HasStarted, startSubSession) = (true, now);
            // Zero means that no time was stored yet, so this is the first start. LogInstalled
            // later sends this time as the time of the install.
            if (GetTime(installedTime) == zeroUtcValue)
            {
                SetTime(installedTime, now);
                Preferences.Save();
            }
            // Must run before RecordPotentialEndOfSession, which overwrites the record that is
            // read here. If the session continues, it keeps its id, and the package versions wait
            // for the next start that opens a new session.
            if (!ContinuePreviousSession(now))
            {
                startSession = Now();
                TrackSessionStart(coldStart: true);
                TrackPackageVersions();
            }
            // Saved straight away, so that a game killed before its first heartbeat still leaves
            // an end for the next start.
            RecordPotentialEndOfSession(save: true);
            telemetry.BeginProcessing();
            BeginMeasuring();

            autoTrack = AutoTrack.Create(this);
            hooks.RaiseAppStarted();
            // Needs HasStarted, which is set above; MayCallForAppLoadId refuses the call
            // otherwise.
            InitializeAppLoadId(nameof(OnAppStarted));
        });
    }

    public override bool OnAppPaused()
    {
        if (!IsAlive()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnAppPaused()");
        if (!SharedState.HasStarted) return false;
        // A repeated pause must not get through: it would move endSubSession and count the same
        // subsession twice.
        if (isPaused)
        {
            Log<AnalyticsService>.Debug("OnAppPaused() has been called twice.");
            return false;
        }

        return Run(() =>
        {
            var now = Now();
            PauseLoading();
            telemetry.OnAppPaused();
            (lastState, isPaused) = (GameState.PausedApp, true);
            // A paused game may be killed without another call, so the end is saved here. isPaused
            // is already true, which keeps the heartbeat after this work from overwriting it.
            RecordPotentialEndOfSession(save: true);
            endSubSession = now;
            SendCount("session", SecondsBetween(startSubSession, now), new("backgrounded", "background"), SharedState.SessionId);
            RefreshAppLoadId(nameof(OnAppPaused));
            hooks.RaiseAppPaused();
            // Comes last, so that the reports made above are already with the track service.
            Track.SendImmediately();
        });
    }

    public override bool OnAppResumed()
    {
        if (!IsAlive()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnAppResumed()");
        if (!SharedState.HasStarted) return false;
        if (!isPaused)
        {
            Log<AnalyticsService>.Debug("OnAppResumed() has been called, but OnAppPaused() was not called.");
            return false;
        }

        return Run(() =>
        {
            RemovePotentialEndOfSession();
            // Now() also shifts endSubSession if the clock was changed during the pause, so it
            // must run before the time in the background is measured.
            var now = startSubSession = Now();
            SendCount("session", SecondsBetween(endSubSession, now), new("foregrounded", "warm_start"), SharedState.SessionId);
            ResumeLoading();
            telemetry.OnAppResumed();
            // With a limit of 30 minutes and a pause at 10:00, a resume at 10:29 keeps the session
            // and one at 10:30 starts a new one. The count above still belongs to the old session
            // in both cases.
            if (endSubSession + Settings.NewSessionAfterInactivityTimeSpan <= now)
            {
                // An activeSession later than the end would fail the checks in TrackSessionEnd,
                // and the session would not be reported. It is therefore passed as not set.
                var wasActive = activeSession <= endSubSession;   // false if loading ended only in the background
                // The old session ends at the pause, so the time in the background is not part of
                // it. It must be closed before TrackSessionStart replaces the session id.
                TrackSessionEnd(normalClose: false, startSession, wasActive ? activeSession : zeroUtcValue, endSubSession, SharedState.SessionId);
                startSession = activeSession = Now();
                TrackSessionStart(coldStart: false);
            }
            RecordPotentialEndOfSession(save: true);
            (lastState, isPaused) = (GameState.ResumedApp, false);
            LogVisit();
            hooks.RaiseAppResumed();
            RefreshAppLoadId(nameof(OnAppResumed));
        });
    }

    public override bool OnAppShutdown()
    {
        if (!IsReady()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnAppShutdown()");
        // Uses Attempt and not Run, because the work clears HasStarted and a heartbeat after it
        // would fail. The heartbeat therefore comes first.
        return Attempt(() =>
        {
            InternalHeartBeat(raiseEvent: false);
            lastState = GameState.ShutDownApp;
            var now = Now();
            TrackSessionEnd(normalClose: true, startSession, activeSession, now, SharedState.SessionId);
            // A regular end leaves no record, so the next start neither continues this session nor
            // reports it again. This must follow the heartbeat, which may write the record.
            RemovePotentialEndOfSession();
            Preferences.Save();
            // Must come before HasStarted is cleared, or MayCallForAppLoadId would refuse it.
            RefreshAppLoadId(nameof(OnAppShutdown));
            (SharedState.HasStarted, SharedState.SessionId) = (false, null);
            autoTrack?.Dispose();
            autoTrack = null;
            hooks.RaiseAppShutdown();
        });
    }

    public override bool OnRenewSession(bool isOffline)
    {
        if (!(IsReady() & Preconditions.True(authenticatedSnid is not null, "OnRenewSession() has been called without calling OnUserAuthenticated() first.")))
            return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnRenewSession('{0}')", isOffline);
        return Run(() =>
        {
            var now = Now();
            // The old session ends at the moment the new one starts, so there is no gap. It is
            // closed before IsOffline changes, and so is reported with its own status.
            TrackSessionEnd(normalClose: true, startSession, activeSession, now, SharedState.SessionId);
            (startSession, activeSession, SharedState.IsOffline) = (now, now, isOffline);
            TrackSessionStart(coldStart: false);
            RecordPotentialEndOfSession(save: true);
            hooks.RaiseRenewSession(isOffline);
            RefreshAppLoadId(nameof(OnRenewSession));
        });
    }

    public override bool SetOfflineStatus(bool isOffline)
    {
        if (!IsReady()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: SetOfflineStatus('{0}')", isOffline);
        // Sends nothing by itself. TrackSessionEnd reads the flag, so a session is reported with
        // the status it has at its end.
        SharedState.IsOffline = isOffline;
        return true;
    }

    /// <summary>
    /// HasStarted is tested first, so that frames before the start or after the shutdown return
    /// false without logging an error each time.
    /// </summary>
    public override bool OnHeartBeat() => SharedState is { HasStarted: true } && IsAlive() && InternalHeartBeat(raiseEvent: true);

    /// <summary>
    /// Needs no started game and adds no heartbeat. An exception from the call to the track service
    /// becomes an error result, so the caller gets a task in either case.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
    {
        if (!(Preconditions.False(disposed, "AnalyticsService was already disposed when calling LogEvent") & Preconditions.NotNull(trackEvent, "trackEvent")))
            return preconditionFailedTask;

        Log<AnalyticsService>.Trace("AnalyticsService: LogEvent called");
        try { return Track.LogEvent(trackEvent); }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "LogEvent failed");
            return Task.FromResult(Result<TrackEventError>.Error(
                TrackEventError.UnknownTrackEventError, e.Message, new ErrorInfo(TrackEventDroppedCause.Canceled, null), e));
        }
    }

    /// <summary>Leaves the session open, because the game may only be restarting.</summary>
    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing)
        {
            // During a pause, OnAppPaused has already recorded the end; a new record would add the
            // time in the background.
            if (SharedState.HasStarted && !isPaused) RecordPotentialEndOfSession(save: true);
            Settings.UserAcquisitionAdapter?.Unbind(hooks);
            autoTrack?.Dispose();
        }
        disposed = true;
    }

    // ---- Sessions ----

    /// <summary>Continues the last session and returns true, if it ended only a short time ago. Otherwise closes it, if it is still open.</summary>
    bool ContinuePreviousSession(DateTime now)
    {
        // Zero if no session was left open, as after OnAppShutdown or at the first start.
        var end = GetTime(previousEnd, isWholeKey: true);
        if (end == zeroUtcValue) return false;

        var (start, active, id) = (GetTime(previousStart), GetTime(previousActive), Preferences.GetString(GetPrefsKey(previousId), ""));
        // With a limit of 30 minutes and a session from 10:00 to 10:20, a start at 10:49 continues
        // it and one at 10:50 closes it. Duration() treats a clock that was set back in the same
        // way. A session without any length is closed, not continued.
        var goesOn = id.Length > 0 && start != zeroUtcValue && start < end && (now - end).Duration() < Settings.NewSessionAfterInactivityTimeSpan;
        if (goesOn) (startSession, activeSession, SharedState.SessionId) = (start, active, id);
        else if (id.Length > 0) TrackSessionEnd(normalClose: false, start, active, end, id);
        // The record is used up in both cases; OnAppStarted then writes a new one.
        RemovePotentialEndOfSession();
        return goesOn;
    }

    void TrackSessionStart(bool coldStart)
    {
        // Replaces the id, so the previous session must have been closed with its own id before.
        SharedState.SessionId = Guid.NewGuid().ToString();
        SendCount("session", 1, new("started", coldStart ? "cold_start" : "warm_start"), SharedState.SessionId);
    }

    void TrackSessionEnd(bool normalClose, DateTime start, DateTime active, DateTime end, string? sessionId)
    {
        // If a check fails, nothing is reported and the caller goes on. An active time that is not
        // set passes the last check, because zero is the smallest date.
        var checks = new MultiPreconditions();
        checks.True(start != zeroUtcValue, "startSessionUtc != ZeroUtcValue");
        checks.True(end != zeroUtcValue, "endSessionUtc != ZeroUtcValue");
        checks.True(start <= end, "startSessionUtc <= endSessionUtc");
        checks.True(active <= end, "activeSessionUtc <= endSessionUtc");
        if (!checks.IsSuccessful) return;

        // The end is passed as the time of the count, because a session closed at the next start
        // may have ended long before.
        SendCount("session", SecondsBetween(start, end), new("ended", normalClose ? "cold_close" : "background"), sessionId, at: end);
        Track.LogSession(start, end, active == zeroUtcValue ? null : active, new(SharedState.IsOffline ? "offline" : "online"), sessionId)
            .Callback(Callback.GetAction("LogSession", ""));
    }

    void RecordPotentialEndOfSession(bool save)
    {
        // Must come first: Now() may shift startSession and activeSession, which are stored next.
        Preferences.SetInt(previousEnd, DateTimeToTimestampUtc(Now()));
        SetTime(previousStart, startSession);
        SetTime(previousActive, activeSession);
        // With an empty id, ContinuePreviousSession neither continues the session nor reports it.
        Preferences.SetString(GetPrefsKey(previousId), SharedState.SessionId ?? "");
        if (save) Preferences.Save();
    }

    /// <summary>
    /// Does not save the preferences; the callers do so afterwards, directly or through
    /// RecordPotentialEndOfSession.
    /// </summary>
    void RemovePotentialEndOfSession()
    {
        Preferences.DeleteKey(previousEnd);
        foreach (var key in (string[])[previousStart, previousActive, previousId]) Preferences.DeleteKey(GetPrefsKey(key));
    }

    /// <summary>Reports the versions of the kit's packages and of the engine, once for each version of the game.</summary>
    void TrackPackageVersions()
    {
        if (Preferences.GetString(GetPrefsKey(trackedVersion), "") == Settings.AppVersion) return;

        foreach (var (package, info) in KitPackages.Infos)
        {
            // Caught for each package, so that one that fails does not keep the others from being
            // reported.
            try
            {
                // The name and version are read by reflection from public static fields of the
                // type. A package that lacks one of them, or has one that is not a string, is
                // skipped.
                if (TextOf(info, "PackageName") is not { } name || TextOf(info, "PackageVersion") is not { } version) continue;
                // A key such as "Quarro.Core" gives the kind "qdk" and a tag; other packages are
                // "3p_sdk" without a tag.
                var isOwn = package.StartsWith("Quarro.", StringComparison.Ordinal);
                SendPackage(name, version, isOwn ? TrackServiceConstants.ImplementationTag : null, isOwn ? "qdk" : "3p_sdk");
            }
            catch (Exception e) { Log<AnalyticsService>.Error(e, "Exception while tracking package version"); }
        }
        SendPackage("vessel_3d", Device.EngineVersion, null, "3p_sdk");
        // Stored after the reports are handed over, without waiting for their success.
        Preferences.SetString(GetPrefsKey(trackedVersion), Settings.AppVersion ?? "");
        Preferences.Save();

        static string? TextOf(Type info, string name) => info.GetField(name)?.GetValue(null) as string;
        void SendPackage(string name, string version, string? tag, string kind) =>
            SendCount("package_version", 1, new(name, version, tag, kind), SharedState.SessionId);
    }

    // ---- Shared by all operations ----

    bool IsAlive([CallerMemberName] string operation = "") =>
        Preconditions.False(disposed, "AnalyticsService was already disposed when calling {0}()", operation);

    /// <summary>Whether the service can be used. Logs an error if it is disposed or the game has not started.</summary>
    bool IsReady([CallerMemberName] string operation = "") => IsAlive(operation) & SharedState?.CheckStarted(operation) is true;

    /// <summary>
    /// Run passes its own caller's name on, so the log shows the public operation. Changes that the
    /// work made before an exception are not undone.
    /// </summary>
    static bool Attempt(Action work, [CallerMemberName] string operation = "")
    {
        try
        {
            work();
            return true;
        }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "{0}() failed", operation);
            return false;
        }
    }

    /// <summary>Runs the work of an operation, followed by a heartbeat. Returns false, and logs the error, if either fails.</summary>
    bool Run(Action work, [CallerMemberName] string operation = "") => Attempt(work, operation) && InternalHeartBeat(raiseEvent: false);

    /// <summary>Saves the possible end of the session from time to time, and updates the telemetry. Called in every frame.</summary>
    bool InternalHeartBeat(bool raiseEvent)
    {
        if (!Preconditions.True(SharedState.HasStarted, "mSharedState.HasStarted")) return false;
        try
        {
            // If the end was last stored at 1000 and the span is 60 seconds, the next record is
            // written at 1060. A missing key reads as 0 and is due at once. The absolute value
            // covers a clock that was set back, and long prevents an overflow.
            var sinceSaved = Math.Abs((long)DateTimeToTimestampUtc(Now()) - Preferences.GetInt(previousEnd, 0));
            if (!isPaused && sinceSaved >= Settings.AutoSaveEndSessionAfterTimeSpan.TotalSeconds) RecordPotentialEndOfSession(save: false);
            telemetry.OnHeartBeat();
            // True only for OnHeartBeat; the heartbeats that other operations add do not raise the
            // hook.
            if (raiseEvent) hooks.RaiseHeartBeat();
            return true;
        }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "InternalHeartBeat() failed");
            return false;
        }
    }

    /// <param name="at">When the counted event happened; null for the current time.</param>
    void SendCount(string counter, long value, Taxonomy? taxonomy, string? attribute, DateTime? at = null, Action? onSuccess = null) =>
        Track.LogCount(counter, value, taxonomy, attribute, overrideFromTime: at).Callback(Callback.GetAction("LogCount", counter, onSuccess));

    /// <summary>
    /// An id of 0 from the track service counts as a failure.
    /// </summary>
    bool InitializeAppLoadId(string action) =>
        MayCallForAppLoadId(nameof(InitializeAppLoadId)) && Track.InitializeAppLoadId(action, analyticsTriggered: true) != 0;

    bool RefreshAppLoadId(string action) =>
        MayCallForAppLoadId(nameof(RefreshAppLoadId)) && Track.RefreshAppLoadId(action, analyticsTriggered: true) != 0;

    /// <summary>
    /// The three checks are joined by a single &amp;, so that each failure is reported under the
    /// name of the calling method.
    /// </summary>
    bool MayCallForAppLoadId(string operation)
    {
        if (!(IsAlive(operation) & Preconditions.True(SharedState.HasStarted, "mSharedState.HasStarted") & Preconditions.NotNull(Track, "mSharedState.TrackService")))
            return false;
        Log<AnalyticsService>.Trace("Analytics Service: {0}() called.", operation);
        return true;
    }

    // ---- Times, which the preferences store in seconds since 1970 ----

    string GetPrefsKey(string subKey) => $"Quarro_Metrics_Analytics_{subKey}_{Settings.AppId}";

    /// <summary>
    /// previousEnd already holds a full key and is read with isWholeKey; adding the prefix again
    /// would look up a different entry.
    /// </summary>
    DateTime GetTime(string subKey, bool isWholeKey = false) => TimestampToDateTimeUtc(Preferences.GetInt(isWholeKey ? subKey : GetPrefsKey(subKey), 0));

    /// <summary>
    /// Whole seconds are stored, so a date that is read back has lost its fraction.
    /// </summary>
    void SetTime(string subKey, DateTime time) => Preferences.SetInt(GetPrefsKey(subKey), DateTimeToTimestampUtc(time));

    /// <summary>
    /// Returns the current date. If the system clock has been changed, moves the dates of the session by the same amount, so that durations
    /// stay correct.
    /// </summary>
    DateTime Now()
    {
        var (date, elapsed) = (SharedState.UtcNow, SharedState.Elapsed);
        // If the last call was at 10:00:00 and the steady clock has advanced 5 seconds, a date of
        // 11:00:05 gives a shift of one hour. A session start of 09:50 then becomes 10:50, and its
        // length stays right.
        var shift = date - lastDate - (elapsed - lastElapsed);
        // The first call has no earlier reading to compare with, so it only stores the two values.
        if (lastDate != default && shift != TimeSpan.Zero)
        {
            Move(ref startSession);
            Move(ref activeSession);
            Move(ref startSubSession);
            Move(ref endSubSession);
        }
        (lastDate, lastElapsed) = (date, elapsed);
        return date;

        void Move(ref DateTime noted)
        {
            // Zero means not set and must stay so. The subsession dates begin as default, which
            // equals zeroUtcValue because the comparison ignores the kind.
            if (noted != zeroUtcValue) noted += shift;
        }
    }

    /// <summary>
    /// Drops fractions, so 59.9 seconds give 59; an end before the start gives 0 and not a negative
    /// count.
    /// </summary>
    static int SecondsBetween(DateTime start, DateTime end) => Math.Max(0, (int)(end - start).TotalSeconds);

    /// <summary>
    /// Both an unset date and one that is not UTC become 0; the latter also fails the precondition.
    /// </summary>
    static int DateTimeToTimestampUtc(DateTime dateTimeUtc) =>
        Preconditions.True(dateTimeUtc.Kind == DateTimeKind.Utc, "DateTimeKind.Utc == dateTimeUtc.Kind") && dateTimeUtc != zeroUtcValue
            ? (int)TimeUtil.DateTimeToTimestamp(dateTimeUtc) : 0;

    /// <summary>
    /// The inverse of the method above: 0 stands for a time that is not set, not for the first
    /// second of 1970.
    /// </summary>
    static DateTime TimestampToDateTimeUtc(int timestamp) => timestamp == 0 ? zeroUtcValue : TimeUtil.TimestampToDateTime(timestamp);
}
