using System.Globalization;
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>A small panel that shows counters of a level, such as the words that are left. The level's ruleset determines its contents.</summary>
public sealed class GameModifier : Component
{
    /// <summary>The whole panel, which is hidden if the ruleset disables it.</summary>
    public SceneObject? Container;
    public Picture? Icon, IconShadow;
    public Text? CounterText, LabelText;

    /// <summary>Shows the counters while the level is played; null if the text is written only once.</summary>
    public CounterTextController? CounterTextController;

    /// <summary>A counter of the head-up display in the same panel, which is not updated while the panel is disabled.</summary>
    public HudCounter? HudCounter;

    GameModifierData? data;
    string label = "";
    string? labelOfOne;   // the label for the value 1; null if there is no special one

    /// <param name="data">The ruleset's settings for this panel.</param>
    /// <param name="values">The counters' values for a text that is written only once; null for a text without values.</param>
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

    /// <summary>Applies the settings of the counter text. Values that are not set stay as in the template.</summary>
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

    /// <summary>Returns the initial values of counters in a level, 0 for those that the level does not set; null without a level or counters.</summary>
    public static string[]? GetInitCounters(List<string>? counters, Level? level) =>
        level is null || counters is not { Count: > 0 } ? null : [.. counters.Select(name => level.InitCounters.GetValueOrDefault(name).ToString(CultureInfo.InvariantCulture))];

    /// <summary>Returns the present values of counters; null if there are none.</summary>
    public static string[]? GetGameStateCounters(List<string>? counters)
    {
        if (counters is not { Count: > 0 }) return null;
        var state = GameState.GetGameState();
        return [.. counters.Select(name => state.getCounter(name).ToString(CultureInfo.InvariantCulture))];
    }

    static UI.Localization.LocalizationManager Texts => AppManager.singleton.LocalizationManager;

    static string Localize(string key) => Texts.Localize(key);
}
