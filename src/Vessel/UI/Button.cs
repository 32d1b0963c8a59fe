using System.Numerics;
using Vessel.Input;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>Something to press. It dips under the finger.</summary>
public class Button : Control, IPointerDown, IPointerUp, IPointerClick
{
    /// <summary>How much of its size is left while it is held.</summary>
    public float Dip = .95f;

    public ClickEvent Clicked = new();

    Vector3 fullSize;
    Tween? motion;   // its own, down from the full size or back to it
    bool isHeld;

    protected override bool IsHeld => isHeld;

    public virtual void OnPointerDown(PointerEvent e)
    {
        if (!IsUsable) return;
        if (!isHeld && motion is not { IsRunning: true }) fullSize = Transform.ScaleAhead();
        isHeld = true;
        motion = Transform.ScaleTo(fullSize * Dip, .06f).InRealTime();
    }

    public virtual void OnPointerUp(PointerEvent e)
    {
        if (!isHeld) return;
        isHeld = false;
        motion = Transform.ScaleTo(fullSize, .22f).Ease(Ease.OutBack).InRealTime();
    }

    public void OnPointerClick(PointerEvent e) => Click();

    /// <summary>Does what a click does, if it can be used.</summary>
    public virtual void Click()
    {
        if (IsUsable) Clicked.Raise();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        if (!isHeld) return;
        isHeld = false;
        motion?.Kill();
        Transform.ScaleTo(fullSize, 0).Complete();   // not set outright: whatever else moves it has to play around the full size
    }
}
