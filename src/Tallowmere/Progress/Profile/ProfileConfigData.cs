using Newtonsoft.Json;
using Tallowmere.Util;

namespace Tallowmere.Progress.Profile;

/// <summary>Of what names are put together, and which pictures go with them.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ProfileConfigData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The beginnings, middles and ends of names.</summary>
    [JsonProperty("names1", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names1 { get; set; } = [];
    [JsonProperty("names2", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names2 { get; set; } = [];
    [JsonProperty("names3", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Names3 { get; set; } = [];

    [JsonProperty("icons", DefaultValueHandling = DefaultValueHandling.Ignore)] public List<string> Icons { get; set; } = [];

    public string GenerateRandomName(QRandom rand)
    {
        var (first, middle, last) = (Pick(Names1, rand), Pick(Names2, rand), Pick(Names3, rand));   // drawn in this order
        return first + middle + last;
    }

    public string? GetRandomIcon(QRandom rand) => Pick(Icons, rand);

    static string? Pick(List<string> from, QRandom rand) => from.Count == 0 ? null : from[rand.Next(from.Count)];
}
