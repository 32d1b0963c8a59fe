using Vessel;

namespace VisualTests;

/// <summary>A wall clock that advances with the clock of a scene, which can run faster than real time. It starts in January 2026.</summary>
public sealed class SceneTime(Scene scene) : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddYears(56).AddSeconds(scene.Clock.RealTime);
}
