using System.Collections;
using System.Globalization;
using Quarro.Ads.Engine.DebugMenu;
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
/// The one application object: everybody finds the managers through it. This part keeps them and drives them; the others load the
/// game, pause it and start it again, keep its clock, tell of its failures, and lead into the levels.
/// </summary>
public partial class AppManager : Component
{
    /// <summary>The application of this process. It stays after its end, because objects that are destroyed later still use it.</summary>
    public static AppManager singleton { get; private set; } = null!;

    /// <summary>The way to the maker's kit; null for a game without services.</summary>
    public static PackageProvider? quarro { get; internal set; }

    /// <summary>How the game counts what happens in it.</summary>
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

    /// <summary>No manager: the developers' menu shows it.</summary>
    public QADEUIManager? QADEUIManager { get; set; }

    // These three are made anew at each start.
    public ContextManager Context { get; set; } = new();
    public TrackingManager Tracking { get; set; } = new();
    public ProfileManager Profiles { get; set; } = new();

    public ScriptableActionManagerState? ScriptableActions { get; set; }

    // ---- What each start is made from ----

    /// <summary>Tells at each start where the services are. Without it the game does not start by itself: somebody else leads into a level.</summary>
    public Func<ServicesAddress>? FindServices { get; set; }

    /// <summary>What is read beside the game, and kept over restarts.</summary>
    public Preparations Preparations { get; set; } = new();

    /// <summary>The folders of the content in which the records of entities lie.</summary>
    public string[] DataDirectories = [DefaultDataDirectory];

    public const string DefaultDataDirectory = "Entities";

    /// <summary>Where the game server is.</summary>
    public string protocol = "https", host = "", port = "4003";

    /// <summary>Whether content is downloaded that has changed since this build was made.</summary>
    public bool IsLiveUpdate { get; internal set; }

    /// <summary>The game server no longer takes this build. It may be played all the same.</summary>
    public virtual void DoInvalidBuild() { }

    // ---- What it tells ----

    /// <summary>How much of loading is behind us, from 0 to 1, and what comes now.</summary>
    public event Action<float, string>? LoadingProgress;

    /// <summary>All records are there.</summary>
    public event Action? AssetsLoaded;

    internal void RaiseAssetsLoaded() => AssetsLoaded?.Invoke();

    public event Action? PlayerLoaded;

    internal void RaisePlayerLoaded()
    {
        GameEventManager.OpenWhatWasEarned();
        PlayerLoaded?.Invoke();
    }

    /// <summary>The game can be played.</summary>
    public event Action? LoadingComplete;

    /// <summary>The game is about to begin anew; the managers are still there.</summary>
    public event Action? AppReloadStart;

    // ---- The kit ----

    public PackageProvider? PackageProvider => quarro;
    public SocialEngine? SocialEngine => quarro?.SocialEngine;
    public AnalyticsServiceBase? AnalyticsService => quarro?.AnalyticsService;
    public UATrackerBase? UATracker => SocialEngine?.UserAcquisition?.Tracker;
    public VaroExperimentParser VaroExperimentParser { get; private set; } = new(null);

    /// <summary>Shows a web page that a record names. An address that begins with "/" is a page of the services.</summary>
    public void OpenPage(string? address)
    {
        if (address is ['/', ..] && SocialEngine?.ServicesCommon.Client.Settings?.QuarroServiceUrl is { } services) address = new Uri(new(services), address).AbsoluteUri;
        Device.OpenAddress(address ?? "");
    }

    /// <summary>The address of the privacy portal, where the PIN signs the player in.</summary>
    /// <param name="path">The page to open; null for the first.</param>
    public string PortalAddress(string pin, string? path = null) => ComplianceUtils.PortalUrlAutoLogin(AppId, $"{GetPlayerId()}", pin, path);

    /// <summary>How the game is known at the maker's services.</summary>
    public string AppId => SocialEngine?.ServicesCommon.Client.Settings?.QuarroAppId ?? "";

    /// <summary>Null until services can be called for the player.</summary>
    public Pid? GetPlayerId() => quarro?.getPlayerID();

    // ---- Its state ----

    /// <summary>True from the beginning until loading has ended, well or not.</summary>
    public bool IsLoading { get; private set; } = true;

    /// <summary>Loading has ended: the managers are updated.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The program is ending.</summary>
    public bool IsShutDown { get; private set; }

    public bool IsDestroying { get; private set; }

    /// <summary>Whether the game runs: it has loaded, is not ending, and its player is not faulted.</summary>
    public bool IsValid => !IsLoading && !IsDestroying && !IsShutDown && !Context.IsFaulted;

    /// <summary>Frames a second, over the last sixteen.</summary>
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
        Scene.FinishesBeforeEnd = () => PlayerDataManager.SaveBeforeEnd();
        IsLiveUpdate = !EnvironmentSettings.forceNoUpdate;
        if (IsLiveUpdate) host = "kairo-tallowmere-kiln";
        StartRoutine(StartAfterFirstPicture());
    }

    /// <summary>The title stands in the scene from the beginning: it is seen before anything else is done.</summary>
    IEnumerator StartAfterFirstPicture()
    {
        yield return null;
        StartApp();
    }

    /// <summary>Begins the game: all managers come into use, and loading begins.</summary>
    void StartApp()
    {
        loadStart = TimeInFront;
        StopwatchStack.StopAndClearAll();
        IsDone = false;
        try { SetupManagers(); }
        catch (Exception failure) { LoadingError ??= new(null, loadFailure, exception: failure); }
        loadingRoutine = StartRoutine(LoadingRoutine());
    }

    // ---- The registry ----

    readonly List<(string Name, IManager Manager)> managers = [];

    /// <summary>Managers are updated in the order in which they are registered, and shut down the other way round.</summary>
    public T RegisterManager<T>(T manager) where T : IManager
    {
        ArgumentNullException.ThrowIfNull(manager);
        managers.Add((manager.GetType().Name, manager));
        return manager;
    }

    /// <summary>Brings up the kit, if there are services, then all managers, each finding the others in their places.</summary>
    public void SetupManagers()
    {
        quarro = null;
        Exception? noKit = null;
        try { if (FindServices is not null) quarro = new(this, FindServices()); }
        catch (Exception failure) { noKit = failure; }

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
        if (noKit is not null) throw new InvalidOperationException("There is no way to the services.", noKit);   // only now can the player be told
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
        for (var i = 0; IsDone && i < managers.Count; i++) Tick(managers[i].Manager);   // one of them may begin the game anew
        SocialEngine?.Update(Scene.Clock.Delta);
        MeasureFrames();
    }

    /// <summary>What one manager throws stops no other.</summary>
    static void Tick(IManager manager)
    {
        try { manager.FrameUpdate(); }
        catch (Exception failure) { EngineLog.Exception(failure); }
    }

    /// <summary>Until the game begins anew, nothing goes on.</summary>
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
