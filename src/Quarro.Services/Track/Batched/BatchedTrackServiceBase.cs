namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Takes every report at once, and sends it later, together with others. Its operations say only whether the report was taken; what
/// becomes of it is told by the events.
/// </summary>
public abstract class BatchedTrackServiceBase : TrackServiceCommon, IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised before a batch is sent. Listeners may take reports out.</summary>
    public abstract event EventHandler<CancelableTrackBatchEventArgs>? OnBeforeSend;

    /// <summary>Raised for each report of the older kind that will not be sent in this run.</summary>
    public abstract event EventHandler<TrackCallDroppedEventArgs>? OnCallDropped;

    /// <summary>Raised when the service has answered for a batch.</summary>
    public abstract event EventHandler<TrackBatchEventArgs>? OnAfterSent;

    /// <summary>Raised for each report of the older kind that an earlier run left behind, and that is sent now.</summary>
    public abstract event EventHandler<TrackCallEventArgs>? OnTrackCallLoaded;

    /// <summary>Raised after each attempt to send a batch.</summary>
    public abstract event EventHandler<OnBatchFlushEventArgs>? OnBatchFlush;

    /// <summary>As <see cref="OnCallDropped"/> for events, and for reports of the older kind when nobody listens there.</summary>
    public abstract event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;

    /// <summary>As <see cref="OnTrackCallLoaded"/> for events, and for reports of the older kind when nobody listens there.</summary>
    public abstract event EventHandler<TrackEventEventArgs>? OnTrackEventLoaded;

    /// <summary>From now on, only <see cref="TrackServiceBase.SendImmediately"/> sends.</summary>
    public virtual void PauseBatchers() { }

    public virtual void ResumeBatchers() { }

    protected abstract void Dispose(bool disposing);
}
