using System.Numerics;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels;

/// <summary>Touches what is seen, as a player's finger does, and lets time pass on all clocks.</summary>
sealed class Finger(Scene scene, WallClock wallClock)
{
    const double Touch = 1 / 30d, LongestFrame = .25;

    /// <summary>Seconds since the scene began.</summary>
    public double Time => scene.Clock.Time;

    public void Tap(SceneObject target)
    {
        var at = PlaceOf(target);
        scene.Input.PressPointer(at);
        Frame(Touch);
        scene.Input.ReleasePointer(at);
        Frame(Touch);
    }

    /// <summary>Where something is seen in the window.</summary>
    public static Vector2 PlaceOf(SceneObject target) => Camera.Main!.WorldToScreen(target.Transform.Position) is var place ? new(place.X, place.Y) : default;

    /// <summary>Rests until a moment. Nothing is to be seen meanwhile, so few frames will do.</summary>
    public void RestUntil(double time)
    {
        while (Time < time) Frame(Math.Min(LongestFrame, Math.Max(Touch, time - Time)));
    }

    void Frame(double seconds)
    {
        wallClock.Time += TimeSpan.FromSeconds(seconds);
        scene.Step(TimeSpan.FromSeconds(seconds));
    }
}
