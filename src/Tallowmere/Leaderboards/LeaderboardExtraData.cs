using Newtonsoft.Json;

namespace Tallowmere.Leaderboards;

/// <summary>The player's profile, which is uploaded with their score.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class LeaderboardExtraData
{
    [JsonProperty("displayName")] public string? DisplayName { get; set; }

    [JsonProperty("icon")] public string? Icon { get; set; }
}
