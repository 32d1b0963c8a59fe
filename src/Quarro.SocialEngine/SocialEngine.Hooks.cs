using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.QTrack;
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Track;
using PurchaseInfo = Quarro.Metrics.UserAcquisition.TransactionInfo;

namespace Quarro.SocialEngine.Core;

// Tells packages of one another, which do not know each other.
public partial class SocialEngine
{
    const string reportedPurchasesKey = "SocialEngine_reported_purchases";
    const int mostReportedPurchases = 200;

    // ---- Milestones, for those who brought the player ----

    void ForwardMilestones(AnalyticsHooksBase hooks)
    {
        hooks.LevelUp += HandleLevelUp;
        hooks.FtueCompleted += HandleFtueComplete;
        hooks.TutorialCompleted += HandleTuorialCompleted;
        hooks.GameAction += HandleGameAction;
    }

    void LeaveMilestones(AnalyticsHooksBase hooks)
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
        if (tracker.HasEventDefinition(args.GameAction))
            tracker.TrackCustomEvent(args.GameAction, [.. args.Parameters.Select(static (value, i) => KeyValuePair.Create($"key{i}", value))]);
        else
            Log<SocialEngine>.Trace("No User Acquisition event was found for event name {0}, it will not be tracked via the User Acquisition SDK.", args.GameAction);
    }

    // ---- Purchases ----

    /// <summary>A purchase is announced until the game has finished it, also after a restart. It brings its money in once.</summary>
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
        if (string.Equals(currency, "XXX", StringComparison.OrdinalIgnoreCase)) (currency, revenue) = ("USD", (double)(item.CatalogInfo?.UsdAmount ?? 0));
        var signature = args.GooglePlay.IsSet ? args.GooglePlay.Value.Signature : null;
        if (tracker.TrackPurchase(currency, revenue, new PurchaseInfo(args.TransactionId, args.ReceiptData, signature, args.ProductId))
            && !string.IsNullOrEmpty(args.TransactionId)) Remember(reported, args.TransactionId);
    }

    List<string?> ReadReportedPurchases() =>
        [.. (Json.DeserializeList(common.Preferences.GetString(reportedPurchasesKey, "[]"), out _) ?? []).Select(static id => id as string)];

    void Remember(List<string?> reported, string transactionId)
    {
        reported.Add(transactionId);
        common.Preferences.SetString(reportedPurchasesKey, Json.Serialize(reported.TakeLast(mostReportedPurchases)));
        common.Preferences.Save();
    }

    // ---- The run, and who brought the player ----

    void ForwardAppLoadIds(TrackHooksBase hooks)
    {
        hooks.AppLoadIdInitialized += HandleAppLoadIdInitialized;
        hooks.AppLoadIdRefreshed += HandleAppLoadIdRefreshed;
    }

    void LeaveAppLoadIds(TrackHooksBase hooks)
    {
        hooks.AppLoadIdInitialized -= HandleAppLoadIdInitialized;
        hooks.AppLoadIdRefreshed -= HandleAppLoadIdRefreshed;
    }

    void HandleAppLoadIdInitialized(object? sender, AppLoadIdInitializedEventArgs args) => trackerStrategy?.UpdateAppLoadId(args.AppLoadId);

    void HandleAppLoadIdRefreshed(object? sender, AppLoadIdRefreshedEventArgs args) => trackerStrategy?.UpdateAppLoadId(args.AppLoadId);

    void HandleAttributionChange(Attribution? attribution) => qTrack?.Adjust.LogEvent(new QTrackAdjustAttributionEvent { AdjustId = attribution?.AdId });

    // ---- Failures that nobody has caught ----

    /// <summary>The last line of a process has to be in its file before the process ends: there is no later frame.</summary>
    internal void HandleUnhandledException(object? sender, UnhandledExceptionEventArgs args)
    {
        const string message = "Unhandled exception";
        var exception = args.ExceptionObject as Exception;
        if (!args.IsTerminating)
        {
            common.ThreadDispatcher?.Invoke(() => Log<SocialEngine>.Error(exception, message));
            return;
        }
        Log<SocialEngine>.Error(exception, message);
        logPackage?.Dispose();   // waits for what is being written
    }

    void HandleUnobservedTaskException(object? sender, UnobservedTaskExceptionEventArgs args)
    {
        if (common.ThreadDispatcher is { } mainThread) mainThread.Invoke(Tell);
        else Tell();

        void Tell()
        {
            if (settings.CommonSettings is { TaskExceptionDelegate: { } listener }) listener(sender, args);
            else Log<SocialEngine>.Error(args.Exception, "Encountered unobserved task exception.");
        }
    }
}
