using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Collects the data of an event, in the order in which it is set. The builder can be used again after <see cref="Build"/>, and keeps its data.</summary>
public class TrackEventBuilder
{
    readonly string eventName = "";
    readonly string eventVersion = "";
    readonly OrderedDictionary<string, object?>? data;   // null if the name or the version is invalid
    bool highPriority;
    long? clientDeviceTs;

    public TrackEventBuilder(string eventName, string eventVersion)
    {
        if (Preconditions.NotNullOrEmpty(eventName, "eventName") & Preconditions.NotNullOrEmpty(eventVersion, "eventVersion"))
            (this.eventName, this.eventVersion, data) = (eventName, eventVersion, []);
    }

    public TrackEventBuilder HighPriority()
    {
        highPriority = true;
        return this;
    }

    /// <summary>Sets the time of the event in seconds since 1970. Null means the time at which the event is built.</summary>
    public TrackEventBuilder ClientDeviceTs(long? ts)
    {
        clientDeviceTs = ts;
        return this;
    }

    /// <summary>Sets a member. A member that exists keeps its position.</summary>
    public TrackEventBuilder Datum(string key, object? value)
    {
        if (Preconditions.NotNullOrEmpty(key, "key") && data is not null) data[key] = value;
        return this;
    }

    public TrackEventBuilder DatumIfSet(string key, string? value) => string.IsNullOrEmpty(value) ? this : Datum(key, value);

    public TrackEventBuilder DatumSetEmptyIfNotSet(string key, string? value) => Datum(key, value ?? "");

    // If asText is true, numbers and booleans are written as strings.

    public TrackEventBuilder DatumIfSet(string key, long? value, bool asText = false) => Put(key, value, asText);
    public TrackEventBuilder DatumIfSet(string key, double? value, bool asText = false) => Put(key, value, asText);
    public TrackEventBuilder DatumIfSet(string key, Snid? value, bool asText = false) => Put(key, (long?)value, asText);
    public TrackEventBuilder DatumIfSet(string key, ClientId? value, bool asText = false) => Put(key, (long?)value, asText);
    public TrackEventBuilder DatumIfSet(string key, Qid? value, bool asText = false) => Put(key, value?.Value, asText);
    public TrackEventBuilder DatumIfSet(string key, Pid? value, bool asText = false) => Put(key, value?.Value, asText);
    public TrackEventBuilder DatumIfSet(string key, Snuid? value) => value is { } snuid ? Datum(key, snuid.ToString()) : this;

    public TrackEventBuilder DatumIfSet(string key, bool? value, bool asText = false) =>
        value is not { } truth ? this : Datum(key, asText ? truth ? "true" : "false" : truth);

    /// <summary>Sets a date without its time. The default date is left out.</summary>
    public TrackEventBuilder DatumIfSet(string key, DateTime date) => date == default ? this : Datum(key, TrackUtils.DayOf(date));

    /// <summary>Returns null if the event has no data.</summary>
    public TrackEventBase? Build()
    {
        if (!Preconditions.True(data is { Count: > 0 }, "track data is valid")) return null;

        data![TrackServiceConstants.ClientDeviceTs] = clientDeviceTs ?? TimeUtil.CurrentTimestamp();
        return new TrackEvent(eventName, eventVersion, Json.Serialize(data), highPriority);
    }

    TrackEventBuilder Put(string key, IFormattable? value, bool asText) =>
        value is null ? this : Datum(key, asText ? StringUtil.ToStringInvariant(value) : value);
}
