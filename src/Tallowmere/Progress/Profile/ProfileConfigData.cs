using Newtonsoft.Json;
using Tallowmere.Util;

namespace Tallowmere.Progress.Profile;

/// <summary>The parts of random player names, and the pictures of players.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ProfileConfigData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The first parts of names.</summary>
    [JsonProperty("names1", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names1 { get; set; } = [];
    /// <summary>The middle parts of names.</summary>
    [JsonProperty("names2", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names2 { get; set; } = [];
    /// <summary>The last parts of names.</summary>
    [JsonProperty("names3", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names3 { get; set; } = [];

    [JsonProperty("icons", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Icons { get; set; } = [];
    /// <summary>Icons that new players do not get any more, but that earlier players have.</summary>
    [JsonProperty("earlierIcons", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> EarlierIcons { get; set; } = [];

    public string GenerateRandomName(QRandom rand)
    {
        var (first, middle, last) = (Pick(Names1, rand), Pick(Names2, rand), Pick(Names3, rand));   // drawn in this order
        return first + middle + last;
    }

    public string? GetRandomIcon(QRandom rand) => Pick(Icons, rand);

    static string? Pick(List<string> from, QRandom rand) => from.Count == 0 ? null : from[rand.Next(from.Count)];
}
