using System.Globalization;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Shows counters of the level in play. It warns when the value is low, and bounces when it grows.</summary>
public sealed class CounterTextController : Component
{
    public string counterName = "";

    /// <summary>The format of the text, in which "{0}" is the first counter's value.</summary>
    public string template = "{0}";
    public string[] counterNames = [];

    /// <summary>Below this value, the text changes its colour, and each decrease plays a sound; 0 to disable that.</summary>
    public int LowerThreshold;
    public Color LowerThresholdColor = Color.White;
    public string LowerThresholdSoundETID = "";
    public bool BounceOnIncrease = true;
    public Color IncreaseColor = new(0, 1, 0);

    /// <summary>An amount that is still flying to the first number, which does not include it yet.</summary>
    public int Withheld;

    /// <summary>The full value of the first counter, including <see cref="Withheld"/>.</summary>
    public int Counted => GameState.GetGameState().getCounter(counterNames.Length > 0 ? counterNames[0] : counterName);

    /// <summary>The first number as it is shown now.</summary>
    public int Shown => values is [var first, ..] ? first : 0;

    Text text = null!;
    Color originalColor;
    int[] values = [];
    string? written;
    Sequence? flash;
    bool wasHigherThreshold = true;
    int prevValue;

    protected override void OnCreated()
    {
        text = Object.Get<Text>()!;
        originalColor = text.Tint;
    }

    protected override void OnUpdate()
    {
        var value = Read(GameState.GetGameState());
        if (LowerThreshold > 0 && value < LowerThreshold) ShowLow(value);
        else ShowUsual(value);
        prevValue = value;
    }

    /// <summary>Updates the text if a value has changed, and returns the first value.</summary>
    int Read(GameState state)
    {
        var count = Math.Max(1, counterNames.Length);
        var changed = values.Length != count || written != template;
        if (values.Length != count) values = new int[count];
        for (var i = 0; i < count; i++)
        {
            var now = state.getCounter(counterNames.Length > 0 ? counterNames[i] : counterName) - (i == 0 ? Withheld : 0);
            changed |= now != values[i];
            values[i] = now;
        }
        if (changed) text.Content = (written = template) == "{0}" ? values[0].ToString(CultureInfo.InvariantCulture) : string.Format(CultureInfo.InvariantCulture, template, [.. values.Cast<object>()]);
        return values[0];
    }

    void ShowLow(int value)
    {
        if (wasHigherThreshold)
        {
            flash?.Kill();   // else it would end in the usual colour
            text.Tint = LowerThresholdColor;
            wasHigherThreshold = false;
        }
        if (value < prevValue && LowerThresholdSoundETID.Length > 0) App.AppManager.singleton.AudioManager.PlaySFX(LowerThresholdSoundETID);
    }

    void ShowUsual(int value)
    {
        if (!wasHigherThreshold)
        {
            text.Tint = originalColor;
            wasHigherThreshold = true;
        }
        if (!BounceOnIncrease || value <= prevValue) return;
        if (!Scene.Tweens.IsRunning(Transform)) Transform.ShakeScale(.5f, -.3f, vibrato: 5);
        flash = GlideUtils.TweenTextColor(text, .75f, IncreaseColor, originalColor);
    }
}
