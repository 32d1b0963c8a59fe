using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>The tileset of a ruleset, and the user actions that touches on tiles submit.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TileSettings
{
    [JsonProperty("tileset")] public string? Tileset { get; set; }
    [JsonProperty("standard")] public string? Standard { get; set; }
    [JsonProperty("valid")] public string? Valid { get; set; }
    [JsonProperty("invalid")] public string? Invalid { get; set; }

    [JsonProperty("actions", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<TileSettingsAction> Actions { get; set; } = [];

    /// <summary>Together with <see cref="actionType"/>, a short form for one more entry in <see cref="Actions"/>.</summary>
    [JsonProperty("actionName")] public string? actionName { get; set; }
    [JsonProperty("actionType")] public string? actionType { get; set; }

    [JsonProperty("modes", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public Dictionary<GameMode, GameModeData> GameModes { get; set; } = [];

    /// <summary>Finds the first action for a type of touch ("tap" or "drag").</summary>
    public bool TryGetTileAction(string tileActionType, [NotNullWhen(true)] out TileSettingsAction? action)
    {
        action = Actions.Find(a => a.ActionType == tileActionType);
        return action is not null;
    }
}
