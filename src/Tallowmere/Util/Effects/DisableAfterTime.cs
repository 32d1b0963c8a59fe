using Vessel;

namespace Tallowmere.Util.Effects;

/// <summary>Hides its object after a while.</summary>
public class DisableAfterTime : Component
{
    float _elapsed, duration;

    public void SetDelay(float delaySeconds) => (_elapsed, duration) = (0, delaySeconds);

    /// <summary>Lets the object stay.</summary>
    public void Clear() => SetDelay(0);

    protected override void OnUpdate()
    {
        if (duration <= 0) return;

        _elapsed += Scene.Clock.Delta;
        if (_elapsed > duration) Object.SetActive(false);
    }
}
