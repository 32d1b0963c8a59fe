namespace Quarro.Qdk.Services.Track;

/// <summary>A report with a name and a version, which determine its format.</summary>
public abstract class TrackEventBase
{
    public string? EventName { get; set; }
    public string? EventVersion { get; set; }

    /// <summary>Whether the report is sent through the queue with high priority.</summary>
    public bool HighPriority { get; set; }

    /// <inheritdoc cref="TrackCallBase.BatchUuid"/>
    public string? BatchUuid { get; set; }

    public int BatchIndex { get; set; }

    /// <summary>The track call that is sent as this event; null for other events.</summary>
    public TrackCallBase? TrackCall { get; set; }

    public abstract string SerializeData();
}

/// <summary>Why an event was refused.</summary>
public sealed class TrackEventError(int errorCode, string? errorMsg, bool eventHasBeenLogged)
{
    public static readonly TrackEventError UnknownTrackEventError = new(-1, "unknown error", false);

    public int ErrorCode { get; } = errorCode;
    public string? ErrorMsg { get; } = errorMsg;

    /// <summary>Whether the service has recorded the event nevertheless.</summary>
    public bool EventHasBeenLogged { get; } = eventHasBeenLogged;
}
