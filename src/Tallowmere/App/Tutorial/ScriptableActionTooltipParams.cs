using Newtonsoft.Json;
using Tallowmere.UI.Tooltips;

namespace Tallowmere.App.Tutorial;

/// <summary>What a step of a script says, page by page.</summary>
public class ScriptableActionTooltipParams
{
    /// <summary>The tooltip outlives its step.</summary>
    [JsonProperty("leaveOpen")] public bool LeaveOpen { get; set; }

    [JsonProperty("pages")] public List<ScriptableActionTooltip>? Pages { get; set; }
}

/// <summary>One page of a tooltip.</summary>
public class ScriptableActionTooltip
{
    /// <summary>The title itself, whatever the name says.</summary>
    [JsonProperty("titleLocKey")] public string? TitleLocKey { get; set; }

    [JsonProperty("bodyLocKey")] public string? BodyLocKey { get; set; }

    [JsonProperty("buttonLocKey")] public string? ButtonLocKey { get; set; }

    [JsonProperty("iconPath")] public string? IconPath { get; set; }

    /// <summary>Milliseconds before the page.</summary>
    [JsonProperty("delayMs")] public float DelayMs { get; set; }

    [JsonProperty("focusParams")] public FocusParams? FocusParams { get; set; }

    [JsonProperty("advancementParams")] public List<ScriptableActionAdvancementParams>? AdvancementParams { get; set; }

    [JsonProperty("location")] public TooltipLocation Location { get; set; }

    /// <summary>Letters can be touched while the page is shown.</summary>
    [JsonProperty("gridInputEnabled")] public bool GridInputEnabled { get; set; }
}
