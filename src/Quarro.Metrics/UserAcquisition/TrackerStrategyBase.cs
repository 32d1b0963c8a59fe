namespace Quarro.Metrics.UserAcquisition;

/// <summary>Describes an event that is being reported, or whose report has ended.</summary>
public class UATrackEventInfo(string? eventName, string? userData, string? guid, bool success, string? errorMessage) : EventArgs
{
    public bool success = success;

    /// <summary>The name of the event; null at the end of the report, where <see cref="guid"/> identifies the event.</summary>
    public string? eventName = eventName;

    /// <summary>The player's id.</summary>
    public string? userData = userData;

    /// <summary>Identifies the event, at the start and at the end of its report.</summary>
    public string guid = guid ?? Guid.NewGuid().ToString();

    public string? errorMessage = errorMessage;
}

/// <summary>Reports events to one recipient, such as an attribution library.</summary>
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

    /// <summary>Starts reporting for a player.</summary>
    public abstract bool StartTrackingSession(SessionStartSettings? settings);

    /// <param name="currencyCode">The currency of the revenue; null for an event without any.</param>
    /// <param name="parameters">Additional data of the event, in order.</param>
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
