namespace Quarro.Qdk.Services.Track;

/// <summary>A count event with one value that describes the game or the device. It is reported when a run begins or the game returns to the foreground.</summary>
public abstract class QTrackAppLoadMetaData(string eventName, string eventVersion) : QTrackEvent
{
    public string? Counter { get; set; }
    public virtual long? Value { get; set; }
    public string? Kingdom { get; set; }
    public string? Phylum { get; set; }

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder(eventName, eventVersion)
        .DatumIfSet(TrackServiceConstants.Counter, Counter)
        .DatumIfSet(TrackServiceConstants.Value, Value)
        .DatumIfSet(TrackServiceConstants.Kingdom, Kingdom)
        .DatumIfSet(TrackServiceConstants.Phylum, Phylum)
        .Build();
}
