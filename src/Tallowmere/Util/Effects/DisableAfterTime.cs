using Vessel;

namespace Tallowmere.Util.Effects;

/// <summary>Disables its object after the delay that was set; never without one.</summary>
public class DisableAfterTime : Component
{
    float elapsed;    // seconds
    float duration;   // seconds; 0 if no delay is set

    public void SetDelay(float delaySeconds) => (elapsed, duration) = (0, delaySeconds);

    /// <summary>Cancels the delay, so that the object stays enabled.</summary>
    public void Clear() => SetDelay(0);

    protected override void OnUpdate()
    {
        if (duration <= 0) return;

        elapsed += Scene.Clock.Delta;
        if (elapsed > duration) Object.SetActive(false);
    }
}
