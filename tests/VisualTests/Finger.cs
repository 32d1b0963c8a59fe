using System.Collections;
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace VisualTests;

/// <summary>Uses the screen as a player does, frame by frame, and shows where it touches.</summary>
public sealed class Finger : Component
{
    Picture light = null!;
    bool isDown;

    public static Finger In(Scene scene)
    {
        var sheet = Canvas.Make("Finger");
        sheet.AcceptsInput = false;
        scene.Add(sheet.Object);
        return sheet.Object.Add<Finger>();
    }

    public void Tap(SceneObject item, float x = 0, float y = 0) => StartRoutine(Use(item, new(x, y), default, .12f, lifts: true));

    public void TapTwice(SceneObject item, float x = 0, float y = 0) => StartRoutine(Twice(item, new(x, y)));

    /// <summary>Presses an item and stays there.</summary>
    public void Hold(SceneObject item, float x = 0, float y = 0) => StartRoutine(Use(item, new(x, y), default, 0, lifts: false));

    /// <summary>Drags from a point of an item, by so many units.</summary>
    public void Drag(SceneObject item, Vector2 from, Vector2 by, float seconds = .4f, bool lifts = true) => StartRoutine(Use(item, from, by, seconds, lifts));

    public void Lift()
    {
        isDown = false;
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
    }

    public void Point(SceneObject item) => Scene.Input.MovePointer(item.PlaceOnScreen());

    protected override void OnCreated() => light = Object.Box("Light", 0, 0, 200, 200).Add<Picture>(p => (p.Sprite, p.Tint) = (Art.Glow, Color.Clear));

    protected override void OnUpdate()
    {
        Transform.MoveToFront();
        light.Tint = Theme.Parchment.WithAlpha(isDown ? .4f : Math.Max(0, light.Tint.A - 4 * Scene.Clock.UnscaledDelta));
        if (Scene.MainCamera is { } camera) light.Transform.Position = camera.ScreenToWorld(new(Scene.Input.PointerPosition, 0));
    }

    IEnumerator Use(SceneObject item, Vector2 from, Vector2 by, float seconds, bool lifts)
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

    IEnumerator Twice(SceneObject item, Vector2 at)
    {
        yield return Use(item, at, default, .06f, lifts: true);
        yield return Use(item, at, default, .06f, lifts: true);
    }
}
