using Newtonsoft.Json;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.Progress.Quests;

/// <summary>Quests of which some are drawn each day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestSetData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    [JsonProperty("questsPerDay")] public int QuestsPerDay { get; set; }

    [JsonProperty("quests")] public List<QuestConfig>? Quests { get; set; }

    /// <summary>When the set is one of those that a day can have.</summary>
    [JsonProperty("requirements")] public RequirementSetData? Requirements { get; set; }
}

/// <summary>A kind of quest.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestConfig : IModel
{
    public string? ModelId { get; set; }

    /// <summary>The counter that it watches. A placeholder in braces stands for what was drawn as its target.</summary>
    [JsonProperty("counter")] public string? Counter { get; set; }

    [JsonProperty("checkType")] public CheckType CheckType { get; set; }

    /// <summary>What it says to the player, with places for the target and its amount.</summary>
    [JsonProperty("locKey")] public string? LocKey { get; set; }

    /// <summary>How likely it is among the others, as are targets and rewards among theirs.</summary>
    [JsonProperty("weight")] public float Weight { get; set; }

    [JsonProperty("targets")] public List<QuestTargetConfig>? Targets { get; set; }

    /// <summary>When it can be drawn.</summary>
    [JsonProperty("requirements")] public RequirementSetData? Requirements { get; set; }

    [JsonProperty("rewards")] public List<QuestRewardConfig>? Rewards { get; set; }
}

/// <summary>What a quest can be about, and how much of it.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestTargetConfig : IModel
{
    public string? ModelId { get; set; }

    /// <summary>The id of an item, or another word for the counter's name.</summary>
    [JsonProperty("target")] public string? Target { get; set; }

    [JsonProperty("weight")] public float Weight { get; set; }

    /// <summary>The amounts, if there are any; else one from the least to just below the most.</summary>
    [JsonProperty("amounts")] public int[]? Amounts { get; set; }
    [JsonProperty("min")] public int Min { get; set; }
    [JsonProperty("max")] public int Max { get; set; }
}

[JsonObject(MemberSerialization.OptIn)]
public class QuestRewardConfig : IModel
{
    public string? ModelId { get; set; }

    [JsonProperty("reward")] public GrantData? Reward { get; set; }

    [JsonProperty("weight")] public float Weight { get; set; }
}
