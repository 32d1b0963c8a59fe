using System.Numerics;
using Tallowmere.Progress.Config;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>The finger that goes before: it taps, or drags along the way, again and again.</summary>
public sealed class FocusPointerDrag : Component
{
    const float Diagonal = .7071f;

    float _dragTime, _dragDistance;
    double _dragStartTime;
    Vector3 _target;
    FocusOrientation _orientation;
    FocusStyle _style;

    public bool IsDragging => _style == FocusStyle.FingerDrag;

    /// <summary>How much of its way it has gone. Without time for it, it stays where it is.</summary>
    public float DragPercent => _dragTime > 0 ? (float)Math.Clamp((Scene.Clock.RealTime - _dragStartTime) / _dragTime, 0, 1) : 0;

    public void Init(FocusStyle style, FocusOrientation orientation, float dragTime, float dragDistance)
    {
        (_style, _orientation, _dragTime, _dragDistance) = (style, orientation, dragTime, dragDistance);
        SetTarget();
    }

    public void SetTarget()
    {
        var sides = IsDragging ? _orientation.GetSides() : Vector2.Zero;
        _target = new(sides * _dragDistance * (sides.X != 0 && sides.Y != 0 ? Diagonal : 1), 0);
        _dragStartTime = Scene.Clock.RealTime;
        Transform.LocalPosition = Vector3.Zero;
    }

    protected override void OnUpdate()
    {
        if (Scene.Clock.RealTime - _dragStartTime > _dragTime) _dragStartTime = Scene.Clock.RealTime;
        Transform.LocalPosition = _target * DragPercent;
    }
}
