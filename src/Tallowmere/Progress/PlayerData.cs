using Newtonsoft.Json;
using Tallowmere.Progress.Config;

namespace Tallowmere.Progress;

/// <summary>The configuration of the player.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerData : IModel
{
    public const string ModelKey = "e_player";

    public string? ModelId { get; set; } = ModelKey;

    /// <summary>The hour, in UTC, at which a day of the game begins.</summary>
    [JsonProperty("resetHour")]
    public int ResetHour { get; set; }

    /// <summary>The counters that a new player starts with; "player.inventory.…" are its first items.</summary>
    [JsonProperty("initialItems", DefaultValueHandling = DefaultValueHandling.Include)]
    public Dictionary<string, int> InitialItems { get; set; } = [];

    /// <summary>The item that counts the player's experience.</summary>
    [JsonProperty("experienceItemId")]
    public ETIDContainer? ExperienceItemId { get; set; }

    [JsonProperty("loginRewardsTableId")]
    public ETIDContainer? LoginRewardsTableId { get; set; }

    [JsonProperty("shopDataId")]
    public ETIDContainer? ShopDataId { get; set; }

    [JsonProperty("scriptableActions")]
    public ScriptableActions? ScriptableActions { get; set; }

    // ---- What the maker knows of the player, asked for at each start ----

    Dictionary<string, object?>? userAttributes;

    public void addAttribute(string key, object? value) => (userAttributes ??= [])[key] = value;

    public object? getAttribute(string key) => userAttributes?.GetValueOrDefault(key);

    public IReadOnlyDictionary<string, object?>? getAllAttributes() => userAttributes;
}
