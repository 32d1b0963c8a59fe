using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>Global settings of the game.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TuningData : IModel
{
    public const string ModelKey = "e_tuning";

    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    /// <summary>The version of the terms of service that the player must have accepted.</summary>
    [JsonProperty("termsOfServiceVersion")]
    public int TermsOfServiceVersion { get; set; }

    /// <summary>The settings of the studio that makes the game.</summary>
    [JsonProperty("fernholtSettings")]
    public CompanyData? FernholtData { get; set; }

    /// <summary>The settings of the game's publisher.</summary>
    [JsonProperty("quarroIncSettings")]
    public CompanyData? QuarroIncData { get; set; }

    /// <summary>The duration in seconds.</summary>
    [JsonProperty("musicFadeOutTime")]
    public int MusicFadeOutTime { get; set; }

    /// <summary>The duration in seconds.</summary>
    [JsonProperty("musicFadeInTime")]
    public int MusicFadeInTime { get; set; }

    /// <summary>The music's volume when it has faded in.</summary>
    [JsonProperty("musicMaxVolume")]
    public int MusicMaxVolume { get; set; }

    /// <summary>The length of a pause, in seconds, after which the game restarts.</summary>
    [JsonProperty("sessionTimeoutSeconds")]
    public int sessionTimeoutSeconds { get; set; }

    /// <summary>The lowest version of the game that may be played, such as "1.10.0".</summary>
    [JsonProperty("lowestAcceptableVersion")]
    public string? lowestVersion { get; set; }
}
