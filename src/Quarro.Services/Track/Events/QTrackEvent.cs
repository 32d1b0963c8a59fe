namespace Quarro.Qdk.Services.Track;

/// <summary>An event of a known kind, which knows its name and what it tells.</summary>
public abstract class QTrackEvent
{
    public abstract TrackEventBase? ToTrackEvent();
}
