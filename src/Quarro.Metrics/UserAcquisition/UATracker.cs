/*
 * Fans each event of the game out to a fixed set of strategies and combines their answers into one
 * result. The event methods check that the tracker is not disposed, log the attempt and end in
 * Send, which calls the strategies in order; LogOutcome then logs the result and returns it.
 * StartTrackingSession has to come first, because it connects the strategies' events to this class
 * and starts their sessions. It also compares the game's version with the stored one to detect an
 * update. Disposing the tracker disposes the strategies too.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Metrics.UserAcquisition.TrackerParameterKeys;

namespace Quarro.Metrics.UserAcquisition;

/// <inheritdoc/>
/// <remarks>Passes every event to all strategies, even if one of them fails.</remarks>
public sealed class UATracker : UATrackerBase
{
    public const string Version = "2.11.0";
    /// <summary>
    /// The preferences key of the last version seen. With a different key, the stored version would
    /// not be found, and the next start would count as a first run and report no update.
    /// </summary>
    public const string BundleVersionKey = "UASDK_BundleVersion";

    readonly PreferencesBase preferences;
    readonly bool checkGameUpdated;
    readonly TrackerStrategyBase[] strategies;
    SessionStartSettings? sessionStartSettings;
    bool disposed;

    /// <param name="preferences">Stores the game's version; null for the engine's own preferences.</param>
    /// <param name="checkGameUpdated">Whether to detect and report updates of the game.</param>
    /// <param name="skAdConversionValueAdapter">Ignored, because this platform has no conversion values.</param>
    public UATracker(
        PreferencesBase? preferences, bool checkGameUpdated, SKAdConversionValueAdapterBase? skAdConversionValueAdapter, params TrackerStrategyBase?[] strategyArray)
    {
        Log<UATracker>.Trace("Creating UATracker.");
        (this.preferences, this.checkGameUpdated) = (preferences ?? new VesselPreferences(), checkGameUpdated);
        foreach (var missing in strategyArray.Where(static strategy => strategy is null)) Log<UATracker>.Warn("Tracker {0} is null - skipping.", missing);
        // Copies the strategies without the nulls, so the loops below need no null checks and
        // later changes to the caller's array have no effect.
        strategies = [.. strategyArray.OfType<TrackerStrategyBase>()];
    }

    public UATracker(PreferencesBase? preferences, params TrackerStrategyBase?[] strategyArray) : this(preferences, true, null, strategyArray) { }

    public UATracker(PreferencesBase? preferences, SKAdConversionValueAdapterBase? skAdConversionValueAdapter, params TrackerStrategyBase?[] strategyArray)
        : this(preferences, true, skAdConversionValueAdapter, strategyArray) { }

    public override event EventHandler<UATrackEventInfo>? UATrackEventStarted;
    public override event EventHandler<UATrackEventInfo>? UATrackEventEnded;

    /// <summary>
    /// Guards the operations and the forwarding of events. Callers join it to their argument checks
    /// with &amp; rather than &amp;&amp;, so that all the checks run even when the first one fails.
    /// </summary>
    bool IsAlive => Preconditions.False(disposed, "disposed");

    // ---- The life cycle of the game ----

    public override void StartTrackingSession(SessionStartSettings? settings)
    {
        // A null settings object fails this check too, because ?. then yields null. An empty
        // version passes, and only the update check is left out for it.
        if (!(IsAlive & Preconditions.True(settings?.GameBundleVersion is not null, "settings and settings.GameBundleVersion cannot be null."))) return;

        sessionStartSettings = settings;
        foreach (var strategy in strategies)
        {
            // Subscribed before the session starts, so that events which a strategy raises while
            // starting already reach the game's listeners.
            strategy.OnTrackEventStarted += OnEventStarted;
            strategy.OnTrackEventEnded += OnEventEnded;
            strategy.StartTrackingSession(settings);
        }
        // Sent after the loop, when each strategy has been asked to start; a GameUpdated event, if
        // any, follows it.
        SendAppOpen();
        if (checkGameUpdated) CheckGameUpdated();
    }

    public override bool OnApplicationPaused()
    {
        if (!IsAlive) return false;
        foreach (var strategy in strategies) strategy.OnApplicationPaused();
        Log<UATracker>.Trace("OnApplicationPaused call successful.");
        return true;
    }

    public override bool OnApplicationResumed()
    {
        if (!IsAlive) return false;
        foreach (var strategy in strategies) strategy.OnApplicationResumed();
        // Each return to the game counts as a new opening. The strategies are resumed first, so
        // they receive the event in their resumed state. Its result does not affect the return
        // value.
        SendAppOpen();
        Log<UATracker>.Trace("OnApplicationResumed call successful.");
        return true;
    }

    void SendAppOpen() => Send(nameof(TrackerEvent.AppOpen), null, 0, null, [new(Key.SDKVersion, Version)]);

    void CheckGameUpdated()
    {
        // Cannot be null here, because StartTrackingSession, the only caller, has checked it.
        var version = sessionStartSettings!.GameBundleVersion!;
        if (version.Length == 0)
        {
            Log<UATracker>.Warn("GameBundleVersion is not specified in the sessionStartSettings. A manual game updated tracking implementation will be necessary.");
            return;
        }

        var last = preferences.GetString(BundleVersionKey, "");
        if (last == version)
        {
            Log<UATracker>.Debug("Game has not updated.");
            return;
        }
        // An empty value means that no version was stored yet, so a first run only stores its
        // version. For example, a stored "1.0" and a current "1.1" report GameUpdated, after which
        // "1.1" is stored. The comparison is for equality only, so a return to "1.0" is reported
        // as well.
        if (last.Length > 0)
        {
            Log<UATracker>.Debug("Game updated to new version: {0}.", version);
            OnGameUpdated();
        }
        // Stored whether or not the report succeeded, so an update is reported once and not
        // retried at the next start.
        preferences.SetString(BundleVersionKey, version);
        preferences.Save();   // otherwise, a game that is killed would report it again
    }

    // ---- Events ----

    public override bool OnFTUECompleted() =>
        Report(nameof(OnFTUECompleted), TrackerEvent.FTUEComplete, "Attempting to track FTUE completion.", failed: "OnFTUECompleted failed.");

    public override bool OnRegistration(Snid snid) =>
        Report(nameof(OnRegistration), TrackerEvent.Registration, "Attempting to track registration for {0}.", snid.Name(), new(Key.RegistrationMethod, snid.Name()));

    public override bool OnLeveledUp(string? level) =>
        Report(nameof(OnLeveledUp), TrackerEvent.LeveledUp, "Attempting to track level up to {0}", level, new(Key.NewLevel, level));

    public override bool OnGameUpdated() => Report(nameof(OnGameUpdated), TrackerEvent.GameUpdated, "Attempting to track game updated.");

    public override bool OnTutorialCompleted(string? tutorialIdentifier) => Report(
        nameof(OnTutorialCompleted), TrackerEvent.TutorialComplete, "Attempting to track tutorial completion for \"{0}\".", tutorialIdentifier,
        new(Key.TutorialIdentifier, tutorialIdentifier));

    public override bool TrackPurchase(string? currencyCode, double revenue, TransactionInfo? transactionInfo)
    {
        // A purchase with an amount needs a currency and a revenue other than zero; negative
        // amounts pass. Purchases without an amount go through the overload that takes only a
        // transaction id.
        if (!(IsAlive & Preconditions.NotNullOrEmpty(currencyCode, "currencyCode") & Preconditions.True(revenue != 0, "revenue != 0.0"))) return false;
        Log<UATracker>.Trace("Attempting to track purchase: {0} {1}.", revenue, currencyCode);
        return LogOutcome(nameof(TrackPurchase), Send(nameof(TrackerEvent.Purchase), currencyCode, revenue, transactionInfo, null));
    }

    public override bool TrackPurchase(string? transactionId)
    {
        if (!IsAlive) return false;
        Log<UATracker>.Trace("Attempting to track purchase: {0}.", transactionId);
        // Calls Send directly, since the zero revenue and missing currency would not pass the
        // checks of the other overload.
        return LogOutcome(nameof(TrackPurchase), Send(nameof(TrackerEvent.Purchase), null, 0, new(transactionId, null, null), null));
    }

    public override bool TrackPurchase(string? currencyCode, decimal revenue, TransactionInfo? transactionInfo) =>
        TrackPurchase(currencyCode, (double)revenue, transactionInfo);

    public override bool TrackCustomEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters)
    {
        if (!IsAlive) return false;
        Log<UATracker>.Trace("Attempting to track custom event: {0}.", eventName);
        return LogOutcome(nameof(TrackCustomEvent), Send(eventName, currencyCode, revenue, transactionInfo, parameters));
    }

    public override bool TrackCustomEvent(string? eventName, IEnumerable<KeyValuePair<string, string?>>? parameters) =>
        TrackCustomEvent(eventName, null, 0, null, parameters);

    /// <summary>
    /// Both checks run before &amp;&amp; decides whether to ask the strategies. As in Send, each
    /// strategy is asked even after one has answered false, and without strategies the answer is
    /// true.
    /// </summary>
    public override bool HasEventDefinition(string? eventName) =>
        IsAlive & Preconditions.NotNullOrEmpty(eventName, "eventName")
        && strategies.Aggregate(true, (all, strategy) => strategy.HasCustomEventDefinition(eventName) && all);

    /// <summary>
    /// Only passes the call on and records nothing here, so the tracker still hands later events to
    /// the strategies. What changes is up to each strategy; the base implementation does nothing.
    /// </summary>
    public override void Disable()
    {
        foreach (var strategy in strategies) strategy.Disable();
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        // Set before the strategies are disposed, so that a repeated call returns at once and
        // IsAlive already fails for anything they trigger meanwhile.
        disposed = true;
        if (!disposing) return;

        foreach (var strategy in strategies)
        {
            // Removing a handler that was never added has no effect, so this also works when no
            // session was started.
            strategy.OnTrackEventStarted -= OnEventStarted;
            strategy.OnTrackEventEnded -= OnEventEnded;
            strategy.Dispose();
        }
    }

    // ---- Shared by all operations ----

    bool Report(string operation, TrackerEvent what, string attempt, string? about = null, KeyValuePair<string, string?>? parameter = null, string? failed = null)
    {
        if (!IsAlive) return false;
        Log<UATracker>.Trace(attempt, about);
        // The enum member's own name is the event name, so renaming a member of TrackerEvent
        // changes what the strategies receive. Without a parameter they get null, not an empty
        // list.
        return LogOutcome(operation, Send(what.ToString(), null, 0, null, parameter is { } fact ? [fact] : null), failed);
    }

    static bool LogOutcome(string operation, bool success, string? failed = null)
    {
        if (success) Log<UATracker>.Trace($"{operation} call successful.");
        else Log<UATracker>.Error(failed ?? $"{operation} call failed.");
        return success;
    }

    bool Send(string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters)
    {
        if (string.IsNullOrEmpty(eventName))
        {
            Log<UATracker>.Error("TrackCustomEvent call failed. Please provide a valid event name.");
            return false;
        }
        // The call stands to the left of &&, so it is made even when an earlier strategy failed.
        // Results of true, false and true call all three strategies and give false; with no
        // strategies the result is true. The same parameters object goes to each strategy, so a
        // sequence that can be enumerated only once is unsuitable.
        return strategies.Aggregate(true, (all, strategy) => strategy.TrackEvent(eventName, currencyCode, revenue, transactionInfo, parameters) && all);
    }

    void OnEventStarted(object? sender, UATrackEventInfo info)
    {
        // Passes the strategy on as the sender, not this tracker, so that listeners can tell which
        // recipient the event concerns.
        if (IsAlive) UATrackEventStarted?.Invoke(sender, info);
    }

    void OnEventEnded(object? sender, UATrackEventInfo info)
    {
        if (IsAlive) UATrackEventEnded?.Invoke(sender, info);
    }
}
