using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.Ads;

/// <summary>The record of an ad for a shop in the town.</summary>
public sealed class AdData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The name of the shop.</summary>
    [JsonProperty("shop")] public string Shop { get; set; } = "";
    /// <summary>The advertising text.</summary>
    [JsonProperty("line")] public string Line { get; set; } = "";

    /// <summary>The name of the shopkeeper, who is one of the townsfolk.</summary>
    [JsonProperty("keeper")] public string? Keeper { get; set; }

    /// <summary>The goods on the shelves, from left to right.</summary>
    [JsonProperty("goods")] public string[] Goods { get; set; } = [];
    /// <summary>The shop's best product, which is shown on the counter.</summary>
    [JsonProperty("pride")] public string? Pride { get; set; }

    /// <summary>Whether the product on the counter is hot and steams.</summary>
    [JsonProperty("steams")] public bool Steams { get; set; }

    /// <summary>The colour of the wall at the top.</summary>
    [JsonProperty("topColor")] public string? TopColor { get; set; }
    /// <summary>The colour of the wall at the bottom.</summary>
    [JsonProperty("lowColor")] public string? LowColor { get; set; }
}
