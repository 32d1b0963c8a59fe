using System.Numerics;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>The finger that goes before: it taps, or drags along the way, again and again.</summary>
public sealed class FocusPointerDrag : Component
{
    const float Diagonal = .7071f;

    float dragTime, dragDistance;
    double dragStartTime;
    Vector3 target;
    FocusOrientation orientation;
    FocusStyle style;

    public bool IsDragging => style == FocusStyle.FingerDrag;

    /// <summary>How much of its way it has gone. Without time for it, it stays where it is.</summary>
    public float DragPercent => dragTime > 0 ? (float)Math.Clamp((Scene.Clock.RealTime - dragStartTime) / dragTime, 0, 1) : 0;

    public void Init(FocusStyle style, FocusOrientation orientation, float dragTime, float dragDistance)
    {
        (this.style, this.orientation, this.dragTime, this.dragDistance) = (style, orientation, dragTime, dragDistance);
        SetTarget();
    }

    public void SetTarget()
    {
        var sides = IsDragging ? orientation.GetSides() : Vector2.Zero;
        target = new(sides * dragDistance * (sides.X != 0 && sides.Y != 0 ? Diagonal : 1), 0);
        dragStartTime = Scene.Clock.RealTime;
        Transform.LocalPosition = Vector3.Zero;
    }

    protected override void OnUpdate()
    {
        if (Scene.Clock.RealTime - dragStartTime > dragTime) dragStartTime = Scene.Clock.RealTime;
        Transform.LocalPosition = target * DragPercent;
    }
}
