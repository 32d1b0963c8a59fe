using Newtonsoft.Json;
using Tallowmere.Ads;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress.Config;

namespace Tallowmere.Progress;

/// <summary>The configuration that applies to all players.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerData : IModel
{
    public const string ModelKey = "e_player";

    public string? ModelId { get; set; } = ModelKey;

    [JsonProperty("playerName")]
    public string? PlayerName { get; set; }

    [JsonProperty("adsPerDay")]
    public int AdsPerDay { get; set; }

    /// <summary>The hour, in UTC, at which a day of the game begins.</summary>
    [JsonProperty("resetHour")]
    public int ResetHour { get; set; }

    /// <summary>The counters that a new player starts with; "player.inventory.…" are its first items.</summary>
    [JsonProperty("initialItems", DefaultValueHandling = DefaultValueHandling.Include)]
    public Dictionary<string, int> InitialItems { get; set; } = [];

    [JsonProperty("qadeAdsConfig")]
    public QadeAdsConfig? QadeAdsConfig { get; set; }

    /// <summary>The table of experience levels.</summary>
    [JsonProperty("experienceTableId")]
    public ETIDContainer? ExperienceTableId { get; set; }

    /// <summary>The item that counts the player's experience.</summary>
    [JsonProperty("experienceItemId")]
    public ETIDContainer? ExperienceItemId { get; set; }

    [JsonProperty("loginRewardsTableId")]
    public ETIDContainer? LoginRewardsTableId { get; set; }

    [JsonProperty("shopDataId")]
    public ETIDContainer? ShopDataId { get; set; }

    /// <summary>The record with the parts of player names, and the pictures of players.</summary>
    [JsonProperty("profileDataId")]
    public ETIDContainer? ProfileDataId { get; set; }

    public string ProfileDataIdDefault => ProfileDataId?.eTID ?? "e_profile";

    [JsonProperty("scriptableActions")]
    public ScriptableActions? ScriptableActions { get; set; }

    [JsonProperty("pages")]
    public List<ETIDContainer>? Pages { get; set; }

    // ---- Attributes of the player, which the kit's services return at each start ----

    Dictionary<string, object?>? userAttributes;

    public void addAttribute(string key, object? value) => (userAttributes ??= [])[key] = value;

    public object? getAttribute(string key) => userAttributes?.GetValueOrDefault(key);

    public IReadOnlyDictionary<string, object?>? getAllAttributes() => userAttributes;
}
