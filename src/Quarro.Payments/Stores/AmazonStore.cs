/*
 * Sells products through a Java object that answers later, by callbacks. Each operation creates a
 * task, calls the bridge and returns; the matching On...Callback method reads the response and
 * completes the task. The constructor must register the callbacks before Initialize binds the
 * service, and sandboxMode is known only once that has succeeded. Product queries share one set of
 * response fields and so run one at a time under a lock. Purchases arrive at OnPurchaseCallback
 * whether the player has just bought something or GetPurchases asked for open ones, and
 * FinishPurchase then consumes them by receipt id.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Sells through Amazon's store.</summary>
public sealed class AmazonStore : PluginStore
{
    public const string BridgeClass = "AmazonBillingService";

    /// <summary>
    /// The plug-in sends these codes as "errorCode". Most only select a message, but
    /// CreateUnsuccessful also treats UnexpectedException as a cancellation.
    /// </summary>
    const int UnexpectedException = 10000;
    const int RemoteException = 10001;
    const int JsonException = 10002;
    const int ProductDataResponseFailed = 10007;
    const int PurchaseResponseFailed = 10008;
    const int PurchaseUpdatesResponseFailed = 10009;
    /// <summary>
    /// The most product ids that one getItemSkus call may carry; NativeFetchProducts splits longer
    /// lists.
    /// </summary>
    const int MaxSkuRequest = 100;

    static readonly Dictionary<int, string> messages = new()
    {
        [UnexpectedException] = "Unexpected Exception occurred in the native plugin",
        [RemoteException] = "Remote Exception occurred in the native plugin due to connection error",
        [JsonException] = "Json parse exception occurred in the native plugin",
        [ProductDataResponseFailed] = "Amazon native product data response failed",
        [PurchaseResponseFailed] = "Amazon native purchase response failed",
        [PurchaseUpdatesResponseFailed] = "Amazon native purchase updates response failed",
    };

    /// <summary>The Java object of Amazon's store, which all instances share. Its callbacks go to the newest instance.</summary>
    internal static object? BillingService { get; set; }

    readonly AmazonTransactionFactory transactionFactory;
    readonly TaskLock fetchProductsLock = new();
    /// <summary>
    /// Receipt ids of awaited purchases that were saved. ReadPurchase uses them to drop repeated
    /// reports. They are held in memory only, so a new instance starts with none.
    /// </summary>
    readonly HashSet<string> completedTransactions = [];
    TaskCompletionSource<Result>? initializationCompletionSource;
    /// <summary>
    /// Belongs to the query that holds fetchProductsLock. It completes when the last batch is
    /// answered and is cancelled at the timeout.
    /// </summary>
    TaskCompletionSource<Result>? nativeFetchProductsCompletionSource;
    string?[] productsResponse = [];   // one response for each batch of the current query
    /// <summary>
    /// The number of responses so far, which is also the index of the next free slot in
    /// productsResponse.
    /// </summary>
    int batchesProcessed;
    /// <summary>
    /// Stays false until initialization succeeds. ReadPurchase copies it into each completed
    /// purchase, because the purchase response itself is not asked for it.
    /// </summary>
    bool sandboxMode;

    public AmazonStore(
        InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, InAppPurchaseSettings settings,
        IPassthroughDataRepository passthroughDataRepository, TrackServiceBase trackService, AmazonTransactionFactory? transactionFactoryOverride = null)
        : base(inAppPurchaser, settings, passthroughDataRepository, trackService)
    {
        // The Java object is created once and then reused, so setCallback must run for each new
        // instance to point the callbacks at it.
        BillingService ??= Java.New(BridgeClass, PluginCallbackBridge.SceneObjectName);
        CallBridge("setCallback", GetCallbacksInString());
        transactionFactory = transactionFactoryOverride ?? new(inAppPurchaser, service, trackService, settings, null);
    }

    public override TransactionFactoryBase TransactionFactory => transactionFactory;

    protected override string StorePrefix => "amazon_";
    protected override string ReportName => "amazon_store";

    protected override string GetMessageForNativeLogCode(int nativeLogCode) => messages.GetValueOrDefault(nativeLogCode, "Error message not found");

    /// <summary>
    /// Discards the return value, since results arrive by callback. BillingService must exist,
    /// which the constructor ensures.
    /// </summary>
    static void CallBridge(string operation, params object?[] arguments) => Java.Call<object>(BillingService!, operation, arguments);

    // ---- Start and end ----

    public override Task<Result> Initialize()
    {
        // The local variable ties the time limit and the error handling to this call's task, even
        // if another call replaces the field.
        var initialization = initializationCompletionSource = new();
        LimitInitialization(initialization, "Amazon Initialize timeout occurred.", "amazon_initialize_timeout");
        // A failing bridge call ends the task with an error instead of throwing at the caller.
        try { CallBridge("bindService"); }
        catch (Exception e) { FinalizeTaskWithException(initialization, e, "Exception in AmazonStore.Initialize: " + e.Message); }
        return initialization.Task;
    }

    public override void OnInitializationCallback(PluginCallbackResult callbackResult)
    {
        // A response that cannot be read leaves the task pending, so it does not count as a failed
        // initialization here.
        if (GetMergedDataErrorDictionary(callbackResult) is not { } response) return;
        if (initializationCompletionSource is null)
        {
            Log<AmazonStore>.Error("Exception in AmazonStore.OnInitializeCallback: no initialisation is pending.");
            return;
        }

        var result = ResultOf(response);
        if (result.IsSuccessful)
        {
            sandboxMode = CollectionsUtil.GetBool(response, "sandbox_mode", false);
            Log<AmazonStore>.Info("Amazon sandbox_mode={0}", sandboxMode);
        }
        // The task may already have ended through its timeout or an exception, where SetResult
        // would throw. sandboxMode is set first, so that code waiting for the task sees the right
        // value.
        initializationCompletionSource.TrySetResult(result);
    }

    /// <summary>
    /// A response without "status" counts as a failure.
    /// </summary>
    Result ResultOf(Dictionary<string, object?> response) => CollectionsUtil.GetBool(response, "status", false) ? Result.Success() : Result.Error(null, MessageOf(response));

    string MessageOf(Dictionary<string, object?> response) =>
        GetNativeLogCodeMessage(CollectionsUtil.GetInt(response, "errorCode", 0), CollectionsUtil.GetString(response, "errorMessage", ""));

    public override bool PostInitialize()
    {
        Log<AmazonStore>.Trace("Entered AmazonStore.PostInitialize()");
        // Asks for purchases left open by an earlier session. The result does not wait for the
        // answers, which come through OnPurchaseCallback.
        GetPurchases();
        return true;
    }

    public override void OnResume()
    {
        Log<AmazonStore>.Trace("Entered AmazonStore.OnResume()");
        // A purchase may have gone unreported while the game was in the background, so the open
        // ones are requested again. Repeats are filtered in ReadPurchase.
        GetPurchases();
    }

    static void GetPurchases() => CallBridge("getPurchases", Json(("reset", false)));

    public override void Dispose()
    {
        base.Dispose();
        // Only unbinds the service. The shared BillingService object stays, and the next instance
        // reuses it.
        CallBridge("unbindService");
    }

    // ---- Products ----

    public override Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds)
    {
        var timeIsUp = new CancellationTokenSource();
        // ReadProducts runs inside the lock, because the next query overwrites productsResponse as
        // soon as it starts.
        var query = fetchProductsLock.Lock(() => NativeFetchProducts(productIds, timeIsUp.Token)
            .CallbackOrLogErrors(Log<AmazonStore>.Instance, "FetchProducts", _ => ReadProducts()));
        return LimitFetch(query, "Amazon FetchProducts timeout occurred, code=amazon_fetch_products_timeout.", timeIsUp.Cancel);
    }

    /// <param name="timeIsUp">Cancels the query at its timeout, so that the next query can start.</param>
    Task NativeFetchProducts(IEnumerable<string?> productIds, CancellationToken timeIsUp)
    {
        // For example, 250 ids give three batches of 100, 100 and 50, and so three response slots.
        var batches = productIds.Chunk(MaxSkuRequest).ToArray();
        (productsResponse, batchesProcessed) = (new string?[batches.Length], 0);
        // Without ids no callback would ever come, so the query ends at once and ReadProducts
        // reports EmptyResponse.
        if (batches.Length == 0) return Task.CompletedTask;

        var query = nativeFetchProductsCompletionSource = new();
        // If the time ran out while this query waited for the lock, Register cancels it
        // immediately, and the check below then sends no batches. The local variable makes sure
        // that a late timeout cannot cancel a later query.
        timeIsUp.Register(() => query.TrySetCanceled());
        if (!timeIsUp.IsCancellationRequested)
            foreach (var batch in batches) CallBridge("getItemSkus", Core.JsonUtil.Json.Serialize(batch));
        return query.Task;
    }

    public override void OnGetProductsCallback(PluginCallbackResult callbackResult)
    {
        // Also true before the first query, when both numbers are 0, and after the last batch.
        // Without this check the write below would run past the end of the array.
        if (batchesProcessed == productsResponse.Length)
        {
            Log<AmazonStore>.Error(
                "We got an unexpected batch in OnGetProductsCallback. Too many batches. code={0} response_string={1}", GetProductsFailureString(), TextOf(callbackResult));
            return;
        }
        // Drops responses that arrive after the query was cancelled by its timeout.
        if (nativeFetchProductsCompletionSource is not { Task.IsCompleted: false } query) return;

        // Slots fill in order of arrival, not of request, which is harmless because ReadProducts
        // joins them all. With three batches, the third response raises the count to 3 and
        // completes the query.
        productsResponse[batchesProcessed++] = GetMergedDataErrorDictionaryAsString(GetMergedDataErrorDictionary(callbackResult));
        if (batchesProcessed == productsResponse.Length) query.SetResult(Result.Success());
    }

    /// <summary>
    /// Joins the batches into one list. A single batch that is unreadable, unsuccessful or without
    /// products fails the whole fetch, so the game never gets a partial catalogue.
    /// </summary>
    FetchStoreProductsResult ReadProducts()
    {
        if (productsResponse.Length == 0) return new(FetchStoreProductsError.EmptyResponse, null);

        var all = new List<object?>();
        foreach (var text in productsResponse)
        {
            if (Core.JsonUtil.Json.DeserializeObject(text, out _) is not { } response || !CollectionsUtil.GetBool(response, "status", false))
                return new(FetchStoreProductsError.InvalidResponse, "product response: " + text);
            if (response.GetValueOrDefault("products") is not List<object?> { Count: > 0 } products)
                return new(FetchStoreProductsError.InvalidResponse, "products was missing from: " + text);

            all.AddRange(products);
        }
        // Amazon gives the price only as display text, so the currency is null and the amount 0.
        // That 0 means unknown, not free.
        return SortProducts(all, static json => new AmazonStoreProduct(
            CollectionsUtil.GetString(json, "product_id", null), CollectionsUtil.GetString(json, "title", null), CollectionsUtil.GetString(json, "description", null),
            CollectionsUtil.GetString(json, "price", null), null, 0), Log<AmazonStore>.Instance,
            "Product could not cast to Dictionary<string, object>, product={0} code={1} category=product_not_dictionary",
            "StoreProducts is not valid. ProductId={0}, code={1} category=store_product_not_valid", onceEach: true);
    }

    // ---- Purchases ----

    public override Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams) =>
        AwaitPurchase(purchaseRequest, () => CallBridge("purchase", Json(("product_id", purchaseRequest.ProductId))));

    public override void OnPurchaseCallback(PluginCallbackResult callbackResult) => HandlePurchase(callbackResult, ReadPurchase);

    /// <summary>
    /// Fills in the answer for HandlePurchase. Returns false, leaving Data unset, only for a
    /// receipt that was already completed; unsuccessful purchases return true with cancelled or
    /// failed data.
    /// </summary>
    bool ReadPurchase(Dictionary<string, object?> response, Answer answer)
    {
        var receipt = CollectionsUtil.GetString(response, "receipt_id", null);
        answer.ProductId = CollectionsUtil.GetString(response, "product_id", null);
        // GetPurchases can report a purchase again until it is consumed, and this keeps it from
        // being processed twice.
        if (receipt is not null && completedTransactions.Contains(receipt))
        {
            Log<AmazonStore>.Info("Purchase request for transactionId {0} has been completed", receipt);
            return false;
        }

        // The response's own product id wins, and the request only fills a gap. Without a request
        // the problem is logged, but the transaction data is still created below, so that a paid
        // purchase is not lost.
        if (answer.SetRequest(FindPassthroughData(receipt, answer.ProductId))) answer.ProductId ??= answer.Request.Value!.ProductId;
        else
            Log<AmazonStore>.ErrorParams(
                "Unable to find PurchaseRequest for productId={0}, transactionId={1}, code={2} response={3}",
                answer.ProductId, receipt, PurchaseRequestIsNullString(), TextOf(response));

        // The receipt id doubles as the transaction id, which FinishPurchase later sends back to
        // consume the purchase.
        answer.Data = CollectionsUtil.GetBool(response, "status", false)
            ? transactionFactory.CreateAmazonComplete(
                answer.ProductId, receipt, "", CollectionsUtil.GetString(response, "purchase_date", null), CollectionsUtil.GetString(response, "user_id", null), sandboxMode)
            : CreateUnsuccessful(response, answer.ProductId);
        return true;
    }

    TransactionData CreateUnsuccessful(Dictionary<string, object?> response, string? productId)
    {
        // A missing code reads as 0 and so also means cancelled. By contrast 10008, which the
        // simulated store sends for a refusal, gives failed data with a PurchaseError.
        if (CollectionsUtil.GetInt(response, "errorCode", 0) is 0 or UnexpectedException)
        {
            Log<AmazonStore>.Info("Amazon transaction was unsuccessful. Native Error Message={0}", CollectionsUtil.GetString(response, "errorMessage", ""));
            return transactionFactory.CreateCancelled(productId);
        }
        var message = $"OnPurchaseCallback exception occurred: {MessageOf(response)}. error={PurchaseFailureString()}, category=purchase_exception";
        Log<AmazonStore>.Error(message);
        return transactionFactory.CreateFailed(productId, TransactionData.FailedData.ErrorType.PurchaseError, message);
    }

    protected override void OnSaved(TransactionData? data, bool wasAwaited)
    {
        // Only awaited purchases are remembered. Others can be reported and handled again, and
        // cancelled or failed ones have no transaction id to add.
        if (wasAwaited && data?.Purchase.Value?.TransactionId is { } receipt) completedTransactions.Add(receipt);
    }

    public override Task<Result> FinishPurchase(TransactionData? transactionData)
    {
        // Both checks run before the result is tested, so the message can name each missing value.
        // Bad input gives an error result and no bridge call.
        var checks = new MultiPreconditions();
        var purchase = transactionData?.Purchase.Value;
        checks.NotNull(transactionData, "transactionData");
        checks.NotNull(purchase, "transactionData.Purchase");
        if (!checks.IsSuccessful) return Task.FromResult(Result.Error(null, "Unable to Finish Transaction. Preconditions were not met. " + checks.ErrorMessage));

        // The task must exist before "consume" is called, because the callback finds it by receipt
        // id.
        var finish = CreateOrGetFinishTaskForId(purchase.TransactionId!);
        CallBridge("consume", Json(("receipt_id", purchase.TransactionId), ("fulfillment_result", "FULFILLED")));
        return finish.Task;
    }

    public override void OnFinishPurchaseCallback(PluginCallbackResult callbackResult)
    {
        // Completes the task that FinishPurchase registered under the same receipt id. An
        // unreadable response completes nothing.
        if (GetMergedDataErrorDictionary(callbackResult) is { } response)
            CheckAndSetFinishTaskResult(CollectionsUtil.GetString(response, "receipt_id", ""), ResultOf(response));
    }

    /// <summary>
    /// Only traces the response and changes no state; open purchases come back through GetPurchases
    /// instead.
    /// </summary>
    public override void OnRestorePurchaseCallback(PluginCallbackResult callbackResult) =>
        Log<AmazonStore>.Trace("Entered AmazonStore.OnRestorePurchaseCallback() callbackData = {0}", TextOf(callbackResult));
}
