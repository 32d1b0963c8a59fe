using Newtonsoft.Json;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.App.Tutorial;

/// <summary>A script that leads the player by the hand: its steps, when it begins, and what it gives.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ScriptableActionData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The steps, in order.</summary>
    [JsonProperty("actions")] public List<ScriptableActionConfig>? Actions { get; set; }

    /// <summary>The scripts that may follow when this one is complete.</summary>
    [JsonProperty("nextScriptableActionId")] public List<string>? NextScriptableActionId { get; set; }

    /// <summary>Any of these begins it.</summary>
    [JsonProperty("systemEvents")] public List<ScriptableSystemEvent>? SystemEvents { get; set; }

    [JsonProperty("requirements")] public List<RequirementData>? Requirements { get; set; }

    /// <summary>Paid when it is completed for the first time.</summary>
    [JsonProperty("completionGrants")] public List<GrantData>? CompletionGrants { get; set; }
}

/// <summary>An event of the game that a script waits for.</summary>
public class ScriptableSystemEvent
{
    /// <summary>What <see cref="SystemEvent"/> names; set when the scripts are made ready.</summary>
    [JsonProperty("systemEventValue")] public SystemEventType SystemEventValue { get; set; }

    [JsonProperty("systemEvent")] public string? SystemEvent { get; set; }

    /// <summary>What the event must carry, as text.</summary>
    [JsonProperty("eventData")] public string? EventData { get; set; }
}

public enum ScriptableActionType { Invalid, DebugStop, Tooltip, Wait, Narrative, DisableUiInput, EnableUiInput }

/// <summary>One step of a script.</summary>
public class ScriptableActionConfig
{
    [JsonProperty("type")] public ScriptableActionType Type { get; set; }

    /// <summary>Milliseconds before the step.</summary>
    [JsonProperty("delayMs")] public float DelayMs { get; set; }

    [JsonProperty("advancementParams")] public List<ScriptableActionAdvancementParams>? AdvancementParams { get; set; }

    [JsonProperty("focusParams")] public FocusParams? FocusParams { get; set; }

    [JsonProperty("tooltipParams")] public ScriptableActionTooltipParams? TooltipParams { get; set; }

    /// <summary>The next step begins together with this one.</summary>
    [JsonProperty("nonBlocking")] public bool NonBlocking { get; set; }

    /// <summary>For people.</summary>
    [JsonProperty("rawName")] public string? RawName { get; set; }

    [JsonProperty("narrativeId")] public string? NarrativeId { get; set; }
}

public enum ScriptableActionAdvancementType { TapAnywhere, TapFocusElement, Timed, Event, Narrative }

/// <summary>One way in which a step or a page gives way to the next.</summary>
public class ScriptableActionAdvancementParams
{
    [JsonProperty("type")] public ScriptableActionAdvancementType Type { get; set; }

    [JsonProperty("timedMs")] public int TimedMs { get; set; }

    [JsonProperty("focusElementId")] public string? FocusElementId { get; set; }

    [JsonProperty("systemEvents")] public List<ScriptableSystemEvent>? SystemEvents { get; set; }
}
