using Newtonsoft.Json;
using Tallowmere.Progress.Config;

namespace Tallowmere.App.Tutorial;

/// <summary>The tutorials in a player's configuration.</summary>
public class ScriptableActions
{
    [JsonProperty("scriptableActionEtids")] public List<ETIDContainer>? ScriptableActionEtids { get; set; }

    /// <summary>The tutorial that completes a new player's introduction.</summary>
    [JsonProperty("introFtueEtid")] public string? IntroFtueEtid { get; set; }
}
