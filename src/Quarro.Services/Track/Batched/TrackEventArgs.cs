using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>Why a track call was not sent.</summary>
public enum TrackCallDroppedCause
{
    /// <summary>The queue was full, and this was its oldest item.</summary>
    QueueSizeExceeded,

    /// <summary>All retries failed. It is stored for the next start.</summary>
    MaxRetriesReached,

    /// <summary>A listener cancelled it before it was sent.</summary>
    Canceled,

    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
    PreconditionFailed,
}

/// <summary>Why a track event was not sent. The values have the same meanings as in <see cref="TrackCallDroppedCause"/>.</summary>
public enum TrackEventDroppedCause
{
    QueueSizeExceeded,
    MaxRetriesReached,
    Canceled,
    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
    PreconditionFailed,
}

public class TrackEventEventArgs(TrackEventBase trackEvent) : EventArgs
{
    public TrackEventBase? TrackEvent { get; } = Preconditions.NotNull(trackEvent, "trackEvent") ? trackEvent : null;
}

public class TrackCallEventArgs(TrackCallBase trackCall) : EventArgs
{
    public TrackCallBase? TrackCall { get; } = Preconditions.NotNull(trackCall, "trackCall") ? trackCall : null;
}

public class TrackCallDroppedEventArgs : EventArgs
{
    public TrackCallDroppedEventArgs(TrackCallBase droppedCall, bool isHighPriority, TrackCallDroppedCause cause, string? cancelReason)
    {
        if (Preconditions.NotNull(droppedCall, "droppedCall"))
            (DroppedCall, IsHighPriority, Cause, CancelReason) = (droppedCall, isHighPriority, cause, cancelReason);
    }

    public TrackCallBase? DroppedCall { get; }
    public TrackCallDroppedCause Cause { get; }

    /// <summary>The reason that the listener gave for cancelling.</summary>
    public string? CancelReason { get; }
    public bool IsHighPriority { get; }
}

public class TrackEventDroppedEventArgs : EventArgs
{
    public TrackEventDroppedEventArgs(TrackEventBase droppedEvent, bool isHighPriority, TrackEventDroppedCause cause, string? cancelReason)
    {
        if (Preconditions.NotNull(droppedEvent, "droppedEvent"))
            (DroppedEvent, IsHighPriority, Cause, CancelReason) = (droppedEvent, isHighPriority, cause, cancelReason);
    }

    public TrackEventBase? DroppedEvent { get; }
    public TrackEventDroppedCause Cause { get; }

    /// <inheritdoc cref="TrackCallDroppedEventArgs.CancelReason"/>
    public string? CancelReason { get; }
    public bool IsHighPriority { get; }
}

/// <summary>The track calls and track events of a batch to which the service has responded.</summary>
public class TrackBatchEventArgs : EventArgs
{
    public TrackBatchEventArgs(IEnumerable<TrackEventBase> trackEvents, bool isHighPriority)
    {
        if (!Preconditions.NotNull(trackEvents, "trackEvents")) return;

        TrackCalls = [.. trackEvents.Select(static item => item.TrackCall).OfType<TrackCallBase>()];
        TrackEvents = [.. trackEvents.Where(static item => item.TrackCall is null)];
        IsHighPriority = isHighPriority;
    }

    public IEnumerable<TrackCallBase> TrackCalls { get; } = [];
    public IEnumerable<TrackEventBase> TrackEvents { get; } = [];
    public bool IsHighPriority { get; }
}

/// <summary>A batch that is about to be sent. Listeners may cancel any of its track calls and track events.</summary>
public class CancelableTrackBatchEventArgs : EventArgs
{
    public CancelableTrackBatchEventArgs(
        IEnumerable<CancelableJob<TrackCallBase>>? trackCalls, IEnumerable<CancelableJob<TrackEventBase>>? trackEvents, bool isHighPriority)
    {
        if (Preconditions.True(trackCalls is not null || trackEvents is not null, "trackCalls != null || trackEvents != null"))
            (TrackCalls, TrackEvents, IsHighPriority) = (trackCalls ?? [], trackEvents ?? [], isHighPriority);
    }

    public IEnumerable<CancelableJob<TrackCallBase>> TrackCalls { get; } = [];
    public IEnumerable<CancelableJob<TrackEventBase>> TrackEvents { get; } = [];
    public bool IsHighPriority { get; }
}

/// <summary>The result of one attempt to send a batch.</summary>
public class OnBatchFlushEventArgs(bool success, bool isHighPriority) : EventArgs
{
    public readonly bool IsHighPriority = isHighPriority;

    public bool Success { get; set; } = success;
}
