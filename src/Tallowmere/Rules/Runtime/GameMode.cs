using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>What a touch on a tile currently does. Content uses these names.</summary>
public enum GameMode { @default, bomb, bigbomb }

/// <summary>The user actions that touches submit in one game mode.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class GameModeData
{
    [JsonProperty("actions", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<TileSettingsAction> Actions { get; set; } = [];
}
