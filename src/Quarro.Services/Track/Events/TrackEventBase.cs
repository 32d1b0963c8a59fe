namespace Quarro.Qdk.Services.Track;

/// <summary>A named report of a fixed form, which has a version.</summary>
public abstract class TrackEventBase
{
    public string? EventName { get; set; }
    public string? EventVersion { get; set; }

    /// <summary>Whether it is sent ahead of others.</summary>
    public bool HighPriority { get; set; }

    /// <inheritdoc cref="TrackCallBase.BatchUuid"/>
    public string? BatchUuid { get; set; }

    public int BatchIndex { get; set; }

    /// <summary>The report that travels as this event, if it is one of the older kind.</summary>
    public TrackCallBase? TrackCall { get; set; }

    public abstract string SerializeData();
}

/// <summary>Why an event was refused.</summary>
public sealed class TrackEventError(int errorCode, string? errorMsg, bool eventHasBeenLogged)
{
    public static readonly TrackEventError UnknownTrackEventError = new(-1, "unknown error", false);

    public int ErrorCode { get; } = errorCode;
    public string? ErrorMsg { get; } = errorMsg;

    /// <summary>Whether the service recorded it all the same.</summary>
    public bool EventHasBeenLogged { get; } = eventHasBeenLogged;
}
