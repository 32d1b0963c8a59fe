using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>Why a report was not sent.</summary>
public enum TrackCallDroppedCause
{
    /// <summary>The queue was full, and this was the oldest in it.</summary>
    QueueSizeExceeded,

    /// <summary>It could not be sent, and waits for the next start.</summary>
    MaxRetriesReached,

    /// <summary>Somebody took it out before it was sent.</summary>
    Canceled,

    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
    PreconditionFailed,
}

/// <summary>Why an event was not sent. The values mean what they mean in <see cref="TrackCallDroppedCause"/>.</summary>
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

    /// <summary>What the one who took it out said.</summary>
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

/// <summary>A batch that has been answered: reports of the older kind, and events.</summary>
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

/// <summary>A batch that is about to be sent, from which any report or event may be taken out.</summary>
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

/// <summary>One attempt to send a batch has ended.</summary>
public class OnBatchFlushEventArgs(bool success, bool isHighPriority) : EventArgs
{
    public readonly bool IsHighPriority = isHighPriority;

    public bool Success { get; set; } = success;
}
