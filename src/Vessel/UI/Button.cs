using System.Numerics;
using Vessel.Input;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>A button, which shrinks slightly while it is pressed.</summary>
public class Button : Control, IPointerDown, IPointerUp, IPointerClick
{
    /// <summary>The scale of the button while it is pressed, relative to its usual one.</summary>
    public float Dip = .95f;

    public ClickEvent Clicked = new();

    Vector3 fullSize;
    Tween? motion;   // the last tween that has scaled the button down or back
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

    /// <summary>Acts like a click on the button: raises <see cref="Clicked"/> if the button is usable.</summary>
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
        Transform.ScaleTo(fullSize, 0).Complete();   // not set directly: a swing that is running must continue around the full size
    }
}
