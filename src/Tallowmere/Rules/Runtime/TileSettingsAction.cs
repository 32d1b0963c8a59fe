using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>The user action that a type of touch submits.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TileSettingsAction
{
    [JsonProperty("actionName")] public string? ActionName { get; set; }

    /// <summary>"tap" or "drag".</summary>
    [JsonProperty("actionType")] public string? ActionType { get; set; }
}
