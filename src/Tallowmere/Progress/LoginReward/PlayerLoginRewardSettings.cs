using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.LoginReward;

/// <summary>What players get for coming back, in a loop that begins anew after its last day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerLoginRewardSettings : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    /// <summary>The length of a "day".</summary>
    [JsonProperty("intervalDurationSeconds")]
    public int IntervalDurationSeconds { get; set; }

    /// <summary>For each day amounts by item id.</summary>
    [JsonProperty("loginRewardLoop", DefaultValueHandling = DefaultValueHandling.Include)]
    public List<Dictionary<string, int>> LoginRewardLoop { get; set; } = [];

    /// <summary>The rewards of a day; after the last day comes the first.</summary>
    public ItemArray GetIntervalRewards(int intervalIndex) =>
        LoginRewardLoop.Count == 0 ? [] : ItemArray.FromDictionarySafe(LoginRewardLoop[intervalIndex % LoginRewardLoop.Count]);
}
