using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>Where players may be asked whether the game may follow them.</summary>
public enum ATTPopupLocation { Never, Loading, Level }

/// <summary>Numbers by which the whole game is tuned.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TuningData : IModel
{
    public const string ModelKey = "e_tuning";

    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    /// <summary>Seconds.</summary>
    [JsonProperty("musicFadeOutTime")]
    public int MusicFadeOutTime { get; set; }

    /// <summary>Seconds.</summary>
    [JsonProperty("musicFadeInTime")]
    public int MusicFadeInTime { get; set; }

    /// <summary>The music's volume when it has faded in.</summary>
    [JsonProperty("musicMaxVolume")]
    public int MusicMaxVolume { get; set; }
}
