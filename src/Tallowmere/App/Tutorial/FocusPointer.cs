using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>The arrows and the finger that show what to do with the highlighted element.</summary>
public sealed class FocusPointer : Component
{
    public SceneObject? ArrowUp, ArrowDown, ArrowLeft, ArrowRight;
    public FocusPointerDrag? FingerDrag;

    Transform? followed;
    Vector3 distance;

    public void HideAll()
    {
        foreach (var part in (ReadOnlySpan<SceneObject?>)[ArrowUp, ArrowDown, ArrowLeft, ArrowRight, FingerDrag?.Object]) UIUtils.SafeSetActive(part, false);
    }

    public void SetupPointer(Transform? target, FocusStyle style, FocusOrientation orientation, Vector2 offset, float dragTime, float dragDistance)
    {
        HideAll();
        if (target is null)
        {
            Log<FocusPointer>.Error("cannot setup pointer at null target");
            return;
        }
        if (style == FocusStyle.Spotlight) return;

        Position(target, offset);
        switch (style)
        {
            case FocusStyle.ArrowUp: OffsetArrowForOrientation(target, ArrowUp, orientation); break;
            case FocusStyle.ArrowDown: OffsetArrowForOrientation(target, ArrowDown, orientation); break;
            case FocusStyle.ArrowLeft: OffsetArrowForOrientation(target, ArrowLeft, orientation); break;
            case FocusStyle.ArrowRight: OffsetArrowForOrientation(target, ArrowRight, orientation); break;
            case FocusStyle.FingerTap or FocusStyle.FingerDrag when FingerDrag is not null:
                FingerDrag.Init(style, orientation, dragTime, dragDistance);
                FingerDrag.Object.SetActive(true);
                break;
            default: Log<FocusPointer>.Error("null finger drag object"); break;
        }
        (followed, distance) = (target, Transform.Position - target.Position);
        Object.SetActive(true);
    }

    protected override void OnUpdate()
    {
        if (followed.Exists()) Transform.Position = followed.Position + distance;
    }

    /// <summary>Moves the pointer to the target. The offset is in units of the canvas, so that it fits windows of any size.</summary>
    public void Position(Transform target, Vector2 offset) => Transform.Position = target.Position + new Vector3(offset / Camera.CanvasUnits, 0);

    /// <summary>Shows an arrow beside the target, on the side that the orientation names.</summary>
    public void OffsetArrowForOrientation(Transform target, SceneObject? arrow, FocusOrientation orientation)
    {
        if (arrow is null)
        {
            Log<FocusPointer>.Error("null rect transform for arrow");
            return;
        }
        Transform.AnchoredPosition += orientation.GetSides() * (target.Size + arrow.Transform.Size) / 2;
        arrow.SetActive(true);
    }
}

public static class FocusOrientationExtensions
{
    /// <summary>Returns the direction of an orientation: X is 1 for right and -1 for left, Y is 1 for up and -1 for down.</summary>
    public static Vector2 GetSides(this FocusOrientation orientation) => orientation switch
    {
        FocusOrientation.Up => new(0, 1),
        FocusOrientation.Down => new(0, -1),
        FocusOrientation.Left => new(-1, 0),
        FocusOrientation.Right => new(1, 0),
        FocusOrientation.DownAndToTheLeft => new(-1, -1),
        FocusOrientation.DownAndToTheRight => new(1, -1),
        FocusOrientation.UpAndToTheLeft => new(-1, 1),
        FocusOrientation.UpAndToTheRight => new(1, 1),
        _ => default,
    };
}
