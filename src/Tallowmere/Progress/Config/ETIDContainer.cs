using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>Names another record.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ETIDContainer
{
    [JsonProperty("eTID")]
    public string? eTID { get; set; }

    /// <summary>For people.</summary>
    [JsonProperty("name")]
    public string? Name { get; set; }
}
