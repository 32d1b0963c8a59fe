/*
 * Delivers notifications about analytics to listeners within the same process. A caller uses one
 * of the public Raise methods, which looks at its event, builds the arguments if somebody listens
 * and passes both to the private Raise<T>. That method checks the disposed flag and then runs the
 * listeners one after another on the calling thread, so a slow listener holds up the caller. What
 * a listener throws ends in the log and does not reach the caller. The Raise methods exist only on
 * this class: code that holds the base class can subscribe but not raise.
 */
using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.Analytics;

/// <inheritdoc/>
/// <remarks>If a listener throws, the listeners after it are not called.</remarks>
public sealed class AnalyticsHooks : AnalyticsHooksBase
{
    /// <summary>
    /// Set once by Dispose and never reset, so from then on Raise&lt;T&gt; delivers nothing.
    /// Subscribing still works after that, but has no effect.
    /// </summary>
    bool disposed;

    /// <summary>
    /// The overrides are field-like events, so each has its own delegate field here, which is null
    /// as long as nobody listens. Only code inside this class can read that field, which is why the
    /// null tests and the Raise methods must live here. The generated add and remove swap in a new
    /// immutable delegate atomically, so a subscription during a raise does not disturb the call
    /// that is under way.
    /// </summary>
    public override event EventHandler<AppStartedEventArgs>? AppStarted;
    public override event EventHandler<AppShutdownEventArgs>? AppShutdown;
    public override event EventHandler<AppPausedEventArgs>? AppPaused;
    public override event EventHandler<AppResumedEventArgs>? AppResumed;
    public override event EventHandler<UserAuthenticatedEventArgs>? UserAuthenticated;
    public override event EventHandler<SetGameLanguageEventArgs>? SetGameLanguage;
    public override event EventHandler<StartInteractiveEventArgs>? StartInteractive;
    public override event EventHandler<StopInteractiveEventArgs>? StopInteractive;
    public override event EventHandler<HeartBeatEventArgs>? HeartBeat;
    public override event EventHandler<TrackFrameTimeEventArgs>? TrackFrameTime;
    public override event EventHandler<RecordedEventArgs>? RecordedEvent;
    public override event EventHandler<DiscardedRecordedEventArgs>? DiscardedRecordedEvent;
    public override event EventHandler<CodeFlowEventArgs>? CodeFlow;
    public override event EventHandler<MissingCodeFlowEventArgs>? MissingCodeFlow;
    public override event EventHandler<SuccessfulPurchaseEventArgs>? SuccessfulPurchase;
    public override event EventHandler<RenewSessionEventArgs>? RenewSession;
    public override event EventHandler<CrashEventArgs>? Crash;
    public override event EventHandler<LevelUpEventArgs>? LevelUp;
    public override event EventHandler<FtueCompletedEventArgs>? FtueCompleted;
    public override event EventHandler<TutorialCompletedEventArgs>? TutorialCompleted;
    public override event EventHandler<UserRegisteredEventArgs>? UserRegistered;
    public override event EventHandler<CountEventArgs>? Count;
    public override event EventHandler<GameActionEventArgs>? GameAction;
    public override event EventHandler<LocalNotificationScheduledEventArgs>? LocalNotificationScheduled;
    public override event EventHandler<LocalNotificationCanceledEventArgs>? LocalNotificationCanceled;
    public override event EventHandler<LocalNotificationClickedEventArgs>? LocalNotificationClicked;
    public override event EventHandler<PushNotificationClickedEventArgs>? PushNotificationClicked;
    public override event EventHandler<GameEconomyActionEventArgs>? GameEconomyAction;

    /// <summary>
    /// The pattern of the methods below: the event is read twice, first for the listeners and then
    /// to decide about the arguments. The conditional has no type of its own, so T comes from the
    /// event, and new() then creates that event's argument class. A listener may come or go between
    /// the two reads, so one value can be null while the other is not; Raise&lt;T&gt; therefore
    /// tests both and skips the event in that case.
    /// </summary>
    public void RaiseAppStarted() => Raise(AppStarted, AppStarted is null ? null : new());
    public void RaiseAppShutdown() => Raise(AppShutdown, AppShutdown is null ? null : new());
    public void RaiseAppPaused() => Raise(AppPaused, AppPaused is null ? null : new());
    public void RaiseAppResumed() => Raise(AppResumed, AppResumed is null ? null : new());
    public void RaiseUserAuthenticated(Snid snid) => Raise(UserAuthenticated, UserAuthenticated is null ? null : new(snid));
    public void RaiseSetGameLanguage(string? inGameLanguage) => Raise(SetGameLanguage, SetGameLanguage is null ? null : new(inGameLanguage));
    public void RaiseStartInteractive(string? userData) => Raise(StartInteractive, StartInteractive is null ? null : new(userData));
    public void RaiseStopInteractive() => Raise(StopInteractive, StopInteractive is null ? null : new());
    public void RaiseHeartBeat() => Raise(HeartBeat, HeartBeat is null ? null : new());
    /// <summary>
    /// Meant for calls in every frame: without a listener it costs two field reads and the checks
    /// in Raise&lt;T&gt;.
    /// </summary>
    public void RaiseTrackFrameTime(GamePhase gamePhase, string? userData, double frameTimeInMs) =>
        Raise(TrackFrameTime, TrackFrameTime is null ? null : new(gamePhase, userData, frameTimeInMs));
    /// <summary>
    /// Four strings and a phase travel by position. The first string belongs to the phase, the
    /// other two to the event, and the compiler would not notice if they were swapped.
    /// </summary>
    public void RaiseRecordedEvent(GamePhase gamePhase, string? userData, string? eventName, string? eventUserData, TimeSpan duration) =>
        Raise(RecordedEvent, RecordedEvent is null ? null : new(gamePhase, userData, eventName, eventUserData, duration));
    /// <summary>
    /// Takes the same identifying values as RaiseRecordedEvent but no duration, as a discarded
    /// event has none to report.
    /// </summary>
    public void RaiseDiscardedRecordedEvent(GamePhase gamePhase, string? userData, string? eventName, string? eventUserData) =>
        Raise(DiscardedRecordedEvent, DiscardedRecordedEvent is null ? null : new(gamePhase, userData, eventName, eventUserData));
    public void RaiseCodeFlow(GamePhase gamePhase, string? userData, string? codeFlowName, string? codeFlowUserData, CodeFlowState state, string? codeFlowInfo) =>
        Raise(CodeFlow, CodeFlow is null ? null : new(gamePhase, userData, codeFlowName, codeFlowUserData, state, codeFlowInfo));
    /// <summary>
    /// Unlike RaiseCodeFlow, this passes neither a state nor further information, only which flow
    /// is concerned and in which phase.
    /// </summary>
    public void RaiseMissingCodeFlow(GamePhase gamePhase, string? userData, string? codeFlowName, string? codeFlowUserData) =>
        Raise(MissingCodeFlow, MissingCodeFlow is null ? null : new(gamePhase, userData, codeFlowName, codeFlowUserData));
    /// <summary>
    /// The three amounts are plain doubles passed by position: price in local currency, amount of
    /// game currency, price in USD. Keep this order in line with the constructor of the arguments,
    /// since a swap would still compile.
    /// </summary>
    public void RaiseSuccessfulPurchase(
        TransactionInfo transactionInfo, string? localCurrency, double priceInLocalCurrency, string? gameCurrency, double amountOfGameCurrencyPurchased,
        double priceInUSD) =>
        Raise(SuccessfulPurchase, SuccessfulPurchase is null ? null : new(
            transactionInfo, localCurrency, priceInLocalCurrency, gameCurrency, amountOfGameCurrencyPurchased, priceInUSD));
    public void RaiseRenewSession(bool isOffline) => Raise(RenewSession, RenewSession is null ? null : new(isOffline));
    public void RaiseCrash(string? crashInfo) => Raise(Crash, Crash is null ? null : new(crashInfo));
    public void RaiseLevelUp(string? level) => Raise(LevelUp, LevelUp is null ? null : new(level));
    public void RaiseFtueCompleted() => Raise(FtueCompleted, FtueCompleted is null ? null : new());
    public void RaiseTutorialCompleted(string? tutorialName) => Raise(TutorialCompleted, TutorialCompleted is null ? null : new(tutorialName));
    public void RaiseUserRegistered(Snid snid) => Raise(UserRegistered, UserRegistered is null ? null : new(snid));
    /// <summary>
    /// The event is called Count but the method RaiseCountPerformed, so the two names that
    /// Raise&lt;T&gt; captures differ by more than the prefix: a throwing listener is logged as
    /// "Count() failed", while a call after Dispose is described with "RaiseCountPerformed()".
    /// </summary>
    public void RaiseCountPerformed(string? counter, int value, string?[] parameters) => Raise(Count, Count is null ? null : new(counter, value, parameters));
    public void RaiseGameAction(string? gameAction, int value, string?[] parameters) =>
        Raise(GameAction, GameAction is null ? null : new(gameAction, value, parameters));
    public void RaiseLocalNotificationScheduled(string? templateName, string? notificationId, DateTime utcDeliveryTime) =>
        Raise(LocalNotificationScheduled, LocalNotificationScheduled is null ? null : new(templateName, notificationId, utcDeliveryTime));
    public void RaiseLocalNotificationCanceled(string? templateName, string? notificationId) =>
        Raise(LocalNotificationCanceled, LocalNotificationCanceled is null ? null : new(templateName, notificationId));
    public void RaiseLocalNotificationClicked(string? templateName, string? notificationId) =>
        Raise(LocalNotificationClicked, LocalNotificationClicked is null ? null : new(templateName, notificationId));
    public void RaisePushNotificationClicked(string? sendKey) => Raise(PushNotificationClicked, PushNotificationClicked is null ? null : new(sendKey));
    /// <summary>
    /// The paid amount stays null unless the caller gives one, so listeners must expect null here.
    /// </summary>
    public void RaiseGameEconomyAction(
        string? currency, string? categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend) =>
        Raise(GameEconomyAction, GameEconomyAction is null ? null : new(currency, categoryAndFeaturePath, gameEconomy, amount, balanceAfter, paidAmountIfMixedSpend));

    /// <summary>
    /// Only switches delivery off; the listeners stay referenced by the event fields until they
    /// unsubscribe or this object is collected. Calling it again changes nothing.
    /// </summary>
    protected override void Dispose(bool disposing) => disposed = true;

    /// <param name="args">Null without listeners, so that events of every frame do not allocate.</param>
    void Raise<T>(
        EventHandler<T>? listeners, T? args, [CallerArgumentExpression(nameof(listeners))] string name = "", [CallerMemberName] string operation = "")
        where T : HooksBaseEventArgs
    {
        // False returns true while the flag is false, hence the negation. It comes first, so a
        // call after Dispose is checked even if nobody listens. The compiler fills in operation
        // with the calling method, for example "RaiseLevelUp"; callers must not pass it
        // themselves, and a further helper in between would put its own name there.
        if (!Preconditions.False(disposed, "AnalyticsHooks was already disposed when calling {0}()", operation) || listeners is null || args is null) return;
        // One try surrounds the whole chain of listeners, which share a single args object, so a
        // change that one makes to it is seen by the next. The name is the source text of the
        // first argument, so it is right only while callers pass the event itself and not a local
        // copy.
        try { listeners(this, args); }
        catch (Exception e) { Log<AnalyticsHooks>.Error(e, "{0}() failed", name); }
    }
}
