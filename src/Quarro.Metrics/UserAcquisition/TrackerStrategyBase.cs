namespace Quarro.Metrics.UserAcquisition;

/// <summary>Tells that an event is on its way, or what became of it.</summary>
public class UATrackEventInfo(string? eventName, string? userData, string? guid, bool success, string? errorMessage) : EventArgs
{
    public bool success = success;

    /// <summary>Null when it has ended: its guid says which it was.</summary>
    public string? eventName = eventName;

    /// <summary>The player's id.</summary>
    public string? userData = userData;

    /// <summary>The same at the beginning and the end.</summary>
    public string guid = guid ?? Guid.NewGuid().ToString();

    public string? errorMessage = errorMessage;
}

/// <summary>One way in which the moments of a player reach somebody.</summary>
public abstract class TrackerStrategyBase : IDisposable
{
    protected bool trackingSessionStarted;
    protected SessionStartSettings? trackingSessionSettings;

    public event EventHandler<UATrackEventInfo>? OnTrackEventStarted;
    public event EventHandler<UATrackEventInfo>? OnTrackEventEnded;

    public virtual bool IsTrackingEnabled => trackingSessionStarted;

    protected bool HasEndedListeners => OnTrackEventEnded is not null;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract void OnApplicationPaused();
    public abstract void OnApplicationResumed();

    /// <summary>Begins to report, once it is known who plays.</summary>
    public abstract bool StartTrackingSession(SessionStartSettings? settings);

    /// <param name="currencyCode">Null for an event that brings no money in.</param>
    /// <param name="parameters">Facts that go with it, in their order.</param>
    public abstract bool TrackEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters);

    public abstract bool HasCustomEventDefinition(string? eventName);
    public abstract void UpdateConversionValue(int conversionValue);
    public abstract void SkAdRegisterForAttribution();

    public virtual void Disable() { }

    protected void RaiseTrackEventStarted(UATrackEventInfo info) => OnTrackEventStarted?.Invoke(this, info);
    protected void RaiseTrackEventEnded(UATrackEventInfo info) => OnTrackEventEnded?.Invoke(this, info);

    protected abstract void Dispose(bool disposing);
}
