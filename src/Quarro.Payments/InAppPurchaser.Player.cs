/*
 * Gives the game the player's transaction history, subscriptions and eligibility for introductory
 * prices, along with a few diagnostic values. The history and subscription methods return the
 * answer of inAppPurchaseService as a task, and an error result once the purchaser is disposed.
 * The eligibility check instead runs in the background with retries and leaves its answer in a
 * property.
 */
using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

// The player's past purchases and subscriptions, and diagnostics.
public partial class InAppPurchaser
{
    /// <summary>
    /// Message of the error results that are returned after disposal, in place of an exception.
    /// </summary>
    const string disposed = "IAP SDK was Disposed.";

    /// <summary>
    /// Set when GetSubscriptionIntroductoryPricingEligibility succeeds. A failed check leaves the
    /// earlier value in place.
    /// </summary>
    public override ReadOnlyDictionary<string, object?>? SubscriptionIntroductoryPricingEligibility { get; protected set; }

    public override Task<FetchTransactionHistoryResult> FetchTransactionHistory(TransactionHistoryRequest request)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.FetchTransactionHistory() request = {0}", request);
        if (isDisposed) return Task.FromResult(new FetchTransactionHistoryResult(new ErrorInfo(null, disposed)));

        var page = inAppPurchaseService.FetchTransactionHistory(request.Page, request.PerPage);
        return page.CallbackOrLogErrors(Log<InAppPurchaser>.Instance, "FetchTransactionHistory", static fetch =>
        {
            if (!fetch.Result.IsSuccessful) return Fail(fetch.Result.ErrorInfo);
            // A missing list gives null and so a failure, while an empty list is a success with no
            // entries.
            return CollectionsUtil.GetList<Dictionary<string, object?>>(fetch.Result.Response!, "transaction_history", null) is { } history
                ? new(history.ConvertAll(ReadTransaction).AsReadOnly())
                : Fail(new(null, "History list could not be found in response"));
        });

        static FetchTransactionHistoryResult Fail(ErrorInfo error)
        {
            Log<InAppPurchaser>.Warn("Failed to retrieve transaction history");
            return new(error);
        }
    }

    /// <summary>
    /// Texts that are missing from the response become null; the entry is kept all the same.
    /// </summary>
    static TransactionHistory ReadTransaction(Dictionary<string, object?> json)
    {
        var time = CollectionsUtil.GetString(json, "occurred_at", null);
        // The invariant culture keeps the parsing independent of the device's language. A time
        // with the offset +02:00 keeps it, and one without an offset is taken as local time. A
        // missing time fails to parse, like a malformed one.
        if (!DateTimeOffset.TryParse(time, CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
        {
            Log<InAppPurchaser>.Warn("Transaction date {0} is not in an acceptable format", time);
            // The current time stands in, so one unreadable date does not cost the player the
            // whole history.
            date = TimeUtil.Clock.GetLocalNow();
        }
        return new()
        {
            TransactionId = CollectionsUtil.GetString(json, "transaction_identifier", null),
            os = CollectionsUtil.GetString(json, "os", null),
            ProductId = CollectionsUtil.GetString(json, "product_id", null),
            TransactionDateTimeOffset = date,
        };
    }

    /// <summary>
    /// Returns before the answer is known; the caller finds it later in
    /// SubscriptionIntroductoryPricingEligibility.
    /// </summary>
    public override async void GetSubscriptionIntroductoryPricingEligibility()
    {
        const string place = "GetSubscriptionIntroductoryPricingStatus:: ";

        var fetch = new RetryHelper<SubscriptionIntroductoryPricingEligibilityResult>(
            FetchEligibility, settings.SubscriptionIntroPricingEligibilityMaxRetry, settings.SubscriptionIntroPricingEligibilityInitialDelay,
            settings.SubscriptionIntroPricingEligibilityIntervalMultiplier, settings.SubscriptionIntroPricingEligibilityMaxRetryDelay,
            Log<InAppPurchaser>.Instance, settings.ThreadDispatcher).RunTask();
        await Ended(fetch);
        if (isDisposed) return;

        // The task's state is tested first, because reading Result of a faulted or cancelled task
        // throws.
        if (!fetch.IsCompletedSuccessfully) Log<InAppPurchaser>.Info(place + "Either Faulted or cancelled");
        else if (!fetch.Result.IsSuccessful) Log<InAppPurchaser>.Info(place + "Result is not successful. Message = {0}.", fetch.Result.ErrorInfo.Message);
        else
        {
            var eligibility = fetch.Result.Response!;
            Log<InAppPurchaser>.Info(place + "Result is successful. Response dictionary = {0}, count = {1}", LogText.Value(eligibility), eligibility.Count);
            SubscriptionIntroductoryPricingEligibility = eligibility.AsReadOnly();
        }
    }

    /// <summary>
    /// Runs for each attempt of the retry helper, so an attempt after disposal is cancelled without
    /// calling the service.
    /// </summary>
    Task<SubscriptionIntroductoryPricingEligibilityResult> FetchEligibility() => isDisposed
        ? Task.FromCanceled<SubscriptionIntroductoryPricingEligibilityResult>(new(canceled: true))
        : inAppPurchaseService.GetSubscriptionIntroductoryPricingStatus();

    /// <summary>
    /// The active flag goes to the service unchanged.
    /// </summary>
    public override Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active)
    {
        Log<InAppPurchaser>.Trace("GetUserSubscriptionsInformation:: Entered with active = {0}", active);
        return isDisposed
            ? Task.FromResult(Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>.Error(new(null, disposed), disposed))
            : inAppPurchaseService.GetUserSubscriptionsInformation(active);
    }

    /// <summary>
    /// Hands the request to the store and returns no outcome; does nothing after disposal.
    /// </summary>
    public override void SubscriptionManualReclaim()
    {
        if (!isDisposed) Store.SubscriptionManualReclaim();
    }

    /// <summary>
    /// The values are read at the moment of the call. ActiveStoreName throws for a store that the
    /// settings do not know, and so does this method then. The last number counts paid purchases
    /// that are not finished.
    /// </summary>
    public override DiagnosticInfo GetDiagnosticInfo() => new(
        settings.ActiveStoreName, settings.IsActiveStoreMobile, IsStoreInitialized, transactionFactory.GetSaveRetryingCount(), transactionsPendingCompletion.Count);

    protected internal IPassthroughDataRepository GetPassthroughDataRepository() => passthroughDataRepository;
}
