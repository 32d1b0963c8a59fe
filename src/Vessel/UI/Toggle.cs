using System.Numerics;
using Vessel.Drawing;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>A control that is on or off: a switch, a check box, or one of several tabs in a <see cref="ToggleGroup"/>.</summary>
public sealed class Toggle : Button
{
    /// <summary>The duration of the transition between on and off.</summary>
    const float Seconds = .14f;

    /// <summary>What is visible only while the toggle is on.</summary>
    public CanvasGroup? WhileOn;

    /// <summary>What is visible only while the toggle is off.</summary>
    public CanvasGroup? WhileOff;

    /// <summary>The scale with which <see cref="WhileOn"/> begins to appear.</summary>
    public float GrowsFrom = 1;

    /// <summary>What slides when the toggle is switched on; null for nothing.</summary>
    public Transform? Knob;

    /// <summary>How far the knob slides.</summary>
    public Vector2 Travel;

    public ChangeEvent<bool> Changed = new();

    [Cloned] bool value;
    [Cloned] float shown;   // the progress of the transition, from 0 (off) to 1 (on)

    public bool Value { get => value; set => Set(value, raises: true); }

    /// <summary>Sets the value without raising <see cref="Changed"/>, to show an earlier choice for example.</summary>
    public void SetQuietly(bool on) => Set(on, raises: false);

    public override void Click()
    {
        if (!IsUsable || (value && Group is { MayBeEmpty: false })) return;
        Value = !value;
        base.Click();
    }

    internal void Set(bool on, bool raises)
    {
        if (value == on) return;
        value = on;
        if (on) Group?.SwitchOffAllBut(this, raises);
        if (raises) Changed.Raise(on);
    }

    ToggleGroup? Group => Object.GetAbove<ToggleGroup>();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ShowProgress(Target);
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        ShowProgress(Target);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (shown == Target) return;
        var step = Scene.Clock.UnscaledDelta / Seconds;
        ShowProgress(Math.Clamp(Target, shown - step, shown + step));
    }

    float Target => value ? 1 : 0;

    void ShowProgress(float to)
    {
        if (Knob is not null) Knob.AnchoredPosition += Travel * (Ease.InOutQuad.At(to) - Ease.InOutQuad.At(shown));
        shown = to;
        if (WhileOff.Exists()) WhileOff.Alpha = 1 - to;
        if (!WhileOn.Exists()) return;
        WhileOn.Alpha = to;
        if (GrowsFrom != 1) WhileOn.Transform.LocalScale = new(float.Lerp(GrowsFrom, 1, Ease.OutBack.At(to)));
    }
}

/// <summary>Allows only one of the toggles below its object to be on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>Whether a click on the toggle that is on switches it off.</summary>
    public bool MayBeEmpty;

    /// <summary>The toggle that is on, or null.</summary>
    public Toggle? Selected => Object.GetAllBelow<Toggle>().Find(static t => t.Value);

    internal void SwitchOffAllBut(Toggle one, bool raises)
    {
        foreach (var other in Object.GetAllBelow<Toggle>())
            if (other != one) other.Set(false, raises);
    }
}
