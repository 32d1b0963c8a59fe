using Quarro.Ads.Engine;
using Quarro.Authentication;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Qdk.Services.Parley;
using Quarro.SocialEngine.Core;
using Tallowmere.Progress.Save;
using Tallowmere.Util;

namespace Tallowmere.App.Kit;

/// <summary>
/// The game's one way to the maker's kit. It builds the kit from the game's settings and signs the player in; each start of the game has
/// its own.
/// </summary>
public sealed class PackageProvider : IDisposable
{
    public enum CachedNotifType { Clicked, Received }

    /// <summary>A message that came before the game could look at it.</summary>
    public readonly record struct CachedNotif(CachedNotifType NotifType, NotificationData NotifData);

    const string socialAppId = "tallowmere", pushSenderId = "tallowmere";

    public static readonly string kAppVersion = EnvironmentSettings.build_number;

    readonly AppManager app;
    bool active;

    public PackageProvider(AppManager app, ServicesAddress address)
    {
        (this.app, IsLocal) = (app, address.IsLocal);
        Config.RegisterAppender("inkvale.console", new InkvaleAppender());
        Config.Current = new([new(true, LogLevel.Warn, ".*", ["inkvale.console"], null, safeMode: true)]);

        (FeaturesEnabledSwitch.PaymentsEnabled, FeaturesEnabledSwitch.ParleyEnabled) = (false, address.Channel is not null);
        if (address.Portal is { } portal) ComplianceUtils.PortalUrl = portal;
        var kit = SocialEngine = new(InitializeGameSettings(address));
        try
        {
            if (Flow is { } flow) flow.LoginLost += (_, lost) => OnLoginLost(kit, lost);
            SetupInitialNotifs();
            kit.OnAppStarted();
        }
        catch
        {
            Dispose();   // nobody else gets hold of it
            throw;
        }
        kit.ServicesCommon.Client.WaitForReady()?.Callback(ready =>
        {
            if (ready.IsFaulted) Log<PackageProvider>.Error(ready.Exception, "Faulted while waiting for services available.");
            else active = SocialEngine is not null;
        });
    }

    /// <summary>The open account dialog, which answers what signing in asks; null while there is none.</summary>
    public static IAuthCallbacksHandler? AuthCallbacksHandler { get; set; }

    /// <summary>Whether the services are those that the game has started itself.</summary>
    public bool IsLocal { get; }

    /// <summary>Null once disposed, and without a network.</summary>
    public SocialEngine? SocialEngine { get; private set; }

    /// <summary>Whether the account dialog offers to sign in with Apple.</summary>
    public bool ShouldShowSiwa => false;

    /// <summary>Whether this device can ask players if the game may follow them.</summary>
    public bool ATTCapable { get; set; }

    public AnalyticsServiceBase? AnalyticsService => SocialEngine?.Analytics?.AnalyticsService;

    public LeaderboardServiceBase? Leaderboards => SocialEngine?.Leaderboard?.Leaderboard;

    AuthenticationFlowBase? Flow => SocialEngine?.Authentication?.Flow;

    // ---- The player ----

    public bool IsLoggedIn => Flow?.Account is not null;

    public bool IsLoggedInAnonymous => Flow?.Account is { IsAnonymous: true };

    /// <summary>Null until services can be called for the player.</summary>
    public Pid? getPlayerID() => active ? Flow?.Account?.GameAccount?.PlayerId : null;

    /// <summary>Signs in whoever played last, else a new player. Without a network the game goes offline.</summary>
    public Task<Result<AccountDetails, LoginErrorInfo>> AutoLogin()
    {
        var login = Login(Flow!);
        login.Callback(ended =>
        {
            if (SocialEngine is null || !ended.IsCompletedSuccessfully) return;   // of an earlier start, it says nothing about this one
            if (ended.Result.IsSuccessful) Log<PackageProvider>.Info("Login complete");
            else if (ended.Result.ErrorInfo.Error.LoginError is LoginError.NoConnection) SetOfflineMode();
        });
        return login;
    }

    /// <summary>
    /// Lets the next guest continue with the player's saved game, unless the account was deleted. During play the player is told at once.
    /// </summary>
    void OnLoginLost(SocialEngine kit, LoginLostEventArgs lost)
    {
        var keepsGame = IsLocal || lost.Reason is LoginError.LoginEnded;
        if (keepsGame) ContextManager.NoteLostLogin(kit.Preferences, lost.Account.GameAccount!.PlayerId, lost.Reason);
        app.Scene.Post(() =>
        {
            if (SocialEngine == kit && !app.IsLoading) app.OfferRestartAsGuest(lost.Reason, keepsGame);
        });
    }

    /// <summary>
    /// When the services refuse the last player for good, a guest takes their place. The guest continues with the saved game, as also when the
    /// player's login cannot be read, except where the services may have deleted the account at the player's wish.
    /// </summary>
    async Task<Result<AccountDetails, LoginErrorInfo>> Login(AuthenticationFlowBase flow)
    {
        if (IsLocal && SocialEngine is { Authentication.AccountStore.IsUnreadable: true }) NoteUnreadableLogin();
        var login = await flow.Login(true);
        if (login.IsSuccessful) return login;

        var reason = login.ErrorValue.LoginError;
        var isDamaged = IsLocal && reason is LoginError.InvalidAuthToken;   // the secret here is right, since it could be decrypted
        if (isDamaged) NoteUnreadableLogin();
        return isDamaged || reason is LoginError.AccountNotFound or LoginError.LoginEnded ? await flow.LoginNew(false) : login;

        void NoteUnreadableLogin()
        {
            if (SocialEngine?.Preferences is { } preferences) ContextManager.NoteUnreadableLogin(preferences, hasAddress: preferences.HasKey(VesselAuthentication.SsoTokensKey));
        }
    }

    /// <summary>Ends the kit, and tells the player that there is no network.</summary>
    public void SetOfflineMode()
    {
        Dispose();
        app.SetOffline();
    }

    // ---- Messages that came while the game was starting ----

    public List<CachedNotif> AppStartNotifs { get; } = [];

    /// <summary>Keeps what comes from now on, until somebody has looked at it.</summary>
    public void SetupInitialNotifs()
    {
        ClearAppStartNotifs();
        if (SocialEngine?.Notifications?.NotificationHandler is not { } handler) return;
        handler.NotificationClicked += OnClicked;
        handler.NotificationsReceived += OnReceived;
    }

    public void ClearAppStartNotifs()
    {
        AppStartNotifs.Clear();
        if (SocialEngine?.Notifications?.NotificationHandler is not { } handler) return;
        handler.NotificationClicked -= OnClicked;
        handler.NotificationsReceived -= OnReceived;
    }

    void OnClicked(object? sender, NotificationClickedEventArgs e) => AppStartNotifs.Add(new(CachedNotifType.Clicked, e.ClickedNotification));

    void OnReceived(object? sender, NotificationsReceivedEventArgs e) =>
        AppStartNotifs.AddRange(e.ReceivedNotifications.Select(static received => new CachedNotif(CachedNotifType.Received, received)));

    // ---- Life ----

    public void Dispose()
    {
        AuthCallbacksHandler = null;
        ClearAppStartNotifs();
        var kit = SocialEngine;
        (SocialEngine, active) = (null, false);
        kit?.Dispose();
    }

    SocialEngineSettings InitializeGameSettings(ServicesAddress address) => new SocialEngineSettings.Builder(address.AppId, kAppVersion)
    {
        CommonSettings = new CommonSettings.Builder
        {
            ConsoleLoggingMatchPattern = null,
            OverrideThreadDispatcher = TaskUtil.DefaultDispatcher,   // outlives restarts
            ServicesSettings = new ServicesSettings.Builder
            {
                QuarroAppId = address.AppId,
                QuarroServiceUrl = address.Url.ToString(),
                ServiceTimeoutTimeSpan = address.Patience,
                MinimumCompressionLength = null,
            }.Build(),
        }.Build(),
        AuthenticationFlow = new AuthenticationFlowSettings.Builder(new GameAuthenticationFlowCallbacks(this, app))
        {
            HandleFrictionlessRecovery = null,
            VerifyOnCreate = false,
            DisableSso = false,
        }.Build(),
        FacebookSettings = new(socialAppId, null, null),
        Notifications = new NotificationsSettings.Builder(DeviceInfo.LocaleCode, pushSenderId).Build(),
        TrackerEnvironment = TrackerEnvironment.Production,
        TrackerLogLevel = TrackerLogLevel.Verbose,
        AdjustSettings = new AdjustSettings.Builder("kq2fmt8wzr5b")
        {
            AdjustDeviceTrackingToken = "tb7wna",
            AppOpenToken = "py4dhe",
            FTUECompleteToken = "ks3vmo",
            GameUpdatedToken = "zu9tfe",
            PurchaseToken = "wd2hlr",
            RegistrationToken = "nx5gbi",
        }.Build(),
        ParleySettings = address.Channel is { } channel
            ? new ParleySettings.Builder { Host = channel.Host, Port = channel.Port, WebSocketUri = new UriBuilder(channel) { Scheme = Uri.UriSchemeWss }.Uri }.Build()
            : null,
        QadeSettings = new(address.AppId, AdsRunner.QAPEnvironment.production, "mopub"),
    }.Build();
}
