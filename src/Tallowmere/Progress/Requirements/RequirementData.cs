using Newtonsoft.Json;

namespace Tallowmere.Progress.Requirements;

public enum RequirementType { Or, Not, Item, Counter, FeatureUnlocked, ScriptableActionComplete, Timed }

public enum CheckType { Equal, GreaterThan, GreaterThanOrEqual, LessThan, LessThanOrEqual }

/// <summary>A condition on the player's progress.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class RequirementData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    [JsonProperty("requirementType")] public RequirementType RequirementType { get; set; }

    [JsonProperty("checkType")] public CheckType CheckType { get; set; }

    /// <summary>The id of the item or scripted action, or the name of the counter.</summary>
    [JsonProperty("checkSubject")] public string? CheckSubject { get; set; }

    [JsonProperty("checkAmount")] public int CheckAmount { get; set; }

    /// <summary>The conditions that are combined by Or, or negated by Not.</summary>
    [JsonProperty("requirements")] public List<RequirementData>? Requirements { get; set; }
}

/// <summary>The conditions under which something is shown, unlocked and active, and its cost. All conditions of a list must be met.</summary>
public class RequirementSetData : IModel
{
    public string? ModelId { get; set; }

    [JsonProperty("visible")] public List<RequirementData>? Visible { get; set; }

    [JsonProperty("unlock")] public List<RequirementData>? Unlock { get; set; }

    [JsonProperty("active")] public List<RequirementData>? Active { get; set; }

    [JsonProperty("cost")] public List<RequirementData>? Cost { get; set; }
}
