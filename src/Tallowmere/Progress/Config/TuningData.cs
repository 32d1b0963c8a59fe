using Newtonsoft.Json;

namespace Tallowmere.Progress.Config;

/// <summary>Numbers by which the whole game is tuned.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class TuningData : IModel
{
    public const string ModelKey = "e_tuning";

    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    /// <summary>The terms that the player must have accepted.</summary>
    [JsonProperty("termsOfServiceVersion")]
    public int TermsOfServiceVersion { get; set; }

    /// <summary>The studio.</summary>
    [JsonProperty("fernholtSettings")]
    public CompanyData? FernholtData { get; set; }

    /// <summary>The publisher.</summary>
    [JsonProperty("quarroIncSettings")]
    public CompanyData? QuarroIncData { get; set; }

    /// <summary>Seconds.</summary>
    [JsonProperty("musicFadeOutTime")]
    public int MusicFadeOutTime { get; set; }

    /// <summary>Seconds.</summary>
    [JsonProperty("musicFadeInTime")]
    public int MusicFadeInTime { get; set; }

    /// <summary>The music's volume when it has faded in.</summary>
    [JsonProperty("musicMaxVolume")]
    public int MusicMaxVolume { get; set; }

    /// <summary>After a pause of so many seconds the game begins anew.</summary>
    [JsonProperty("sessionTimeoutSeconds")]
    public int sessionTimeoutSeconds { get; set; }

    /// <summary>The oldest build that may play, its numbers with dots between them.</summary>
    [JsonProperty("lowestAcceptableVersion")]
    public string? lowestVersion { get; set; }
}
