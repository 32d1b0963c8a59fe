using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Authentication.Impl;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Storage;
using Quarro.Qdk.Services.Track;
using Tallowmere.Backend;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Kit;

/// <summary>Where the maker's services are, and how the game is known there.</summary>
public sealed record ServicesAddress(Uri Url, string AppId)
{
    /// <summary>The one that this computer names in TALLOWMERE_SERVICES and TALLOWMERE_APP_ID; null for local play.</summary>
    public static ServicesAddress? Configured =>
        Uri.TryCreate(Environment.GetEnvironmentVariable("TALLOWMERE_SERVICES"), UriKind.Absolute, out var url)
        && Environment.GetEnvironmentVariable("TALLOWMERE_APP_ID") is { Length: > 0 } appId ? new(url, appId) : null;
}

/// <summary>
/// The game's way to the maker's services. It signs the player in behind the game's back, and tries again until there is a network:
/// nobody waits for it. Without an address it starts services of its own, on this computer.
/// </summary>
public sealed class OnlineServices : Component
{
    const string socialAppId = "tallowmere";
    static readonly TimeSpan longestPause = TimeSpan.FromMinutes(2);

    readonly Stack<IDisposable> owned = new();

    /// <summary>Raised once, on the main thread.</summary>
    public event Action? SignedIn;

    /// <summary>Null for services on this computer.</summary>
    public ServicesAddress? Address { get; set; } = ServicesAddress.Configured;

    public BackendOptions Local { get; set; } = new() { Builds = [EnvironmentSettings.build_number] };

    /// <summary>Shows the prompts that signing in needs.</summary>
    public AuthenticationFlowCallbacksBase Prompts { get; set; } = new AuthenticationFlowCallbacksNoOp();

    /// <summary>How long to wait after the first sign-in that failed. Each further pause is twice as long.</summary>
    public TimeSpan Pause { get; set; } = TimeSpan.FromSeconds(5);

    /// <summary>Null until the services have been found.</summary>
    public AuthenticationFlowBase? Accounts { get; private set; }

    /// <summary>Null until the player is signed in.</summary>
    public CloudSave? Save { get; private set; }

    /// <summary>Opens what the game remembers of earlier starts, who played among it, and adds the services to a scene.</summary>
    public static OnlineServices Begin(Scene scene)
    {
        Config.RegisterAppender("inkvale.console", new InkvaleAppender());
        Config.Current = new([new(true, LogLevel.Warn, ".*", ["inkvale.console"], null, safeMode: true)]);
        Preferences.Current = new(Path.Combine(Device.DataPath, "preferences.json"));
        return scene.Create("Services").Add<OnlineServices>();
    }

    protected override async void OnStarted()
    {
        try
        {
            var address = Address ?? await StartLocal();
            if (IsDestroyed) return;

            var (flow, storage) = Compose(address);
            Accounts = flow;
            if (await SignIn(flow) is not { } account) return;

            Save = new(storage, account.GameAccount!.PlayerId);
            SignedIn?.Invoke();
        }
        catch (Exception e) { Log<OnlineServices>.Error(e, "The game goes on without the services."); }
    }

    protected override void OnDestroyed()
    {
        while (owned.TryPop(out var part)) part.Dispose();
    }

    async Task<ServicesAddress> StartLocal()
    {
        var server = await BackendServer.Start(Local);
        if (IsDestroyed) server.Dispose();
        else owned.Push(server);
        return new(server.Address, BackendServer.LocalAppId);
    }

    (AuthenticationFlowBase Flow, StorageServiceBase Storage) Compose(ServicesAddress address)
    {
        VesselServices.Register();
        var preferences = new VesselPreferences();
        VesselAuthentication.Register(preferences);

        var dispatcher = TaskUtil.DefaultDispatcher;   // outlives these services
        var netSettings = new NetSettings.Builder().Build();
        var web = Own(new VesselWebClient(netSettings, dispatcher));
        var common = Own(new ServicesCommonPackage(Own(new NetPackage(web, dispatcher, netSettings, null)), new ServicesSettings.Builder
        {
            QuarroAppId = address.AppId,
            QuarroServiceUrl = address.Url.ToString(),
            ThreadDispatcher = dispatcher,
            MinimumCompressionLength = null,
        }.Build()));

        var facebook = new FacebookWrapper();
        var authentication = Own(new AuthenticationPackage(
            new AuthenticationFlowSettings.Builder(Prompts) { HandleFrictionlessRecovery = null, VerifyOnCreate = false }.Build(),
            new IdentityPackage(common), Own(new MessagingPackage(common)), Own(new TrackPackageNoOp()), common, preferences,
            [new LoginChannelFacebook(facebook, new(socialAppId, null, facebook))]));
        return (authentication.Flow!, Own(new StoragePackage(common)).Service!);
    }

    /// <summary>Tries until it succeeds. Null when the game has ended before that.</summary>
    async Task<AccountDetails?> SignIn(AuthenticationFlowBase flow)
    {
        for (var pause = Pause; !IsDestroyed; pause = pause * 2 < longestPause ? pause * 2 : longestPause)
        {
            try
            {
                var login = await flow.Login(true);
                if (login.IsSuccessful) return login.SuccessValue;
                Log<OnlineServices>.Info("Nobody is signed in yet: {0}", login.ErrorInfo.Message);
            }
            catch (OperationCanceledException) { Log<OnlineServices>.Info("Nobody is signed in yet: a question was not answered."); }
            await TaskUtil.Delay(pause);
        }
        return null;
    }

    T Own<T>(T part) where T : IDisposable
    {
        owned.Push(part);
        return part;
    }
}
