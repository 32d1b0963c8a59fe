namespace Quarro.Qdk.Services.Track;

/// <summary>The base of events of a known type. Derived classes define the name and the data.</summary>
public abstract class QTrackEvent
{
    public abstract TrackEventBase? ToTrackEvent();
}
