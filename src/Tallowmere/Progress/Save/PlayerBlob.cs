using Newtonsoft.Json;

namespace Tallowmere.Progress.Save;

/// <summary>A saved player, as it is stored locally and in the cloud: the JSON of the state, with metadata.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerBlob
{
    [JsonProperty("data")]
    public byte[]? Data { get; set; }

    [JsonProperty("compressed")]
    public bool IsCompressed { get; set; }

    [JsonProperty("uncompressed-size")]
    public int UncompressedSize { get; set; }

    [JsonProperty("checksum")]
    public string? Checksum { get; set; }
}

/// <summary>Why the player could not be saved or loaded.</summary>
public enum PlayerError { Unknown, InternalError, SerializationFailed, DeserializationFailed, BlobDoesNotExist, VersionMismatch }
