using System.Globalization;
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>A small widget around a level, such as the words left. Its rules say what it shows.</summary>
public sealed class GameModifier : Component
{
    /// <summary>All of it, which is hidden where the rules have no use for it.</summary>
    public SceneObject? Container;
    public Picture? Icon, IconShadow;
    public Text? CounterText, LabelText;

    /// <summary>Follows the counters while the level is played.</summary>
    public CounterTextController? CounterTextController;

    /// <summary>A counter in the same place, which rests where the rules have no use for the widget.</summary>
    public HudCounter? HudCounter;

    GameModifierData? data;
    string label = "";
    string? labelOfOne;   // "1 words" reads badly

    /// <param name="data">What the rules say.</param>
    /// <param name="values">The values of its counters, for a text that does not follow them.</param>
    public void Setup(GameModifierData data, string[]? values)
    {
        this.data = data;
        UIUtils.SafeSetActive(Container, !data.Disabled);
        HudCounter.OrNull()?.BlockUpdate = data.Disabled;
        if (data.Disabled) return;
        if (CounterText.Exists() && !string.IsNullOrEmpty(data.CounterLoc)) SetupCounterText(values);
        if (LabelText.Exists() && !string.IsNullOrEmpty(data.LabelLoc)) SetupLabelText();
        if (Icon.Exists()) SetupIcon();
        if (CounterTextController.Exists()) SetupCounterTextController();
    }

    public void SetupCounterText(string[]? values) =>
        CounterText!.Content = values is null ? Localize(data!.CounterLoc!) : Texts.Localize(data!.CounterLoc!, values);

    public void SetupLabelText()
    {
        LabelText!.Content = label = Localize(data!.LabelLoc!);
        labelOfOne = CounterTextController.Exists() ? Texts.Find(data.LabelLoc + "_one") : null;
    }

    protected override void OnUpdate()
    {
        if (labelOfOne is not null && data?.CounterValues is [_]) LabelText!.Content = CounterTextController!.Shown == 1 ? labelOfOne : label;
    }

    public void SetupIcon()
    {
        var hasIcon = !string.IsNullOrEmpty(data!.IconPath);
        UIUtils.SafeSetActive([Icon, IconShadow], hasIcon);
        if (!hasIcon) return;
        Icon!.Sprite = Sprite.At(data.IconPath!);
        if (IconShadow.Exists()) IconShadow.Sprite = Icon.Sprite;
    }

    public void SetupCounterTextController()
    {
        InitCounterValues(data!.CounterValues);
        InitCounterTextControllerData(data.CounterTextController);
    }

    public void InitCounterValues(List<string>? names)
    {
        if (names is null) EngineLog.Warning("CounterValues list was null");
        else if (names is [var only]) CounterTextController!.counterName = only;
        else CounterTextController!.counterNames = [.. names];
    }

    /// <summary>What is not set keeps the look of the template.</summary>
    public void InitCounterTextControllerData(CounterTextControllerData? data)
    {
        if (data is null)
        {
            EngineLog.Warning("CounterTextController _data was null");
            return;
        }
        var shown = CounterTextController!;
        if (!string.IsNullOrEmpty(data.Template)) shown.template = data.Template;
        if (data.LowerThreshold != 0) shown.LowerThreshold = data.LowerThreshold;
        if (!string.IsNullOrEmpty(data.LowerThresholdColorSoundETID)) shown.LowerThresholdSoundETID = data.LowerThresholdColorSoundETID;
        if (Color.TryParse(data.LowerThresholdColorHex, out var low)) shown.LowerThresholdColor = low;
        if (Color.TryParse(data.IncreaseColor, out var more)) shown.IncreaseColor = more;
        shown.BounceOnIncrease = data.BounceOnIncrease;
    }

    /// <summary>The values with which a level begins; a counter that it does not set begins at 0.</summary>
    public static string[]? GetInitCounters(List<string>? counters, Level? level) =>
        level is null || counters is not { Count: > 0 } ? null : [.. counters.Select(name => level.InitCounters.GetValueOrDefault(name).ToString(CultureInfo.InvariantCulture))];

    /// <summary>The values that they have now.</summary>
    public static string[]? GetGameStateCounters(List<string>? counters)
    {
        if (counters is not { Count: > 0 }) return null;
        var state = GameState.GetGameState();
        return [.. counters.Select(name => state.getCounter(name).ToString(CultureInfo.InvariantCulture))];
    }

    static UI.Localization.LocalizationManager Texts => AppManager.singleton.LocalizationManager;

    static string Localize(string key) => Texts.Localize(key);
}
