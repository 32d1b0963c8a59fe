using Newtonsoft.Json;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Requirements;

namespace Tallowmere.Progress.Quests;

/// <summary>A set of quests, some of which are drawn each day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestSetData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    [JsonProperty("questsPerDay")] public int QuestsPerDay { get; set; }

    [JsonProperty("quests")] public List<QuestConfig>? Quests { get; set; }

    /// <summary>The conditions for the set. It can be chosen for a day if those under "active" are met.</summary>
    [JsonProperty("requirements")] public RequirementSetData? Requirements { get; set; }
}

/// <summary>The definition of a quest. Its target and its reward are drawn from lists.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestConfig : IModel
{
    public string? ModelId { get; set; }

    /// <summary>The counter that measures the progress. A placeholder in braces is replaced by the drawn target.</summary>
    [JsonProperty("counter")] public string? Counter { get; set; }

    [JsonProperty("checkType")] public CheckType CheckType { get; set; }

    /// <summary>The task as text for the player, with placeholders for the target and the amount.</summary>
    [JsonProperty("locKey")] public string? LocKey { get; set; }

    /// <summary>The weight of the quest in the draw.</summary>
    [JsonProperty("weight")] public float Weight { get; set; }

    [JsonProperty("targets")] public List<QuestTargetConfig>? Targets { get; set; }

    /// <summary>The conditions for the quest. It can be drawn if those under "unlock" are met.</summary>
    [JsonProperty("requirements")] public RequirementSetData? Requirements { get; set; }

    [JsonProperty("rewards")] public List<QuestRewardConfig>? Rewards { get; set; }
}

/// <summary>A possible target of a quest, with the amounts that it can have.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestTargetConfig : IModel
{
    public string? ModelId { get; set; }

    /// <summary>An item id or another text, which becomes a part of the counter's name.</summary>
    [JsonProperty("target")] public string? Target { get; set; }

    [JsonProperty("weight")] public float Weight { get; set; }

    /// <summary>The possible amounts. If there are none, an amount from <see cref="Min"/> up to, but not including, <see cref="Max"/> is drawn.</summary>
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
