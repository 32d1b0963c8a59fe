using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;

namespace Quarro.Qdk.Services.Track;

/// <summary>A track call as the members of a JSON object, without its braces. If it is invalid, it has no type and no members.</summary>
public class JsonTrackCall : TrackCallBase, IEquatable<JsonTrackCall>
{
    public JsonTrackCall(JsonFragment json, string type, TrackCallTag tag = TrackCallTag.None)
    {
        var isSound = Preconditions.NotNull(json, "json") & Preconditions.True(!string.IsNullOrEmpty(type), "!string.IsNullOrEmpty(type)")
            && Preconditions.True(json.AsSpan() is [] or ['"', ..], "serializedData is valid");
        Json = isSound ? json : new();
        if (isSound) (TrackType, Tag) = (type, tag);
    }

    public JsonTrackCall(JsonFragment json, string type, string? batchUuid, int batchIndex, TrackCallTag tag = TrackCallTag.None) : this(json, type, tag)
    {
        if (Preconditions.NotNullOrEmpty(batchUuid, "batchUuid") & Preconditions.True(batchIndex >= 0, "batchIndex >= 0"))
            (BatchUuid, BatchIndex) = (batchUuid, batchIndex);
    }

    public JsonFragment Json { get; }

    public override string SerializeData() => Json.ToString();

    public override string ToString() => SerializeData();

    /// <summary>Whether both have the same type and members. Their batches are not compared.</summary>
    public bool Equals(JsonTrackCall? other) => other is not null && TrackType == other.TrackType && Json.Equals(other.Json);

    public override bool Equals(object? obj) => Equals(obj as JsonTrackCall);

    public override int GetHashCode() => Json.GetHashCode();

    public static bool operator ==(JsonTrackCall? a, JsonTrackCall? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(JsonTrackCall? a, JsonTrackCall? b) => !(a == b);
}
