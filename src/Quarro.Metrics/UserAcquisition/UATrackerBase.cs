using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>Reports the moments that matter to those who brought the player here. Every operation says whether it was reported.</summary>
public abstract class UATrackerBase : IDisposable
{
    /// <summary>Raised when an event is on its way.</summary>
    public abstract event EventHandler<UATrackEventInfo>? UATrackEventStarted;

    /// <summary>Raised when it is known what became of one.</summary>
    public abstract event EventHandler<UATrackEventInfo>? UATrackEventEnded;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract bool OnApplicationPaused();
    public abstract bool OnApplicationResumed();
    public abstract void StartTrackingSession(SessionStartSettings? settings);

    /// <summary>The player has been led through the beginning.</summary>
    public abstract bool OnFTUECompleted();

    public abstract bool OnRegistration(Snid snid);
    public abstract bool OnLeveledUp(string? level);

    /// <summary>The player has a newer version of the game than last time.</summary>
    public abstract bool OnGameUpdated();

    public abstract bool TrackPurchase(string? currencyCode, double revenue, TransactionInfo? transactionInfo);
    public abstract bool TrackPurchase(string? transactionId);
    public abstract bool TrackPurchase(string? currencyCode, decimal revenue, TransactionInfo? transactionInfo);

    /// <inheritdoc cref="TrackerStrategyBase.TrackEvent"/>
    public abstract bool TrackCustomEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters);

    public abstract bool TrackCustomEvent(string? eventName, IEnumerable<KeyValuePair<string, string?>>? parameters);

    /// <summary>Whether all who are told know an event of that name.</summary>
    public abstract bool HasEventDefinition(string? eventName);

    public abstract bool OnTutorialCompleted(string? tutorialIdentifier);
    public abstract void Disable();

    protected abstract void Dispose(bool disposing);
}
