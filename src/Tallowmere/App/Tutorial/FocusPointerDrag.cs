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

    /// <summary>The way on which it comes to its place, where it turns; usually it begins there.</summary>
    public Vector2 Before { get; set; }

    public bool HasTurned => SinceTurn >= 0;

    /// <summary>How far it is beyond its place. Below 0 it is still coming there.</summary>
    float SinceTurn => DragPercent * (Before.Length() + target.Length()) - Before.Length();

    public bool IsDragging => style == FocusStyle.FingerDrag;

    /// <summary>How much of its way it has gone. Without time for it, it stays where it is.</summary>
    public float DragPercent => dragTime > 0 ? (float)Math.Clamp((Scene.Clock.RealTime - dragStartTime) / dragTime, 0, 1) : 0;

    public void Init(FocusStyle style, FocusOrientation orientation, float dragTime, float dragDistance)
    {
        (this.style, this.orientation, this.dragTime, this.dragDistance, Before) = (style, orientation, dragTime, dragDistance, Vector2.Zero);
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
        Transform.LocalPosition = SinceTurn switch
        {
            < 0 and var missing => new(Vector2.Normalize(Before) * missing, 0),
            > 0 and var gone => Vector3.Normalize(target) * gone,
            _ => Vector3.Zero,
        };
    }
}
