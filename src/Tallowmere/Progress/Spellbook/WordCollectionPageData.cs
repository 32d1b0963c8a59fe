using Newtonsoft.Json;
using Tallowmere.Progress.Grants;

namespace Tallowmere.Progress.Spellbook;

/// <summary>A page of the spellbook: words to find, and what they are worth together.</summary>
public class WordCollectionPageData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>In lower case.</summary>
    [JsonProperty("words")] public List<string>? Words { get; set; }

    [JsonProperty("rewards")] public List<GrantData>? Rewards { get; set; }

    /// <summary>The key of what is written below the words.</summary>
    [JsonProperty("locKey")] public string? LocKey { get; set; }

    [JsonProperty("notif")] public string? Notif { get; set; }
}
