using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>A level of the player's experience.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ExperienceLevelData
{
    [JsonProperty("levelNumber")] public int Number { get; set; }

    [JsonProperty("requiredExperience")] public int RequiredExperience { get; set; }

    /// <summary>Amounts by item id.</summary>
    [JsonProperty("rewards")] public Dictionary<string, int>? Rewards { get; set; }

    public bool HasRewards => Rewards is { Count: > 0 };
}
