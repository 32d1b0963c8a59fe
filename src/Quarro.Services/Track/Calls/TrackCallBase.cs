namespace Quarro.Qdk.Services.Track;

/// <summary>What else is known of a report.</summary>
[Flags]
public enum TrackCallTag
{
    None = 0,

    /// <summary>Tells of the reporting itself.</summary>
    HeartbeatStat = 1,

    /// <summary>Whoever counts the reports has counted this one.</summary>
    ProcessedThroughBatchedTrackService = 2,
}

/// <summary>One report as data, to be kept and sent later.</summary>
public abstract class TrackCallBase
{
    /// <summary>Its kind, as in <see cref="TrackApi.TrackType"/>.</summary>
    public string? TrackType { get; set; }

    /// <summary>The batch that it is sent with; null or empty until there is one.</summary>
    public string? BatchUuid { get; set; }

    public int BatchIndex { get; set; }

    public TrackCallTag Tag { get; set; }

    public abstract string SerializeData();
}
