using System.Globalization;
using Quarro.Ads.Engine;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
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

    /// <summary>Whether there is an ad engine to be told. What is missing is logged each time.</summary>
    bool HasAdEngine => Preconditions.True(FeaturesEnabledSwitch.QadeEnabled, "QadeEnabled") & Preconditions.NotNull(LiveAdEngine, "QadeManager");

    Ads.Engine.Integration.QADEManager? LiveAdEngine => qadeManager is { IsDestroyed: false } live ? live : null;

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
        if (HasAdEngine)
        {
            qadeManager!.SetDevelopmentModeEnabled(settings.Qade!.Environment is AdsRunner.QAPEnvironment.staging);
            qadeManager.OnSDKInitialized += HandleSDKInitialized;
            qadeManager.InitializeSDK((int)DeviceInfo.ClientId, settings.Qade.AppId);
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
        if (!isPaused) analytics?.AnalyticsService?.OnHeartBeat();
    }

    public override void Pause(bool paused)
    {
        isPaused = paused;
        if (paused) AnalyticsService?.OnAppPaused();
        else AnalyticsService?.OnAppResumed();
        if (paused) QTrackCore?.OnAppPaused();
        else QTrackCore?.OnAppResumed();
        if (FeaturesEnabledSwitch.UserAcquisitionEnabled)
        {
            if (paused) userAcquisition?.Tracker?.OnApplicationPaused();
            else userAcquisition?.Tracker?.OnApplicationResumed();
        }
        if (FeaturesEnabledSwitch.ParleyEnabled) parleyPackage?.Client?.OnApplicationPause(paused);
        if (!HasAdEngine) return;
        if (paused) qadeManager!.Pause();
        else qadeManager!.Resume();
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
            session.Qid.Value.ToString(CultureInfo.InvariantCulture), servicesSettings!.QuarroAppId, settings.TrackerEnvironment, settings.AppVersion)
        {
            LogLevel = settings.TrackerLogLevel,
            GameBundleVersion = settings.AppVersion,
        };
        userAcquisition?.Tracker?.StartTrackingSession(start.Build());
    }

    /// <summary>The channel's session is that of the service client: it begins when a player is signed in, and anew with each renewed token.</summary>
    void ConnectParley(object? sender, EventArgs args)
    {
        if (parleyPackage?.Client is not { } channel || servicesCommon?.Client?.Session is not { } session || session.Token == parleyToken) return;

        Log<SocialEngine>.Debug("Connecting to parley with PlayerId: {0}", session.PlayerId);
        if (parleyToken is not null) channel.Disconnect();   // a connection keeps the session that it has
        parleyToken = session.Token;
        channel.EstablishSession(session.Token!, session.Snid, servicesSettings!.QuarroAppId!);
    }

    /// <summary>Comes with every new token, too.</summary>
    void TellAdEngineOfUser(object? sender, EventArgs args)
    {
        if (servicesCommon?.Client?.Session is not { } session) return;

        var (player, user) = (StringUtil.ToStringInvariant(session.PlayerId.Value), StringUtil.ToStringInvariant(session.Qid.Value));
        LiveAdEngine?.SetUserPlayerId(player);
        LiveAdEngine?.SetUserAuthInfo(session.Snid.Name(), user, session.Token);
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
        if (servicesCommon?.Client is { } client) client.Ready -= TellAdEngineOfUser;
        if (LiveAdEngine is { } live)
        {
            live.OnSDKInitialized -= HandleSDKInitialized;
            live.EndAds();   // the next start may fail, and have something to say
        }
        qadeManager = null;   // it is the scene's
    }

    void EndPayments()
    {
        if (paymentsPackage?.InAppPurchaser is { } purchaser) purchaser.PurchaseCompleted -= HandlePurchaseCompleted;
        Dispose(ref paymentsPackage);
    }

    void EndAuthentication()
    {
        acquiredSession = null;
        Dispose(ref authenticationPackage);
    }

    void EndUserAcquisition()
    {
        LeaveMilestones(analytics?.AnalyticsHooks);
        LeaveAppLoadIds(trackPackage?.TrackHooks);
        trackerStrategy = null;
        Dispose(ref userAcquisition);
    }

    void EndAnalytics()
    {
        if (heartBeatCallback is not null) heartBeatCallback.HeartBeat -= HandleHeartBeat;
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
        if (servicesCommon?.Client is { } client) client.Ready -= ConnectParley;
        Dispose(ref parleyPackage);
    }

    /// <summary>What the settings brought along goes on.</summary>
    void EndCommon()
    {
        Dispose(ref servicesCommon);
        Dispose(ref net);
        Dispose(ref webClient);
        if (settings.CommonSettings?.OverrideThreadDispatcher is null)
        {
            Dispose(ref heartBeatCallback);
            Dispose(ref threadDispatcher);
        }
        (heartBeatCallback, threadDispatcher, preferences, netSettings, servicesSettings) = (null, null, null, null, null);
        TaskUtil.Cleanup();
        AppDomain.CurrentDomain.UnhandledException -= HandleUnhandledException;
        if (logCallbackForwarder is not null) EngineLog.Written -= logCallbackForwarder.Handler;
        Dispose(ref logCallbackForwarder);
        TaskScheduler.UnobservedTaskException -= HandleUnobservedTaskException;
    }
}
