using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util.Json;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.Sound;

namespace Tallowmere.App;

/// <summary>Builds the scene in which the game lives, with every manager in its place.</summary>
public static class GameScene
{
    const int Speakers = 8;

    /// <summary>Read beside everything else, from the first time that somebody asks.</summary>
    static Task<Dictionary<string, WordDictionary>> Words => field ??= Task.Run(WordDictionary.IngestAllDictionaries);

    /// <summary>Does beside the opening of the window what would delay the first picture after it.</summary>
    public static void Prepare()
    {
        _ = Words;
        Task.Run(RehearseReaders);
    }

    /// <summary>Whatever reads records and rules is compiled when it is first used.</summary>
    internal static void RehearseReaders()
    {
        const string rule = """{"tileSettings": {}, "rules": [{"name": "a", "type": "b", "definitions": "c = below this;", "preconditions": "isTile c;", "effects": "remove this;"}]}""";
        JsonUtils.DeserializeFromString<Level>("{}");
        JsonUtils.DeserializeFromString<PowerupItem>("{}");
        Ruleset.Read(rule);
    }

    /// <summary>Fills an empty scene with the game as a player of this machine finds it, without services.</summary>
    public static AppManager Begin(Scene scene)
    {
        _ = Words;
        var app = Build(scene);
        app.SetupManagers();
        for (var loading = app.AssetManager!.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
        app.RaiseAssetsLoaded();
        EnterPlayer(app.Context!);
        app.ScriptableActionManager!.PopulateScriptableActions(default);
        app.InGameManager!.registerDictionaries(Words.GetAwaiter().GetResult());
        app.CancelLoading();
        app.Object.Add<GameFlow>();
        Tweens.Later(app, .5f, () => app.AudioManager!.PlayMusic("e_music_theme"));   // decoded by then
        return app;
    }

    static AppManager Build(Scene scene)
    {
        Templates.AddFrom(typeof(GameScene).Assembly);
        TileTemplates.AddPictures();
        scene.Create("Camera").Add<Camera>(c => c.Background = Theme.Ink);

        var rules = new SceneObject("Manager") { Tag = "Manager" };
        rules.Add<LevelManager>();
        var entities = new SceneObject("Entities") { Tag = "ObjectPool" };
        var sound = new SceneObject("Sound");
        var managers = new SceneObject("Managers");
        var app = new SceneObject("App").Add<AppManager>(app =>
        {
            app.SystemEventManager = managers.Add<SystemEventManager>();
            app.UIManager = UILayers.Make();
            app.InGameManager = rules.Add<IngameManager>();
            app.AssetManager = managers.Add<AssetManager>();
            app.CollectibleManager = managers.Add<CollectibleItemManager>();
            app.CameraManager = managers.Add<CameraManager>();
            app.AudioManager = sound.Add<AudioManager>(audio =>
            {
                audio.MusicAudioSource = sound.Add<SoundSource>(static music => music.Loops = true);
                audio.SFXAudioSources = [.. Enumerable.Range(0, Speakers).Select(_ => sound.Add<SoundSource>())];
            });
            app.ScriptableActionManager = managers.Add<ScriptableActionManager>();
            app.FocusElementManager = app.UIManager.Object.GetBelow<FocusElementManager>();
            app.TooltipManager = managers.Add<TooltipManager>(t => TooltipTemplates.Furnish(t, app.UIManager.TooltipContainer!));
            app.GameEventManager = managers.Add<GameEventManager>();
            app.LocalizationManager = managers.Add<LocalizationManager>();
            app.RequirementManager = managers.Add<RequirementManager>();
        });
        foreach (var item in new[] { managers, entities, rules, sound, app.UIManager!.Object, app.Object }) scene.Add(item);   // a scene ends with the last first
        Picture.PaintAhead(app.UIManager.Object);
        return app;
    }

    /// <summary>The player who was here before, or a new one.</summary>
    static void EnterPlayer(ContextManager context)
    {
        var saved = context.LoadLocalBlob();
        var failure = saved.IsSuccessful ? context.LoadPlayer(saved.Blob!).ErrorInfo : saved.ErrorInfo;
        if (failure is not null && failure.Error != PlayerError.BlobDoesNotExist)
        {
            Log<ContextManager>.Error("The saved player cannot be read and is set aside: {0}", failure);
            context.SetLocalBlobAside();
        }
        if (!context.IsLoaded) context.NewPlayer();
        if (context.Player!.IsNewDay) context.Player.ResetDayCounters();
        context.TrySaveLocalBlob().DiscardErrors();   // it has logged them
    }
}
