using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>Reports events for user acquisition, which tracks how advertisements bring players. The methods return whether the report succeeded.</summary>
public abstract class UATrackerBase : IDisposable
{
    /// <summary>Raised when the report of an event has started.</summary>
    public abstract event EventHandler<UATrackEventInfo>? UATrackEventStarted;

    /// <summary>Raised when the report of an event has succeeded or failed.</summary>
    public abstract event EventHandler<UATrackEventInfo>? UATrackEventEnded;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract bool OnApplicationPaused();
    public abstract bool OnApplicationResumed();
    public abstract void StartTrackingSession(SessionStartSettings? settings);

    /// <summary>Called when the player has completed the introduction to the game (the "first-time user experience").</summary>
    public abstract bool OnFTUECompleted();

    public abstract bool OnRegistration(Snid snid);
    public abstract bool OnLeveledUp(string? level);

    /// <summary>Called when the game has been updated since the last time.</summary>
    public abstract bool OnGameUpdated();

    public abstract bool TrackPurchase(string? currencyCode, double revenue, TransactionInfo? transactionInfo);
    public abstract bool TrackPurchase(string? transactionId);
    public abstract bool TrackPurchase(string? currencyCode, decimal revenue, TransactionInfo? transactionInfo);

    /// <inheritdoc cref="TrackerStrategyBase.TrackEvent"/>
    public abstract bool TrackCustomEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters);

    public abstract bool TrackCustomEvent(string? eventName, IEnumerable<KeyValuePair<string, string?>>? parameters);

    /// <summary>Whether all strategies have a definition of the event.</summary>
    public abstract bool HasEventDefinition(string? eventName);

    public abstract bool OnTutorialCompleted(string? tutorialIdentifier);
    public abstract void Disable();

    protected abstract void Dispose(bool disposing);
}
