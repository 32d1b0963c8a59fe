/*
 * Carries the experience levels as one JSON record with an id; only marked properties are
 * serialized.
 */
using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>The table of experience levels.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerExperienceLevelData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>
    /// Stays an empty list, not null, if the JSON lacks it.
    /// </summary>
    [JsonProperty("levels", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<ExperienceLevelData> Levels { get; set; } = [];
}
