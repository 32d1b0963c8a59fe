using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>A button that clicks audibly, and waits while something the player has asked for is still under way.</summary>
public class UIButton : Button
{
    /// <summary>Asks for a button's sound: its id, and how much its pitch may vary.</summary>
    public static event Action<string, float>? OnButtonPlaySound;

    [Cloned] internal bool _respectUniqueTasks = true;

    public string SfxEtid = "e_sfx_button_click";
    public float PitchVariation;

    /// <summary>What happens as soon as it is pressed.</summary>
    public ClickEvent onPointerDown = new();

    bool Waits => _respectUniqueTasks && UniqueTask.IsTaskInProgress;

    public override void OnPointerDown(PointerEvent e)
    {
        if (Waits) return;
        if (IsUsable) onPointerDown.Raise();
        else ShakeHead();
        base.OnPointerDown(e);
    }

    public override void OnPointerUp(PointerEvent e)
    {
        base.OnPointerUp(e);
        if (!string.IsNullOrEmpty(SfxEtid)) OnButtonPlaySound?.Invoke(SfxEtid, PitchVariation);
    }

    public override void Click()
    {
        if (!Waits) base.Click();
    }

    public void ShakeHead()
    {
        if (!Scene.Tweens.IsRunning(Transform)) Transform.PunchPosition(new(10, 0, 0), .3f, vibrato: 13).InRealTime();
    }
}
