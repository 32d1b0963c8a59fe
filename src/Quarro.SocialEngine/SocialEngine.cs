using Quarro.Ads.Engine.Integration;
using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.GooglePlayGames;
using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.QTrack;
using Quarro.Metrics.UserAcquisition;
using Quarro.Metrics.UserAcquisition.ExternalFacades.Implementations;
using Quarro.Metrics.UserAcquisition.Varo.Vessel;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Quarro.Qdk.Services.Compliance.Impl;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Qdk.Services.Log;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Parley;
using Quarro.Qdk.Services.Storage;
using Quarro.Qdk.Services.Track;
using Quarro.Qdk.Services.Varo;
using Vessel;
using Vessel.Net;

namespace Quarro.SocialEngine.Core;

/// <inheritdoc/>
/// <remarks>
/// Builds the packages from one settings object, and joins those that do not know one another. Each is built if it is switched on and all
/// that it needs is there; else the log says why not, and whoever needs it is not built either.
/// </remarks>
public partial class SocialEngine : SocialEngineBase
{
    const string logAppender = "splunk";
    const string analyticsEnded = "Received Task callback but owner SocialEngine.Analytics.AnalyticsImplementation class has been disposed. Ignoring body invocation";
    const string authenticationEnded = "Received Task callback but owner SocialEngine.AuthenticationImplementation class has been disposed. Ignoring body invocation";

    readonly SocialEngineSettings settings = null!;   // without them nothing is built

    // What was built. Tests put their own packages in the place of some.
    internal AnalyticsPackageBase? analytics;
    internal LogPackageBase? logPackage;
    internal UserAcquisitionPackageBase? userAcquisition;
    AuthenticationPackageBase? authenticationPackage;
    CompliancePackageBase? compliancePackage;
    IdentityPackageBase? identityPackage;
    LeaderboardPackageBase? leaderboardPackage;
    MessagingPackageBase? messaging;
    NotificationsPackageBase? notifications;
    ParleyPackageBase? parleyPackage;
    InAppPurchasePackageBase? paymentsPackage;
    QTrackPackageBase? qTrack;
    StoragePackageBase? storagePackage;
    TrackPackageBase? trackPackage;
    VaroPackageBase? varoPackage;
    QADEManager? qadeManager;

    PreferencesBase? preferences;
    ThreadDispatcherBase? threadDispatcher;
    IHeartBeat? heartBeatCallback;
    NetSettings? netSettings;
    WebClientBase? webClient;
    NetPackageBase? net;
    ServicesSettings? servicesSettings;
    ServicesCommonPackageBase? servicesCommon;

    LogServiceAppender? logServiceAppender;
    Config.LogConfig? logConfig;
    LogCallbackForwarder? logCallbackForwarder;
    AdjustTrackerStrategy? trackerStrategy;

    public SocialEngine(SocialEngineSettings? settings)
    {
        if (!Preconditions.NotNull(settings, "settings")) return;

        this.settings = settings!;
        DeviceInfo.MarkAuthoritativeThread();
        DeviceInfo.InitCachedValues();
        BuildCommon();
        BuildParley();
        BuildLog();
        BuildTrack();
        BuildQTrack();
        BuildAnalytics();
        BuildVaro();
        BuildUserAcquisition();
        BuildIdentity();
        BuildMessaging();
        BuildAuthentication();
        BuildStorage();
        BuildPayments();
        BuildLeaderboard();
        BuildNotifications();
        BuildCompliance();
        FindAdEngine();
    }

    public override SocialEngineSettings? Settings => settings;

    public override PreferencesBase? Preferences => preferences;
    public override ThreadDispatcherBase? ThreadDispatcher => threadDispatcher;
    public override IHeartBeat? HeartBeatCallback => heartBeatCallback;
    public override NetSettings? NetSettings => netSettings;
    public override WebClientBase? WebClient => webClient;
    public override NetPackageBase? Net => net;
    public override ServicesSettings? ServicesSettings => servicesSettings;
    public override ServicesCommonPackageBase? ServicesCommon => servicesCommon;

    public override AnalyticsPackageBase? Analytics => analytics;
    public override AuthenticationPackageBase? Authentication => authenticationPackage;
    public override CompliancePackageBase? Compliance => compliancePackage;
    public override IdentityPackageBase? Identity => identityPackage;
    public override LeaderboardPackageBase? Leaderboard => leaderboardPackage;
    public override LogPackageBase? Log => logPackage;
    public override LogServiceAppender? LogServiceAppender => logServiceAppender;
    public override MessagingPackageBase? Messaging => messaging;
    public override NotificationsPackageBase? Notifications => notifications;
    public override ParleyPackageBase? Parley => parleyPackage;
    public override InAppPurchasePackageBase? Payments => paymentsPackage;
    public override QADEManager? QadeManager => qadeManager;
    public override QTrackPackageBase? QTrack => qTrack;
    public override StoragePackageBase? Storage => storagePackage;
    public override TrackPackageBase? Track => trackPackage;
    public override UserAcquisitionPackageBase? UserAcquisition => userAcquisition;
    public override VaroPackageBase? Varo => varoPackage;

    // ---- What all steps share ----

    static bool IsOn(bool feature, string name)
    {
        if (!feature) Log<SocialEngine>.Info("{0} disabled", name);
        return feature;
    }

    /// <summary>Whether all is there that a package needs. Whatever is not is logged.</summary>
    static bool Has(params ReadOnlySpan<(object? Needed, string Name)> inputs)
    {
        var checks = new MultiPreconditions();
        foreach (var (needed, name) in inputs) checks.NotNull(needed, name);
        return checks.IsSuccessful;
    }

    /// <summary>Does the work once, as soon as services can be called for the player; unless the kit has ended by then.</summary>
    /// <param name="unlessEnded">What the log says then.</param>
    void WhenReady(string unlessEnded, Action<ServiceSession> work)
    {
        var client = servicesCommon!.Client!;
        client.WaitForReady()!.CallbackOrLogErrors(Log<SocialEngine>.Instance, "Faulted while waiting for services available.", _ =>
        {
            if (isDisposed) Log<SocialEngine>.Warn(unlessEnded);
            else work(client.Session!);
        });
    }

    // ---- The common layer ----

    void BuildCommon()
    {
        var common = settings.CommonSettings;
        if (!IsOn(FeaturesEnabledSwitch.CommonEnabled, "Common") || !Has((settings.AppId, "socialEngineId"), (common, "commonSettings"))) return;

        TaskScheduler.UnobservedTaskException += HandleUnobservedTaskException;
        if (common!.ForwardVesselLogs) EngineLog.Written += (logCallbackForwarder = new()).Handler;
        AppDomain.CurrentDomain.UnhandledException += HandleUnhandledException;
        if (common is { ConsoleLoggingMatchPattern: { } pattern, RuntimeEnvironment: not RuntimeEnvironment.UnitTest })
            Config.Current = new([new(true, common.ConsoleLoggingLevel, pattern, ["console"], null, safeMode: true)]);

        preferences = common.OverridePreferences ?? new VesselPreferences();
        threadDispatcher = common.OverrideThreadDispatcher ?? new VesselThreadDispatcher();
        heartBeatCallback = threadDispatcher.GenerateHeartBeat();
        netSettings = common.NetSettings ?? new NetSettings.Builder().Build();
        webClient = MakeWebClient();
        net = new NetPackage(webClient, threadDispatcher, netSettings, common.UseReachabilityNetStatus
            ? new ReachabilityNetStatus(static () => Network.Reachability, netSettings, threadDispatcher)
            : new NetStatus(webClient, threadDispatcher, netSettings, null));

        var services = common.ServicesSettings is { } given ? new ServicesSettings.Builder(given) : new();
        if (common.ServicesSettings is null && common.QuarroServiceUrl is { } url) services.QuarroServiceUrl = url;
        (services.QuarroAppId, services.ThreadDispatcher) = (settings.AppId, threadDispatcher);
        servicesSettings = services.Build();
        servicesCommon = new ServicesCommonPackage(net, servicesSettings);
    }

    WebClientBase MakeWebClient()
    {
        if (ReflectionHelper.TryResolve<WebClientBase>("Quarro.Core.Net.VesselWebClient", out var client, netSettings, threadDispatcher)) return client;
        Log<SocialEngine>.Warn("Neither engine web client could be resolved. WebClientNoOp is used, which sends nothing.");
        return new WebClientNoOp();
    }

    // ---- The real-time channel ----

    void BuildParley()
    {
        if (!IsOn(FeaturesEnabledSwitch.ParleyEnabled, "SocialEngineParley")
            || !Has((settings.ParleySettings, "settings.ParleySettings"), (net, "NetPackage"), (servicesCommon, "ServicesCommon"), (threadDispatcher, "ThreadDispatcher"))) return;

        parleyPackage = new ParleyPackage(servicesCommon!, threadDispatcher!, settings.ParleySettings!);
        servicesCommon!.Client!.Ready += ConnectParley;
        if (!settings.UseParleyNetStatus) return;

        Dispose(ref net);
        var requests = new NetStatus(webClient!, threadDispatcher!, netSettings!, null);
        net = new NetPackage(webClient!, threadDispatcher!, netSettings!, new ParleyNetStatus(parleyPackage.Client!, requests));
    }

    // ---- What goes to the maker ----

    void BuildLog()
    {
        if (!IsOn(FeaturesEnabledSwitch.LogEnabled, "SocialEngineLog")
            || !Has((settings.LogSettings, "settings.LogSettings"), (servicesCommon, "ServicesCommon"), (heartBeatCallback, "HeartBeatCallback"),
                (threadDispatcher, "ThreadDispatcher"), (preferences, "Preferences"))) return;

        var log = settings.LogSettings!;
        logPackage = new LogPackage(
            servicesCommon!, heartBeatCallback!, threadDispatcher, preferences, log.StoragePath, log.LogBatcherSettings, log.PerformanceBatcherSettings);
        logServiceAppender = new(new(log.SplunkLoggingSampleRate, sampleByUser: false), logPackage.Service!);
        Config.RegisterAppender(logAppender, logServiceAppender);
        if (log.SplunkLoggingMatchPattern is not { } pattern) return;

        logConfig = new(true, log.SplunkLoggingLevel, pattern, [logAppender], null, safeMode: true);
        Config.Current.AddLogConfig(logConfig);
    }

    void BuildTrack()
    {
        if (IsOn(FeaturesEnabledSwitch.TrackEnabled, "SocialEngineTrack")
            && Has((servicesCommon, "ServicesCommon"), (heartBeatCallback, "HeartBeatCallback"), (net, "Net"), (threadDispatcher, "ThreadDispatcher"), (preferences, "Preferences")))
            trackPackage = new TrackPackage(servicesCommon!, heartBeatCallback!, net!, threadDispatcher!, preferences!, settings.TrackSettings!);
    }

    void BuildQTrack()
    {
        if (!IsOn(FeaturesEnabledSwitch.QTrackEnabled, "SocialEngineQTrack") || !HasWhatReportsNeed((settings.QTrackSettings, "qTrackSettings"))) return;

        WhenReady(analyticsEnded, _ => qTrack?.Core?.OnUserAuthenticated());
        qTrack = new QTrackPackage(new QTrackSettings.Builder(settings.QTrackSettings!).Build(), trackPackage!, preferences!, servicesCommon!);
    }

    void BuildAnalytics()
    {
        if (!IsOn(FeaturesEnabledSwitch.AnalyticsEnabled, "SocialEngineAnalytics") || !HasWhatReportsNeed((settings.AnalyticsSettings, "analyticsSettings"))) return;

        (currentGamePhase, userData) = (GamePhase.InAppStartLoading, null);
        WhenReady(analyticsEnded, session => analytics?.AnalyticsService?.OnUserAuthenticated(session.Snid));
        var analyticsSettings = new AnalyticsSettings.Builder(settings.AnalyticsSettings!) { UserAcquisitionAdapter = null }.Build();
        analytics = new AnalyticsPackage(analyticsSettings!, trackPackage!, preferences!, servicesCommon!);
        heartBeatCallback!.HeartBeat += HandleHeartBeat;
    }

    bool HasWhatReportsNeed((object?, string) own) => Has(
        own, (settings.AppId, "appId"), (settings.AppVersion, "appVersion"), (trackPackage, "trackPackage"), (preferences, "Preferences"),
        (servicesCommon, "ServicesCommon")) && HasClient();

    bool HasClient() => Has((servicesCommon, "ServicesCommon")) && Has((servicesCommon!.Client, "ServicesCommon.Client"));

    void BuildVaro()
    {
        if (IsOn(FeaturesEnabledSwitch.VaroEnabled, "SocialEngine VARO") && HasClient()) varoPackage = new VaroPackage(servicesCommon!);
    }

    void BuildUserAcquisition()
    {
        if (!IsOn(FeaturesEnabledSwitch.UserAcquisitionEnabled, "SocialEngineUserAcquisition") || !HasWhatReportsNeed((settings.AdjustSettings, "adjustSettings"))) return;

        trackerStrategy = new(new TrackService(trackPackage!.Service), settings.AdjustSettings!);
        if (FeaturesEnabledSwitch.AnalyticsEnabled) ForwardMilestones(analytics?.AnalyticsHooks);
        if (FeaturesEnabledSwitch.QTrackEnabled) trackerStrategy.OnAttributionChange += HandleAttributionChange;
        if (FeaturesEnabledSwitch.TrackEnabled) ForwardAppLoadIds(trackPackage.TrackHooks);

        var conversionValues = settings.AdConversionValueAdapter ?? (varoPackage is null ? null : new SKAdConversionValueAdapter(varoPackage.Service));
        userAcquisition = new UserAcquisitionPackage(preferences!, conversionValues, trackerStrategy);
        WhenReady("SocialEngine.Analytics.AnalyticsImplementation class has been disposed, unable to trigger UA start tracking session.", StartTrackingSession);
    }

    // ---- Who the player is ----

    void BuildIdentity()
    {
        if (IsOn(FeaturesEnabledSwitch.IdentityEnabled, "SocialEngineIdentity") && Has((servicesCommon, "ServicesCommon")))
            identityPackage = new IdentityPackage(servicesCommon!);
    }

    void BuildMessaging()
    {
        if (IsOn(FeaturesEnabledSwitch.MessagingEnabled, "SocialEngineMessaging") && Has((servicesCommon, "ServicesCommon")))
            messaging = new MessagingPackage(servicesCommon!);
    }

    void BuildAuthentication()
    {
        if (!IsOn(FeaturesEnabledSwitch.AuthenticationEnabled, "SocialEngineAuthentication")
            || !Has((settings.AuthenticationFlow, "settings.AuthenticationFlow"), (trackPackage, "trackPackage"), (identityPackage, "identityPackage"),
                (messaging, "messaging"), (trackPackage, "Track"), (servicesCommon, "common.ServicesCommon"), (preferences, "common.Preferences"))) return;

        VesselAuthentication.Register(preferences!);
        authenticationPackage = new AuthenticationPackage(
            settings.AuthenticationFlow!, identityPackage!, messaging!, trackPackage!, servicesCommon!, preferences!, [.. MakeLoginChannels()]);
        if (FeaturesEnabledSwitch.UserAcquisitionEnabled && userAcquisition?.Tracker is { } tracker)
        {
            var bridge = new AuthenticationFlowUserAcquisitionBridge(authenticationPackage.Flow!, tracker);
            authenticationPackage = new AuthenticationPackage(authenticationPackage.AccountStore!, authenticationPackage.SsoTokenStore!, authenticationPackage.Tracking!, bridge);
        }
        acquiredSession += settings.AcquiredSessionDelegate;
        WhenReady(authenticationEnded, session => acquiredSession?.Invoke(this, new(session.Snid)));
    }

    IEnumerable<LoginChannelBase> MakeLoginChannels()
    {
        if (IsOn(FeaturesEnabledSwitch.AuthenticationFacebookEnabled, "SocialEngineAuthenticationFacebook") && settings.FacebookSettings is { } facebook)
            yield return new LoginChannelFacebook(facebook.FacebookWrapper ?? MakeFacebookWrapper(), facebook);

        const string googlePlay = "Quarro.Authentication.GooglePlayGames.Vessel.GooglePlayGamesWrapperVessel";
        if (IsOn(FeaturesEnabledSwitch.AuthenticationGooglePlayGamesEnabled, "SocialEngineAuthenticationGooglePlayGames"))
        {
            if (ReflectionHelper.TryResolve<GooglePlayGamesWrapperBase>(googlePlay, out var wrapper)) yield return new LoginChannelGooglePlayGames(wrapper, servicesCommon!.Client!);
            else Log<SocialEngine>.Error("Could not reflect " + googlePlay);
        }

        // Apple's are for Apple's devices.
        if (IsOn(FeaturesEnabledSwitch.AuthenticationAppleGameCenterEnabled, "SocialEngineAuthenticationAppleGameCenter"))
            Log<SocialEngine>.Info("SocialEngineAuthenticationAppleGameCenter not installing channel on non-ios platform");
        if (IsOn(FeaturesEnabledSwitch.AuthenticationSignInWithAppleEnabled, "SocialEngineAuthenticationSignInWithApple"))
            Log<SocialEngine>.Info("SocialEngineAuthenticationSignInWithApple not installing channel on non-ios platform");
    }

    static FacebookWrapperBase MakeFacebookWrapper()
    {
        const string wrapperName = "Quarro.Authentication.Facebook.FacebookWrapper";
        if (ReflectionHelper.TryResolve<FacebookWrapperBase>(wrapperName, out var wrapper)) return wrapper;
        Log<SocialEngine>.Error("Could not reflect " + wrapperName);
        return new FacebookWrapperNoOp();
    }

    // ---- The other services ----

    void BuildStorage()
    {
        if (IsOn(FeaturesEnabledSwitch.StorageEnabled, "SocialEngineStorage") && Has((servicesCommon, "ServicesCommon")))
            storagePackage = new StoragePackage(servicesCommon!);
    }

    void BuildPayments()
    {
        if (!IsOn(FeaturesEnabledSwitch.PaymentsEnabled, "SocialEnginePayments")) return;
        var isNamed = Preconditions.NotNullOrEmpty(settings.AppId, "appId") & Preconditions.NotNullOrEmpty(settings.AppVersion, "appVersion");
        if (!Has((settings.InAppPurchaseSettings, "paymentsSettings"), (trackPackage, "track"), (servicesCommon, "ServicesCommon"), (net, "Net"), (preferences, "Preferences"))
            || !isNamed) return;

        VesselPayments.Register();
        paymentsPackage = new InAppPurchasePackage(net!, servicesCommon!, trackPackage!, settings.InAppPurchaseSettings!, preferences!);
        paymentsPackage.InAppPurchaser!.PurchaseCompleted += HandlePurchaseCompleted;
    }

    void BuildLeaderboard()
    {
        if (IsOn(FeaturesEnabledSwitch.LeaderboardEnabled, "SocialEngineLeaderboard") && HasClient())
            leaderboardPackage = new LeaderboardV2Package(servicesCommon!);
    }

    void BuildNotifications()
    {
        if (IsOn(FeaturesEnabledSwitch.NotificationsEnabled, "SocialEngineNotifications")
            && Has((servicesCommon, "ServicesCommon"), (analytics, "Analytics"), (preferences, "Preferences"), (settings.Notifications, "settings.Notifications")))
            notifications = new NotificationsPackage(servicesCommon!, analytics!, preferences!, settings.Notifications!);
    }

    void BuildCompliance()
    {
        if (IsOn(FeaturesEnabledSwitch.ComplianceEnabled, "SocialEngineCompliance") && Has((servicesCommon, "ServicesCommon"), (preferences, "Preferences")))
            compliancePackage = new CompliancePackage(servicesCommon!, preferences!);
    }

    void FindAdEngine()
    {
        if (!IsOn(FeaturesEnabledSwitch.QadeEnabled, "SocialEngineQade")
            || !(Has((settings.CommonSettings, "CommonSettings"), (settings.Qade, "QadeSettings")) & HasClient())) return;

        qadeManager = QADEManager.Instance;
        if (qadeManager is null) Log<SocialEngine>.Error("QADE Manager is not available");
        else servicesCommon!.Client!.Ready += TellAdEngineOfUser;
    }
}
