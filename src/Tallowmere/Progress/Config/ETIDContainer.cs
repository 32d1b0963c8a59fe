using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>A reference to another record, by its id.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ETIDContainer
{
    [JsonProperty("eTID")]
    public string? eTID { get; set; }

    /// <summary>A readable name for designers.</summary>
    [JsonProperty("name")]
    public string? Name { get; set; }
}
