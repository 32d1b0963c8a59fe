using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>How a badge draws attention: at a fixed interval it grows and shrinks once.</summary>
public sealed record UINotifIconBehaviorSettings
{
    public bool Bounce { get; init; }
    public float BounceFrequencySeconds { get; init; }
    public float BounceDurationSeconds { get; init; }

    /// <summary>The value that is added to the scale where the curve is 1.</summary>
    public float MaxBounceScale { get; init; } = 1.5f;

    /// <summary>The change of the scale, over the progress from 0 to 1.</summary>
    public Curve BounceCurve { get; init; } = new();
}

/// <summary>A badge on a button that shows that there is something new, or how many new things.</summary>
public sealed class UINotifIcon : Component
{
    [Cloned] internal Text? _text;
    [Cloned] internal UINotifIconBehaviorSettings? _behavior;
    float t;
    Vector3? startScale;   // stored once, because during an animation the scale differs

    /// <summary>Shows or hides the badge.</summary>
    /// <param name="isOn">Whether there is anything new.</param>
    /// <param name="text">The text of the badge; null for "!".</param>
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
