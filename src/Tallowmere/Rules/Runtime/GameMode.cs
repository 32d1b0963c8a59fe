using Newtonsoft.Json;

namespace Tallowmere.Rules.Runtime;

/// <summary>What a touch means just now. Content writes the names.</summary>
public enum GameMode { @default, bomb, bigbomb }

/// <summary>What touches submit in one game mode.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class GameModeData
{
    [JsonProperty("actions", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<TileSettingsAction> Actions { get; set; } = [];
}
