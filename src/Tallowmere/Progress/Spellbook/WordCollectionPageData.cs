using Newtonsoft.Json;
using Tallowmere.Progress.Grants;

namespace Tallowmere.Progress.Spellbook;

/// <summary>A page of the spellbook: words to find, and the rewards for finding all of them.</summary>
public class WordCollectionPageData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The words, in lower case.</summary>
    [JsonProperty("words")] public List<string>? Words { get; set; }

    [JsonProperty("rewards")] public List<GrantData>? Rewards { get; set; }

    /// <summary>The key of the page's story text.</summary>
    [JsonProperty("locKey")] public string? LocKey { get; set; }

    [JsonProperty("notif")] public string? Notif { get; set; }
}
