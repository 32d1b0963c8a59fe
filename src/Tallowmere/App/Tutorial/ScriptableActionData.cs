using Newtonsoft.Json;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.App.Tutorial;

/// <summary>A tutorial: its steps, the events and requirements that start it, and its grants.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ScriptableActionData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The steps, in order.</summary>
    [JsonProperty("actions")] public List<ScriptableActionConfig>? Actions { get; set; }

    /// <summary>The tutorials that can follow. Of these, the first one that is not completed starts.</summary>
    [JsonProperty("nextScriptableActionId")] public List<string>? NextScriptableActionId { get; set; }

    /// <summary>The events that can start the tutorial.</summary>
    [JsonProperty("systemEvents")] public List<ScriptableSystemEvent>? SystemEvents { get; set; }

    [JsonProperty("requirements")] public List<RequirementData>? Requirements { get; set; }

    /// <summary>Granted when the tutorial is completed for the first time.</summary>
    [JsonProperty("completionGrants")] public List<GrantData>? CompletionGrants { get; set; }
}

/// <summary>A system event that starts a tutorial, or completes one of its steps.</summary>
public class ScriptableSystemEvent
{
    /// <summary>The type that <see cref="SystemEvent"/> names; set when the tutorials are loaded.</summary>
    [JsonProperty("systemEventValue")] public SystemEventType SystemEventValue { get; set; }

    [JsonProperty("systemEvent")] public string? SystemEvent { get; set; }

    /// <summary>The data that the event must have to start the tutorial, as text; null for an event without data.</summary>
    [JsonProperty("eventData")] public string? EventData { get; set; }
}

public enum ScriptableActionType { Invalid, DebugStop, Tooltip, Wait, Narrative, DisableUiInput, EnableUiInput }

/// <summary>A step of a tutorial.</summary>
public class ScriptableActionConfig
{
    [JsonProperty("type")] public ScriptableActionType Type { get; set; }

    /// <summary>Milliseconds before the step starts.</summary>
    [JsonProperty("delayMs")] public float DelayMs { get; set; }

    [JsonProperty("advancementParams")] public List<ScriptableActionAdvancementParams>? AdvancementParams { get; set; }

    [JsonProperty("focusParams")] public FocusParams? FocusParams { get; set; }

    [JsonProperty("tooltipParams")] public ScriptableActionTooltipParams? TooltipParams { get; set; }

    /// <summary>Whether the next step starts together with this one.</summary>
    [JsonProperty("nonBlocking")] public bool NonBlocking { get; set; }

    /// <summary>A name for designers, which the game does not use.</summary>
    [JsonProperty("rawName")] public string? RawName { get; set; }

    [JsonProperty("narrativeId")] public string? NarrativeId { get; set; }
}

public enum ScriptableActionAdvancementType { TapAnywhere, TapFocusElement, Timed, Event, Narrative }

/// <summary>A condition that completes a step, or a page of its tooltip.</summary>
public class ScriptableActionAdvancementParams
{
    [JsonProperty("type")] public ScriptableActionAdvancementType Type { get; set; }

    [JsonProperty("timedMs")] public int TimedMs { get; set; }

    [JsonProperty("focusElementId")] public string? FocusElementId { get; set; }

    [JsonProperty("systemEvents")] public List<ScriptableSystemEvent>? SystemEvents { get; set; }
}
