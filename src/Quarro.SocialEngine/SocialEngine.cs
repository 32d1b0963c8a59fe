using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Qdk.Services.Log;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Parley;
using Quarro.Qdk.Services.Storage;
using Quarro.Qdk.Services.Track;
using Quarro.Qdk.Services.Varo;
using Vessel;

namespace Quarro.SocialEngine.Core;

/// <summary>
/// The one place through which the game reaches the kit's packages: it builds them from one settings object, tells them what the
/// application does, and ends them in order. A package that there is not, and every one after the end, is null.
/// </summary>
public class SocialEngine : IDisposable
{
    readonly Stack<IDisposable> owned = new();
    Config.LogConfig? logConfig;

    public SocialEngine(SocialEngineSettings? settings)
    {
        if (settings is null) return;

        Settings = settings;
        var checks = new MultiPreconditions();
        checks.NotNull(settings.AppId, "socialEngineId");
        checks.NotNull(settings.CommonSettings, "commonSettings");
        if (!checks.IsSuccessful) return;

        BuildCommon(settings.CommonSettings!, settings.AppId!);
        BuildParley(settings.ParleySettings);
        if (settings.LogSettings is { } log) BuildLog(log);
        Varo = Own(new VaroPackage(ServicesCommon!));
        BuildAuthentication(settings);
        Storage = Own(new StoragePackage(ServicesCommon!));
        Leaderboard = Own(new LeaderboardV2Package(ServicesCommon!));
    }

    public SocialEngineSettings? Settings { get; }

    // ---- The common layer ----

    public PreferencesBase? Preferences { get; private set; }
    public ThreadDispatcherBase? ThreadDispatcher { get; private set; }
    public WebClientBase? WebClient { get; private set; }
    public NetPackageBase? Net { get; private set; }
    public ServicesCommonPackageBase? ServicesCommon { get; private set; }

    // ---- The packages ----

    public AnalyticsPackageBase? Analytics { get; set; }
    public AuthenticationPackageBase? Authentication { get; private set; }
    public IdentityPackageBase? Identity { get; private set; }
    public LeaderboardPackageBase? Leaderboard { get; private set; }
    public LogPackageBase? Log { get; set; }

    /// <summary>Brings what is logged to the maker.</summary>
    public LogServiceAppender? LogServiceAppender { get; private set; }
    public MessagingPackageBase? Messaging { get; private set; }
    public NotificationsPackageBase? Notifications { get; set; }
    public ParleyPackageBase? Parley { get; private set; }
    public StoragePackageBase? Storage { get; private set; }
    public TrackPackageBase? Track { get; private set; }
    public UserAcquisitionPackageBase? UserAcquisition { get; set; }
    public VaroPackageBase? Varo { get; private set; }

    // ---- What the application does. Of the packages that there are, only the real-time channel wants to know. ----

    public GamePhase GamePhase { get; private set; } = GamePhase.InAppStartLoading;

    /// <summary>Says where the player is now.</summary>
    public void SetGamePhase(GamePhase gamePhase) => GamePhase = gamePhase;

    public virtual void OnAppStarted() { }

    /// <summary>To be called in every frame.</summary>
    public virtual void Update(float deltaTimeSeconds) { }

    public virtual void Pause(bool paused) => Parley?.Client?.OnApplicationPause(paused);

    /// <summary>Ends all packages, the last one first, also from within a callback of one of them.</summary>
    public void Dispose()
    {
        (Analytics, Authentication, Identity, Leaderboard, Log, Messaging, Notifications) = (null, null, null, null, null, null, null);
        (Storage, Track, UserAcquisition, Varo, ServicesCommon, Net, WebClient) = (null, null, null, null, null, null, null);
        (Preferences, ThreadDispatcher, Parley) = (null, null, null);
        if (logConfig is not null) Config.Current.RemoveLogConfig(logConfig);
        (logConfig, LogServiceAppender) = (null, null);
        while (owned.TryPop(out var part))
        {
            try { part.Dispose(); }
            catch (Exception failure) { Log<SocialEngine>.Error(failure, "A package could not be ended."); }
        }
        GC.SuppressFinalize(this);
    }

    void BuildCommon(CommonSettings settings, string appId)
    {
        if (settings.ConsoleLoggingMatchPattern is { } pattern) Config.Current = new([new(true, LogLevel.Trace, pattern, ["console"], null, safeMode: true)]);
        VesselServices.Register();
        Preferences = settings.OverridePreferences ?? new VesselPreferences();
        ThreadDispatcher = settings.OverrideThreadDispatcher ?? TaskUtil.DefaultDispatcher;   // neither is ours to end
        var netSettings = settings.NetSettings ?? new NetSettings.Builder().Build();
        WebClient = Own(new VesselWebClient(netSettings, ThreadDispatcher));
        Net = Own(new NetPackage(WebClient, ThreadDispatcher, netSettings, null));
        var services = settings.ServicesSettings is { } given ? new ServicesSettings.Builder(given) : new();
        (services.QuarroAppId, services.ThreadDispatcher) = (appId, ThreadDispatcher);
        ServicesCommon = Own(new ServicesCommonPackage(Net, services.Build()));
    }

    void BuildLog(LogSettings settings)
    {
        const string appender = "splunk";
        Log = Own(new LogPackage(ServicesCommon!, ThreadDispatcher!.GenerateHeartBeat()!, ThreadDispatcher, Preferences, settings.StoragePath));
        LogServiceAppender = new(new(settings.SplunkLoggingSampleRate, sampleByUser: false), Log.Service!);
        Config.RegisterAppender(appender, LogServiceAppender);
        if (settings.SplunkLoggingMatchPattern is not { } pattern) return;

        logConfig = new(true, settings.SplunkLoggingLevel, pattern, [appender], null, safeMode: true);
        Config.Current.AddLogConfig(logConfig);
    }

    /// <summary>The channel's session is that of the service client: it begins when a player is signed in, and anew with each renewed token.</summary>
    void BuildParley(ParleySettings? settings)
    {
        if (settings is null)
        {
            Log<SocialEngine>.Info("SocialEngineParley disabled");
            return;
        }
        Parley = Own(new ParleyPackage(ServicesCommon!, ThreadDispatcher!, settings));
        var services = ServicesCommon!.Client!;
        string? token = null;
        services.Ready += (_, _) =>
        {
            if (Parley?.Client is not { } client || services.Session is not { } session || session.Token == token) return;

            Log<SocialEngine>.Debug("Connecting to parley with PlayerId: {0}", session.PlayerId);
            if (token is not null) client.Disconnect();   // a connection keeps the session that it has
            token = session.Token;
            client.EstablishSession(token!, session.Snid, services.Settings!.QuarroAppId!);
        };
    }

    void BuildAuthentication(SocialEngineSettings settings)
    {
        VesselAuthentication.Register(Preferences!);
        Identity = new IdentityPackage(ServicesCommon!);
        Messaging = Own(new MessagingPackage(ServicesCommon!));
        Track = Own(new TrackPackage(ServicesCommon!, ThreadDispatcher!.GenerateHeartBeat()!, Net!, ThreadDispatcher!, Preferences!,
            new TrackSettings.Builder { StoragePath = Device.DataPath, AppVersion = settings.AppVersion }.Build()!));
        LoginChannelBase[] channels = settings.FacebookSettings is { } facebook ? [new LoginChannelFacebook(facebook.FacebookWrapper ?? new FacebookWrapper(), facebook)] : [];
        Authentication = Own(new AuthenticationPackage(settings.AuthenticationFlow!, Identity, Messaging, Track, ServicesCommon!, Preferences!, channels));
    }

    T Own<T>(T part) where T : IDisposable
    {
        owned.Push(part);
        return part;
    }
}
