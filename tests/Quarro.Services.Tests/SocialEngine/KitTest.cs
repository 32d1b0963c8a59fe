using System.Reflection;
using System.Text.Json.Nodes;
using Quarro.Core.Platform;
using Quarro.Core.Tasks;
using Quarro.Core.Tests;
using Quarro.Metrics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Parley;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Backend;
using Quarro.SocialEngine.Core;
using Tallowmere.Backend;
using Vessel;
using Kit = Quarro.SocialEngine.Core.SocialEngine;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Base class of tests of the whole kit with a real back end. The game can be restarted, and the test advances the clock.</summary>
public abstract class KitTest : EngineTest
{
    readonly string dataPath = Machine.DataPath;
    readonly TestFolder folder;
    readonly List<Kit> kits = [];
    readonly List<(FieldInfo Feature, object? IsOn)> features = [.. typeof(FeaturesEnabledSwitch).GetFields().Select(static feature => (feature, feature.GetValue(null)))];

    /// <param name="configure">Changes the back end's options.</param>
    protected KitTest(Func<BackendOptions, BackendOptions>? configure = null)
    {
        folder = new() { Configure = configure };
        Preferences.Current = new(PreferencesPath);
        Machine.DataPath = Directory.CreateDirectory(Path.Combine(folder.Path, "device")).FullName;
        DeviceInfo.Reset();
        TaskUtil.DefaultDispatcher = Dispatcher;
        Server = Await(folder.Start());
    }

    protected KitClock Clock { get; } = new();

    protected BackendServer Server { get; }

    string PreferencesPath => Path.Combine(folder.Path, "preferences.json");

    /// <summary>Builds the kit, as a start of the game does.</summary>
    private protected Kit Start(Action<SocialEngineSettings.Builder>? change = null, bool signIn = true, string version = "1.4.0")
    {
        var kit = new Kit(Settings(change, version));
        kits.Add(kit);
        kit.OnAppStarted();
        if (signIn) SignIn(kit);
        return kit;
    }

    private protected SocialEngineSettings Settings(Action<SocialEngineSettings.Builder>? change = null, string version = "1.4.0")
    {
        var track = new TrackSettings.Builder { StoragePath = DeviceInfo.PersistentDataPath };
        track.BatchedTrackSettings!.NormalPrioritySettings = new(2000, 1, 1000, 0, 0);   // sent in the next frame
        track.BatchedTrackSettings.HighPrioritySettings = new(2000, 1, 1000, 0, 5);
        track.BatchedTrackSettings.FloodTime = default;
        var settings = new SocialEngineSettings.Builder("7", version)
        {
            CommonSettings = new CommonSettings.Builder { ConsoleLoggingMatchPattern = null, OverrideThreadDispatcher = Dispatcher, QuarroServiceUrl = Server.Address.ToString() }.Build(),
            TrackSettings = track.Build(),
            Notifications = new NotificationsSettings.Builder("en_US", "tallowmere").Build(),
            AdjustSettings = Tokens().Build(),
            ParleySettings = new ParleySettings.Builder { Host = $"{Server.Channel.Address}", Port = Server.Channel.Port }.Build(),
        };
        change?.Invoke(settings);
        return settings.Build();
    }

    protected static AdjustSettings.Builder Tokens() => new("app")
    {
        AdjustDeviceTrackingToken = "device", AppOpenToken = "open", FTUECompleteToken = "ftue", GameUpdatedToken = "updated", PurchaseToken = "purchase", RegistrationToken = "registration",
    };

    private protected void SignIn(Kit kit) => Await(kit.Authentication!.Flow.Login(true)).AssertSuccess();

    /// <summary>Simulates killing the game: preferences that it has not saved are lost.</summary>
    private protected void Kill(Kit kit)
    {
        var saved = File.ReadAllBytes(PreferencesPath);
        kit.Dispose();
        File.WriteAllBytes(PreferencesPath, saved);
        Preferences.Current = new(PreferencesPath);
    }

    /// <summary>The analytics events that the back end has received, in order.</summary>
    protected IEnumerable<JsonNode> Events => Server.Reports("event").Select(static report => JsonNode.Parse(report.Text)!);

    /// <summary>Returns the first two taxonomy levels of all received counts with a name, for example "started/cold_start".</summary>
    protected List<string> Counts(string counter) => [.. Events
        .Where(item => (string?)item["counter"] == counter)
        .Select(static item => string.Join('/', new[] { "kingdom", "phylum" }.Select(level => (string?)item[level]).Where(static text => text is not null)))];

    /// <summary>Waits until all events are sent, and advances the clock. Requests that are still running would time out.</summary>
    private protected void Pass(Kit kit, double seconds)
    {
        Flush(kit);
        Clock.Pass(seconds);
    }

    /// <summary>Waits until all events that were logged so far are sent.</summary>
    private protected void Flush(Kit kit)
    {
        List<TrackEventBase> last = [new TrackEvent("last", "1", "{}", highPriority: false), new TrackEvent("last_ahead", "1", "{}", highPriority: true)];
        kit.Track!.BatchedService.OnAfterSent += (_, args) => last.RemoveAll(args.TrackEvents.Contains);
        kit.Track.Service.LogEvents([.. last]);
        Until(() => last.Count == 0);
    }

    public override void Dispose()
    {
        kits.ForEach(static kit => kit.Dispose());
        Server.Dispose();
        Clock.Dispose();
        features.ForEach(static feature => feature.Feature.SetValue(null, feature.IsOn));
        (AttributionLibrary.Answers, PushPlugin.Answers, PushPlugin.IsInstalled) = (PlatformAnswer.Given, PlatformAnswer.Given, true);
        base.Dispose();
        Preferences.Current = new();
        CapturedLog.Route();
        folder.Dispose();
        Machine.DataPath = dataPath;
        DeviceInfo.Reset();
    }
}
