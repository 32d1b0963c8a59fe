using Vessel;

namespace VisualTests;

/// <summary>Lets the clock on the wall run with the scene's, whose hour can pass in a second.</summary>
public sealed class SceneTime(Scene scene) : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddYears(56).AddSeconds(scene.Clock.RealTime);
}
