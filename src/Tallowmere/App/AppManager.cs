using Quarro.SocialEngine.Core;
using Tallowmere.Account;
using Tallowmere.Ads;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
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
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>
/// The one application object: everybody finds the managers through it. This part keeps them and drives them; the others load the
/// game, pause it and start it again, keep its clock, and lead into the levels.
/// </summary>
public partial class AppManager : Component
{
    /// <summary>Absent before the application exists and after it is gone.</summary>
    public static AppManager? singleton { get; private set; }

    /// <summary>How the game counts what happens in it.</summary>
    public static DataService? data { get; set; }

    // ---- The managers. What is not built yet is null: whoever calls it allows for that. ----

    public UIManager? UIManager { get; set; }
    public IngameManager? InGameManager { get; set; }
    public AssetManager? AssetManager { get; set; }
    public AdManager? AdManager { get; set; }
    public SystemEventManager? SystemEventManager { get; set; }
    public ScriptableActionManager? ScriptableActionManager { get; set; }
    public FocusElementManager? FocusElementManager { get; set; }
    public NotificationManager? NotificationManager { get; set; }
    public CollectibleItemManager? CollectibleManager { get; set; }
    public CameraManager? CameraManager { get; set; }
    public AudioManager? AudioManager { get; set; }
    public TermsOfServiceManager? TermsOfServiceManager { get; set; }
    public TooltipManager? TooltipManager { get; set; }
    public GameEventManager? GameEventManager { get; set; }
    public LocalizationManager? LocalizationManager { get; set; }
    public RequirementManager? RequirementManager { get; set; }
    public GrantManager? GrantManager { get; set; }
    public WordCollectionManager? WordCollectionManager { get; set; }
    public ComplianceManager? Compliance { get; set; }
    public PlayerDataManager? PlayerDataManager { get; set; }
    public ContentDeliveryManager? ContentDeliveryManager { get; set; }
    public DebugManager? DebugMenu { get; set; }
    public LeaderboardsManager? Leaderboards { get; set; }

    // These three are made anew at each start.
    public ContextManager? Context { get; set; }
    public TrackingManager? Tracking { get; set; }
    public ProfileManager? Profiles { get; set; }

    public ScriptableActionManagerState? ScriptableActions { get; set; }

    public SocialEngine? SocialEngine { get; set; }

    /// <summary>The event whose levels are being played.</summary>
    public GameEvent? CurrentGameEvent { get; set; }

    /// <summary>The numbers by which the game is tuned; null until the records are there.</summary>
    public TuningData? TuningData => ModelDatabase.TryGetModel<TuningData>(TuningData.ModelKey, out var found) ? found : null;

    /// <summary>The folders of the content in which the records of entities lie.</summary>
    public string[] DataDirectories = ["Entities"];

    /// <summary>Where the game server is.</summary>
    public string protocol = "https", host = "", port = "4003";

    /// <summary>The game server no longer takes this build. It may be played all the same.</summary>
    public virtual void DoInvalidBuild() { }

    // ---- What the application tells ----

    /// <summary>All records are there.</summary>
    public event Action? AssetsLoaded;

    public void RaiseAssetsLoaded() => AssetsLoaded?.Invoke();

    // ---- Its state ----

    public bool IsLoading { get; private set; } = true;

    /// <summary>Loading has ended: the managers are updated.</summary>
    public bool IsDone { get; private set; }

    /// <summary>Whether the game runs: it has loaded, is not ending, and its player is not faulted.</summary>
    public bool IsValid => !IsLoading && !IsDestroyed && Context is { IsFaulted: false };

    /// <summary>Ends loading where it stands. The managers are updated from now on.</summary>
    public void CancelLoading() => (IsLoading, IsDone) = (false, true);

    // ---- The registry ----

    readonly List<(string Name, IManager Manager)> _managers = [];

    /// <summary>Managers are updated in the order in which they are registered, and shut down the other way round.</summary>
    public T RegisterManager<T>(T manager) where T : IManager
    {
        ArgumentNullException.ThrowIfNull(manager);
        _managers.Add((manager.GetType().Name, manager));
        return manager;
    }

    /// <summary>Registers all managers that there are, then initialises them, each knowing that the others are in their places.</summary>
    public void SetupManagers()
    {
        Context = new();
        PlayerDataManager = Object.GetOrAdd<PlayerDataManager>();
        IManager?[] inOrder =
        [
            DebugMenu, SystemEventManager, UIManager, InGameManager, AssetManager, AdManager, NotificationManager, CollectibleManager, CameraManager,
            AudioManager, TermsOfServiceManager, ScriptableActionManager, FocusElementManager, TooltipManager, GameEventManager, LocalizationManager,
            RequirementManager, GrantManager, WordCollectionManager, Compliance, Context, Tracking, Profiles, Leaderboards, PlayerDataManager, ContentDeliveryManager,
        ];
        foreach (var manager in inOrder)
            if (manager is not null) RegisterManager(manager);
        for (var i = 0; i < _managers.Count; i++) _managers[i].Manager.Initialize(this);
    }

    protected override void OnCreated() => singleton = this;

    protected override void OnUpdate()
    {
        if (Context is { IsFaulted: true }) return;
        if (IsDone)
            for (var i = 0; i < _managers.Count; i++) _managers[i].Manager.FrameUpdate();
    }

    protected override void OnDestroyed()
    {
        for (var i = _managers.Count - 1; i >= 0; i--)
            if (_managers[i].Manager is not Component { IsDestroyed: true }) _managers[i].Manager.Shutdown();
        _managers.Clear();
        // What is read anew when the game begins again.
        ModelDatabase.Shutdown();
        Templates.Reset();
        if (singleton == this) singleton = null;
    }
}
