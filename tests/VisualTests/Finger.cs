using System.Collections;
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace VisualTests;

/// <summary>Simulates a finger that touches the screen for several frames, and shows a light at the touched point.</summary>
public sealed class Finger : Component
{
    Picture light = null!;
    bool isDown;

    /// <summary>Adds a finger to a scene.</summary>
    public static Finger In(Scene scene)
    {
        var sheet = Canvas.Make("Finger");
        sheet.AcceptsInput = false;
        scene.Add(sheet.Object);
        return sheet.Object.Add<Finger>();
    }

    /// <summary>Taps a point of an object, in the object's coordinates.</summary>
    public void Tap(SceneObject item, float x = 0, float y = 0) => StartRoutine(Touch(item, new(x, y), default, .12f, lifts: true));

    public void TapTwice(SceneObject item, float x = 0, float y = 0) => StartRoutine(TouchTwice(item, new(x, y)));

    /// <summary>Presses an object without lifting the finger.</summary>
    public void Hold(SceneObject item, float x = 0, float y = 0) => StartRoutine(Touch(item, new(x, y), default, 0, lifts: false));

    /// <summary>Drags from a point of an object over a distance, both in the object's coordinates.</summary>
    public void Drag(SceneObject item, Vector2 from, Vector2 by, float seconds = .4f, bool lifts = true) => StartRoutine(Touch(item, from, by, seconds, lifts));

    public void Lift()
    {
        isDown = false;
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
    }

    /// <summary>Moves the pointer over an object without pressing.</summary>
    public void Point(SceneObject item) => Scene.Input.MovePointer(item.PlaceOnScreen());

    protected override void OnCreated() => light = Object.Box("Light", 0, 0, 200, 200).Add<Picture>(p => (p.Sprite, p.Tint) = (Art.Glow, Color.Clear));

    protected override void OnUpdate()
    {
        Transform.MoveToFront();
        light.Tint = Theme.Parchment.WithAlpha(isDown ? .4f : Math.Max(0, light.Tint.A - 4 * Scene.Clock.UnscaledDelta));
        if (Scene.MainCamera is { } camera) light.Transform.Position = camera.ScreenToWorld(new(Scene.Input.PointerPosition, 0));
    }

    IEnumerator Touch(SceneObject item, Vector2 from, Vector2 by, float seconds, bool lifts)
    {
        var (start, end) = (item.PlaceOnScreen(from), item.PlaceOnScreen(from + by));
        isDown = true;
        Scene.Input.PressPointer(start);
        for (var passed = 0f; passed < seconds; passed += Scene.Clock.UnscaledDelta)
        {
            yield return null;
            Scene.Input.MovePointer(Vector2.Lerp(start, end, Math.Min(1, passed / seconds)));
        }
        if (!lifts) yield break;
        isDown = false;
        Scene.Input.ReleasePointer(end);
    }

    IEnumerator TouchTwice(SceneObject item, Vector2 at)
    {
        yield return Touch(item, at, default, .06f, lifts: true);
        yield return Touch(item, at, default, .06f, lifts: true);
    }
}
