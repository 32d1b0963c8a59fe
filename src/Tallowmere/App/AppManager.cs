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

/// <summary>The one application object: the managers hang on it, and everybody finds them through it.</summary>
public class AppManager : Component
{
    /// <summary>Absent before the application exists and after it is gone.</summary>
    public static AppManager? singleton { get; private set; }

    /// <summary>How the game counts what happens in it.</summary>
    public static DataService? data { get; set; }

    public SystemEventManager? SystemEventManager { get; set; }

    public GrantManager? GrantManager { get; set; }

    public ContextManager? Context { get; set; }

    public PlayerDataManager? PlayerDataManager { get; set; }

    public UIManager? UIManager { get; set; }

    public AudioManager? AudioManager { get; set; }

    public TuningData? TuningData { get; set; }

    public IngameManager? InGameManager { get; set; }

    public SocialEngine? SocialEngine { get; set; }

    // Null until they are built: whoever calls them allows for that.
    public AssetManager? AssetManager { get; set; }
    public AdManager? AdManager { get; set; }
    public ScriptableActionManager? ScriptableActionManager { get; set; }
    public ScriptableActionManagerState? ScriptableActions { get; set; }
    public FocusElementManager? FocusElementManager { get; set; }
    public NotificationManager? NotificationManager { get; set; }
    public CollectibleItemManager? CollectibleManager { get; set; }
    public CameraManager? CameraManager { get; set; }
    public TermsOfServiceManager? TermsOfServiceManager { get; set; }
    public TooltipManager? TooltipManager { get; set; }
    public GameEventManager? GameEventManager { get; set; }
    public LocalizationManager? LocalizationManager { get; set; }
    public RequirementManager? RequirementManager { get; set; }
    public WordCollectionManager? WordCollectionManager { get; set; }
    public ComplianceManager? Compliance { get; set; }
    public ContentDeliveryManager? ContentDeliveryManager { get; set; }
    public DebugManager? DebugMenu { get; set; }
    public TrackingManager? Tracking { get; set; }
    public LeaderboardsManager? Leaderboards { get; set; }
    public ProfileManager? Profiles { get; set; }

    /// <summary>The event whose levels are being played.</summary>
    public GameEvent? CurrentGameEvent { get; set; }

    /// <summary>All records are there.</summary>
    public event Action? AssetsLoaded;

    /// <summary>Whether the game runs: it has loaded, and is neither shutting down nor without a player.</summary>
    public bool IsValid => !IsDestroyed && Context is { IsValid: true };

    /// <summary>Where the game server is.</summary>
    public string protocol = "https", host = "", port = "4003";

    /// <summary>The game server no longer takes this build. It may be played all the same.</summary>
    public virtual void DoInvalidBuild() { }

    public void RaiseAssetsLoaded() => AssetsLoaded?.Invoke();

    readonly List<IManager> managers = [];

    /// <summary>Puts a manager to work: it is updated every frame, in the order of their coming.</summary>
    public T AddManager<T>(SceneObject? home = null, Action<T>? setUp = null) where T : BaseManager, new()
    {
        var manager = (home ?? Object).Add<T>();
        setUp?.Invoke(manager);
        return AddManager(manager);
    }

    /// <summary>Puts a manager to work that has no place in the scene.</summary>
    public T AddManager<T>(T manager) where T : IManager
    {
        manager.Initialize(this);
        managers.Add(manager);
        return manager;
    }

    protected override void OnCreated() => singleton = this;

    protected override void OnUpdate()
    {
        for (var i = 0; i < managers.Count; i++) managers[i].FrameUpdate();
    }

    protected override void OnDestroyed()
    {
        for (var i = managers.Count - 1; i >= 0; i--) managers[i].Shutdown();
        if (singleton == this) singleton = null;
    }
}
