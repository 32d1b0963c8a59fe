using System.Numerics;
using Quarro.Core.Tests;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Widgets;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Tests.App.Tutorial;

/// <summary>
/// Base for tests of tutorials: a screen to which tests add elements that a script can focus on. One pixel of the window is one unit of the canvas.
/// </summary>
public abstract class TutorialTest : GameTest
{
    readonly CapturedLog log = new();

    protected TutorialTest() : base(hasLayers: true) => TimeStamp.Clock = Clock;

    protected WallClock Clock { get; } = new() { Time = TimeSpan.FromDays(20_000) };

    protected FocusElementManager Focus => App.FocusElementManager;

    protected ScriptableActionManager Scripts => App.ScriptableActionManager;

    protected IEnumerable<string> Errors => from line in log.Lines where line.Level == Quarro.Core.QLogger.LogLevel.Error select line.Message;

    /// <summary>Adds a button that a script can focus on. Its position is that of its centre, relative to the centre of the screen.</summary>
    protected FocusElement AddElement(string id, float x, float y, Action? clicked = null)
    {
        var thing = App.UIManager.ScreenViewport!.Object.Box(id, x, y, 200, 100);
        thing.Add<CanvasGroup>();
        thing.Add<Picture>();
        if (clicked is not null) thing.Add<Button>().Clicked.Raised += clicked;
        var element = thing.Add<FocusElement>(e => e.ElementId = id);
        element.Init(App);
        element.Open();
        return element;
    }

    /// <summary>Taps a position relative to the centre of the screen.</summary>
    protected void Tap(float x, float y)
    {
        Frames(20);   // otherwise two taps would count as a double click
        Scene.Input.Tap(Canvas.Size / 2 + new Vector2(x, y), () => Frames(1));
    }

    protected override void Frame(double seconds)
    {
        Clock.Time += TimeSpan.FromSeconds(seconds);
        base.Frame(seconds);
    }

    public override void Dispose()
    {
        base.Dispose();
        Templates.Reset();
        log.Dispose();
        GC.SuppressFinalize(this);
    }
}
