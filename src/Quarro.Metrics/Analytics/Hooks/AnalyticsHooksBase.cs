/*
 * Defines what listeners of analytics can rely on: a set of events to subscribe to, without any
 * means to raise them, and the usual dispose pattern. Storage, raising and the handling of errors
 * are left to the subclass. The adapter for user acquisition is the counterpart on the listening
 * side: it is given the hooks in Bind and again in Unbind.
 */
namespace Quarro.Metrics.Analytics;

/// <summary>Raises events for what analytics has just reported. Listeners may subscribe on any thread, at any time.</summary>
public abstract class AnalyticsHooksBase : IDisposable
{
    public void Dispose()
    {
        // The cleanup runs first: if it throws, a finalizer that a subclass may have is not
        // suppressed.
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Abstract events have no field behind them, so a subclass must override each one and hold its
    /// listeners itself.
    /// </summary>
    public abstract event EventHandler<AppStartedEventArgs>? AppStarted;
    public abstract event EventHandler<AppShutdownEventArgs>? AppShutdown;
    public abstract event EventHandler<AppPausedEventArgs>? AppPaused;
    public abstract event EventHandler<AppResumedEventArgs>? AppResumed;
    public abstract event EventHandler<UserAuthenticatedEventArgs>? UserAuthenticated;
    public abstract event EventHandler<SetGameLanguageEventArgs>? SetGameLanguage;
    public abstract event EventHandler<StartInteractiveEventArgs>? StartInteractive;
    public abstract event EventHandler<StopInteractiveEventArgs>? StopInteractive;
    public abstract event EventHandler<HeartBeatEventArgs>? HeartBeat;
    public abstract event EventHandler<TrackFrameTimeEventArgs>? TrackFrameTime;
    public abstract event EventHandler<RecordedEventArgs>? RecordedEvent;
    public abstract event EventHandler<DiscardedRecordedEventArgs>? DiscardedRecordedEvent;
    public abstract event EventHandler<CodeFlowEventArgs>? CodeFlow;
    public abstract event EventHandler<MissingCodeFlowEventArgs>? MissingCodeFlow;
    public abstract event EventHandler<SuccessfulPurchaseEventArgs>? SuccessfulPurchase;
    public abstract event EventHandler<RenewSessionEventArgs>? RenewSession;
    public abstract event EventHandler<CrashEventArgs>? Crash;
    public abstract event EventHandler<LevelUpEventArgs>? LevelUp;
    public abstract event EventHandler<FtueCompletedEventArgs>? FtueCompleted;
    public abstract event EventHandler<TutorialCompletedEventArgs>? TutorialCompleted;
    public abstract event EventHandler<UserRegisteredEventArgs>? UserRegistered;
    public abstract event EventHandler<CountEventArgs>? Count;
    public abstract event EventHandler<GameActionEventArgs>? GameAction;
    public abstract event EventHandler<LocalNotificationScheduledEventArgs>? LocalNotificationScheduled;
    public abstract event EventHandler<LocalNotificationCanceledEventArgs>? LocalNotificationCanceled;
    public abstract event EventHandler<LocalNotificationClickedEventArgs>? LocalNotificationClicked;
    public abstract event EventHandler<PushNotificationClickedEventArgs>? PushNotificationClicked;
    public abstract event EventHandler<GameEconomyActionEventArgs>? GameEconomyAction;

    /// <summary>
    /// Called with true by Dispose. This class has no finalizer, so a subclass that adds one has to
    /// pass false itself.
    /// </summary>
    protected abstract void Dispose(bool disposing);
}

/// <summary>Passes the events of analytics on to user acquisition, which tracks how advertisements bring players.</summary>
public abstract class UserAcquisitionAdapterBase
{
    /// <summary>
    /// The place to subscribe to the events. A subscribed delegate keeps its target alive for as
    /// long as the hooks live, so it needs the matching Unbind.
    /// </summary>
    public abstract void Bind(AnalyticsHooksBase analyticsHooks, AnalyticsTelemetryBase telemetry);
    /// <summary>
    /// Expects the hooks that were given to Bind. Removing a listener works only with an equal
    /// delegate, so a lambda must be kept in a field to be removed here.
    /// </summary>
    public abstract void Unbind(AnalyticsHooksBase analyticsHooks);
}
