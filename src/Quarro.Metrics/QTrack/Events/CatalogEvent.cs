using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>An event of the event catalogue. Its name and version determine the format of its data.</summary>
public abstract class CatalogEvent(string eventName, string eventVersion = "1.0.0") : QTrackEvent
{
    /// <summary>When the event happened, in seconds since 1970. Null means the time at which <see cref="ToTrackEvent"/> is called.</summary>
    public long? ClientDeviceTs { get; set; }

    public sealed override TrackEventBase? ToTrackEvent() => AddData(new(eventName, eventVersion)).ClientDeviceTs(ClientDeviceTs).Build();

    /// <summary>Adds the data, in the order in which they are sent.</summary>
    protected abstract TrackEventBuilder AddData(TrackEventBuilder data);
}
