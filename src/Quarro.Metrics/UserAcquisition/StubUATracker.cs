/*
 * Fulfils the contract of UATrackerBase without any effect, so that calling code can run unchanged
 * when nothing is to be reported. Arguments are neither checked nor kept, and the methods with a
 * result return true, which leads callers down their success path. SkadIOS does the same for the
 * native conversion value calls.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>Reports nothing, and returns success from every method.</summary>
public sealed class StubUATracker : UATrackerBase
{
    /// <summary>
    /// Ignores its arguments, so null is accepted for each of them.
    /// </summary>
    public StubUATracker(PreferencesBase? preferences, SKAdConversionValueAdapterBase? skAdConversionValueAdapter, params TrackerStrategyBase?[] strategies) { }

    public StubUATracker(PreferencesBase? preferences, params TrackerStrategyBase?[] strategies) { }

    /// <summary>
    /// The empty accessors discard the handler: subscribing succeeds, but the handler is never
    /// called, and the tracker holds no reference to it.
    /// </summary>
    public override event EventHandler<UATrackEventInfo>? UATrackEventStarted { add { } remove { } }
    public override event EventHandler<UATrackEventInfo>? UATrackEventEnded { add { } remove { } }

    public bool disposed { get; private set; }

    public override bool OnApplicationPaused() => true;
    public override bool OnApplicationResumed() => true;
    public override void StartTrackingSession(SessionStartSettings? settings) { }
    public override bool OnFTUECompleted() => true;
    public override bool OnRegistration(Snid snid) => true;
    public override bool OnLeveledUp(string? level) => true;
    public override bool OnGameUpdated() => true;
    public override bool TrackPurchase(string? currencyCode, double revenue, TransactionInfo? transactionInfo) => true;
    public override bool TrackPurchase(string? transactionId) => true;
    public override bool TrackPurchase(string? currencyCode, decimal revenue, TransactionInfo? transactionInfo) => true;

    public override bool TrackCustomEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters) => true;

    public override bool TrackCustomEvent(string? eventName, IEnumerable<KeyValuePair<string, string?>>? parameters) => true;
    /// <summary>
    /// True even for null or an unknown name, so the answer does not show that a token is
    /// configured.
    /// </summary>
    public override bool HasEventDefinition(string? eventName) => true;
    public override bool OnTutorialCompleted(string? tutorialIdentifier) => true;
    public override void Disable() { }

    /// <summary>
    /// Stores the argument as it is, so a call with false sets the property back to false. The
    /// other methods do not look at it and still return true after disposal.
    /// </summary>
    protected override void Dispose(bool disposing) => disposed = disposing;
}

/// <summary>The native calls for iOS, which do nothing here.</summary>
public static class SkadIOS
{
    /// <summary>
    /// Takes any number without a range check and keeps nothing.
    /// </summary>
    public static void Skad_UpdateConversionValue(int conversionValue) { }
    public static void Skad_RegisterForAttribution() { }
}
