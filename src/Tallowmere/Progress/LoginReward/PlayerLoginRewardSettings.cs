using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.LoginReward;

/// <summary>The rewards for players who return daily: a loop that starts again after its last day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerLoginRewardSettings : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    /// <summary>The length of a day of the loop.</summary>
    [JsonProperty("intervalDurationSeconds")]
    public int IntervalDurationSeconds { get; set; }

    /// <summary>The rewards of each day, as amounts by item id.</summary>
    [JsonProperty("loginRewardLoop", DefaultValueHandling = DefaultValueHandling.Include)]
    public List<Dictionary<string, int>> LoginRewardLoop { get; set; } = [];

    /// <summary>Returns the rewards of a day. After the last day, the loop starts again with the first.</summary>
    public ItemArray GetIntervalRewards(int intervalIndex) =>
        LoginRewardLoop.Count == 0 ? [] : ItemArray.FromDictionarySafe(LoginRewardLoop[intervalIndex % LoginRewardLoop.Count]);
}
