using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>Touches what is seen, as a player's finger does, and lets time pass on all clocks.</summary>
sealed class Finger(Scene scene, WallClock wallClock)
{
    const double Touch = 1 / 30d, LongestFrame = .25;

    /// <summary>Seconds since the scene began.</summary>
    public double Time => scene.Clock.Time;

    public void Tap(SceneObject target) => scene.Input.Tap(target.PlaceOnScreen(), () => Frame(Touch));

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
