using Newtonsoft.Json;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.Progress.Grants;

public enum GrantType { Item, Page, CounterSet, CounterIncrement, ScriptableActionComplete, MinimumItem, Data }

/// <summary>An item, page or change of a counter that content grants to the player.</summary>
public class GrantData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    [JsonProperty("type")] public GrantType Type { get; set; }

    /// <summary>The id of the item or page, or the name of the counter.</summary>
    [JsonProperty("data")] public string? Data { get; set; }

    [JsonProperty("amount")] public int Amount { get; set; }

    [JsonProperty("requirements")] public List<RequirementData>? Requirements { get; set; }
}

/// <summary>A grant that was executed.</summary>
public class GrantResult
{
    public GrantType Type { get; set; }

    public string? Data { get; set; }

    public int Amount { get; set; }
}
