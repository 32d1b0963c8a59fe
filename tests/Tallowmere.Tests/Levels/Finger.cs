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
        var place = Camera.Main!.WorldToScreen(target.Transform.Position);
        var at = new Vector2(place.X, place.Y);
        scene.Input.PressPointer(at);
        Frame(Touch);
        scene.Input.ReleasePointer(at);
        Frame(Touch);
    }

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
