using Newtonsoft.Json;
using Tallowmere.UI.Tooltips;

namespace Tallowmere.App.Tutorial;

/// <summary>The tooltip of a tutorial's step, which consists of pages.</summary>
public class ScriptableActionTooltipParams
{
    /// <summary>Whether the tooltip stays open after the step.</summary>
    [JsonProperty("leaveOpen")] public bool LeaveOpen { get; set; }

    [JsonProperty("pages")] public List<ScriptableActionTooltip>? Pages { get; set; }
}

/// <summary>One page of a tooltip.</summary>
public class ScriptableActionTooltip
{
    /// <summary>The text of the title; despite the name, it is not a key.</summary>
    [JsonProperty("titleLocKey")] public string? TitleLocKey { get; set; }

    [JsonProperty("bodyLocKey")] public string? BodyLocKey { get; set; }

    [JsonProperty("buttonLocKey")] public string? ButtonLocKey { get; set; }

    [JsonProperty("iconPath")] public string? IconPath { get; set; }

    /// <summary>Milliseconds before the page is shown.</summary>
    [JsonProperty("delayMs")] public float DelayMs { get; set; }

    [JsonProperty("focusParams")] public FocusParams? FocusParams { get; set; }

    [JsonProperty("advancementParams")] public List<ScriptableActionAdvancementParams>? AdvancementParams { get; set; }

    [JsonProperty("location")] public TooltipLocation Location { get; set; }

    /// <summary>Whether letters can be touched while the page is shown.</summary>
    [JsonProperty("gridInputEnabled")] public bool GridInputEnabled { get; set; }
}
