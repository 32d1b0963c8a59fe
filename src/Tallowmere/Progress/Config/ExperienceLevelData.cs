using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>An experience level of the player.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ExperienceLevelData
{
    [JsonProperty("levelNumber")] public int Number { get; set; }

    [JsonProperty("requiredExperience")] public int RequiredExperience { get; set; }

    /// <summary>The amounts of the rewards, by item id.</summary>
    [JsonProperty("rewards")] public Dictionary<string, int>? Rewards { get; set; }

    public bool HasRewards => Rewards is { Count: > 0 };
}
