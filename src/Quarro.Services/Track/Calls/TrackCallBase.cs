namespace Quarro.Qdk.Services.Track;

/// <summary>Additional information about a track call.</summary>
[Flags]
public enum TrackCallTag
{
    None = 0,

    /// <summary>The call contains the statistics of <see cref="TrackHeartbeat"/>.</summary>
    HeartbeatStat = 1,

    /// <summary>The batched service has already raised <see cref="TrackHooksBase.TrackCallsGenerated"/> for this call.</summary>
    ProcessedThroughBatchedTrackService = 2,
}

/// <summary>A report as data, which can be stored and sent later.</summary>
public abstract class TrackCallBase
{
    /// <summary>The type of the report, as in <see cref="TrackApi.TrackType"/>.</summary>
    public string? TrackType { get; set; }

    /// <summary>The id of the batch with which it is sent; null or empty until it has one.</summary>
    public string? BatchUuid { get; set; }

    public int BatchIndex { get; set; }

    public TrackCallTag Tag { get; set; }

    public abstract string SerializeData();
}
