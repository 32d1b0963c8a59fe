/*
 * Sells through Apple's store by way of an adapter and turns the plug-in's callbacks into product
 * lists, transactions and events. A product fetch waits on a completion source and a purchase
 * waits through the base class, but Initialize and FinishPurchase return a finished task, so their
 * callbacks merely report. ReadPurchase maps the store's payment state to transaction data made by
 * the factory. The store can also list unfinished product ids, which are used to answer whether a
 * purchase is still open and to delete stored requests without a transaction. The factory at the
 * end joins transaction data with its request.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Sells through Apple's store. It can list its unfinished purchases, so requests to which it will not respond any more are deleted.</summary>
public sealed class IOSStore : PluginStore
{
    const string SKErrorDomain = "SKErrorDomain";

    /// <summary>
    /// Shared result of the methods that do not wait for the store. A completed task can be
    /// returned any number of times.
    /// </summary>
    static readonly Task<Result> done = Task.FromResult(Result.Success());

    readonly InAppPurchaseServiceBase inAppPurchaseService;
    readonly IOSTransactionFactory transactionFactory;
    readonly IAppleStoreAdapter storeAdapter;
    /// <summary>
    /// Source of the newest product fetch, completed by OnGetProductsCallback with the response as
    /// text.
    /// </summary>
    TaskCompletionSource<string?>? nativeFetchProductsCompletionSource;

    public IOSStore(
        InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase inAppPurchaseService, InAppPurchaseSettings settings, IPassthroughDataRepository passthroughDataRepository,
        TrackServiceBase trackService, IAppleStoreAdapter storeAdapter, IOSTransactionFactory? transactionFactoryOverride = null)
        : base(inAppPurchaser, settings, passthroughDataRepository, trackService)
    {
        (this.inAppPurchaseService, this.storeAdapter) = (inAppPurchaseService, storeAdapter);
        transactionFactory = transactionFactoryOverride ?? new(inAppPurchaser, inAppPurchaseService, trackService, settings, null);
    }

    /// <summary>
    /// The plug-in's number is cast to this type, so the order is part of the contract with
    /// StoreKit: Purchasing is 0, Purchased 1, Failed 2, Restored 3 and Deferred 4. Inserting or
    /// moving a name would change the meaning of the responses.
    /// </summary>
    public enum SKPaymentTransactionState { Purchasing, Purchased, Failed, Restored, Deferred }

    /// <summary>
    /// The order matters here too: PaymentCancelled must stay 2, the value that
    /// IsCancelledTransaction compares with StoreKit's error code.
    /// </summary>
    public enum SKError { Unknown, ClientInvalid, PaymentCancelled, PaymentInvalid, PaymentNotAllowed }

    public override TransactionFactoryBase TransactionFactory => transactionFactory;

    protected override string StorePrefix => "ios_";
    protected override string ReportName => "ios_store";

    // ---- Start and end ----

    public override Task<Result> Initialize()
    {
        Log<IOSStore>.Trace("Entered IOSStore.Initialize()");
        // Hands the adapter the receiver and the names of the callbacks. The method then reports
        // success at once, and OnInitializationCallback just logs, so no caller learns of a later
        // problem from this task.
        storeAdapter.Initialize(PluginCallbackBridge.SceneObjectName, GetCallbacksInString());
        return done;
    }

    public override void OnInitializationCallback(PluginCallbackResult callbackResult) =>
        Log<IOSStore>.Trace("Entered IOSStore.OnInitializationCallback() callbackData = {0}", TextOf(callbackResult));

    public override bool PostInitialize()
    {
        Log<IOSStore>.Trace("Entered IOSStore.PostInitialize()");
        storeAdapter.PostInitialize();
        InAppPurchaser.GetSubscriptionIntroductoryPricingEligibility();
        return true;
    }

    public override void OnResume() => Log<IOSStore>.Trace("Entered IOSStore.OnResume()");

    public override void Dispose()
    {
        Log<IOSStore>.Info("Entered IOSStore.Dispose()");
        base.Dispose();
    }

    // ---- Products ----

    public override Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds)
    {
        Log<IOSStore>.Trace("Entered IOSStore.FetchProducts() productIds = {0}", productIds);
        // LimitFetch puts a time limit on the fetch, since the task from NativeFetchProducts ends
        // through a callback that may not come.
        return LimitFetch(
            NativeFetchProducts(productIds).CallbackOrLogErrors(Log<IOSStore>.Instance, "FetchProducts", fetch => ReadProducts(fetch.Result)),
            "iOS FetchProducts timeout occurred. code=ios_fetch_products_timeout");
    }

    Task<string?> NativeFetchProducts(IEnumerable<string?> productIds)
    {
        // Stored before the adapter is called, so that a callback during the call finds it.
        var fetch = nativeFetchProductsCompletionSource = new();
        // The ids travel as one string, "a,b" for a and b, so an id must not contain a comma.
        storeAdapter.GetProducts(string.Join(',', productIds));
        return fetch.Task;
    }

    public override void OnGetProductsCallback(PluginCallbackResult callbackResult)
    {
        Log<IOSStore>.Trace("Entered IOSStore.OnGetProductsCallback() callbackData = {0}", TextOf(callbackResult));
        // TrySetResult makes a repeated callback harmless to the first result, and the
        // null-conditional call ignores one that comes before any fetch.
        nativeFetchProductsCompletionSource?.TrySetResult(GetMergedDataErrorDictionaryAsString(GetMergedDataErrorDictionary(callbackResult)));
    }

    /// <summary>
    /// Tells the failures apart in order: no text is EmptyResponse, text that is no JSON object is
    /// CouldNotReachStore, and a false or missing status or a missing product list is
    /// InvalidResponse.
    /// </summary>
    FetchStoreProductsResult ReadProducts(string? text)
    {
        if (text is null) return new(FetchStoreProductsError.EmptyResponse, null);
        if (Core.JsonUtil.Json.DeserializeObject(text, out _) is not { } response) return new(FetchStoreProductsError.CouldNotReachStore, "error response: " + text);
        if (!CollectionsUtil.GetBool(response, "status", false))
            return new(FetchStoreProductsError.InvalidResponse, "invalid response from itune (no response or status = false): " + text);
        if (response.GetValueOrDefault("products") is not List<object?> products)
            return new(FetchStoreProductsError.InvalidResponse, "invalid response from itune (no products): " + text);

        // Unlike on Google Play, the amount is used as it is read, with no division by a million.
        // The log templates are filled by position, with {1} for the failure code.
        return SortProducts(products, static json => new(
            CollectionsUtil.GetString(json, "product_identifier", null), CollectionsUtil.GetString(json, "localized_name", null), CollectionsUtil.GetString(json, "localized_desc", null),
            CollectionsUtil.GetString(json, "price", null), CollectionsUtil.GetString(json, "currency", null),
            StoreProduct.ReadAmount(json, "price_amount", Log<IOSStore>.Instance)), Log<IOSStore>.Instance,
            "Object cannot be cast to Dictionary<string,object>. Object={0} code={1} category=product_not_dictionary",
            "StoreProducts is not valid. ProductId={0} code={1} category=store_product_not_valid");
    }

    // ---- Purchases ----

    public override Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams)
    {
        Log<IOSStore>.Trace("Entered IOSStore.Purchase() request = {0}", purchaseRequest);
        // The adapter call is passed as a function, so that AwaitPurchase decides when it runs.
        // The outcome arrives later through OnPurchaseCallback.
        return AwaitPurchase(purchaseRequest, () => storeAdapter.Purchase(purchaseRequest.ProductId!, prePurchaseParams?.UserHash));
    }

    public override void OnPurchaseCallback(PluginCallbackResult callbackResult)
    {
        Log<IOSStore>.Trace("Entered IOSStore.OnPurchaseCallback() callbackData = {0}", TextOf(callbackResult));
        HandlePurchase(callbackResult, ReadPurchase);
    }

    /// <summary>
    /// Called by HandlePurchase to fill the answer from the response. Returns false while the
    /// payment is still in progress, and otherwise true with transaction data, also for states it
    /// does not know.
    /// </summary>
    bool ReadPurchase(Dictionary<string, object?> response, Answer answer)
    {
        answer.ProductId = CollectionsUtil.GetString(response, "product_identifier", null);
        var transaction = CollectionsUtil.GetString(response, "transaction_identifier", null);
        // A missing state is read as 0, which is Purchasing, so such a response creates no
        // transaction.
        var state = (SKPaymentTransactionState)CollectionsUtil.GetInt(response, "transaction_state", 0);
        if (state is SKPaymentTransactionState.Purchasing) return false;

        // Number and name together, such as "1 - Purchased". A number without a name is written
        // twice, as in "7 - 7", so an unknown state stays readable in the logs.
        answer.Genus = FormattableString.Invariant($"{(int)state} - {state}");
        // Without a stored request the purchase is still processed. The log entry is the one
        // difference made here.
        if (!answer.SetRequest(FindPassthroughData(transaction, answer.ProductId)))
            Log<IOSStore>.InfoParams(
                "Unable to find PassthroughData for productId={0}, transaction state={1}, transactionId={2} response={3} code={4}",
                answer.ProductId, answer.Genus, transaction, TextOf(response), PurchaseRequestIsNullString());

        var (receipt, date) = (CollectionsUtil.GetString(response, "transaction_receipt", null), CollectionsUtil.GetString(response, "transaction_date", null));
        // Restored is handled like Purchased. Deferred waits for approval, so it becomes a pending
        // transaction and not a completed one. The last arm catches numbers outside the enum,
        // since the cast above accepts any integer.
        answer.Data = state switch
        {
            SKPaymentTransactionState.Purchased or SKPaymentTransactionState.Restored => transactionFactory.CreateComplete(answer.ProductId, transaction, receipt, date),
            SKPaymentTransactionState.Deferred => transactionFactory.CreatePendingApproval(answer.ProductId, transaction, receipt, date),
            SKPaymentTransactionState.Failed => CreateFailed(response, answer.ProductId),
            _ => CreateUnknown(response, answer.ProductId, state),
        };
        return true;
    }

    /// <summary>
    /// Separates a purchase that the user cancelled from a real failure. Only the latter is logged
    /// as a warning and keeps the error code, domain and message in its transaction.
    /// </summary>
    TransactionData CreateFailed(Dictionary<string, object?> response, string? productId)
    {
        var (code, domain) = (CollectionsUtil.GetInt(response, "error_code", 0), CollectionsUtil.GetString(response, "error_domain", null));
        if (IsCancelledTransaction(code, domain)) return transactionFactory.CreateCancelled(productId);

        var message = CollectionsUtil.GetString(response, "error_message", "unknown");
        Log<IOSStore>.WarnParams(
            "Purchase failed with ErrorCode={0} Message={1} Domain={2} Response={3} code={4}", code, message, domain, TextOf(response), PurchaseFailureString());
        return transactionFactory.CreateFailed(
            productId, TransactionData.FailedData.ErrorType.PurchaseError, FormattableString.Invariant($"SKError={code}, Domain={domain}, Message={message}"));
    }

    TransactionData CreateUnknown(Dictionary<string, object?> response, string? productId, SKPaymentTransactionState state)
    {
        Log<IOSStore>.Warn("Unrecognized iOS transactionState={0} response={1} code=ios_store_unknown_txn_state", (int)state, TextOf(response));
        return transactionFactory.CreateUnknown(productId);
    }

    /// <summary>
    /// Both parts are needed, because error codes are unique only within their domain. Code 2 in
    /// SKErrorDomain is a cancellation, while code 2 in another domain is a failure.
    /// </summary>
    static bool IsCancelledTransaction(int errorCode, string? errorDomain) => errorCode == (int)SKError.PaymentCancelled && errorDomain == SKErrorDomain;

    /// <summary>Passes the request on and returns success, without waiting for the store's response.</summary>
    public override Task<Result> FinishPurchase(TransactionData? transactionData)
    {
        Log<IOSStore>.Trace("Entered IOSStore.FinishPurchase() transactionData = {0}", transactionData);
        // The transaction id is needed to finish the purchase, so the error is returned before the
        // adapter is called if there is no purchase to take it from.
        if (!Preconditions.NotNull(transactionData?.Purchase.Value, "transactionData.Purchase"))
            return Task.FromResult(Result.Error(null, "Unable to Finish Transaction. TransactionId was not available."));

        storeAdapter.FinishPurchase(transactionData.Purchase.Value.TransactionId!);
        // Success here means that the request was handed over. Whether the store accepted it shows
        // up in OnFinishPurchaseCallback.
        return done;
    }

    public override void OnFinishPurchaseCallback(PluginCallbackResult callbackResult)
    {
        Log<IOSStore>.Trace("Entered IOSStore.OnFinishPurchaseCallback() callbackData = {0}", TextOf(callbackResult));
        if (GetMergedDataErrorDictionary(callbackResult) is not { } response || CollectionsUtil.GetBool(response, "status", false))
        {
            Log<IOSStore>.Trace("Finish purchase succeeded");
            return;
        }
        // Code and message are looked up under two spellings, as the plug-in's responses may use
        // either one.
        var (code, message, domain) = (Read("errorCode", "error_code"), Read("errorMessage", "error_message"), Read("error_domain"));
        Log<IOSStore>.Error("Finish purchase failed with ErrorCode={0} ErrorDomain={1} Message={2}", code, domain, message);
        // No task waits for this callback, so the log and this count are the places where a
        // failure becomes visible.
        TrackService.Count("", "finishPurchase", "failed", domain, code, message, value: null);

        // Returns the first text that is not empty, in the order of the keys, or "" if there is
        // none. Example: with errorCode empty and error_code "2", the result is "2".
        string Read(params ReadOnlySpan<string> keys)
        {
            foreach (var key in keys)
                if (CollectionsUtil.GetString(response, key, "") is { Length: > 0 } text) return text;
            return "";
        }
    }

    // ---- Subscriptions ----

    public override void SubscriptionManualReclaim() => storeAdapter.RefreshReceipt(isUserInitiated: true);

    /// <summary>
    /// Handles a refreshed receipt, whether the user asked for it or not. A receipt is sent to the
    /// server in both cases, but the event is raised through RaiseRestored, which keeps quiet about
    /// refreshes that the user did not start.
    /// </summary>
    public override void OnRestorePurchaseCallback(PluginCallbackResult callbackResult)
    {
        const string place = "SubscriptionReclaimIos:: ";

        Log<IOSStore>.Trace("Entered IOSStore.OnRestorePurchaseCallback() callbackData = {0}", TextOf(callbackResult));
        if (GetMergedDataErrorDictionary(callbackResult) is not { } response) return;

        // SubscriptionManualReclaim passes true to the adapter, and the flag comes back here. If
        // it is missing, the refresh counts as not started by the user.
        var isUserInitiated = CollectionsUtil.GetBool(response, "isUserInitiatedRefreshReceipt", false);
        if (!CollectionsUtil.GetBool(response, "status", false))
        {
            Log<IOSStore>.Trace("Entered IOSStore.OnRestorePurchaseCallback(). Status is false. error_message = {0}, isUserInitiatedRefreshReceipt = {1}",
                CollectionsUtil.GetString(response, "error_message", ""), isUserInitiated);
            RaiseRestored(false);
            return;
        }
        if (CollectionsUtil.GetString(response, "transaction_receipt", "") is not { Length: > 0 } receipt)
        {
            Log<IOSStore>.Trace("Entered IOSStore.OnRestorePurchaseCallback(). Receipt is null.");
            RaiseRestored(false);
            return;
        }
        // Passed as a function so that a retry can send a new request. The number of retries comes
        // from the settings.
        Reclaim(() => inAppPurchaseService.SubscriptionReclaim(receipt), Settings.TransactionMaxRetries).Callback(reclaim =>
        {
            // Completion is tested first because reading Result of a faulted or cancelled task
            // throws.
            if (!reclaim.IsCompletedSuccessfully) Log<IOSStore>.Info(place + "Either Faulted or cancelled");
            else if (reclaim.Result.IsSuccessful) Log<IOSStore>.Info(place + "Result is successful");
            else Log<IOSStore>.Info(place + "Result is not successful. Message = {0}.", reclaim.Result.ErrorInfo.Message);
            RaiseRestored(reclaim is { IsCompletedSuccessfully: true, Result.IsSuccessful: true });
        });

        void RaiseRestored(bool isRestored)
        {
            if (isUserInitiated) InAppPurchaser.OnPurchaseRestoredEvent(isRestored);
        }
    }

    // ---- Unfinished purchases ----

    public override bool CanAccessInflightPurchases => true;

    /// <summary>
    /// False can mean that the purchase is not open, that productId is null, or that the list could
    /// not be read. The last case is logged as an error, so callers must not take false as proof
    /// that the purchase has ended.
    /// </summary>
    public override bool IsPurchaseInflight(string? productId)
    {
        var inflight = GetInflightPurchases();
        if (inflight.IsSuccessful) return productId is not null && inflight.SuccessValue.Contains(productId);

        Log<IOSStore>.Error(inflight.ErrorInfo.Message);
        return false;
    }

    public override void PruneNonInflightPassthroughData()
    {
        var inflight = GetInflightPurchases();
        // If the list cannot be read, no request is deleted, because a failed query says nothing
        // about which purchases are still open.
        if (inflight.IsSuccessful) PrunePassthroughData(inflight.SuccessValue);
    }

    /// <summary>
    /// Asks the adapter directly and reads its JSON text, with no callback involved. An unreadable
    /// text and a false or missing status become an error that contains the raw response; a
    /// successful result may hold an empty list.
    /// </summary>
    Result<List<string>, ErrorInfo> GetInflightPurchases()
    {
        var text = storeAdapter.GetInflightPurchases();
        Log<IOSStore>.Trace("Received _QuarroInAppPurchase_getUnfinishedProductIds with response {0}", text);
        if (Core.JsonUtil.Json.DeserializeObject(text, out _) is not { } response) return Fail("response is null");
        return CollectionsUtil.GetBool(response, "status", false)
            ? Result<List<string>, ErrorInfo>.Success(CollectionsUtil.GetListOrDefault<string>(response, "product_identifiers"))
            : Fail("has a failure status");

        Result<List<string>, ErrorInfo> Fail(string what)
        {
            var message = $"GetInflightPurchases {what}. response_string={text}, code={GetInflightPurchasesFailureString()}";
            return Result<List<string>, ErrorInfo>.Error(new(null, message), message);
        }
    }

    /// <summary>
    /// Deletes unpaid requests for products that are not in the list. An empty list deletes nothing, because the store may not have loaded its purchases
    /// yet.
    /// </summary>
    void PrunePassthroughData(List<string> inflightProducts)
    {
        if (inflightProducts.Count == 0) return;

        // An empty transaction marks a request as unpaid, so paid ones are kept whatever the store
        // lists. Example: with unpaid requests for a and b, a paid one for c and the list [a],
        // just b is deleted. ToList finishes the search before Remove changes the repository.
        PassthroughDataRepository.Remove(
            PassthroughDataRepository.SelectMany((data, transaction) => transaction.IsEmpty && !inflightProducts.Contains(data.ProductId!)).ToList(), OnPassthroughDataRemoved);
    }

    /// <summary>
    /// Passed to Remove as its callback. It leaves a log entry and a count under the id of the
    /// purchase request, so that a deleted request can be traced later.
    /// </summary>
    void OnPassthroughDataRemoved(PassthroughData data)
    {
        Log<IOSStore>.Info("Deleting passthrough data because it is not in the native queue {0}", data);
        TrackService.Count(data.PurchaseRequestId, "synchronize_purchase_requests", "delete", Transaction.GetSanitizedProductId(data.ProductId), value: null);
    }
}

/// <summary>
/// Supplies the iOS store's transactions. The methods that build the data, such as CreateComplete
/// and CreateCancelled, come from the base class; this class adds the step that turns data into a
/// transaction.
/// </summary>
public class IOSTransactionFactory(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, TrackServiceBase trackService, InAppPurchaseSettings inAppPurchaseSettings,
    TaskDelayer? taskDelayer)
    : TransactionFactoryBase(inAppPurchaser, service, trackService, inAppPurchaseSettings, taskDelayer)
{
    /// <summary>
    /// Joins the data with its request, which may be empty when ReadPurchase found none.
    /// </summary>
    public override Transaction Create(TransactionData data, Option<PassthroughData> passthroughData)
    {
        Log<IOSTransactionFactory>.Trace("Entered IOSTransactionFactory.Create()");
        return new SimulationTransaction(data, passthroughData);
    }
}
