using System.Collections;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Board;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.Util.Json;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.Sound;

namespace Tallowmere.Levels.Play;

/// <summary>Leads straight into the levels, one after the other, and shows what a level sets off around it.</summary>
public sealed class GameFlow : Component, ILevelSurroundings
{
    AppManager app = null!;
    LevelScreen? screen;
    Text? flyout;
    string current = "";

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

    /// <summary>Fills an empty scene with the game.</summary>
    public static GameFlow Begin(Scene scene)
    {
        _ = Words;
        Templates.AddFrom(typeof(GameFlow).Assembly);
        TileTemplates.AddPictures();
        scene.Create("Camera").Add<Camera>(c => c.Background = Theme.Ink);
        return scene.Create("App").Add<GameFlow>();
    }

    protected override void OnCreated()
    {
        app = Object.Add<AppManager>();
        app.SystemEventManager = app.AddManager<SystemEventManager>();
        app.Context = app.AddManager(new ContextManager());
        app.UIManager = UILayers.Make();
        Scene.Add(app.UIManager.Object);
        app.AddManager(app.UIManager);
        Picture.PaintAhead(app.UIManager.Object);

        var manager = Scene.Create("Manager");
        manager.Tag = "Manager";
        manager.Add<LevelManager>();
        app.AssetManager = app.AddManager<AssetManager>();
        app.AssetManager.LoadAssets("Entities");
        EnterPlayer(app.Context);
        app.PlayerDataManager = app.AddManager<PlayerDataManager>();
        app.TuningData = ModelDatabase.GetModel<TuningData>(TuningData.ModelKey);
        app.AudioManager = app.AddManager<AudioManager>(setUp: AddSpeakers);
        app.LocalizationManager = app.AddManager<LocalizationManager>();
        app.RaiseAssetsLoaded();
        var engine = app.AddManager<IngameManager>(manager);
        engine.Surroundings = this;
        engine.registerDictionaries(Words.GetAwaiter().GetResult());
        Tweens.Later(this, .5f, () => app.AudioManager.PlayMusic("e_music_theme"));   // decoded by then
    }

    /// <summary>The player who was here before, or a new one.</summary>
    static void EnterPlayer(ContextManager context)
    {
        var saved = context.LoadLocalBlob();
        var failure = saved.IsSuccessful ? context.LoadPlayer(saved.Blob!).ErrorInfo : saved.ErrorInfo;
        if (failure is not null && failure.Error != PlayerError.BlobDoesNotExist)
        {
            Log<GameFlow>.Error("The saved player cannot be read and is set aside: {0}", failure);
            context.SetLocalBlobAside();
        }
        if (!context.IsLoaded) context.NewPlayer();
        if (context.Player!.IsNewDay) context.Player.ResetDayCounters();
        context.TrySaveLocalBlob().DiscardErrors();   // it has logged them
    }

    protected override void OnPaused(bool paused)
    {
        if (paused) SaveNow();
    }

    protected override void OnQuit() => SaveNow();

    public void SaveNow() => app.PlayerDataManager!.TrySaveRemoteImmediate();

    /// <summary>Lets the player's save follow them to the cloud, once they are signed in.</summary>
    public void Follow(OnlineServices services)
    {
        services.SignedIn += () => _ = app.PlayerDataManager!.Login(services.Save!);
        app.PlayerDataManager!.Refused += () => ShowFlyoutText("Your game goes on in another window", Vector3.Zero, isUnique: true);
    }

    protected override void OnDestroyed()
    {
        // What is read anew when the game begins again.
        ModelDatabase.Shutdown();
        Templates.Reset();
    }

    void AddSpeakers(AudioManager audio)
    {
        const int sounds = 8;
        audio.MusicAudioSource = Scene.Create("Music").Add<SoundSource>(music => music.Loops = true);
        audio.SFXAudioSources = [.. Enumerable.Range(0, sounds).Select(_ => Scene.Create("Sounds").Add<SoundSource>())];
    }

    // ---- From level to level ----

    static List<string> Levels => [.. Levelset.GetAllLevels().Keys.Order(StringComparer.Ordinal)];

    /// <summary>Opens the first level that was not won yet, or the first of all.</summary>
    public void StartFirst() => StartLevel(Levels.Find(static id => GameState.GetGameState().getCounter($"system.stars_{id}") < 1) ?? Levels[0]);

    public void Continue(bool toNext)
    {
        var levels = Levels;
        StartLevel(toNext ? levels[(levels.IndexOf(current) + 1) % levels.Count] : current);
    }

    public void StartLevel(string id) => StartRoutine(Change(id));

    IEnumerator Change(string id)
    {
        if (app.InGameManager!.LevelManager!.FindMissing(id) is { } missing)
        {
            Log<GameFlow>.Error(missing);
            ShowFlyoutText("This page of the book is missing", Vector3.Zero, isUnique: true);
            yield break;
        }
        if (screen.Exists())
        {
            app.SystemEventManager!.RaiseEvent(SystemEventType.OnLeaveGameScreen);
            screen.CloseImmediate();
            yield return Wait.Until(() => !screen.Exists());   // or the new board would be taken for the old
            yield return null;
        }
        current = id;
        screen = Content.Template("Prefabs/Levels/LevelScreen")!.Clone(app.UIManager!.ScreenViewport!.Object).Get<LevelScreen>()!;
        screen.Init(app);
        screen.Open(null);
        app.InGameManager!.StartNewGame(id, autoPlay: true);
    }

    // ---- What a level sets off ----

    public void PlaySFX(string entityTemplateId, float pitch) => app.AudioManager?.PlaySFX(entityTemplateId, pitch);

    public void PopItems(IReadOnlyList<ItemAmount> items, Vector3 from, float delay, bool fansOut)
    {
        if (screen is null) return;
        var to = screen._progress.Transform.Position;
        foreach (var _ in items)
        {
            var spark = Content.Template("Prefabs/Effects/Firefly")!.Clone(app.UIManager!.OverlayViewport!.Object);
            spark.Transform.Position = from;
            spark.Transform.LocalScale = new(.6f);
            var aside = from + new Vector3(Chance.Generator.NextSingle() * 3 - 1.5f, 1.5f, 0);
            spark.Transform.CurveTo(to, aside, to - Vector3.UnitY * 2, .65f).Ease(Ease.InQuad).After(delay * .4f).OnComplete(() => spark.Destroy());
        }
    }

    public void ShowFlyoutText(string text, Vector3 at, bool isUnique)
    {
        if (isUnique && flyout.Exists()) flyout.Object.Destroy();
        var label = app.UIManager!.OverlayViewport!.Object.Box("Flyout", 0, 0, 900, 120).Say(text, 56, Theme.Cream, Theme.Serif);
        label.Transform.Position = at with { Z = label.Transform.Position.Z };
        label.Transform.MoveTo(label.Transform.Position + Vector3.UnitY * 1.6f, 1.6f);
        label.FadeTo(0, 1.6f).Ease(Ease.InCubic).OnComplete(() => label.Object.Destroy());
        if (isUnique) flyout = label;
    }
}
