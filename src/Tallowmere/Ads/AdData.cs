using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.Ads;

/// <summary>A shop of the town that advertises.</summary>
public sealed class AdData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>Its name, and what it has to say.</summary>
    [JsonProperty("shop")] public string Shop { get; set; } = "";
    [JsonProperty("line")] public string Line { get; set; } = "";

    /// <summary>Who stands behind the counter.</summary>
    [JsonProperty("keeper")] public string? Keeper { get; set; }

    /// <summary>What lies on the shelves, from left to right, and the best of it, which stands on the counter.</summary>
    [JsonProperty("goods")] public string[] Goods { get; set; } = [];
    [JsonProperty("pride")] public string? Pride { get; set; }

    /// <summary>Whether that is still hot.</summary>
    [JsonProperty("steams")] public bool Steams { get; set; }

    /// <summary>Of the wall, above and below.</summary>
    [JsonProperty("topColor")] public string? TopColor { get; set; }
    [JsonProperty("lowColor")] public string? LowColor { get; set; }
}
