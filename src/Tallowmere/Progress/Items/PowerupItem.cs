using Newtonsoft.Json;

namespace Tallowmere.Progress.Items;

/// <summary>An item that is used in a level.</summary>
public class PowerupItem : Item
{
    /// <summary>The user action that its button submits.</summary>
    [JsonProperty("gameAction")] public string? GameAction { get; set; }

    /// <summary>The position of its button among the power-ups.</summary>
    [JsonProperty("trayOrder")] public int TrayOrder { get; set; }

    /// <summary>The id of the sound that its button plays.</summary>
    [JsonProperty("activateSound")] public string? ActivateSound { get; set; }
}
