using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>A button with a sound. It ignores presses while a <see cref="UniqueTask"/>, such as a change of screens, is in progress.</summary>
public class UIButton : Button
{
    /// <summary>Raised to play a button's sound, with the id of the sound and the variation of its pitch.</summary>
    public static event Action<string, float>? OnButtonPlaySound;

    [Cloned] internal bool _respectUniqueTasks = true;

    public string SfxEtid = "e_sfx_button_click";
    public float PitchVariation;

    /// <summary>Raised when the finger goes down on a usable button; the click follows when it is lifted.</summary>
    public ClickEvent onPointerDown = new();

    /// <summary>Raised when the player clicks the button although it is disabled, so that the screen can say why.</summary>
    public ClickEvent Refused = new();

    bool IgnoresPresses => _respectUniqueTasks && UniqueTask.IsTaskInProgress;

    public override void OnPointerDown(PointerEvent e)
    {
        if (IgnoresPresses) return;
        if (IsUsable) onPointerDown.Raise();
        else ShakeSideways();
        base.OnPointerDown(e);
    }

    public override void OnPointerUp(PointerEvent e)
    {
        base.OnPointerUp(e);
        if (!string.IsNullOrEmpty(SfxEtid)) OnButtonPlaySound?.Invoke(SfxEtid, PitchVariation);
    }

    public override void Click()
    {
        if (IgnoresPresses) return;
        if (!Interactable) Refused.Raise();
        base.Click();
    }

    public void ShakeSideways()
    {
        if (!Scene.Tweens.IsRunning(Transform)) Transform.PunchPosition(new(10, 0, 0), .3f, vibrato: 13).InRealTime();
    }
}
