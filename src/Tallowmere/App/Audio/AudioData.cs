using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.App.Audio;

/// <summary>A sound or a piece of music, by the id under which the game asks for it.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class AudioData : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    [JsonProperty("audioClipPath")]
    public string? AudioClipPath { get; set; }

    /// <summary>Whether the music is lowered while the sound is played.</summary>
    [JsonProperty("ducksMusic")]
    public bool DucksMusic { get; set; }
}

/// <summary>A sound as something else plays it.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class SoundEffectData
{
    /// <summary>The id of the <see cref="AudioData"/>.</summary>
    [JsonProperty("soundETID")]
    public string? SoundEffectEtid { get; set; }

    /// <summary>How far the pitch may stray to either side.</summary>
    [JsonProperty("pitchVariation")]
    public float PitchVariation { get; set; }
}
