using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>How a badge draws attention: it rests for a while, then swells once.</summary>
public sealed record UINotifIconBehaviorSettings
{
    public bool Bounce { get; init; }
    public float BounceFrequencySeconds { get; init; }
    public float BounceDurationSeconds { get; init; }

    /// <summary>What is added to the size where the curve is 1.</summary>
    public float MaxBounceScale { get; init; } = 1.5f;

    /// <summary>Runs over the share of the duration.</summary>
    public Curve BounceCurve { get; init; } = new();
}

/// <summary>A badge that says that something is new, or how much.</summary>
public sealed class UINotifIcon : Component
{
    [Cloned] internal Text? _text;
    [Cloned] internal UINotifIconBehaviorSettings? _behavior;
    float t;
    Vector3? startScale;   // taken once: in the middle of a pulse it would be too large

    /// <summary>Shows or hides it.</summary>
    /// <param name="isOn">Whether there is anything new.</param>
    /// <param name="text">What it says; "!" unless it is given.</param>
    public void Toggle(bool isOn, string? text = null)
    {
        var begins = isOn && (!Object.IsActiveSelf || text is not null && text != _text?.Content);
        Object.SetActive(isOn);
        if (begins) Setup(text);
    }

    public void Setup(string? text)
    {
        UIUtils.SafeSetText(_text, string.IsNullOrEmpty(text) ? "!" : text);
        Reset();
    }

    public void Reset()
    {
        Transform.LocalScale = startScale ??= Transform.LocalScale;
        t = 0;
    }

    protected override void OnDisabled() => Reset();

    protected override void OnUpdate()
    {
        if (_behavior is not { Bounce: true, BounceFrequencySeconds: > 0 and var rest, BounceDurationSeconds: > 0 and var length }) return;
        t += Scene.Clock.Delta;
        if (t > rest) Transform.LocalScale = (startScale ??= Transform.LocalScale) + new Vector3(_behavior.BounceCurve.At(Math.Min(1, (t - rest) / length)) * _behavior.MaxBounceScale);
        if (t >= rest + length) t = 0;
    }
}
