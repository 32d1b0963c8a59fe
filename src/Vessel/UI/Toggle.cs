using System.Numerics;
using Vessel.Drawing;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>Something that is on or off: a switch, a box to tick, or one of several tabs in a <see cref="ToggleGroup"/>.</summary>
public sealed class Toggle : Button
{
    const float Seconds = .14f;

    /// <summary>What is seen only while it is on, and only while it is off.</summary>
    public CanvasGroup? WhileOn, WhileOff;

    /// <summary>How large the former is when it begins to appear.</summary>
    public float GrowsFrom = 1;

    /// <summary>What slides, and how far, when it is switched on.</summary>
    public Transform? Knob;
    public Vector2 Travel;

    public ChangeEvent<bool> Changed = new();

    [Cloned] bool value;
    [Cloned] float shown;   // how far it has come from off, 0, to on, 1

    public bool Value { get => value; set => Set(value, tells: true); }

    /// <summary>Sets the value without an event, as when a page shows what was chosen before.</summary>
    public void SetQuietly(bool on) => Set(on, tells: false);

    public override void Click()
    {
        if (!IsUsable || (value && Group is { MayBeEmpty: false })) return;
        Value = !value;
        base.Click();
    }

    internal void Set(bool on, bool tells)
    {
        if (value == on) return;
        value = on;
        if (on) Group?.SwitchOffAllBut(this, tells);
        if (tells) Changed.Raise(on);
    }

    ToggleGroup? Group => Object.GetAbove<ToggleGroup>();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Turn(Target);
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        Turn(Target);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (shown == Target) return;
        var step = Scene.Clock.UnscaledDelta / Seconds;
        Turn(Math.Clamp(Target, shown - step, shown + step));
    }

    float Target => value ? 1 : 0;

    void Turn(float to)
    {
        if (Knob is not null) Knob.AnchoredPosition += Travel * (Ease.InOutQuad.At(to) - Ease.InOutQuad.At(shown));
        shown = to;
        if (WhileOff.Exists()) WhileOff.Alpha = 1 - to;
        if (!WhileOn.Exists()) return;
        WhileOn.Alpha = to;
        if (GrowsFrom != 1) WhileOn.Transform.LocalScale = new(float.Lerp(GrowsFrom, 1, Ease.OutBack.At(to)));
    }
}

/// <summary>Of the toggles below its object only one is on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>Whether a press on the one that is on switches it off.</summary>
    public bool MayBeEmpty;

    /// <summary>The one that is on, or null.</summary>
    public Toggle? Selected => Object.GetAllBelow<Toggle>().Find(static t => t.Value);

    internal void SwitchOffAllBut(Toggle one, bool tells)
    {
        foreach (var other in Object.GetAllBelow<Toggle>())
            if (other != one) other.Set(false, tells);
    }
}
