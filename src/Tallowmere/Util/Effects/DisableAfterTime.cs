using Vessel;

namespace Tallowmere.Util.Effects;

/// <summary>Hides its object after a while.</summary>
public class DisableAfterTime : Component
{
    float elapsed, duration;

    public void SetDelay(float delaySeconds) => (elapsed, duration) = (0, delaySeconds);

    /// <summary>Lets the object stay.</summary>
    public void Clear() => SetDelay(0);

    protected override void OnUpdate()
    {
        if (duration <= 0) return;

        elapsed += Scene.Clock.Delta;
        if (elapsed > duration) Object.SetActive(false);
    }
}
