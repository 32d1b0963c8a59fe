/*
 * Writes a job in one of two layouts, depending on whether it holds a track call, and picks the
 * matching reader by the version when the text comes back. Deserialize gets the part after the
 * comma as a separate argument and splits it at the bar; ReadCall and ReadEvent then rebuild the
 * job from the JSON members. The key constants are shared by both directions, so changing one
 * makes stored lines unreadable for that member.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Converts track calls and track events to lines of text and back. A line is a JSON object, a comma, the type of a track call (empty for
/// events), a bar and the version of the format. Lines without a version are of the oldest format, in which the JSON object is the track
/// call itself.
/// </summary>
public sealed class TrackJobSerializer : IJobSerializer<TrackEventBase>
{
    const string Version1 = "v1";   // track calls
    const string Version2 = "v2";   // track events
    const string KeyTrackCall = "trackCall";
    const string KeyTrackEvent = "trackEvent";
    const string KeyEventName = "eventName";
    const string KeyEventVersion = "eventVersion";
    const string KeyIsHighPriorityEvent = "isHPEvent";
    const string KeyBatchUuid = "bUuid";
    const string KeyBatchIndex = "bIndex";
    const string KeyTag = "tag";
    const char AdditionalAttributesDelimiter = '|';

    readonly TrackCallFactoryBase trackCallFactory = null!;

    public TrackJobSerializer(TrackCallFactoryBase trackCallFactory)
    {
        if (Preconditions.NotNull(trackCallFactory, "trackCallFactory")) this.trackCallFactory = trackCallFactory;
    }

    /// <summary>
    /// A track call of type "event" ends in ",event|v1", a track event in ",|v2". A null job gives
    /// an empty string.
    /// </summary>
    public string Serialize(TrackEventBase job)
    {
        if (!Preconditions.NotNull(job, "job")) return "";

        var members = new Dictionary<string, object?>();
        if (job.TrackCall is { } call)
        {
            members[KeyTrackCall] = call.SerializeData();
            PutBatch(call.BatchUuid, call.BatchIndex);
            if (call.Tag != TrackCallTag.None) members[KeyTag] = (int)call.Tag;
            return $"{Json.Serialize(members)},{call.TrackType}{AdditionalAttributesDelimiter}{Version1}";
        }

        members[KeyEventName] = job.EventName;
        members[KeyEventVersion] = job.EventVersion;
        members[KeyIsHighPriorityEvent] = job.HighPriority;
        members[KeyTrackEvent] = job.SerializeData();
        PutBatch(job.BatchUuid, job.BatchIndex);
        return $"{Json.Serialize(members)},{AdditionalAttributesDelimiter}{Version2}";

        // Writes both members or neither, which is what HasBatch expects when reading.
        void PutBatch(string? uuid, int index)
        {
            if (!string.IsNullOrEmpty(uuid)) (members[KeyBatchUuid], members[KeyBatchIndex]) = (uuid, index);
        }
    }

    public TrackEventBase? Deserialize(string data, string additional)
    {
        // The single & evaluates both checks, so two null arguments are both reported.
        if (!(Preconditions.NotNull(data, "data") & Preconditions.NotNull(additional, "additional"))) return null;

        // "event" gives one part and is read as the oldest format, "event|v1" gives a type and a
        // version, and "|v2" an empty type and a version. "event|v3" reaches the arm for invalid
        // versions, which must stay below the known ones.
        return additional.Split(AdditionalAttributesDelimiter) switch
        {
            [var type] => Wrap(trackCallFactory.FromString(data, type, TrackCallTag.None)),
            [var type, Version1] => Read(data, "Json.Deserialize(v1/data) is Dictionary<string, object>") is { } members ? ReadCall(members, type) : null,
            [_, Version2] => Read(data, "Json.Deserialize(v2/data) is Dictionary<string, object>") is { } members ? ReadEvent(members) : null,
            [_, var version] => Refuse("invalid version; expected = {0} or {1}, actual = {2}", Version1, Version2, version),
            var parts => Refuse("invalid additional attributes count; expected = 1 or 2, actual = {0}", parts.Length),
        };
    }

    static Dictionary<string, object?>? Read(string data, string check) =>
        Json.DeserializeObject(data, out _) is var members && Preconditions.True(members is not null, check) ? members : null;

    /// <summary>
    /// Missing members fall back to an empty call and a tag of 0, so lines written without a tag
    /// can be read. The batch identity is passed on just when it is complete.
    /// </summary>
    TrackEventBase? ReadCall(Dictionary<string, object?> members, string type)
    {
        var (call, tag) = (CollectionsUtil.GetString(members, KeyTrackCall, ""), (TrackCallTag)CollectionsUtil.GetInt(members, KeyTag, 0));
        return Wrap(HasBatch(members, out var uuid, out var index)
            ? trackCallFactory.FromString(call, type, uuid, index, tag)
            : trackCallFactory.FromString(call, type, tag));
    }

    static TrackEvent? ReadEvent(Dictionary<string, object?> members)
    {
        // The stored text holds the members without the outer braces, which are added here: "a":1
        // becomes {"a":1}, and a missing member becomes {}.
        var read = new TrackEvent(
            CollectionsUtil.GetString(members, KeyEventName, ""), CollectionsUtil.GetString(members, KeyEventVersion, ""),
            $"{{{CollectionsUtil.GetString(members, KeyTrackEvent, "")}}}", CollectionsUtil.GetBool(members, KeyIsHighPriorityEvent, false));
        if (HasBatch(members, out var uuid, out var index)) read.BatchUuidAndIndex(uuid, index);
        return read.EventName is null ? null : read;
    }

    /// <summary>
    /// The default of -1 makes a missing index fail the test below, while 0 is a valid index.
    /// </summary>
    static bool HasBatch(Dictionary<string, object?> members, out string uuid, out int index)
    {
        (uuid, index) = (CollectionsUtil.GetString(members, KeyBatchUuid, ""), CollectionsUtil.GetInt(members, KeyBatchIndex, -1));
        return uuid != "" && index >= 0;
    }

    /// <summary>Returns null for an invalid track call, which has no type.</summary>
    static TrackEvent? Wrap(TrackCallBase? call) => call?.TrackType is null ? null : new(call);

    /// <summary>
    /// Reports the reason through a failed precondition and returns null, typed so that it can
    /// serve as an arm of the switch in Deserialize.
    /// </summary>
    static TrackEventBase? Refuse(string reason, params object?[] arguments)
    {
        Preconditions.True(false, reason, arguments);
        return null;
    }
}
