using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.LoginReward;

public enum LoginRewardCollectStatus
{
    /// <summary>Its day has not come.</summary>
    Uncollectible,
    Collectible,
    Collected,
}

/// <summary>A day of the player's loop, and what it gives.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class LoginDayReward
{
    /// <summary>Kept as texts: an item that the content lacks today may be back tomorrow.</summary>
    [JsonProperty("items", DefaultValueHandling = DefaultValueHandling.Include)]
    List<string> savedItems = [];

    public IReadOnlyList<ItemAmount> Items
    {
        get => savedItems.ConvertAll(ItemAmount.FromToString);
        init => savedItems = [.. value.Select(static item => item.ToString())];
    }

    [JsonProperty("collectStatus")]
    public LoginRewardCollectStatus CollectStatus { get; set; }
}
