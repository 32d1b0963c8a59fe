using System.Collections;
using System.Globalization;
using Quarro.Ads.Engine.DebugMenu;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Quarro.SocialEngine.Core;
using Tallowmere.Account.Privacy;
using Tallowmere.Account.Terms;
using Tallowmere.Ads;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.App.Notifications;
using Tallowmere.App.Tutorial;
using Tallowmere.DebugMenu;
using Tallowmere.HUD;
using Tallowmere.Leaderboards;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Profile;
using Tallowmere.Progress.Requirements;
using Tallowmere.Progress.Save;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>
/// The application object, through which all code finds the managers. This file contains the managers, their updates and the tuning data; the
/// others contain loading, pausing and restarting, the clock, the handling of failures, the start of play, the network, the player, and the movement
/// of screens.
/// </summary>
public partial class AppManager : Component
{
    /// <summary>The application object of this process. It stays set after the shutdown, because objects that are destroyed later still use it.</summary>
    public static AppManager singleton { get; private set; } = null!;

    /// <summary>The access to the maker's kit; null for a game without services.</summary>
    public static PackageProvider? quarro { get; internal set; }

    /// <summary>Reports analytics counts.</summary>
    public static DataService data { get; set; } = new(null);

    public static bool IsDataServiceAvailable => data.IsAvailable;

    // ---- The managers ----

    public UIManager UIManager { get; set; } = null!;
    public IngameManager InGameManager { get; set; } = null!;
    public AssetManager AssetManager { get; set; } = null!;
    public AdManager AdManager { get; set; } = null!;
    public SystemEventManager SystemEventManager { get; set; } = null!;
    public ScriptableActionManager ScriptableActionManager { get; set; } = null!;
    public FocusElementManager FocusElementManager { get; set; } = null!;
    public NotificationManager NotificationManager { get; set; } = null!;
    public CollectibleItemManager CollectibleManager { get; set; } = null!;
    public CameraManager CameraManager { get; set; } = null!;
    public AudioManager AudioManager { get; set; } = null!;
    public TermsOfServiceManager TermsOfServiceManager { get; set; } = null!;
    public TooltipManager TooltipManager { get; set; } = null!;
    public GameEventManager GameEventManager { get; set; } = null!;
    public LocalizationManager LocalizationManager { get; set; } = null!;
    public RequirementManager RequirementManager { get; set; } = null!;
    public GrantManager GrantManager { get; set; } = null!;
    public WordCollectionManager WordCollectionManager { get; set; } = null!;
    public ComplianceManager Compliance { get; set; } = null!;
    public PlayerDataManager PlayerDataManager { get; set; } = null!;
    public ContentDeliveryManager ContentDeliveryManager { get; set; } = null!;
    public DebugManager DebugMenu { get; set; } = null!;
    public LeaderboardsManager Leaderboards { get; set; } = null!;
    public CelebrationManager Celebrations { get; set; } = null!;

    /// <summary>The developers' menu for ads, which is not a manager. Null unless the game was started for developers.</summary>
    public QADEUIManager? QADEUIManager { get; set; }

    // These three are created again at each start.
    public ContextManager Context { get; set; } = new();
    public TrackingManager Tracking { get; set; } = new();
    public ProfileManager Profiles { get; set; } = new();

    public ScriptableActionManagerState? ScriptableActions { get; set; }

    // ---- Set before the start ----

    /// <summary>Returns the addresses of the services; called at each start. If null, the game does not load by itself: the caller opens a level.</summary>
    public Func<ServicesAddress>? FindServices { get; set; }

    /// <summary>Content and word lists that are read in the background and kept when the game restarts.</summary>
    public Preparations Preparations { get; set; } = new();

    /// <summary>The folders of the content that contain the records of entities.</summary>
    public string[] DataDirectories = [DefaultDataDirectory];

    public const string DefaultDataDirectory = "Entities";

    /// <summary>The address of the game server.</summary>
    public string protocol = "https", host = "", port = "4003";

    /// <summary>Whether the game downloads content that has changed since this build was made.</summary>
    public bool IsLiveUpdate { get; internal set; }

    /// <summary>Turns off content downloads: the game uses the content that it was shipped with.</summary>
    public void disableLiveUpdate() => IsLiveUpdate = false;

    /// <summary>Called when the game server does not accept this build. Does nothing here, so that the build can still be played.</summary>
    public virtual void DoInvalidBuild() { }

    // ---- Events ----

    /// <summary>Raised before each loading step, with the progress from 0 to 1 and the name of the step.</summary>
    public event Action<float, string>? LoadingProgress;

    /// <summary>Raised when all records are loaded.</summary>
    public event Action? AssetsLoaded;

    internal void RaiseAssetsLoaded() => AssetsLoaded?.Invoke();

    public event Action? PlayerLoaded;

    internal void RaisePlayerLoaded()
    {
        GameEventManager.RepeatEarnedUnlocks();
        PlayerLoaded?.Invoke();
    }

    /// <summary>Raised when the game can be played.</summary>
    public event Action? LoadingComplete;

    /// <summary>Raised before the game restarts, while the managers are still in use.</summary>
    public event Action? AppReloadStart;

    // ---- The kit ----

    public PackageProvider? PackageProvider => quarro;
    public SocialEngine? SocialEngine => quarro?.SocialEngine;
    public AnalyticsServiceBase? AnalyticsService => quarro?.AnalyticsService;
    public UATrackerBase? UATracker => SocialEngine?.UserAcquisition?.Tracker;
    public VaroExperimentParser VaroExperimentParser { get; private set; } = new(null);

    /// <summary>Opens a web page whose address is in a record. An address that begins with "/" is a page of the services.</summary>
    public void OpenPage(string? address)
    {
        if (address is ['/', ..] && SocialEngine?.ServicesCommon.Client.Settings?.QuarroServiceUrl is { } services) address = new Uri(new(services), address).AbsoluteUri;
        Device.OpenAddress(address ?? "");
    }

    /// <summary>The address of the privacy portal, where the PIN signs the player in.</summary>
    /// <param name="path">The page to open; null for the first.</param>
    public string PortalAddress(string pin, string? path = null) => ComplianceUtils.PortalUrlAutoLogin(AppId, $"{GetPlayerId()}", pin, path);

    /// <summary>The game's id at the maker's services; empty without services.</summary>
    public string AppId => SocialEngine?.ServicesCommon.Client.Settings?.QuarroAppId ?? "";

    /// <summary>The player's id; null until services can be called for the player.</summary>
    public Pid? GetPlayerId() => quarro?.getPlayerID();

    // ---- Tuning ----

    /// <summary>The values with which designers balance the game. Null if the record is missing: callers then use their own defaults.</summary>
    public TuningData? TuningData => GetTuningModelData();

    public TuningData? GetTuningModelData()
    {
        if (ModelDatabase.TryGetModel<TuningData>(TuningData.ModelKey, out var found)) return found;
        Log<AppManager>.Error("Tried to retrieve TuningData from ModelDatabase but it was not available - falling back on defaults.");
        return null;
    }

    // ---- State ----

    /// <summary>Whether loading has not ended yet, successfully or not.</summary>
    public bool IsLoading { get; private set; } = true;

    /// <summary>Whether loading has ended, so that the managers are updated.</summary>
    public bool IsDone { get; private set; }

    /// <summary>Whether the program is ending.</summary>
    public bool IsShutDown { get; private set; }

    public bool IsDestroying { get; private set; }

    /// <summary>Whether the game runs: it has loaded, is not shutting down, and the player's state is valid.</summary>
    public bool IsValid => !IsLoading && !IsDestroying && !IsShutDown && !Context.IsFaulted;

    /// <summary>Frames per second, averaged over the last 16 frames.</summary>
    public static int AverageFPS { get; private set; }

    public static (int Year, int Major, int Minor) GetVesselEditorVersion() => engineVersion.Value;

    static readonly Lazy<(int, int, int)> engineVersion = new(static () =>
        Array.ConvertAll(Device.EngineVersion.Split('.'), static part => int.Parse(part, CultureInfo.InvariantCulture)) is [var year, var major, var minor] ? (year, major, minor) : default);

    // ---- The start ----

    public AppManager() => (singleton, lastTimeUpdateFrame) = (this, NeverRead);

    protected override void OnStarted()
    {
        if (FindServices is null) return;

        CurrentPauseState = PauseState.Unpaused;
        EngineLog.Written += HandleLog;
        Device.AddressUnopened = ShowUnopened;
        IsLiveUpdate = !EnvironmentSettings.forceNoUpdate;
        if (IsLiveUpdate) host = "kairo-tallowmere-kiln";
        StartRoutine(StartAfterFirstPicture());
    }

    /// <summary>Waits for one frame before the game starts, so that the window shows the title at once.</summary>
    IEnumerator StartAfterFirstPicture()
    {
        yield return null;
        StartApp();
        Scene.FinishesBeforeEnd = () => PlayerDataManager.SaveBeforeEnd();   // the manager exists only now
    }

    /// <summary>Initialises all managers and starts loading.</summary>
    void StartApp()
    {
        loadStart = UnpausedTime;
        StopwatchStack.StopAndClearAll();
        IsDone = false;
        try { SetupManagers(); }
        catch (Exception failure) { LoadingError ??= new(null, loadFailure, exception: failure); }
        loadingRoutine = StartRoutine(LoadingRoutine());
    }

    // ---- The list of managers ----

    readonly List<(string Name, IManager Manager)> managers = [];

    /// <summary>Adds a manager. Managers are updated in the order in which they were added, and shut down in reverse order.</summary>
    public T RegisterManager<T>(T manager) where T : IManager
    {
        ArgumentNullException.ThrowIfNull(manager);
        managers.Add((manager.GetType().Name, manager));
        return manager;
    }

    /// <summary>Builds the kit, if there are services, and then initialises all managers in their order.</summary>
    public void SetupManagers()
    {
        quarro = null;
        Exception? kitFailure = null;
        try { if (FindServices is not null) quarro = new(this, FindServices()); }
        catch (Exception failure) { kitFailure = failure; }

        VaroExperimentParser = new(SocialEngine?.Varo);
        Context = new(SocialEngine?.Preferences);
        Tracking = new();
        Profiles = new();
        PlayerDataManager = Object.GetOrAdd<PlayerDataManager>();
        IManager[] inOrder =
        [
            DebugMenu, SystemEventManager, UIManager, Celebrations, InGameManager, AssetManager, AdManager, NotificationManager, CollectibleManager, CameraManager,
            AudioManager, TermsOfServiceManager, ScriptableActionManager, FocusElementManager, TooltipManager, GameEventManager, LocalizationManager,
            RequirementManager, GrantManager, WordCollectionManager, Compliance, Context, Tracking, Profiles, Leaderboards, PlayerDataManager, ContentDeliveryManager,
        ];
        foreach (var manager in inOrder) RegisterManager(manager);
        for (var i = 0; i < managers.Count; i++) managers[i].Manager.Initialize(this);
        if (kitFailure is not null) throw new InvalidOperationException("The kit could not be created.", kitFailure);   // thrown only now, because the managers show it to the player
    }

    // ---- Frames ----

    readonly int[] fpsTicks = new int[16];
    int fpsIndex;

    protected override void OnUpdate()
    {
        if (!IsLoading && LoadingError is null && Context.IsFaulted) ShowFault("SaveFailed");
        if (HasStopped) return;
        if (isRestartDue && !AdManager.IsWatched)
        {
            Restart();
            return;
        }
        if (DidSaveTimeOut())
        {
            Context.SetContextFaulted(new(null, "Timeout occured during save while pausing. User must restart game."));
            ShowFault("SaveTimeout");
            return;
        }
        SaveOnFocusLoss();
        for (var i = 0; IsDone && i < managers.Count; i++) Tick(managers[i].Manager);   // a manager may restart the game, which clears this list
        SocialEngine?.Update(Scene.Clock.Delta);
        MeasureFrames();
    }

    /// <summary>Updates a manager and logs its exception, so that the other managers are still updated.</summary>
    static void Tick(IManager manager)
    {
        try { manager.FrameUpdate(); }
        catch (Exception failure) { EngineLog.Exception(failure); }
    }

    /// <summary>Whether a fault has stopped all updates until the game restarts.</summary>
    bool HasStopped => Context.IsFaulted || HasFailed;

    void MeasureFrames()
    {
        if (Scene.Clock.UnscaledDelta > 0) fpsTicks[fpsIndex] = (int)(1 / Scene.Clock.UnscaledDelta);
        fpsIndex = (fpsIndex + 1) % fpsTicks.Length;
        var sum = 0;
        foreach (var ticks in fpsTicks) sum += ticks;
        AverageFPS = (int)MathF.Round(sum / (float)fpsTicks.Length);
    }
}
