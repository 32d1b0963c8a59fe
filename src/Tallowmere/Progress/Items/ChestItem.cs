using Newtonsoft.Json;
using Tallowmere.Util;

namespace Tallowmere.Progress.Items;

/// <summary>An item that is worth what lies in it, which nobody knows before it is opened.</summary>
public class ChestItem : Item
{
    /// <summary>One of these comes out.</summary>
    [JsonProperty("drops", DefaultValueHandling = DefaultValueHandling.Include)]
    public WeightedList<DropData> Drops { get; set; } = [];
}

/// <summary>What may come out of a chest, and how likely it is.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class DropData : IWeightedListItem
{
    [JsonProperty("weight")]
    public int Weight { get; set; }

    /// <summary>Amounts by item id. A chest among them opens, too.</summary>
    [JsonProperty("items", DefaultValueHandling = DefaultValueHandling.Include)]
    public Dictionary<string, int> Items { get; set; } = [];
}
