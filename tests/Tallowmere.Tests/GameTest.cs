using System.Runtime.CompilerServices;
using Tallowmere.App;
using Tallowmere.App.Audio;
using Tallowmere.App.Tutorial;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Shop;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Sound;

namespace Tallowmere.Tests;

/// <summary>Test classes that use a scene or the game's registries run one after another, because the whole process shares these.</summary>
[CollectionDefinition(nameof(GameCollection))]
public sealed class GameCollection;

/// <summary>The base of tests that need a scene, all managers and a player. Each test gets new ones, empty registries, and methods that run frames.</summary>
[Collection(nameof(GameCollection))]
public abstract class GameTest : IDisposable
{
    /// <param name="hasLayers">Whether the user interface has its layers and screens, with a camera that shows them.</param>
    protected GameTest(bool hasLayers = false)
    {
        ClearRegistries();   // if the constructor of an earlier test has failed, they still contain its records
        Preferences.Current = new();
        if (hasLayers)
        {
            Templates.AddFrom(typeof(AppManager).Assembly);
            Things.AddPictures();
            UniqueTask.Reset();
            Scene.Create("Camera").Add<Camera>();
        }
        App = Scene.Create("App").Add<AppManager>(app => AddManagers(app, hasLayers));
        if (hasLayers) Scene.Add(App.UIManager.Object);
        ModelDatabase.AddModel(new PlayerData { ExperienceItemId = new() { eTID = "e_xp" }, ShopDataId = new() { eTID = "e_shop" } });
        ModelDatabase.AddModel(new ShopData { ModelId = "e_shop" });
        ModelDatabase.AddModel(new QuestSetData { ModelId = "e_quests" });
        App.SetupManagers();
        App.CancelLoading();
        App.Context.NewPlayer().AssertSuccess();
    }

    protected Scene Scene { get; } = new();

    protected AppManager App { get; }

    protected PlayerState Player => App.Context.Player!;

    /// <summary>Adds a manager of each kind.</summary>
    static void AddManagers(AppManager app, bool hasLayers)
    {
        if (hasLayers)
        {
            app.UIManager = UILayers.Make();
            app.FocusElementManager = app.UIManager.Object.GetBelow<FocusElementManager>()!;
            app.TooltipManager = app.Object.Add<TooltipManager>(tooltips => TooltipTemplates.SetUp(tooltips, app.UIManager.TooltipContainer!));
        }
        app.AudioManager = app.Object.Add<AudioManager>(audio =>
            (audio.MusicAudioSource, audio.SFXAudioSources) = (app.Object.Add<SoundSource>(), [app.Object.Add<SoundSource>()]));
        foreach (var property in typeof(AppManager).GetProperties())
            if (property.PropertyType.IsSubclassOf(typeof(BaseManager)) && property.GetValue(app) is null) property.SetValue(app, app.Object.Add(property.PropertyType));
        app.UIManager.RootCanvasRectTransform ??= app.Object.Transform;
    }

    /// <summary>Adds a manager that replaces one of the game's, and initialises it.</summary>
    protected T Manager<T>() where T : BaseManager, new()
    {
        var manager = App.RegisterManager(App.Object.Add<T>());
        manager.Initialize(App);
        return manager;
    }

    protected void Frames(int count, double seconds = 1 / 60d)
    {
        for (var i = 0; i < count; i++) Frame(seconds);
    }

    /// <summary>Runs frames until a condition is met, for example by another thread.</summary>
    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Polling.Until(reached, () => Frames(1, seconds: .001), what);

    /// <summary>Runs one frame. Derived classes add what the game does in each frame.</summary>
    protected virtual void Frame(double seconds) => Scene.Step(TimeSpan.FromSeconds(seconds));

    public virtual void Dispose()
    {
        Scene.Dispose();
        ClearRegistries();
        GameState.Reset();
        TimeStamp.Clock = TimeProvider.System;
        GC.SuppressFinalize(this);
    }

    static void ClearRegistries()
    {
        ModelDatabase.Shutdown();
        Levelset.Clear();
        Ruleset.Clear();
        GameEventManager.Clear();
    }
}
