using System.Numerics;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>The finger that shows a gesture again and again: a tap, or a drag along a path.</summary>
public sealed class FocusPointerDrag : Component
{
    const float Diagonal = .7071f;

    float dragTime, dragDistance;
    double dragStartTime;
    Vector3 target;
    FocusOrientation orientation;
    FocusStyle style;

    /// <summary>The movement from the start of the path to the pointer's position, where the finger turns. Zero if the path starts at that position.</summary>
    public Vector2 Before
    {
        get;
        set
        {
            field = value;
            Place();   // the finger may be drawn before its next update
        }
    }

    /// <summary>Whether the finger has finished the first part of its path.</summary>
    public bool HasTurned => SinceTurn >= 0;

    /// <summary>The distance that the finger has moved since it turned; negative before that.</summary>
    float SinceTurn => DragPercent * (Before.Length() + target.Length()) - Before.Length();

    public bool IsDragging => style == FocusStyle.FingerDrag;

    /// <summary>The finished share of the path, from 0 to 1. It stays 0 if the movement has no duration.</summary>
    public float DragPercent => dragTime > 0 ? (float)Math.Clamp((Scene.Clock.RealTime - dragStartTime) / dragTime, 0, 1) : 0;

    public void Init(FocusStyle style, FocusOrientation orientation, float dragTime, float dragDistance)
    {
        this.style = style;
        this.orientation = orientation;
        this.dragTime = dragTime;
        this.dragDistance = dragDistance;
        Before = Vector2.Zero;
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
        Place();
    }

    void Place() => Transform.LocalPosition = SinceTurn switch
    {
        < 0 and var missing => new(Vector2.Normalize(Before) * missing, 0),
        > 0 and var gone => Vector3.Normalize(target) * gone,
        _ => Vector3.Zero,
    };
}
