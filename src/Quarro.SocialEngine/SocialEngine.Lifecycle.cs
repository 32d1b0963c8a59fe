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

// Drives the packages as the application goes, and ends them.
public partial class SocialEngine
{
    GamePhase currentGamePhase;
    string? userData;
    SocialEngineSettings.AuthenticationAcquiredSession? acquiredSession;
    string? parleyToken;   // with which the channel was connected
    bool isPaused, isDisposed;

    AnalyticsServiceBase? AnalyticsService => FeaturesEnabledSwitch.AnalyticsEnabled ? analytics?.AnalyticsService : null;

    Metrics.QTrack.QTrackCoreBase? QTrackCore => FeaturesEnabledSwitch.QTrackEnabled ? qTrack?.Core : null;

    QADEManager? LiveAdEngine => qadeManager is { IsDestroyed: false } live ? live : null;

    /// <summary>Returns the ad engine, or null if it is switched off or missing, which is logged each time.</summary>
    QADEManager? CheckAdEngine()
    {
        var live = LiveAdEngine;
        return Preconditions.True(FeaturesEnabledSwitch.QadeEnabled, "QadeEnabled") & Preconditions.NotNull(live, "QadeManager") ? live : null;
    }

    // ---- With the application ----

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

    /// <summary>The engine goes on stepping while the game is minimised. Nobody sees those frames, and nobody plays.</summary>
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

    // ---- With the player ----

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

    /// <summary>The channel's session is that of the service client: it begins when a player is signed in, and anew with each renewed token.</summary>
    void ConnectParley(object? sender, EventArgs args)
    {
        if (parleyPackage is null || common.ServicesCommon.Client.Session is not { } session || session.Token == parleyToken) return;

        var channel = parleyPackage.Client;
        Log<SocialEngine>.Debug("Connecting to parley with PlayerId: {0}", session.PlayerId);
        if (parleyToken is not null) channel.Disconnect();   // a connection keeps the session that it has
        parleyToken = session.Token;
        channel.EstablishSession(session.Token!, session.Snid, common.ServicesSettings.QuarroAppId!);
    }

    /// <summary>Comes with every new token, too.</summary>
    void TellAdEngineOfUser(object? sender, EventArgs args)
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

    // ---- The end ----

    public override void Dispose()
    {
        if (isDisposed || settings is null) return;
        isDisposed = true;   // first: whoever hears of the end may want to end the kit, too
        foreach (var step in (ReadOnlySpan<Action>)
        [
            LeaveAdEngine, () => Dispose(ref compliancePackage), () => Dispose(ref varoPackage), () => Dispose(ref notifications), () => Dispose(ref messaging),
            () => Dispose(ref leaderboardPackage), EndPayments, () => Dispose(ref storagePackage), EndAuthentication, () => Dispose(ref identityPackage),
            EndUserAcquisition, EndAnalytics, () => Dispose(ref qTrack), () => Dispose(ref trackPackage), EndLog, EndParley, EndCommon,
        ])
        {
            try { step(); }
            catch (Exception failure) { Log<SocialEngine>.Error(failure, "A package could not be ended."); }
        }
        GC.SuppressFinalize(this);
    }

    /// <summary>Ends what can be ended, and forgets it in any case.</summary>
    public static void Dispose<T>(ref T? item) where T : class
    {
        var ending = item;
        item = null;
        (ending as IDisposable)?.Dispose();
    }

    void LeaveAdEngine()
    {
        if (qadeManager is not null) common.ServicesCommon.Client.Ready -= TellAdEngineOfUser;
        if (LiveAdEngine is { } live)
        {
            live.OnSDKInitialized -= HandleSDKInitialized;
            live.EndAds();   // the next start may fail, and have something to say
        }
        qadeManager = null;   // it is the scene's
    }

    void EndPayments()
    {
        if (paymentsPackage is not null) paymentsPackage.InAppPurchaser.PurchaseCompleted -= HandlePurchaseCompleted;
        Dispose(ref paymentsPackage);
    }

    void EndAuthentication()
    {
        acquiredSession = null;
        Dispose(ref authenticationPackage);
    }

    void EndUserAcquisition()
    {
        if (analytics is not null) LeaveMilestones(analytics.AnalyticsHooks);
        if (trackPackage is not null) LeaveAppLoadIds(trackPackage.TrackHooks);
        trackerStrategy = null;
        Dispose(ref userAcquisition);
    }

    void EndAnalytics()
    {
        if (analytics is not null) common.HeartBeat.HeartBeat -= HandleHeartBeat;
        Dispose(ref analytics);
    }

    void EndLog()
    {
        if (logConfig is not null) Config.Current.RemoveLogConfig(logConfig);
        (logConfig, logServiceAppender) = (null, null);
        Dispose(ref logPackage);
    }

    void EndParley()
    {
        if (parleyPackage is not null) common.ServicesCommon.Client.Ready -= ConnectParley;
        Dispose(ref parleyPackage);
    }

    /// <summary>What the settings brought along goes on.</summary>
    void EndCommon()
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
