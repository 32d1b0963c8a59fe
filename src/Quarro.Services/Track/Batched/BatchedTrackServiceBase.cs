namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Queues all reports, and sends them later in batches. The results of its operations only say whether a report was accepted; events show what
/// happens to it afterwards.
/// </summary>
public abstract class BatchedTrackServiceBase : TrackServiceCommon, IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised before a batch is sent. Listeners may cancel some of its reports.</summary>
    public abstract event EventHandler<CancelableTrackBatchEventArgs>? OnBeforeSend;

    /// <summary>Raised for each track call that will not be sent in this run.</summary>
    public abstract event EventHandler<TrackCallDroppedEventArgs>? OnCallDropped;

    /// <summary>Raised when the service has responded to a batch.</summary>
    public abstract event EventHandler<TrackBatchEventArgs>? OnAfterSent;

    /// <summary>Raised for each track call of an earlier run that was loaded and queued.</summary>
    public abstract event EventHandler<TrackCallEventArgs>? OnTrackCallLoaded;

    /// <summary>Raised after each attempt to send a batch.</summary>
    public abstract event EventHandler<OnBatchFlushEventArgs>? OnBatchFlush;

    /// <summary>Like <see cref="OnCallDropped"/>, for track events. Also raised for track calls if <see cref="OnCallDropped"/> has no listener.</summary>
    public abstract event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;

    /// <summary>Like <see cref="OnTrackCallLoaded"/>, for track events. Also raised for track calls if <see cref="OnTrackCallLoaded"/> has no listener.</summary>
    public abstract event EventHandler<TrackEventEventArgs>? OnTrackEventLoaded;

    /// <summary>Stops the automatic sending; only <see cref="TrackServiceBase.SendImmediately"/> still sends.</summary>
    public virtual void PauseBatchers() { }

    public virtual void ResumeBatchers() { }

    protected abstract void Dispose(bool disposing);
}
