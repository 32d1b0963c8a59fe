using System.Text;
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Desktop;
using Quarro.Ads.Engine.Integration;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.DebugMenu;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.TestScenes;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;
using VisualTests.Shell;

namespace VisualTests.Developers;

/// <summary>What a build says of itself to those who develop it.</summary>
public sealed class StatusText : ShellScene
{
    protected override void Build()
    {
        AppManager.quarro = new(App, ServicesAddress.Nowhere);
        var board = Scene.Add(Canvas.Make("Status").Object);
        var label = board.Box("Board", 0, 0, 1040, 520).Show(Art.Plaque).Fill("Text", 40);
        label.Say("", 34, Theme.Cream, weight: 700).Alignment = Alignment.Left;
        DebugUIController status = null!;
        Step("of a release", () => status = label.Add<DebugUIController>(), .1);
        Step("of another build", () =>
        {
            EngineLog.Warning("The owl is late.");
            status.Enabled = false;   // this build is a release
            label.Get<Text>()!.Content = status.devDebug("1042");
        }, .1);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
    }
}

/// <summary>The ad engine by itself: it says in the log when it can show ads.</summary>
public sealed class AdEngineDemo : VisualScene
{
    protected override void Build()
    {
        Preferences.Current = new();
        VesselAds.Register();
        Scene.Create("QADEManager").Add<QADEManager>(static ads => ads.AppID = "tallowmere");
        AdHouse.Make();
        var log = Screen.Box("Log", 0, 0, 1000, 900).Show(Art.Plaque).Fill("Text", 50).Say("", 34, Theme.Cream, weight: 700);
        log.Alignment = Alignment.TopLeft;
        log.Object.Add<Listener>();
        Step("start it", () => Scene.Create("Demo").Add<TestDemo>(), 1);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
    }

    /// <summary>Shows what is logged.</summary>
    public sealed class Listener : Component
    {
        readonly StringBuilder lines = new();

        protected override void OnEnabled() => EngineLog.Written += Hear;

        protected override void OnDisabled() => EngineLog.Written -= Hear;

        void Hear(LogEntry entry) => Object.Get<Text>()!.Content = lines.AppendLine(entry.Text).ToString();
    }
}
