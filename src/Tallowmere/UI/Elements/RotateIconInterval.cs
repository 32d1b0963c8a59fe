using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Turns its object in steps, like the hand of a clock.</summary>
public sealed class RotateIconInterval : Component
{
    public float IntervalDegrees;
    public float SecondsInterval;

    float t;

    protected override void OnUpdate()
    {
        if (SecondsInterval <= 0 || IntervalDegrees <= 0) return;
        t += Scene.Clock.Delta;
        if (t < SecondsInterval) return;
        t -= SecondsInterval;
        Transform.LocalAngle += IntervalDegrees;
    }
}
