/*
 * Holds the "gameModifiers" part of a ruleset's JSON as plain data: for each of three screens a
 * map from slot names to widget settings, which can include those of an animated text. The strings
 * in the attributes are the names that content uses, so changing one breaks existing rulesets,
 * while renaming the C# property does not. RulesetCheck does not look into these settings.
 */
using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>The counter widgets on the screens before, during and after a level, by the names of their slots.</summary>
public class GameModifiers
{
    [JsonProperty("levelInfo")] public Dictionary<string, GameModifierData>? LevelInfo { get; set; }
    [JsonProperty("gameScreen")] public Dictionary<string, GameModifierData>? GameScreen { get; set; }
    [JsonProperty("gameOver")] public Dictionary<string, GameModifierData>? GameOver { get; set; }
}

/// <summary>The settings of a counter widget.</summary>
public class GameModifierData
{
    [JsonProperty("disabled")] public bool Disabled { get; set; }
    [JsonProperty("icon")] public string? IconPath { get; set; }
    /// <summary>
    /// Null if the JSON leaves it out, which differs from an empty list.
    /// </summary>
    [JsonProperty("counterValues")] public List<string>? CounterValues { get; set; }
    [JsonProperty("counterLoc")] public string? CounterLoc { get; set; }
    [JsonProperty("labelLoc")] public string? LabelLoc { get; set; }
    [JsonProperty("counterTextController")] public CounterTextControllerData? CounterTextController { get; set; }
}

/// <summary>The settings of an animated counter text.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class CounterTextControllerData
{
    /// <summary>
    /// This class is opt-in: a new property is read only if it has a JsonProperty attribute, unlike
    /// in the two classes above.
    /// </summary>
    [JsonProperty("counterName")] public string? CounterName { get; set; }
    [JsonProperty("template")] public string? Template { get; set; }
    [JsonProperty("counterNames")] public List<string>? CounterNames { get; set; }
    /// <summary>
    /// A threshold that is left out reads as 0, just like one written as 0.
    /// </summary>
    [JsonProperty("lowerThreshold")] public int LowerThreshold { get; set; }
    [JsonProperty("lowerThresholdColorHex")] public string? LowerThresholdColorHex { get; set; }
    [JsonProperty("lowerThresholdColorSoundETID")] public string? LowerThresholdColorSoundETID { get; set; }
    [JsonProperty("bounceOnIncrease")] public bool BounceOnIncrease { get; set; }
    [JsonProperty("increaseColor")] public string? IncreaseColor { get; set; }
}
