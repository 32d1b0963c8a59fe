using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.App.Audio;

/// <summary>The record of a sound or a piece of music.</summary>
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

/// <summary>A reference to a sound from another record, with the variation of its pitch.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class SoundEffectData
{
    /// <summary>The id of the <see cref="AudioData"/>.</summary>
    [JsonProperty("soundETID")]
    public string? SoundEffectEtid { get; set; }

    /// <summary>The largest deviation of the pitch factor in either direction.</summary>
    [JsonProperty("pitchVariation")]
    public float PitchVariation { get; set; }
}
