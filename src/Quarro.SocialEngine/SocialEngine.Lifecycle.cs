using System.Globalization;
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Integration;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.SocialEngine.Core;

// Forwards the events of the application and the player to the packages, and disposes them.
public partial class SocialEngine
{
    GamePhase currentGamePhase;
    string? userData;
    SocialEngineSettings.AuthenticationAcquiredSession? acquiredSession;
    string? parleyToken;   // the session token with which the real-time channel was connected; null before
    bool isPaused;
    bool isDisposed;

    AnalyticsServiceBase? AnalyticsService => FeaturesEnabledSwitch.AnalyticsEnabled ? analytics?.AnalyticsService : null;

    Metrics.QTrack.QTrackCoreBase? QTrackCore => FeaturesEnabledSwitch.QTrackEnabled ? qTrack?.Core : null;

    QADEManager? LiveAdEngine => qadeManager is { IsDestroyed: false } live ? live : null;

    /// <summary>Returns the ad engine, or null if it is switched off or missing, which is logged each time.</summary>
    QADEManager? CheckAdEngine()
    {
        var live = LiveAdEngine;
        return Preconditions.True(FeaturesEnabledSwitch.QadeEnabled, "QadeEnabled") & Preconditions.NotNull(live, "QadeManager") ? live : null;
    }

    // ---- Events of the application ----

    public override void SetGamePhase(GamePhase gamePhase) => SetGamePhase(gamePhase, null);

    public override void SetGamePhase(GamePhase gamePhase, string? optionalUserData)
    {
        if (FeaturesEnabledSwitch.AnalyticsEnabled) (currentGamePhase, userData) = (gamePhase, optionalUserData);
    }

    public override void OnAppStarted()
    {
        AnalyticsService?.OnAppStarted();
        QTrackCore?.OnAppStarted();
        if (CheckAdEngine() is { } adEngine && settings.Qade is { } adSettings)
        {
            adEngine.SetDevelopmentModeEnabled(adSettings.Environment is AdsRunner.QAPEnvironment.staging);
            adEngine.OnSDKInitialized += HandleSDKInitialized;
            adEngine.InitializeSDK((int)DeviceInfo.ClientId, adSettings.AppId);
        }
        notifications?.OnAppStartedNotifications();
    }

    public override void Update(float deltaTimeSeconds)
    {
        if (!isPaused) AnalyticsService?.DoTrackFrameTime(currentGamePhase, userData, deltaTimeSeconds * 1000.0);
    }

    /// <summary>Forwards the heartbeat to analytics, but not while the game is minimised: the engine still runs then, but nobody plays.</summary>
    void HandleHeartBeat()
    {
        if (!isPaused) analytics?.AnalyticsService.OnHeartBeat();
    }

    public override void Pause(bool paused)
    {
        isPaused = paused;
        var tracker = FeaturesEnabledSwitch.UserAcquisitionEnabled ? userAcquisition?.Tracker : null;
        if (paused)
        {
            AnalyticsService?.OnAppPaused();
            QTrackCore?.OnAppPaused();
            tracker?.OnApplicationPaused();
        }
        else
        {
            AnalyticsService?.OnAppResumed();
            QTrackCore?.OnAppResumed();
            tracker?.OnApplicationResumed();
        }
        if (FeaturesEnabledSwitch.ParleyEnabled) parleyPackage?.Client.OnApplicationPause(paused);
        if (CheckAdEngine() is not { } adEngine) return;
        if (paused) adEngine.Pause();
        else adEngine.Resume();
    }

    public override void OnAppShutdown()
    {
        AnalyticsService?.OnAppShutdown();
        QTrackCore?.OnAppShutdown();
    }

    // ---- Sessions of the player ----

    void StartTrackingSession(ServiceSession session)
    {
        var start = new SessionStartSettings.Builder(
            session.Qid.Value.ToString(CultureInfo.InvariantCulture), common.ServicesSettings.QuarroAppId, settings.TrackerEnvironment, settings.AppVersion)
        {
            LogLevel = settings.TrackerLogLevel,
            GameBundleVersion = settings.AppVersion,
        };
        userAcquisition?.Tracker.StartTrackingSession(start.Build());
    }

    /// <summary>Connects the real-time channel with the service client's session. Called when a player signs in, and again with each renewed token.</summary>
    void ConnectParley(object? sender, EventArgs args)
    {
        if (parleyPackage is null || common.ServicesCommon.Client.Session is not { } session || session.Token == parleyToken) return;

        var channel = parleyPackage.Client;
        Log<SocialEngine>.Debug("Connecting to parley with PlayerId: {0}", session.PlayerId);
        if (parleyToken is not null) channel.Disconnect();   // a connected channel cannot change its session
        parleyToken = session.Token;
        channel.EstablishSession(session.Token!, session.Snid, common.ServicesSettings.QuarroAppId!);
    }

    /// <summary>Passes the player's ids and token to the ad engine. Called when a player signs in, and again with each renewed token.</summary>
    void SetAdEngineUser(object? sender, EventArgs args)
    {
        if (isDisposed || common.ServicesCommon.Client.Session is not { } session) return;

        var (player, user) = (session.PlayerId.Value.ToString(CultureInfo.InvariantCulture), session.Qid.Value.ToString(CultureInfo.InvariantCulture));
        if (LiveAdEngine is { } adEngine)
        {
            adEngine.SetUserPlayerId(player);
            adEngine.SetUserAuthInfo(session.Snid.Name(), user, session.Token);
        }
        Log<SocialEngine>.Debug("PlayerId: {0}", player);
        Log<SocialEngine>.Debug("Network: {0}, user: {1}", session.Snid.Name(), user);
    }

    void HandleSDKInitialized(AdsRunner.SDK sdk, string? message) =>
        Log<SocialEngine>.Debug("{0} Initialized. Message: {1} and IsInitialized {2}", sdk, message, LiveAdEngine is { IsInitialized: true });

    // ---- Disposal ----

    public override void Dispose()
    {
        if (isDisposed || settings is null) return;
        isDisposed = true;   // set first, because callbacks of the packages may call Dispose again
        foreach (var step in (ReadOnlySpan<Action>)
        [
            ReleaseAdEngine, () => Dispose(ref compliancePackage), () => Dispose(ref varoPackage), () => Dispose(ref notifications), () => Dispose(ref messaging),
            () => Dispose(ref leaderboardPackage), DisposePayments, () => Dispose(ref storagePackage), DisposeAuthentication, () => Dispose(ref identityPackage),
            DisposeUserAcquisition, DisposeAnalytics, () => Dispose(ref qTrack), () => Dispose(ref trackPackage), DisposeLog, DisposeParley, DisposeCommon,
        ])
        {
            try { step(); }
            catch (Exception failure) { Log<SocialEngine>.Error(failure, "A package could not be disposed."); }
        }
        GC.SuppressFinalize(this);
    }

    /// <summary>Sets the variable to null, and disposes the object if it is disposable.</summary>
    public static void Dispose<T>(ref T? item) where T : class
    {
        var ending = item;
        item = null;
        (ending as IDisposable)?.Dispose();
    }

    void ReleaseAdEngine()
    {
        if (qadeManager is not null) common.ServicesCommon.Client.Ready -= SetAdEngineUser;
        if (LiveAdEngine is { } live)
        {
            live.OnSDKInitialized -= HandleSDKInitialized;
            live.EndAds();   // so that no ad covers an error message of the next start
        }
        qadeManager = null;   // not disposed, because it belongs to the scene
    }

    void DisposePayments()
    {
        if (paymentsPackage is not null) paymentsPackage.InAppPurchaser.PurchaseCompleted -= HandlePurchaseCompleted;
        Dispose(ref paymentsPackage);
    }

    void DisposeAuthentication()
    {
        acquiredSession = null;
        Dispose(ref authenticationPackage);
    }

    void DisposeUserAcquisition()
    {
        if (analytics is not null) StopForwardingMilestones(analytics.AnalyticsHooks);
        if (trackPackage is not null) StopForwardingAppLoadIds(trackPackage.TrackHooks);
        trackerStrategy = null;
        Dispose(ref userAcquisition);
    }

    void DisposeAnalytics()
    {
        if (analytics is not null) common.HeartBeat.HeartBeat -= HandleHeartBeat;
        Dispose(ref analytics);
    }

    void DisposeLog()
    {
        if (logConfig is not null) Config.Current.RemoveLogConfig(logConfig);
        (logConfig, logServiceAppender) = (null, null);
        Dispose(ref logPackage);
    }

    void DisposeParley()
    {
        if (parleyPackage is not null) common.ServicesCommon.Client.Ready -= ConnectParley;
        Dispose(ref parleyPackage);
    }

    /// <summary>Disposes the common layer, except for a dispatcher that the settings contained.</summary>
    void DisposeCommon()
    {
        var ending = common;
        common = default;
        if (ending != default) ending.Dispose(ownsDispatcher: settings.CommonSettings is { OverrideThreadDispatcher: null });
        TaskUtil.Cleanup();
        AppDomain.CurrentDomain.UnhandledException -= HandleUnhandledException;
        if (logCallbackForwarder is not null) EngineLog.Written -= logCallbackForwarder.Handler;
        Dispose(ref logCallbackForwarder);
        TaskScheduler.UnobservedTaskException -= HandleUnobservedTaskException;
    }
}
