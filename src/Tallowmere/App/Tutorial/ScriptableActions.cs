using Newtonsoft.Json;
using Tallowmere.Progress.Config;

namespace Tallowmere.App.Tutorial;

/// <summary>The scripts that may lead this player by the hand.</summary>
public class ScriptableActions
{
    [JsonProperty("scriptableActionEtids")] public List<ETIDContainer>? ScriptableActionEtids { get; set; }

    /// <summary>The one with which a new player's introduction is done.</summary>
    [JsonProperty("introFtueEtid")] public string? IntroFtueEtid { get; set; }
}
