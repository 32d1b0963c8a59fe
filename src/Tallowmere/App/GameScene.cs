using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Desktop;
using Quarro.Ads.Engine.Integration;
using Tallowmere.Account.Privacy;
using Tallowmere.Account.Terms;
using Tallowmere.Ads;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.App.Notifications;
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.DebugMenu;
using Tallowmere.HUD;
using Tallowmere.Leaderboards;
using Tallowmere.Levels;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Story;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Profile;
using Tallowmere.Progress.Requirements;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Tooltips;
using Vessel;
using Vessel.Drawing;
using Vessel.Sound;

namespace Tallowmere.App;

/// <summary>Builds the game's scene with all managers.</summary>
public static class GameScene
{
    const int SoundSources = 8;

    /// <summary>Adds the game to an empty scene. It starts loading by itself in the first frame.</summary>
    public static AppManager Begin(Scene scene, Func<ServicesAddress> findServices, Preparations preparations) =>
        Build(scene, app => (app.FindServices, app.Preparations) = (findServices, preparations));

    /// <summary>
    /// Adds the game to an empty scene and loads it at once, without services and with the player saved on this computer. Levels can then be
    /// started.
    /// </summary>
    public static AppManager Enter(Scene scene, Preparations? preparations = null)
    {
        var app = Build(scene, app => app.Preparations = preparations ?? app.Preparations);
        app.SetupManagers();
        for (var loading = app.AssetManager.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
        app.RaiseAssetsLoaded();
        app.PlayerDataManager.LoadOrCreatePlayer();
        app.RaisePlayerLoaded();
        app.ScriptableActionManager.PopulateScriptableActions(default);
        app.InGameManager.registerDictionaries(app.Preparations.Words.GetAwaiter().GetResult());
        app.CancelLoading();
        return app;
    }

    static AppManager Build(Scene scene, Action<AppManager> setUp)
    {
        Templates.AddFrom(typeof(GameScene).Assembly);
        TileTemplates.AddPictures();
        Things.AddPictures();
        StoryCast.Register();
        ChapterArt.AddPictures();
        Townsfolk.AddPictures(PlayerProfile.IconFolder);
        VesselAds.Register();
        scene.Create("Camera").Add<Camera>(c => c.Background = Theme.Ink);

        var rules = new SceneObject("Manager");
        rules.Add<LevelManager>();
        var entities = new SceneObject("Entities") { Tag = "ObjectPool" };
        var sound = new SceneObject("Sound");
        var managers = new SceneObject("Managers");
        var engine = new SceneObject("QADEManager");
        engine.Add<QADEManager>();
        var ads = Canvas.Make("Ads").Object;
        ads.Add<SimulatedAdNetwork>();
        var app = new SceneObject("App").Add<AppManager>(app =>
        {
            app.DebugMenu = managers.Add<DebugManager>();
            app.SystemEventManager = managers.Add<SystemEventManager>();
            app.UIManager = UILayers.Make();
            app.InGameManager = rules.Add<IngameManager>();
            app.AssetManager = managers.Add<AssetManager>();
            app.ContentDeliveryManager = managers.Add<ContentDeliveryManager>();
            app.AdManager = managers.Add<AdManager>();
            app.NotificationManager = managers.Add<NotificationManager>();
            app.CollectibleManager = managers.Add<CollectibleItemManager>();
            app.CameraManager = managers.Add<CameraManager>();
            app.AudioManager = sound.Add<AudioManager>(audio =>
            {
                audio.MusicAudioSource = sound.Add<SoundSource>(static music => music.Loops = true);
                audio.SFXAudioSources = [.. Enumerable.Range(0, SoundSources).Select(_ => sound.Add<SoundSource>())];
            });
            app.Compliance = managers.Add<ComplianceManager>();
            app.TermsOfServiceManager = managers.Add<TermsOfServiceManager>();
            app.ScriptableActionManager = managers.Add<ScriptableActionManager>();
            app.FocusElementManager = app.UIManager.Object.GetBelow<FocusElementManager>()!;
            app.TooltipManager = managers.Add<TooltipManager>(t => TooltipTemplates.SetUp(t, app.UIManager.TooltipContainer!));
            app.GameEventManager = managers.Add<GameEventManager>();
            app.LocalizationManager = managers.Add<LocalizationManager>();
            app.RequirementManager = managers.Add<RequirementManager>();
            app.GrantManager = managers.Add<GrantManager>();
            app.WordCollectionManager = managers.Add<WordCollectionManager>();
            app.Leaderboards = managers.Add<LeaderboardsManager>();
            app.Celebrations = managers.Add<CelebrationManager>();
            if (AppConfig.HasDebugMenu) app.QADEUIManager = AdMenuTemplate.Make();
            setUp(app);
        });
        foreach (var item in new[] { managers, entities, rules, sound, engine, app.UIManager.Object, app.QADEUIManager?.Object, ads, app.Object })
            if (item is not null) scene.Add(item);   // the application last: a scene destroys its last object first, and the application still uses the others
        Picture.PaintAhead(app.UIManager.Object);
        return app;
    }
}
