using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>An event of the catalogue, whose name and version say how its data are to be read.</summary>
public abstract class CatalogEvent(string eventName, string eventVersion = "1.0.0") : QTrackEvent
{
    /// <summary>When it happened, in seconds since 1970; now when nobody says.</summary>
    public long? ClientDeviceTs { get; set; }

    public sealed override TrackEventBase? ToTrackEvent() => Tell(new(eventName, eventVersion)).ClientDeviceTs(ClientDeviceTs).Build();

    /// <summary>Adds the data, in the order in which they are sent.</summary>
    protected abstract TrackEventBuilder Tell(TrackEventBuilder data);
}
