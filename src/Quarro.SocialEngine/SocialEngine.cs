/*
 * Assembles the kit within the constructor, which runs the build steps in dependency order and
 * stores each result in a field that later steps read. The first step creates the shared common
 * layer, and without it the later steps skip their packages. Work that needs the player's session
 * is deferred: WhenReady runs it once, while handlers on the service client's Ready event run
 * whenever that event is raised. The properties only expose the fields. Dispose later clears the
 * same fields and removes subscriptions made here, such as those to Ready and HeartBeat, so a new
 * subscription in a build step needs a counterpart there.
 */
using System.Diagnostics.CodeAnalysis;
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
/// Builds the packages from one settings object, and connects those that do not reference each other. A package is built if it is switched on
/// and everything that it needs exists. Otherwise the reason is logged, and packages that need it are not built either.
/// </remarks>
public partial class SocialEngine : SocialEngineBase
{
    /// <summary>
    /// BuildLog registers the appender under this name, and its log config refers to the appender
    /// by the same name, so both uses must agree.
    /// </summary>
    const string logAppender = "splunk";
    /// <summary>
    /// Logged by WhenReady when the player becomes ready only after disposal. BuildQTrack passes
    /// this text as well as BuildAnalytics.
    /// </summary>
    const string analyticsEnded = "Received Task callback but owner SocialEngine.Analytics.AnalyticsImplementation class has been disposed. Ignoring body invocation";
    const string authenticationEnded = "Received Task callback but owner SocialEngine.AuthenticationImplementation class has been disposed. Ignoring body invocation";

    readonly SocialEngineSettings settings = null!;   // null if the constructor received none; nothing is built then
    /// <summary>
    /// Holds default, with null parts, until the last statement of BuildCommon, and again after
    /// DisposeCommon. Steps must therefore call HasCommon before they read a part of it.
    /// BuildParley may replace its Net part.
    /// </summary>
    CommonLayer common;

    // The packages that were built. Tests replace some with their own.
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
    /// <summary>
    /// Found in FindAdEngine rather than constructed, so disposal only drops the reference. The
    /// object can be destroyed while this field still points to it, which is why LiveAdEngine
    /// checks IsDestroyed.
    /// </summary>
    QADEManager? qadeManager;

    LogServiceAppender? logServiceAppender;
    /// <summary>
    /// Stays null if the log settings contain no match pattern. Otherwise it keeps the instance
    /// that was added to Config.Current, because DisposeLog has to remove that same one.
    /// </summary>
    Config.LogConfig? logConfig;
    LogCallbackForwarder? logCallbackForwarder;
    AdjustTrackerStrategy? trackerStrategy;

    public SocialEngine(SocialEngineSettings? settings)
    {
        // Without settings the constructor ends here with the fields at their defaults, and
        // Dispose later returns at once because settings is null.
        if (!Preconditions.NotNull(settings, "settings")) return;

        this.settings = settings;
        DeviceInfo.MarkAuthoritativeThread();
        DeviceInfo.InitCachedValues();
        // The order of these steps matters, because a step that finds a needed field null skips
        // its package for good. Track comes before QTrack, analytics, user acquisition,
        // authentication and payments; Varo before user acquisition; identity, messaging and user
        // acquisition before authentication; analytics before user acquisition and notifications.
        // Parley follows the common layer directly because it may replace the Net that Track and
        // Payments receive.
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

    public override SocialEngineSettings Settings => settings;

    /// <summary>
    /// The properties of the common layer are declared non-null, but they return null if
    /// BuildCommon stopped early or the kit has been disposed.
    /// </summary>
    public override PreferencesBase Preferences => common.Preferences;
    public override ThreadDispatcherBase ThreadDispatcher => common.ThreadDispatcher;
    public override IHeartBeat HeartBeatCallback => common.HeartBeat;
    public override NetSettings NetSettings => common.NetSettings;
    public override WebClientBase WebClient => common.WebClient;
    public override NetPackageBase Net => common.Net;
    public override ServicesSettings ServicesSettings => common.ServicesSettings;
    public override ServicesCommonPackageBase ServicesCommon => common.ServicesCommon;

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

    // ---- Helpers for all steps ----

    static bool IsOn(bool feature, string name)
    {
        if (!feature) Log<SocialEngine>.Info("{0} disabled", name);
        return feature;
    }

    /// <summary>Returns whether an object that a package needs exists. If not, its name is logged.</summary>
    static bool Has<T>([NotNull] T? needed, string name) where T : class => Preconditions.NotNull(needed, name);

    /// <summary>Returns whether the common layer exists. If not, the names of everything that a package needs from it are logged.</summary>
    bool HasCommon(params ReadOnlySpan<string> needed)
    {
        // Each name is checked against the same object, ServicesCommon, because the parts of the
        // layer are assigned together. The names only serve the log: if the layer is missing,
        // HasCommon("Preferences", "ServicesCommon") reports both names and returns false.
        var checks = new MultiPreconditions();
        foreach (var name in needed) checks.NotNull(common.ServicesCommon, name);
        return checks.IsSuccessful;
    }

    /// <summary>
    /// The single &amp; evaluates both sides, so if both values are missing, both are logged in one
    /// run.
    /// </summary>
    bool HasAppIdAndVersion() => Has(settings.AppId, "appId") & Has(settings.AppVersion, "appVersion");

    /// <summary>Calls a function once, as soon as services can be called for the player. Does nothing if the kit has been disposed by then.</summary>
    /// <param name="disposedMessage">The log line if the kit has been disposed.</param>
    void WhenReady(string disposedMessage, Action<ServiceSession> work)
    {
        // Callers must have checked HasCommon first, because the client is read here at once and
        // not when the callback runs.
        var client = common.ServicesCommon.Client;
        client.WaitForReady()!.CallbackOrLogErrors(Log<SocialEngine>.Instance, "Faulted while waiting for services available.", _ =>
        {
            // Tested when the callback runs, not when it is registered, since the player may
            // become ready long after the kit was built. Dispose sets isDisposed before it
            // releases anything, so the work does not start on packages that are being torn down.
            if (isDisposed) Log<SocialEngine>.Warn(disposedMessage);
            else work(client.Session!);
        });
    }

    // ---- The common layer ----

    void BuildCommon()
    {
        // The build steps share this pattern. The || stops at a feature that is switched off, so
        // nothing is logged about its missing settings. Within the parentheses, & evaluates every
        // check, so that all missing requirements are logged together and not one per run.
        if (!IsOn(FeaturesEnabledSwitch.CommonEnabled, "Common") || !(Has(settings.AppId, "socialEngineId") & Has(settings.CommonSettings, "commonSettings"))) return;

        var wanted = settings.CommonSettings;
        // These events belong to the whole process, so the subscriptions would outlive the kit if
        // DisposeCommon did not remove them. It does so even if this method returns before the
        // layer exists.
        TaskScheduler.UnobservedTaskException += HandleUnobservedTaskException;
        // The forwarder is kept in a field because DisposeCommon needs the same object to
        // unsubscribe its handler.
        if (wanted.ForwardVesselLogs) EngineLog.Written += (logCallbackForwarder = new()).Handler;
        AppDomain.CurrentDomain.UnhandledException += HandleUnhandledException;
        // Replaces the entire log configuration of the process with a single console entry. This
        // has to happen before BuildLog, which adds its own entry to Config.Current and would lose
        // it to a later replacement. Without a pattern, or in unit tests, the existing
        // configuration stays.
        if (wanted is { ConsoleLoggingMatchPattern: { } pattern, RuntimeEnvironment: not RuntimeEnvironment.UnitTest })
            Config.Current = new([new(true, wanted.ConsoleLoggingLevel, pattern, ["console"], null, safeMode: true)]);

        var preferences = wanted.OverridePreferences ?? new VesselPreferences();
        var threadDispatcher = wanted.OverrideThreadDispatcher ?? new VesselThreadDispatcher();
        var heartBeat = threadDispatcher.GenerateHeartBeat();
        // Returning here leaves common at its default, so HasCommon fails in the later steps and
        // no package is built.
        if (!Has(heartBeat, "HeartBeatCallback")) return;   // the given dispatcher is disposed

        var netSettings = wanted.NetSettings ?? new NetSettings.Builder().Build();
        var webClient = MakeWebClient(netSettings, threadDispatcher);
        // Two ways to learn whether the device is online: ReachabilityNetStatus gets a function
        // that reads the engine's reachability value, while NetStatus gets the web client.
        var net = new NetPackage(webClient, threadDispatcher, netSettings, wanted.UseReachabilityNetStatus
            ? new ReachabilityNetStatus(static () => Network.Reachability, netSettings, threadDispatcher)
            : new NetStatus(webClient, threadDispatcher, netSettings, null));

        // The builder starts from the given settings, or empty if there are none.
        var services = wanted.ServicesSettings is { } given ? new ServicesSettings.Builder(given) : new();
        // The separate URL counts only if no ServicesSettings were given. If both are present, the
        // URL inside ServicesSettings is kept and this one is ignored. The app id and the
        // dispatcher, in contrast, are overwritten in both cases.
        if (wanted.ServicesSettings is null && wanted.QuarroServiceUrl is { } url) services.QuarroServiceUrl = url;
        (services.QuarroAppId, services.ThreadDispatcher) = (settings.AppId, threadDispatcher);
        var servicesSettings = services.Build();
        // Assigned in one statement at the very end, so the layer is either complete or default.
        // HasCommon relies on this when it tests only one part.
        common = new(preferences, threadDispatcher, heartBeat, netSettings, webClient, net, servicesSettings, new ServicesCommonPackage(net, servicesSettings));
    }

    static WebClientBase MakeWebClient(NetSettings netSettings, ThreadDispatcherBase threadDispatcher)
    {
        // The class is looked up by its name, with the two settings objects as arguments, so the
        // compiler does not notice if it is renamed or left out of a build. In that case the kit
        // is still built, but with a client that does nothing.
        if (ReflectionHelper.TryResolve<WebClientBase>("Quarro.Core.Net.VesselWebClient", out var client, netSettings, threadDispatcher)) return client;
        Log<SocialEngine>.Warn("Neither engine web client could be resolved. WebClientNoOp is used, which sends nothing.");
        return new WebClientNoOp();
    }

    // ---- The real-time channel ----

    void BuildParley()
    {
        if (!IsOn(FeaturesEnabledSwitch.ParleyEnabled, "SocialEngineParley")
            || !(Has(settings.ParleySettings, "settings.ParleySettings") & HasCommon("NetPackage", "ServicesCommon", "ThreadDispatcher"))) return;

        parleyPackage = new ParleyPackage(common.ServicesCommon, common.ThreadDispatcher, settings.ParleySettings);
        // Ready is also raised for renewed tokens, so ConnectParley compares the token with the
        // last one and returns if it is unchanged. DisposeParley removes the handler, and uses
        // parleyPackage being non-null as the sign that it was added.
        common.ServicesCommon.Client.Ready += ConnectParley;
        if (!settings.UseParleyNetStatus) return;

        // The Net made in BuildCommon is disposed and replaced by one whose status object receives
        // the channel's client together with a NetStatus. This can only happen here, since the
        // channel did not exist when the first Net was made. Track and Payments are built later
        // and read common.Net, so they get the new one.
        common.Net.Dispose();
        var requests = new NetStatus(common.WebClient, common.ThreadDispatcher, common.NetSettings, null);
        common = common with
        {
            Net = new NetPackage(common.WebClient, common.ThreadDispatcher, common.NetSettings, new ParleyNetStatus(parleyPackage.Client, requests)),
        };
    }

    // ---- Logs and analytics ----

    void BuildLog()
    {
        if (!IsOn(FeaturesEnabledSwitch.LogEnabled, "SocialEngineLog")
            || !(Has(settings.LogSettings, "settings.LogSettings") & HasCommon("ServicesCommon", "HeartBeatCallback", "ThreadDispatcher", "Preferences"))) return;

        var log = settings.LogSettings;
        logPackage = new LogPackage(
            common.ServicesCommon, common.HeartBeat, common.ThreadDispatcher, common.Preferences, log.StoragePath, log.LogBatcherSettings, log.PerformanceBatcherSettings);
        // Lines pass a sampler with the configured rate, which does not sample by user, before
        // they go to the log service.
        logServiceAppender = new(new(log.SplunkLoggingSampleRate, sampleByUser: false), logPackage.Service);
        // Registered before the config below names it. Without a pattern the appender stays
        // registered and available through its property, but no config is added for it here.
        Config.RegisterAppender(logAppender, logServiceAppender);
        if (log.SplunkLoggingMatchPattern is not { } pattern) return;

        logConfig = new(true, log.SplunkLoggingLevel, pattern, [logAppender], null, safeMode: true);
        Config.Current.AddLogConfig(logConfig);
    }

    void BuildTrack()
    {
        // & binds more tightly than &&, so this reads as IsOn && (HasCommon & Has): nothing more
        // is checked for a disabled feature, and both checks run for an enabled one.
        if (IsOn(FeaturesEnabledSwitch.TrackEnabled, "SocialEngineTrack")
            && HasCommon("ServicesCommon", "HeartBeatCallback", "Net", "ThreadDispatcher", "Preferences") & Has(settings.TrackSettings, "trackSettings"))
            trackPackage = new TrackPackage(common.ServicesCommon, common.HeartBeat, common.Net, common.ThreadDispatcher, common.Preferences, settings.TrackSettings);
    }

    void BuildQTrack()
    {
        // The track package is a hard requirement here and in several later steps. If tracking is
        // switched off, QTrack, analytics, user acquisition, authentication and payments are
        // skipped too, even if their own switches are on.
        if (!IsOn(FeaturesEnabledSwitch.QTrackEnabled, "SocialEngineQTrack")
            || !(Has(settings.QTrackSettings, "qTrackSettings") & HasAppIdAndVersion() & Has(trackPackage, "trackPackage") & HasCommon("Preferences", "ServicesCommon"))) return;

        // The lambda reads the qTrack field when it runs, not when it is registered, and the ?.
        // skips the call if the field is null at that time.
        WhenReady(analyticsEnded, _ => qTrack?.Core.OnUserAuthenticated());
        qTrack = new QTrackPackage(new QTrackSettings.Builder(settings.QTrackSettings).Build(), trackPackage, common.Preferences, common.ServicesCommon);
    }

    void BuildAnalytics()
    {
        if (!IsOn(FeaturesEnabledSwitch.AnalyticsEnabled, "SocialEngineAnalytics")
            || !(Has(settings.AnalyticsSettings, "analyticsSettings") & HasAppIdAndVersion() & Has(trackPackage, "trackPackage") & HasCommon("Preferences", "ServicesCommon"))) return;

        (currentGamePhase, userData) = (GamePhase.InAppStartLoading, null);
        WhenReady(analyticsEnded, session => analytics?.AnalyticsService.OnUserAuthenticated(session.Snid));
        // An adapter contained in the given settings is dropped. BuildUserAcquisition connects
        // analytics to the tracker through the analytics hooks instead, once both exist.
        var analyticsSettings = new AnalyticsSettings.Builder(settings.AnalyticsSettings) { UserAcquisitionAdapter = null }.Build()!;   // a copy of valid settings
        analytics = new AnalyticsPackage(analyticsSettings, trackPackage, common.Preferences, common.ServicesCommon);
        // DisposeAnalytics removes this handler through common.HeartBeat, so analytics has to be
        // disposed before the common layer.
        common.HeartBeat.HeartBeat += HandleHeartBeat;
    }

    void BuildVaro()
    {
        // Optional for user acquisition: if this package is missing, BuildUserAcquisition goes on
        // without its conversion values.
        if (IsOn(FeaturesEnabledSwitch.VaroEnabled, "SocialEngine VARO") && HasCommon("ServicesCommon")) varoPackage = new VaroPackage(common.ServicesCommon);
    }

    void BuildUserAcquisition()
    {
        if (!IsOn(FeaturesEnabledSwitch.UserAcquisitionEnabled, "SocialEngineUserAcquisition")
            || !(Has(settings.AdjustSettings, "adjustSettings") & HasAppIdAndVersion() & Has(trackPackage, "trackPackage") & HasCommon("Preferences", "ServicesCommon"))) return;

        trackerStrategy = new(new TrackService(trackPackage.Service), settings.AdjustSettings);
        // Analytics is optional here, unlike the track package. The connections to the hooks of
        // both are ended in DisposeUserAcquisition, which needs the two fields to be set still, so
        // Dispose runs it before it releases analytics and tracking.
        if (FeaturesEnabledSwitch.AnalyticsEnabled && analytics is not null) ForwardMilestones(analytics.AnalyticsHooks);
        if (FeaturesEnabledSwitch.QTrackEnabled) trackerStrategy.OnAttributionChange += HandleAttributionChange;
        if (FeaturesEnabledSwitch.TrackEnabled) ForwardAppLoadIds(trackPackage.TrackHooks);

        // An adapter from the settings wins. Otherwise one is made from the Varo service, and if
        // that is missing as well, the package receives null.
        var conversionValues = settings.AdConversionValueAdapter ?? (varoPackage is null ? null : new SKAdConversionValueAdapter(varoPackage.Service));
        userAcquisition = new UserAcquisitionPackage(common.Preferences, conversionValues, trackerStrategy);
        // The session start needs the player's id, which is known only when the client is ready.
        WhenReady("SocialEngine.Analytics.AnalyticsImplementation class has been disposed, unable to trigger UA start tracking session.", StartTrackingSession);
    }

    // ---- Identity and signing in ----

    void BuildIdentity()
    {
        if (IsOn(FeaturesEnabledSwitch.IdentityEnabled, "SocialEngineIdentity") && HasCommon("ServicesCommon")) identityPackage = new IdentityPackage(common.ServicesCommon);
    }

    void BuildMessaging()
    {
        if (IsOn(FeaturesEnabledSwitch.MessagingEnabled, "SocialEngineMessaging") && HasCommon("ServicesCommon")) messaging = new MessagingPackage(common.ServicesCommon);
    }

    void BuildAuthentication()
    {
        if (!IsOn(FeaturesEnabledSwitch.AuthenticationEnabled, "SocialEngineAuthentication")
            || !(Has(settings.AuthenticationFlow, "settings.AuthenticationFlow") & Has(trackPackage, "trackPackage") & Has(identityPackage, "identityPackage")
                & Has(messaging, "messaging") & HasCommon("common.ServicesCommon", "common.Preferences"))) return;

        VesselAuthentication.Register(common.Preferences);
        // The spread runs the iterator to its end here, so the channels are created, and any
        // failures to resolve them logged, before the package is constructed.
        authenticationPackage = new AuthenticationPackage(
            settings.AuthenticationFlow, identityPackage, messaging, trackPackage, common.ServicesCommon, common.Preferences, [.. MakeLoginChannels()]);
        if (FeaturesEnabledSwitch.UserAcquisitionEnabled && userAcquisition is not null)
        {
            // The tracker is brought in by wrapping the finished flow. The second package takes
            // over the account store, token store and tracking of the first, so only the flow
            // differs. If user acquisition was not built, the first package stays in use.
            var bridge = new AuthenticationFlowUserAcquisitionBridge(authenticationPackage.Flow, userAcquisition.Tracker);
            authenticationPackage = new AuthenticationPackage(authenticationPackage.AccountStore, authenticationPackage.SsoTokenStore, authenticationPackage.Tracking, bridge);
        }
        // Adding a null delegate to a null field leaves it null, hence the ?. in the callback
        // below. DisposeAuthentication sets the field to null again.
        acquiredSession += settings.AcquiredSessionDelegate;
        WhenReady(authenticationEnded, session => acquiredSession?.Invoke(this, new(session.Snid)));
    }

    IEnumerable<LoginChannelBase> MakeLoginChannels()
    {
        // A switched-on Facebook channel also needs its settings. The wrapper from the settings is
        // preferred, and only without one is the class looked up by name.
        if (IsOn(FeaturesEnabledSwitch.AuthenticationFacebookEnabled, "SocialEngineAuthenticationFacebook") && settings.FacebookSettings is { } facebook)
            yield return new LoginChannelFacebook(facebook.FacebookWrapper ?? MakeFacebookWrapper(), facebook);

        const string googlePlay = "Quarro.Authentication.GooglePlayGames.Vessel.GooglePlayGamesWrapperVessel";
        if (IsOn(FeaturesEnabledSwitch.AuthenticationGooglePlayGamesEnabled, "SocialEngineAuthenticationGooglePlayGames"))
        {
            // If the wrapper cannot be resolved, the channel is left out and the others are still
            // offered. Facebook differs: there a wrapper that does nothing takes the place of the
            // missing one, and the channel is installed.
            if (ReflectionHelper.TryResolve<GooglePlayGamesWrapperBase>(googlePlay, out var wrapper)) yield return new LoginChannelGooglePlayGames(wrapper, common.ServicesCommon.Client);
            else Log<SocialEngine>.Error("Could not reflect " + googlePlay);
        }

        // These channels only exist on Apple's devices.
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
        // The caller needs a non-null wrapper to construct its channel, so a missing class is
        // logged but does not stop authentication from being built.
        return new FacebookWrapperNoOp();
    }

    // ---- The other services ----

    void BuildStorage()
    {
        if (IsOn(FeaturesEnabledSwitch.StorageEnabled, "SocialEngineStorage") && HasCommon("ServicesCommon")) storagePackage = new StoragePackage(common.ServicesCommon);
    }

    void BuildPayments()
    {
        // The id and version are checked more strictly than in HasAppIdAndVersion: an empty string
        // blocks payments as well, not just null.
        if (!IsOn(FeaturesEnabledSwitch.PaymentsEnabled, "SocialEnginePayments")
            || !(Preconditions.NotNullOrEmpty(settings.AppId, "appId") & Preconditions.NotNullOrEmpty(settings.AppVersion, "appVersion")
                & Has(settings.InAppPurchaseSettings, "paymentsSettings") & Has(trackPackage, "track") & HasCommon("ServicesCommon", "Net", "Preferences"))) return;

        VesselPayments.Register();
        paymentsPackage = new InAppPurchasePackage(common.Net, common.ServicesCommon, trackPackage, settings.InAppPurchaseSettings, common.Preferences);
        // DisposePayments unsubscribes this handler before it disposes the package.
        paymentsPackage.InAppPurchaser.PurchaseCompleted += HandlePurchaseCompleted;
    }

    void BuildLeaderboard()
    {
        if (IsOn(FeaturesEnabledSwitch.LeaderboardEnabled, "SocialEngineLeaderboard") && HasCommon("ServicesCommon"))
            leaderboardPackage = new LeaderboardV2Package(common.ServicesCommon);
    }

    void BuildNotifications()
    {
        // Needing analytics means needing tracking indirectly: with tracking off, BuildAnalytics
        // leaves its field null, and this check then fails too.
        if (IsOn(FeaturesEnabledSwitch.NotificationsEnabled, "SocialEngineNotifications")
            && HasCommon("ServicesCommon", "Preferences") & Has(analytics, "Analytics") & Has(settings.Notifications, "settings.Notifications"))
            notifications = new NotificationsPackage(common.ServicesCommon, analytics, common.Preferences, settings.Notifications);
    }

    void BuildCompliance()
    {
        if (IsOn(FeaturesEnabledSwitch.ComplianceEnabled, "SocialEngineCompliance") && HasCommon("ServicesCommon", "Preferences"))
            compliancePackage = new CompliancePackage(common.ServicesCommon, common.Preferences);
    }

    void FindAdEngine()
    {
        if (!IsOn(FeaturesEnabledSwitch.QadeEnabled, "SocialEngineQade")
            || !(Has(settings.CommonSettings, "CommonSettings") & Has(settings.Qade, "QadeSettings") & HasCommon("ServicesCommon"))) return;

        // Takes the instance that exists at this moment. If there is none, the field stays null
        // for the life of the kit, the Ready handler is not added, and ReleaseAdEngine skips its
        // removal for the same reason.
        qadeManager = QADEManager.Instance;
        if (qadeManager is null) Log<SocialEngine>.Error("QADE Manager is not available");
        else common.ServicesCommon.Client.Ready += SetAdEngineUser;
    }

    /// <summary>The objects that all packages share. They are created together: before that, and after disposal, all parts are null.</summary>
    readonly record struct CommonLayer(
        PreferencesBase Preferences, ThreadDispatcherBase ThreadDispatcher, IHeartBeat HeartBeat, NetSettings NetSettings, WebClientBase WebClient, NetPackageBase Net,
        ServicesSettings ServicesSettings, ServicesCommonPackageBase ServicesCommon)
    {
        /// <summary>
        /// Releases the parts in reverse order of construction, because ServicesCommon was built on
        /// Net, and Net on the web client and the dispatcher. Must not be called on a default
        /// value, whose parts are null; DisposeCommon checks that first.
        /// </summary>
        public void Dispose(bool ownsDispatcher)
        {
            ServicesCommon.Dispose();
            Net.Dispose();
            WebClient.Dispose();
            // A dispatcher supplied through OverrideThreadDispatcher belongs to the caller and
            // goes on running. The heartbeat was generated by that dispatcher and is left alone
            // with it.
            if (!ownsDispatcher) return;
            HeartBeat.Dispose();
            ThreadDispatcher.Dispose();
        }
    }
}
