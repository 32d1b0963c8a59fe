using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;

namespace Quarro.Qdk.Services.Track;

/// <summary>An event whose data is the members of a JSON object, without its braces. An invalid event has no name.</summary>
public class TrackEvent : TrackEventBase, IEquatable<TrackEvent>
{
    /// <param name="serializedData">The data as a JSON object.</param>
    public TrackEvent(string eventName, string eventVersion, string serializedData, bool highPriority)
    {
        (BatchUuid, BatchIndex) = ("", -1);
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(eventName, "eventName");
        checks.NotNullOrEmpty(eventVersion, "eventVersion");
        checks.True(TryReadMembers(serializedData, out var data), "serializedData is valid");
        Data = data;
        if (checks.IsSuccessful) (EventName, EventVersion, HighPriority) = (eventName, eventVersion, highPriority);
    }

    /// <summary>Wraps a track call, so that it can be sent as an event.</summary>
    public TrackEvent(TrackCallBase trackCall)
    {
        if (!Preconditions.NotNull(trackCall, "trackCall"))
        {
            Data = new();
            return;
        }

        Data = ((JsonTrackCall)trackCall).Json;
        EventName = trackCall.TrackType;
        EventVersion = "";
        TrackCall = trackCall;
        BatchUuid = trackCall.BatchUuid;
        BatchIndex = trackCall.BatchIndex;
    }

    public JsonFragment Data { get; }

    /// <summary>Sets the batch id and the index of the event, and also those of its track call.</summary>
    public void BatchUuidAndIndex(string uuid, int index)
    {
        (BatchUuid, BatchIndex) = (uuid, index);
        if (TrackCall is not null) (TrackCall.BatchUuid, TrackCall.BatchIndex) = (uuid, index);
    }

    /// <summary>Returns a copy without a batch id, for an event that is logged again: with the same id, the service would ignore it as a duplicate.</summary>
    internal TrackEvent CopyWithoutBatch() => TrackCall is { } call
        ? new(new JsonTrackCall(new(SerializeData(), false), call.TrackType!, call.Tag))
        : new(EventName!, EventVersion!, $"{{{Data}}}", HighPriority);

    public override string SerializeData() => Data.ToString();

    public override string ToString() => SerializeData();

    /// <summary>Whether both have the same name, version and data. Their batches are not compared.</summary>
    public bool Equals(TrackEvent? other) =>
        ReferenceEquals(this, other)
        || other is not null && EventName == other.EventName && EventVersion == other.EventVersion && Data.Equals(other.Data);

    public override bool Equals(object? obj) => obj?.GetType() == GetType() && Equals((TrackEvent)obj);

    public override int GetHashCode() =>
        unchecked((Data.GetHashCode() * 397 ^ (EventName?.GetHashCode() ?? 0)) * 397 ^ (EventVersion?.GetHashCode() ?? 0));

    public static bool operator ==(TrackEvent? a, TrackEvent? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(TrackEvent? a, TrackEvent? b) => !(a == b);

    /// <summary>Parses a JSON object. Returns false if it is invalid: the service would refuse all events that are sent together with it.</summary>
    static bool TryReadMembers(string? text, out JsonFragment members)
    {
        members = new();
        if (text is not ['{', .., '}']) return false;
        return TrackUtils.TryRead(text[1..^1], out members);
    }
}
