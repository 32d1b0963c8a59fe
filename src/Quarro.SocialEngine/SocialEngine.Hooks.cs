/*
 * Connects the events of the analytics, payments and track packages to the user acquisition
 * tracker, the tracker strategy and QTrack, and handles exceptions that nobody caught. The Forward
 * methods subscribe the handlers and the StopForwarding methods remove the same ones, so a handler
 * added to one must be added to the other. Handlers look up their target package when the event
 * arrives, and drop the event if that package is null. Purchases also depend on a list of ids in
 * the preferences, which is read before each report and extended after a successful one.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.QTrack;
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Track;
using PurchaseInfo = Quarro.Metrics.UserAcquisition.TransactionInfo;

namespace Quarro.SocialEngine.Core;

// Forwards events between packages that do not reference each other.
public partial class SocialEngine
{
    /// <summary>
    /// Renaming this key would lose the saved ids, and purchases still being repeated would be
    /// reported again.
    /// </summary>
    const string reportedPurchasesKey = "SocialEngine_reported_purchases";
    /// <summary>
    /// Bounds the saved list. An id that has been pushed out by newer ones no longer counts as
    /// reported.
    /// </summary>
    const int maxReportedPurchases = 200;

    // ---- Milestones, for the user acquisition tracker ----

    void ForwardMilestones(AnalyticsHooksBase hooks)
    {
        hooks.LevelUp += HandleLevelUp;
        hooks.FtueCompleted += HandleFtueComplete;
        hooks.TutorialCompleted += HandleTuorialCompleted;
        hooks.GameAction += HandleGameAction;
    }

    void StopForwardingMilestones(AnalyticsHooksBase hooks)
    {
        hooks.LevelUp -= HandleLevelUp;
        hooks.FtueCompleted -= HandleFtueComplete;
        hooks.TutorialCompleted -= HandleTuorialCompleted;
        hooks.GameAction -= HandleGameAction;
    }

    void HandleLevelUp(object? sender, LevelUpEventArgs args) => userAcquisition?.Tracker.OnLeveledUp(args.Level);

    void HandleFtueComplete(object? sender, FtueCompletedEventArgs args) => userAcquisition?.Tracker.OnFTUECompleted();

    void HandleTuorialCompleted(object? sender, TutorialCompletedEventArgs args) => userAcquisition?.Tracker.OnTutorialCompleted(args.TutorialName);

    void HandleGameAction(object? sender, GameActionEventArgs args)
    {
        if (userAcquisition?.Tracker is not { } tracker) return;
        // Only game actions that the tracker has a definition for are sent. Parameters are named
        // by position, so the values "a" and "b" become key0 = "a" and key1 = "b"; changing their
        // order changes their meaning for the receiver.
        if (tracker.HasEventDefinition(args.GameAction))
            tracker.TrackCustomEvent(args.GameAction, [.. args.Parameters.Select(static (value, i) => KeyValuePair.Create($"key{i}", value))]);
        else
            Log<SocialEngine>.Trace("No User Acquisition event was found for event name {0}, it will not be tracked via the User Acquisition SDK.", args.GameAction);
    }

    // ---- Purchases ----

    /// <summary>
    /// Reports a purchase to the user acquisition tracker. The event is repeated until the game has finished the purchase, even after a restart, so the
    /// ids of reported purchases are saved and each one is reported only once.
    /// </summary>
    internal void HandlePurchaseCompleted(object? sender, PurchaseCompleteEventArgs args)
    {
        if (!FeaturesEnabledSwitch.UserAcquisitionEnabled || userAcquisition?.Tracker is not { } tracker) return;
        if (!args.PurchaseRequestInfo.IsSet || args.PurchaseRequestInfo.Value.PurchasableItem is not { } item)
        {
            Log<SocialEngine>.Error("SocialEnginePayments - Unable to track purchase with UA due to missing information about the item purchased.");
            return;
        }

        var reported = ReadReportedPurchases();
        if (reported.Contains(args.TransactionId)) return;

        var (currency, revenue) = (item.Currency, (double)item.PriceAmount);
        // The currency "XXX", in any case, is replaced by US dollars with the catalog's amount: a
        // UsdAmount of 4.99 is reported as USD 4.99, and a missing catalog entry as USD 0.
        if (string.Equals(currency, "XXX", StringComparison.OrdinalIgnoreCase)) (currency, revenue) = ("USD", (double)(item.CatalogInfo?.UsdAmount ?? 0));
        var signature = args.GooglePlay.IsSet ? args.GooglePlay.Value.Signature : null;
        // The id is saved only after the tracker has accepted the purchase, so a refused one is
        // tried again when the event repeats. An empty id is not saved, because it would make
        // every later purchase without an id look reported.
        if (tracker.TrackPurchase(currency, revenue, new PurchaseInfo(args.TransactionId, args.ReceiptData, signature, args.ProductId))
            && !string.IsNullOrEmpty(args.TransactionId)) SaveReportedPurchase(reported, args.TransactionId);
    }

    /// <summary>
    /// A missing preference reads as an empty list, and so does a null from the parser. Entries
    /// that are not strings become null.
    /// </summary>
    List<string?> ReadReportedPurchases() =>
        [.. (Json.DeserializeList(common.Preferences.GetString(reportedPurchasesKey, "[]"), out _) ?? []).Select(static id => id as string)];

    void SaveReportedPurchase(List<string?> reported, string transactionId)
    {
        reported.Add(transactionId);
        // The new id is at the end, so the oldest go first: with 200 saved ids, adding one drops
        // the first and keeps 200.
        common.Preferences.SetString(reportedPurchasesKey, Json.Serialize(reported.TakeLast(maxReportedPurchases)));
        common.Preferences.Save();
    }

    // ---- App-load ids and attribution ----

    void ForwardAppLoadIds(TrackHooksBase hooks)
    {
        hooks.AppLoadIdInitialized += HandleAppLoadIdInitialized;
        hooks.AppLoadIdRefreshed += HandleAppLoadIdRefreshed;
    }

    void StopForwardingAppLoadIds(TrackHooksBase hooks)
    {
        hooks.AppLoadIdInitialized -= HandleAppLoadIdInitialized;
        hooks.AppLoadIdRefreshed -= HandleAppLoadIdRefreshed;
    }

    void HandleAppLoadIdInitialized(object? sender, AppLoadIdInitializedEventArgs args) => trackerStrategy?.UpdateAppLoadId(args.AppLoadId);

    void HandleAppLoadIdRefreshed(object? sender, AppLoadIdRefreshedEventArgs args) => trackerStrategy?.UpdateAppLoadId(args.AppLoadId);

    /// <summary>
    /// A null attribution is still logged, with a null AdjustId.
    /// </summary>
    void HandleAttributionChange(Attribution? attribution) => qTrack?.Adjust.LogEvent(new QTrackAdjustAttributionEvent { AdjustId = attribution?.AdId });

    // ---- Unhandled exceptions ----

    /// <summary>
    /// Logs an unhandled exception. If the process is about to end, waits until the line is in the log file, because there is no later frame.
    /// </summary>
    internal void HandleUnhandledException(object? sender, UnhandledExceptionEventArgs args)
    {
        const string message = "Unhandled exception";
        // The runtime passes a plain object; if it is not an Exception, this is null and the line
        // has only the message.
        var exception = args.ExceptionObject as Exception;
        if (!args.IsTerminating)
        {
            common.ThreadDispatcher?.Invoke(() => Log<SocialEngine>.Error(exception, message));
            return;
        }
        // Logged directly rather than through the dispatcher, and before the log package is
        // disposed, so that the line is part of what gets written.
        Log<SocialEngine>.Error(exception, message);
        logPackage?.Dispose();   // waits until the file has been written
    }

    /// <summary>
    /// The runtime raises this event on the finalizer thread, so the work moves to the main thread
    /// if there is a dispatcher. A delegate from the settings replaces the log line rather than
    /// adding to it.
    /// </summary>
    void HandleUnobservedTaskException(object? sender, UnobservedTaskExceptionEventArgs args)
    {
        if (common.ThreadDispatcher is { } mainThread) mainThread.Invoke(Handle);
        else Handle();

        void Handle()
        {
            if (settings.CommonSettings is { TaskExceptionDelegate: { } listener }) listener(sender, args);
            else Log<SocialEngine>.Error(args.Exception, "Encountered unobserved task exception.");
        }
    }
}
