using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Turns its object step by step, as the hand of a clock.</summary>
public sealed class RotateIconInterval : Component
{
    public float IntervalDegrees, SecondsInterval;

    float _t;

    protected override void OnUpdate()
    {
        if (SecondsInterval <= 0 || IntervalDegrees <= 0) return;
        _t += Scene.Clock.Delta;
        if (_t < SecondsInterval) return;
        _t -= SecondsInterval;
        Transform.LocalAngle += IntervalDegrees;
    }
}
