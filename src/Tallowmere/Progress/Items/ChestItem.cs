using Newtonsoft.Json;
using Tallowmere.Util;

namespace Tallowmere.Progress.Items;

/// <summary>An item that contains other items, which are drawn at random when it is opened.</summary>
public class ChestItem : Item
{
    /// <summary>The possible contents, one of which is drawn.</summary>
    [JsonProperty("drops", DefaultValueHandling = DefaultValueHandling.Include)]
    public WeightedList<DropData> Drops { get; set; } = [];
}

/// <summary>A possible content of a chest, with its weight in the draw.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class DropData : IWeightedListItem
{
    [JsonProperty("weight")]
    public int Weight { get; set; }

    /// <summary>The amounts, by item id. Chests among them are opened as well.</summary>
    [JsonProperty("items", DefaultValueHandling = DefaultValueHandling.Include)]
    public Dictionary<string, int> Items { get; set; } = [];
}
