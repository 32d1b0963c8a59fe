using Benchmarks.Levels;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Benchmarks.App;

/// <summary>
/// Measures the slowest frame while a screen opens: a level, and each popup that can be opened from the map. Each opens over the map of a new scene,
/// drawn in memory. No popup may have a slower frame than the level, neither the first time nor later.
/// <c>-- screen-openings</c> opens all screens, <c>-- screen-openings shop level</c> only these.
/// </summary>
static class ScreenOpenings
{
    const int Width = 1080, Height = 1920;
    const int Rounds = 5;    // how often each screen is opened
    const int Frames = 20;   // how many frames of each opening are measured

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

    /// <param name="names">The names of the screens to open; empty for all.</param>
    public static void Compare(string[] names)
    {
        Sprite.PaintsOnOtherThreads = true;   // as in a window
        Precompiler.Compile(typeof(GameScene).Assembly, typeof(Scene).Assembly).Wait();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        foreach (var (name, open) in screens)
        {
            if (names is not [] && !names.Contains(name)) continue;
            var times = new double[Rounds];
            for (var round = 0; round < Rounds; round++) times[round] = Slowest(surface, open);
            var first = times[0];
            Array.Sort(times);
            Console.WriteLine(FormattableString.Invariant($"{name,-14}slowest frame {times[Rounds / 2],6:0.0} ms (median of {Rounds} openings), {first:0.0} ms the first time"));
        }
    }

    /// <summary>Opens a screen in a new scene, and returns the time of the slowest frame, in milliseconds.</summary>
    static double Slowest(SKSurface surface, Action<AppManager> open)
    {
        Preferences.Current = new();
        using var scene = new Scene { ScreenSize = new(Width, Height) };
        var app = GameScene.Enter(scene);
        app.StartGame(GameEventManager.GetEventByETID("e_event_tallowmere")!, null);
        for (var i = 0; i < 200; i++) Show();
        GC.Collect();   // otherwise the garbage of the previous scene could be collected while a frame is measured
        var slowest = 0d;
        for (var i = 0; i < Frames; i++)
        {
            var start = BusyMinute.OwnTime();
            if (i == 0) open(app);
            Show();
            slowest = Math.Max(slowest, (BusyMinute.OwnTime() - start).TotalMilliseconds);
            Thread.Sleep(10);   // gives other threads time to paint sprites, as between the frames of a window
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
