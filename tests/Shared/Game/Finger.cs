using Vessel;

namespace Tallowmere.Tests;

/// <summary>Taps objects on the screen as a player does, and advances the clocks of the scene and of the game.</summary>
sealed class Finger(Scene scene, WallClock wallClock)
{
    const double Touch = 1 / 30d, LongestFrame = .25;

    /// <summary>Seconds since the scene began.</summary>
    public double Time => scene.Clock.Time;

    public void Tap(SceneObject target) => scene.Input.Tap(target.PlaceOnScreen(), () => Frame(Touch));

    /// <summary>Runs frames until a moment, in seconds since the scene began. The frames are long, because nobody looks at them.</summary>
    public void WaitUntil(double time)
    {
        while (Time < time) Frame(Math.Min(LongestFrame, Math.Max(Touch, time - Time)));
    }

    void Frame(double seconds)
    {
        wallClock.Time += TimeSpan.FromSeconds(seconds);
        scene.Step(TimeSpan.FromSeconds(seconds));
    }
}
