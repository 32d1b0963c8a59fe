using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Tests.UI;

/// <summary>The base of tests that operate controls by touch. The canvas is as large as the screen, so that a unit is a pixel.</summary>
public abstract class ControlTest : SceneTest
{
    protected ControlTest()
    {
        Scene.Create("Camera").Add<Camera>();
        Sheet = Canvas.Make("Canvas").Object;
        Scene.Add(Sheet);
        Recorder = Sheet.Add<EventRecorder>();
    }

    protected SceneObject Sheet { get; }

    /// <summary>Records the values of the events that are bound to it.</summary>
    protected EventRecorder Recorder { get; }

    protected sealed class EventRecorder : Component
    {
        public readonly List<string> Events = [];
        public void Record(object value) => Events.Add(FormattableString.Invariant($"{value}"));
    }

    protected static SceneObject Box(SceneObject parent, float x, float y, float width, float height, bool isVisible = true)
    {
        var box = new SceneObject("box", parent);
        (box.Transform.Size, box.Transform.AnchoredPosition) = (new(width, height), new(x, y));
        if (isVisible) box.Add<Picture>();
        return box;
    }

    /// <summary>Converts a position relative to the middle of the screen into one relative to its lower left corner.</summary>
    protected static Vector2 OnScreen(float x, float y) => Canvas.Size / 2 + new Vector2(x, y);

    protected void Tap(float x, float y) => Scene.Input.Tap(OnScreen(x, y), () => Frames(1));

    /// <summary>Drags at an even speed, one step a frame.</summary>
    protected void Drag(Vector2 from, Vector2 by, int frames = 10, bool lifts = true)
    {
        Scene.Input.PressPointer(OnScreen(from.X, from.Y));
        Frames(1);
        for (var i = 1; i <= frames; i++)
        {
            var at = from + by * i / frames;
            Scene.Input.MovePointer(OnScreen(at.X, at.Y));
            Frames(1);
        }
        if (lifts) Scene.Input.ReleasePointer(OnScreen(from.X + by.X, from.Y + by.Y));
        Frames(1);
    }
}
