/*
 * Two scenes that put developers' text on a plaque. The first runs in the game and lets a
 * DebugUIController fill the label, then writes the text of another build into it. The second
 * starts the ad engine without the game, and its LogView copies each line of the engine's log to
 * the screen.
 */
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

/// <summary>The text in which a build describes its state to developers.</summary>
public sealed class StatusText : ShellScene
{
    protected override void Build()
    {
        AppManager.quarro = new(App, ServicesAddress.Unreachable);
        var board = Scene.Add(Canvas.Make("Status").Object);
        var label = board.Box("Board", 0, 0, 1040, 520).Show(Art.Plaque).Fill("Text", 40);
        label.ShowText("", 34, Theme.Cream, weight: 700).Alignment = Alignment.Left;
        DebugUIController status = null!;
        // The controller sits on the same object as the label's Text. The next step needs
        // `status`, so this one must run first.
        Step("release build", () => status = label.Add<DebugUIController>(), .1);
        Step("other build", () =>
        {
            EngineLog.Warning("The owl is late.");
            status.Enabled = false;   // otherwise it would show the text of a release again
            label.Get<Text>()!.Content = status.devDebug("1042");
        }, .1);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
    }
}

/// <summary>The ad engine without the game. Its log tells when it is ready to show ads.</summary>
public sealed class AdEngineDemo : VisualScene
{
    protected override void Build()
    {
        // Preferences, registration, manager and simulated network are all in place before the
        // first step adds TestDemo, which relies on them.
        Preferences.Current = new();
        VesselAds.Register();
        Scene.Create("QADEManager").Add<QADEManager>(static ads => ads.AppID = "tallowmere");
        SimulatedAdNetwork.Make();
        var log = Screen.Box("Log", 0, 0, 1000, 900).Show(Art.Plaque).Fill("Text", 50).ShowText("", 34, Theme.Cream, weight: 700);
        log.Alignment = Alignment.TopLeft;
        // Added before the demo starts, so that its first lines are caught; lines logged earlier
        // do not appear.
        log.Object.Add<LogView>();
        Step("started", () => Scene.Create("Demo").Add<TestDemo>(), 1);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
    }

    /// <summary>Shows the log lines on the screen.</summary>
    public sealed class LogView : Component
    {
        /// <summary>
        /// Collects every line since the view was made and is never emptied, so the text keeps
        /// growing.
        /// </summary>
        readonly StringBuilder lines = new();

        protected override void OnEnabled() => EngineLog.Written += AddLine;

        /// <summary>
        /// Undoes OnEnabled. The event is static and would otherwise go on calling a view that is
        /// no longer in use.
        /// </summary>
        protected override void OnDisabled() => EngineLog.Written -= AddLine;

        /// <summary>
        /// Writes the whole text anew for each entry: after "A" and "B" the label shows both, one
        /// below the other. The Text must be on the same object.
        /// </summary>
        void AddLine(LogEntry entry) => Object.Get<Text>()!.Content = lines.AppendLine(entry.Text).ToString();
    }
}
