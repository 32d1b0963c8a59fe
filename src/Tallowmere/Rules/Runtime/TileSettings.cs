using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>What a touch means just now. Content writes the names.</summary>
public enum GameMode { @default, bomb, bigbomb }

/// <summary>A drag in progress.</summary>
public sealed class DragState
{
    /// <summary>Whether it selects the tiles it passes over, or deselects them.</summary>
    public bool Selecting { get; set; }
}

/// <summary>The user action that a kind of touch submits.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TileSettingsAction
{
    [JsonProperty("actionName")] public string? ActionName { get; set; }

    /// <summary>"tap" or "drag".</summary>
    [JsonProperty("actionType")] public string? ActionType { get; set; }
}

/// <summary>What touches submit in one game mode.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class GameModeData
{
    [JsonProperty("actions", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<TileSettingsAction> Actions { get; set; } = [];
}

/// <summary>How a ruleset is tied to the board: its tileset, and what touches submit.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TileSettings
{
    [JsonProperty("tileset")] public string? Tileset { get; set; }
    [JsonProperty("standard")] public string? Standard { get; set; }
    [JsonProperty("valid")] public string? Valid { get; set; }
    [JsonProperty("invalid")] public string? Invalid { get; set; }

    [JsonProperty("actions", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<TileSettingsAction> Actions { get; set; } = [];

    /// <summary>With <see cref="actionType"/>, the short form for one more action.</summary>
    [JsonProperty("actionName")] public string? actionName { get; set; }
    [JsonProperty("actionType")] public string? actionType { get; set; }

    [JsonProperty("modes", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public Dictionary<GameMode, GameModeData> GameModes { get; set; } = [];

    /// <summary>The first action of a kind of touch.</summary>
    public bool TryGetTileAction(string tileActionType, [NotNullWhen(true)] out TileSettingsAction? action)
    {
        action = Actions.Find(a => a.ActionType == tileActionType);
        return action is not null;
    }
}

/// <summary>The counter widgets of the screens around a level, each by the name of its slot.</summary>
public class GameModifiers
{
    [JsonProperty("levelInfo")] public Dictionary<string, GameModifierData>? LevelInfo { get; set; }
    [JsonProperty("gameScreen")] public Dictionary<string, GameModifierData>? GameScreen { get; set; }
    [JsonProperty("gameOver")] public Dictionary<string, GameModifierData>? GameOver { get; set; }
}

/// <summary>One counter widget.</summary>
public class GameModifierData
{
    [JsonProperty("disabled")] public bool Disabled { get; set; }
    [JsonProperty("icon")] public string? IconPath { get; set; }
    [JsonProperty("counterValues")] public List<string>? CounterValues { get; set; }
    [JsonProperty("counterLoc")] public string? CounterLoc { get; set; }
    [JsonProperty("labelLoc")] public string? LabelLoc { get; set; }
    [JsonProperty("counterTextController")] public CounterTextControllerData? CounterTextController { get; set; }
}

/// <summary>How an animated counter text behaves.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class CounterTextControllerData
{
    [JsonProperty("counterName")] public string? CounterName { get; set; }
    [JsonProperty("template")] public string? Template { get; set; }
    [JsonProperty("counterNames")] public List<string>? CounterNames { get; set; }
    [JsonProperty("lowerThreshold")] public int LowerThreshold { get; set; }
    [JsonProperty("lowerThresholdColorHex")] public string? LowerThresholdColorHex { get; set; }
    [JsonProperty("lowerThresholdColorSoundETID")] public string? LowerThresholdColorSoundETID { get; set; }
    [JsonProperty("bounceOnIncrease")] public bool BounceOnIncrease { get; set; }
    [JsonProperty("increaseColor")] public string? IncreaseColor { get; set; }
}
