using Newtonsoft.Json;

namespace Tallowmere.Leaderboards;

/// <summary>What players tell of themselves beside a score.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class LeaderboardExtraData
{
    [JsonProperty("displayName")] public string? DisplayName { get; set; }

    [JsonProperty("icon")] public string? Icon { get; set; }
}
