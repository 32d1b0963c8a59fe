using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.LoginReward;

public enum LoginRewardCollectStatus
{
    /// <summary>The day has not been reached yet.</summary>
    Uncollectible,
    Collectible,
    Collected,
}

/// <summary>A day in the player's loop of daily rewards.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class LoginDayReward
{
    /// <summary>The items as text, because an item that the current content lacks may exist again later.</summary>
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
