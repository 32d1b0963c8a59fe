/*
 * Takes the place of the analytics service, so that tests can compare what the game has counted.
 * Data gives the game a data service whose analytics package leads back to this object. Counts and
 * economy events that arrive here pass through Send, which adds one line of text to Sent. The
 * other calls report success, or return nothing, and leave no trace in the list.
 */
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Tallowmere.App.Kit;

namespace Tallowmere.Tests;

/// <summary>An analytics service that records the counts and economy events that the game sends.</summary>
public sealed class SentCounts : AnalyticsServiceBase
{
    /// <summary>
    /// In the order of the calls. Tests can clear it between steps, as nothing else depends on it.
    /// </summary>
    public readonly List<string> Sent = [];

    /// <summary>The service through which the game sends its counts to this one.</summary>
    public DataService Data => field ??= new(new(null) { analytics = Package });

    /// <summary>
    /// Makes a new package each time, but they share this service, so the counts end up in the same
    /// list.
    /// </summary>
    public AnalyticsPackageBase Package => new Analytics(this);

    /// <summary>
    /// Null parameters become empty: a counter "a" with 2, "b" and null gives "a 2 b,". Without
    /// parameters the line still ends with the space after the value.
    /// </summary>
    public override bool Count(string? counter, int value, params string?[] parameters) => Send($"{counter} {value} {string.Join(',', parameters)}");

    /// <summary>
    /// Without a paid amount the line ends with a space, which an expected text has to include.
    /// </summary>
    public override bool OnGameEconomyAction(string? currency, string? path, GameEconomy economy, double amount, double balance, double? paid = null) =>
        Send($"{currency} {path} {economy} {amount} {balance} {paid}");

    /// <summary>
    /// Takes a FormattableString, not a string, so that the numbers are formatted here and not by
    /// the caller. An amount of 1.5 is thus written with a point, whatever the culture of the
    /// computer.
    /// </summary>
    bool Send(FormattableString text)
    {
        Sent.Add(FormattableString.Invariant(text));
        return true;
    }

    // The game does not call the others: the kit does.
    public override string? SessionId => null;
    public override bool OnAppStarted() => true;
    public override bool OnAppShutdown() => true;
    public override bool OnAppPaused() => true;
    public override bool OnAppResumed() => true;
    public override bool OnHeartBeat() => true;
    public override bool OnStartInteractive(string? userData) => true;
    public override bool OnStopInteractive() => true;
    public override bool OnCrash(string? crashInfo) => true;
    public override bool OnRenewSession(bool isOffline) => true;
    public override bool DoTrackFrameTime(GamePhase phase, string? userData, double frameTimeInMs) => true;
    public override bool OnGameAction(string? gameAction, int value, params string?[] parameters) => true;
    public override bool OnLevelUp(string? level) => true;
    public override bool OnFtueCompleted() => true;
    public override bool OnTutorialCompleted(string? tutorialName) => true;
    public override bool OnSuccessfulPurchase(TransactionInfo transactionInfo, string? localCurrency, double localPrice, string? gameCurrency, double amount, double usd) => true;
    public override bool OnUserAuthenticated(Snid snid) => true;
    public override bool OnUserRegistered(Snid snid) => true;
    public override bool OnSetGameLanguage(string? inGameLocale, string? localeType) => true;
    public override bool OnLocalNotificationScheduled(string? templateName, string? notificationId, DateTime utcDeliveryTime) => true;
    public override bool OnLocalNotificationCanceled(string? templateName, string? notificationId) => true;
    public override bool OnLocalNotificationClicked(string? templateName, string? notificationId) => true;
    public override bool OnPushNotificationClicked(string? sendKey) => true;
    /// <summary>
    /// Already completed, so a caller that waits for the result continues at once.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => Task.FromResult(Result<TrackEventError>.Success());
    protected override void Dispose(bool disposing) { }

    sealed class Analytics(AnalyticsServiceBase service) : AnalyticsPackageBase
    {
        public override AnalyticsServiceBase AnalyticsService => service;
        public override AnalyticsHooksBase AnalyticsHooks { get; } = new AnalyticsHooks();
        /// <summary>
        /// There is no sampler and no telemetry: code that uses them through this package would
        /// meet null.
        /// </summary>
        public override AnalyticsSamplerBase AnalyticsSampler => null!;
        public override AnalyticsTelemetryBase AnalyticsTelemetry => null!;
        protected override void Dispose(bool disposing) { }
    }
}
