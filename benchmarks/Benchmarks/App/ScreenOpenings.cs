using Benchmarks.Levels;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Benchmarks.App;

/// <summary>
/// Opens what lies between the levels, and a level, each over the map of a new scene, drawn in memory. No screen holds up its
/// slowest frame longer than the level does, neither the first time nor later.
/// <c>-- screen-openings</c> opens all, <c>-- screen-openings shop level</c> some.
/// </summary>
static class ScreenOpenings
{
    const int Width = 1080, Height = 1920, Rounds = 5, Frames = 20;

    static readonly (string Name, Action<AppManager> Open)[] screens =
    [
        ("level", static app => app.TryStartLevel(Levelset.GetLevelByName(app.CurrentGameEvent!.levelList![0])!)),
        ("shop", static app => OpenPopup(app, "Shop")),
        ("daily reward", static app => OpenPopup(app, "LoginReward")),
        ("quests", static app => OpenPopup(app, "Quest")),
        ("profile", static app => OpenPopup(app, "Profile")),
        ("spellbook", static app => app.UIManager.OpenSpellbookPopup()),
        ("settings", static app => app.UIManager.OpenSettingsModal()),
        ("account", static app => app.UIManager.OpenAuthFlowDialog()!.Open(null!, null, autoCloseOnAttach: false)),
        ("terms", static app => app.UIManager.OpenPopupPrefab<Popup>(app.UIManager.TermsOfServiceController)),
    ];

    /// <param name="names">The screens to open; all of them without any.</param>
    public static void Compare(string[] names)
    {
        Sprite.PaintsBeside = true;   // as in a window
        Rehearsal.Compile(typeof(GameScene).Assembly, typeof(Scene).Assembly).Wait();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        foreach (var (name, open) in screens)
        {
            if (names is not [] && !names.Contains(name)) continue;
            var times = new double[Rounds];
            for (var round = 0; round < Rounds; round++) times[round] = Slowest(surface, open);
            var first = times[0];
            Array.Sort(times);
            Console.WriteLine(FormattableString.Invariant($"{name,-14}{times[Rounds / 2],6:0.0} ms, the first time {first:0.0} ms"));
        }
    }

    /// <summary>The milliseconds of the slowest frame, from the press on.</summary>
    static double Slowest(SKSurface surface, Action<AppManager> open)
    {
        Preferences.Current = new();
        using var scene = new Scene { ScreenSize = new(Width, Height) };
        var app = GameScene.Enter(scene);
        app.StartGame(GameEventManager.GetEventByETID("e_event_tallowmere")!, null);
        for (var i = 0; i < 200; i++) Show();
        GC.Collect();   // what the scene before has left
        var slowest = 0d;
        for (var i = 0; i < Frames; i++)
        {
            var start = BusyMinute.OwnTime();
            if (i == 0) open(app);
            Show();
            slowest = Math.Max(slowest, (BusyMinute.OwnTime() - start).TotalMilliseconds);
            Thread.Sleep(10);   // as between a window's frames, in which others paint
        }
        return slowest;

        void Show()
        {
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
            scene.Draw(surface.Canvas, Width, Height);
        }
    }

    static void OpenPopup(AppManager app, string name) => app.UIManager.OpenPopupPrefab<Popup>($"Prefabs/UICommon/Dialogs/{name}Dialog");
}
