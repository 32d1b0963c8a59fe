/*
 * Sells through Google Play by calling a Java bridge object and turning the plug-in's callbacks
 * into tasks, transactions and events. Requests leave through CallBridge, whose return value is
 * dropped; answers arrive in the callback methods. These complete a stored completion source for
 * the start and the product fetch, a finish task looked up by purchase token, or hand a purchase
 * to the base class, which calls back into ReadPurchase. Initialize opens the service connection,
 * and PostInitialize then asks for the purchases that the store holds. The bridge object is static
 * and shared by the instances, while the completion sources belong to one instance.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Sells through Google Play.</summary>
public sealed class GooglePlayStore : PluginStore
{
    public const string BridgeClass = "GooglePlayBillingBridge";

    const int ReclaimMaxRetries = 5;
    const string ItemTypeInApp = "inapp";
    const string ItemTypeSubs = "subs";
    const string ReclaimKeyReceiptData = "receipt_data";
    const string ReclaimKeyReceiptSignature = "receipt_signature";
    /// <summary>
    /// The codes from here on are used as keys beside the billing response codes in messages, so a
    /// new one must differ from both kinds.
    /// </summary>
    const int UnexpectedException = 10000;
    const int RemoteException = 10001;
    const int JsonException = 10002;
    const int InvalidSignature = 10004;
    const int NullInAppBillingService = 10010;
    const int BillingServiceDisconnected = 10011;
    const int BillingServiceReconnected = 10012;
    const int BillingServiceConnected = 10013;
    /// <summary>
    /// Google Play gives prices in millionths of a currency unit, so 4990000 / 1000000 = 4.99. The
    /// constant is a decimal to keep the division exact for such amounts.
    /// </summary>
    const decimal MicroUnits = 1_000_000;

    /// <summary>
    /// Texts for GetMessageForNativeLogCode. The index initializer does not throw on a duplicate
    /// key: the later text silently replaces the earlier one.
    /// </summary>
    static readonly Dictionary<int, string> messages = new()
    {
        [PurchaseGoogleCallbackResponse.BillingResponseResultFeatureNotSupported] = "Billing is not supported for this device",
        [PurchaseGoogleCallbackResponse.BillingResponseResultBillingUnavailable] = "Billing unavailable",
        [PurchaseGoogleCallbackResponse.BillingResponseResultItemAlreadyOwned] = "Item already owned",
        [UnexpectedException] = "Unexpected Exception occurred in the native plugin",
        [RemoteException] = "Remote Exception occurred in the native plugin due to connection error",
        [JsonException] = "Json parse exception occurred in the native plugin",
        [InvalidSignature] = "Receipt signature validation failed. Please make sure the GooglePlayKey is valid",
        [NullInAppBillingService] = "InAppBillingService is null",
        [BillingServiceDisconnected] = "Google Billing service disconnected",
        [BillingServiceReconnected] = "Google Billing service reconnected",
        [BillingServiceConnected] = "Google Billing service connected",
    };

    /// <summary>
    /// The log codes that are counted as a change of connection, with the name sent to tracking.
    /// Both -1 and 10011 give "disconnected". The names are tracking values, so changing their
    /// spelling or case splits the counts.
    /// </summary>
    static readonly Dictionary<int, string> connectionStates = new()
    {
        [-1] = "disconnected",
        [BillingServiceDisconnected] = "disconnected",
        [BillingServiceReconnected] = "Reconnected",
        [BillingServiceConnected] = "Connected",
    };

    static object? billingService;   // shared by all instances, until one of them is disposed

    readonly InAppPurchaseServiceBase inAppPurchaseService;
    readonly GooglePlayTransactionFactory transactionFactory;
    /// <summary>
    /// Set and incomplete while a start waits for the plug-in. Initialize uses this state to
    /// recognise a second call, and OnInitializationCallback uses it to drop an answer nobody waits
    /// for.
    /// </summary>
    TaskCompletionSource<Result>? initializationCompletionSource;
    /// <summary>
    /// Source of the newest product fetch. Its result is the response as text; null stands for no
    /// response and becomes EmptyResponse in ReadProducts.
    /// </summary>
    TaskCompletionSource<string?>? nativeFetchProductsCompletionSource;

    public GooglePlayStore(
        InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase inAppPurchaseService, InAppPurchaseSettings settings,
        IPassthroughDataRepository passthroughDataRepository, TrackServiceBase trackService, GooglePlayTransactionFactory? transactionFactoryOverride = null)
        : base(inAppPurchaser, settings, passthroughDataRepository, trackService)
    {
        this.inAppPurchaseService = inAppPurchaseService;
        transactionFactory = transactionFactoryOverride ?? new(inAppPurchaser, inAppPurchaseService, trackService, settings, null);
        // Reading the property creates the Java object now, unless another instance has already
        // done so. It needs Settings, which the base constructor has received by this point.
        _ = Bridge;
    }

    /// <summary>The Java object of Google Play, created when it is first needed. Its callbacks go to the instance that created it.</summary>
    object Bridge => billingService ??= Java.New(BridgeClass, PluginCallbackBridge.SceneObjectName, Settings.GooglePublicKey, GetCallbacksInString());

    public override TransactionFactoryBase TransactionFactory => transactionFactory;

    protected override string StorePrefix => "google_play_";
    protected override string ReportName => "google_play_store";

    /// <summary>
    /// A code that is not in the table gives a fixed text instead of an exception, so codes new to
    /// this class can still be logged.
    /// </summary>
    protected override string GetMessageForNativeLogCode(int nativeLogCode) => messages.GetValueOrDefault(nativeLogCode, "Error message not found");

    /// <summary>
    /// An item that is null, for example because its product id is not in the catalogue, counts as
    /// a one-time product: "inapp", not "subs".
    /// </summary>
    public static string GetItemTypeFromItem(PurchasableItem? purchasableItem) => purchasableItem is { Subscription: true } ? ItemTypeSubs : ItemTypeInApp;

    /// <summary>
    /// Goes through the Bridge property, so a call after Dispose would create a new Java object.
    /// Dispose therefore looks at the field before it calls this method.
    /// </summary>
    void CallBridge(string operation, params object?[] arguments) => Java.Call<object>(Bridge, operation, arguments);

    // ---- Start and end ----

    public override Task<Result> Initialize()
    {
        // A caller that comes while a start is pending gets the same task, so the connection is
        // requested once and both callers see the same result. After completion, a new call starts
        // again.
        if (initializationCompletionSource is { Task.IsCompleted: false } pending)
        {
            Log<GooglePlayStore>.Warn("Called GooglePlayStore.Initialize twice before the first one finished.");
            return pending.Task;
        }

        // The source is stored before the bridge is called, because a callback that found no
        // pending source would be dropped. LimitInitialization gets the same source, so that a
        // start without a callback can end with the timeout.
        var initialization = initializationCompletionSource = new();
        LimitInitialization(initialization, "GooglePlay Initialize timeout occurred.", "google_play_initialize_timeout");
        // An exception from the bridge ends the returned task, so callers have one place to look
        // for a failed start.
        try { CallBridge("startServiceConnection"); }
        catch (Exception e) { FinalizeTaskWithException(initialization, e, "Exception in GooglePlayStore.Initialize: " + e.Message); }
        return initialization.Task;
    }

    public override void OnInitializationCallback(PluginCallbackResult callbackResult)
    {
        // Drops a callback that comes after the timeout, comes twice or cannot be read. In the
        // last case the source stays pending, and a later callback or the timeout can still
        // complete it.
        if (initializationCompletionSource is not { Task.IsCompleted: false } initialization || GetMergedDataErrorDictionary(callbackResult) is not { } response) return;

        // Cleared before SetResult, which may run the awaiting code at once. If that code called
        // Initialize again, clearing afterwards would wipe out its new source.
        initializationCompletionSource = null;
        if (CollectionsUtil.GetBool(response, "status", false))
        {
            initialization.SetResult(Result.Success());
            return;
        }
        // For an unsupported feature the text from the table comes first and the plug-in's own
        // message is added as SubMessage. For other codes the plug-in's message is handed to
        // GetNativeLogCodeMessage along with the code.
        var (code, message) = (CollectionsUtil.GetInt(response, "errorCode", 0), CollectionsUtil.GetString(response, "errorMessage", ""));
        initialization.SetResult(Result.Error(null, code == PurchaseGoogleCallbackResponse.BillingResponseResultFeatureNotSupported
            ? $"{GetNativeLogCodeMessage(code, null)}, SubMessage : {message}"
            : GetNativeLogCodeMessage(code, message)));
    }

    public override bool PostInitialize()
    {
        InAppPurchaser.GetSubscriptionIntroductoryPricingEligibility();
        // Makes the plug-in report the purchases it holds, so that one which was paid for but not
        // granted in an earlier run can be handled now.
        CallBridge("getPurchases");
        return true;
    }

    public override void OnResume() => Log<GooglePlayStore>.Trace("Entered GooglePlayStore.OnResume()");

    public override void Dispose()
    {
        base.Dispose();
        // Tested on the field and not through Bridge, which would create a Java object merely to
        // destroy it.
        if (billingService is null) return;

        CallBridge("destroy");
        billingService = null;   // the next instance creates a new one
    }

    // ---- Products ----

    public override Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds) => LimitFetch(
        NativeFetchProducts(productIds).CallbackOrLogErrors(Log<GooglePlayStore>.Instance, "FetchProducts", fetch => ReadProducts(fetch.Result)),
        "GooglePlay FetchProducts timeout occurred, code=google_play_fetch_products_timeout.");

    Task<string?> NativeFetchProducts(IEnumerable<string?> productIds)
    {
        // The source is stored before the bridge call, so that the callback finds it.
        var fetch = nativeFetchProductsCompletionSource = new();
        // With no ids to ask for, the fetch ends at once with null, which ReadProducts reports as
        // EmptyResponse.
        if (CollectionsUtil.IsEmpty(productIds)) fetch.SetResult(null);
        CallBridge("getItemSkus", Core.JsonUtil.Json.Serialize(productIds));
        return fetch.Task;
    }

    public override void OnGetProductsCallback(PluginCallbackResult callbackResult)
    {
        // A callback without an open fetch is dropped. Without this test, a second callback would
        // make SetResult throw on the completed task.
        if (nativeFetchProductsCompletionSource is not { Task.IsCompleted: false } fetch) return;

        if (GetMergedDataErrorDictionary(callbackResult) is { } response)
        {
            fetch.SetResult(GetMergedDataErrorDictionaryAsString(response));
            return;
        }
        // The message takes the place of the response, so that the fetch ends now and not at its
        // timeout. As it is not JSON, ReadProducts reports it as CouldNotReachStore with this text
        // inside.
        var message = $"Invalid callback response, data={callbackResult.DataAsString} error={callbackResult.ErrorAsString}";
        Log<GooglePlayStore>.Error("OnGetProductsCallback: {0}.", message);
        fetch.SetResult(message);
    }

    /// <summary>
    /// Tells the failures apart in order: no text is EmptyResponse, text that is no JSON object is
    /// CouldNotReachStore, and a false or missing status or a missing product list is
    /// InvalidResponse.
    /// </summary>
    FetchStoreProductsResult ReadProducts(string? text)
    {
        if (text is null) return new(FetchStoreProductsError.EmptyResponse, null);

        var code = GetProductsFailureString();
        if (Core.JsonUtil.Json.DeserializeObject(text, out _) is not { } response)
            return new(FetchStoreProductsError.CouldNotReachStore, $"FetchProducts: bad response={text} code={code} category=fetch_products_bad_response");
        if (!CollectionsUtil.GetBool(response, "status", false))
            return new(FetchStoreProductsError.InvalidResponse,
                $"FetchProducts: response has status false, response_string={text} code={code} category=fetch_products_response_status_false");
        if (response.GetValueOrDefault("products") is not List<object?> products)
            return new(FetchStoreProductsError.InvalidResponse,
                $"FetchProducts: missing list of products, response_string={CollectionsUtil.GetString(response, "products", "")} code={code} category=products_list_missing");

        // SortProducts gets the reader for one product and two log templates, for entries that are
        // no dictionary and for products that are not valid. The placeholders are filled by
        // position, with the failure code as {1} in both, so their numbers must stay as they are.
        return SortProducts(products, static json => new(
            CollectionsUtil.GetString(json, "productId", null), CollectionsUtil.GetString(json, "title", null), CollectionsUtil.GetString(json, "description", null),
            CollectionsUtil.GetString(json, "price", null), CollectionsUtil.GetString(json, "price_currency_code", null),
            StoreProduct.ReadAmount(json, "price_amount_micros", Log<GooglePlayStore>.Instance) / MicroUnits), Log<GooglePlayStore>.Instance,
            "Product's object cannot be cast to Dictionary<string,object>. Object={0}, code={1} category=product_not_dictionary",
            "StoreProduct is not valid. ProductId={0}. Reason: {2}, code={1} category=store_product_not_valid");
    }

    // ---- Purchases ----

    public override Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams) => AwaitPurchase(purchaseRequest, () => CallBridge(
        "purchase", Json(("product_id", purchaseRequest.ProductId), ("user_hash", prePurchaseParams?.UserHash)), GetItemTypeFromItem(purchaseRequest.PurchasableItem), ""));

    public override void OnPurchaseCallback(PluginCallbackResult callbackResult) => HandlePurchase(callbackResult, ReadPurchase);

    /// <summary>
    /// Called by HandlePurchase to fill the answer from the response. Returns false when there is
    /// no transaction to create, and true when answer.Data has been set, even if to null.
    /// </summary>
    bool ReadPurchase(Dictionary<string, object?> json, Answer answer)
    {
        answer.ProductId = PurchaseGoogleCallbackResponse.ReadProductId(json);   // read first, so that it is known if Parse throws
        var response = PurchaseGoogleCallbackResponse.Parse(json, InAppPurchaser);
        if (response.DoNotCreateTransaction)
        {
            // The response is logged for its reason alone. The product id, which was read above in
            // case Parse throws, is cleared again because no transaction follows for it.
            LogPurchaseMessage(response, TextOf(json));
            answer.ProductId = null;
            return false;
        }

        answer.Genus = response.ResultCode.ToString(CultureInfo.InvariantCulture);
        // Looks for the stored request by order id and product id, which links the response to the
        // purchase that was asked for.
        var request = FindPassthroughData(response.OrderId, response.ProductId);
        // The response to an unsuccessful purchase usually has no product id. It then belongs to the newest open request.
        if (request.IsEmpty && string.IsNullOrEmpty(response.ProductId)) request = FindNewestUnpaid(static _ => true);
        // Takes the product id from the request if the response had none. Example: a cancelled
        // purchase without an id, while a request for "gems" is open, gives a cancelled
        // transaction for "gems". Without a request the transaction is still created, and the
        // missing request is logged.
        if (answer.SetRequest(request)) answer.ProductId ??= request.Value!.ProductId;
        else
            Log<GooglePlayStore>.InfoParams(
                "Unable to find PurchaseRequest for productId={0}, transactionId={1}, response={2}, code={3}",
                response.ProductId, response.OrderId, TextOf(json), PurchaseRequestIsNullString());

        answer.Data = CreateTransaction(response, answer.ProductId, json);
        return true;
    }

    /// <summary>
    /// Maps the response to transaction data; the first test that fits decides. A response that
    /// fits none of them gives null.
    /// </summary>
    TransactionData? CreateTransaction(PurchaseGoogleCallbackResponse response, string? productId, Dictionary<string, object?> json)
    {
        const TransactionData.FailedData.ErrorType error = TransactionData.FailedData.ErrorType.PurchaseError;

        if (response.IsPurchaseSuccess())
            return transactionFactory.CreateGooglePlayComplete(
                productId, response.OrderId, response.PurchaseData, response.ISO8601_PurchaseTime(),
                response.Signature, response.PackageName, response.PurchaseTime, response.PurchaseToken);
        if (response.IsPurchaseCancelled()) return transactionFactory.CreateCancelled(productId);
        // Tested before IsPurchaseFailed, so that this case gets its own message and the second
        // request for purchases.
        if (response.IsPurchaseAlreadyOwned())
        {
            CallBridge("getPurchases");   // reports the purchase again, which was paid for and never granted
            return transactionFactory.CreateFailed(productId, error, "Item already owned");
        }
        return response.IsPurchaseFailed() ? transactionFactory.CreateFailed(productId, error, LogPurchaseMessage(response, TextOf(json))) : null;
    }

    /// <summary>Logs and returns the reason why a purchase failed.</summary>
    string LogPurchaseMessage(PurchaseGoogleCallbackResponse callbackResponse, string response)
    {
        // Chooses the text in three steps. A result code other than OK or cancelled is reported as
        // invalid. Otherwise a response code below BillingResponseResultServiceUnavailable is
        // explained through ErrorCode and the table. The remaining codes give the plug-in's
        // message, or "GooglePlay reported an error." if that is empty, followed by the response
        // code.
        var (result, code, said) = (callbackResponse.ResultCode, callbackResponse.ResponseCode, callbackResponse.ErrorMessage);
        var message =
            result is not (PurchaseGoogleCallbackResponse.ResultOk or PurchaseGoogleCallbackResponse.ResultCancelled)
                ? FormattableString.Invariant($"Purchase failed due to invalid result code. ResultCode={result}, response={response}")
            : code < PurchaseGoogleCallbackResponse.BillingResponseResultServiceUnavailable ? GetNativeLogCodeMessage(callbackResponse.ErrorCode, said)
            : FormattableString.Invariant($"{(string.IsNullOrEmpty(said) ? "GooglePlay reported an error." : said)} ResponseCode={code}");
        Log<GooglePlayStore>.Warn("{0}. request_id={1}, code={2}", message, callbackResponse.PurchaseRequest?.RequestId ?? "null", PurchaseFailureString());
        return message;
    }

    public override Task<Result> FinishPurchase(TransactionData? transactionData)
    {
        // The three checks all run before the result is read, so the error message can name each
        // missing part. The null-conditional reads above and below let them run even when
        // transactionData is null.
        var checks = new MultiPreconditions();
        var purchase = transactionData?.Purchase.Value;
        checks.NotNull(transactionData, "transactionData");
        checks.NotNull(purchase, "transactionData.Purchase");
        checks.NotNull(purchase?.GooglePlay.Value, "transactionData.Purchase.GooglePlay");
        if (!checks.IsSuccessful) return Task.FromResult(Result.Error(null, "Unable to Finish Transaction. Preconditions were not met. " + checks.ErrorMessage));

        var token = purchase.GooglePlay.Value.PurchaseToken!;
        // The purchase token is the key, because it is what the callback sends back. The task is
        // registered before consumeAsync is called, so that a quick callback finds it.
        var finish = CreateOrGetFinishTaskForId(token);
        // A product missing from the catalogue, or a catalogue that is not loaded, gives null here
        // and so the item type "inapp".
        var item = InAppPurchaser.PurchasableItemsByProductId?.GetValueOrDefault(transactionData.ProductId!);
        CallBridge("consumeAsync", Json(("token", token), ("itemType", GetItemTypeFromItem(item))));
        return finish.Task;
    }

    public override void OnFinishPurchaseCallback(PluginCallbackResult callbackResult)
    {
        if (GetMergedDataErrorDictionary(callbackResult) is not { } response) return;

        // The token leads back to the task that FinishPurchase returned. A response without a
        // status counts as failed.
        CheckAndSetFinishTaskResult(CollectionsUtil.GetString(response, "token", ""), CollectionsUtil.GetBool(response, "status", false)
            ? Result.Success()
            : Result.Error(null, "ErrorCode = " + CollectionsUtil.GetString(response, "errorCode", "")));
    }

    // ---- Subscriptions ----

    public override void SubscriptionManualReclaim()
    {
        Log<GooglePlayStore>.Trace("GooglePlayStore.SubscriptionManualReclaim:: Entered Subscription Manual reclaim.");
        CallBridge("reclaim");
    }

    /// <summary>
    /// Ends a manual reclaim. The paths through this method raise OnPurchaseRestoredEvent once:
    /// false for a missing response or status, true for an empty receipt list, and otherwise the
    /// outcome of the server request.
    /// </summary>
    public override void OnRestorePurchaseCallback(PluginCallbackResult callbackResult)
    {
        const string place = "GooglePlayStore.OnRestorePurchaseCallback()";

        var response = GetMergedDataErrorDictionary(callbackResult);
        Log<GooglePlayStore>.Debug("GooglePlayStore.OnRestorePurchaseCallback:: restoreResponse from plugin = {0}", LogText.Value(response));
        if (response is null)
        {
            Log<GooglePlayStore>.Error($"Entered {place}. restoreResponse is null.");
            InAppPurchaser.OnPurchaseRestoredEvent(false);
            return;
        }
        if (!CollectionsUtil.GetBool(response, "status", false))
        {
            Log<GooglePlayStore>.Trace(place + ". Status is false. ResponseCode = {0}, ErrorMessage = {1}",
                CollectionsUtil.GetInt(response, "errorCode", -1), CollectionsUtil.GetString(response, "errorMessage", ""));
            InAppPurchaser.OnPurchaseRestoredEvent(false);
            return;
        }

        // The plug-in sends a dictionary from signature to receipt data, so the key becomes the
        // signature. Example: { "sig1": "data1" } turns into one entry with receipt_data = "data1"
        // and receipt_signature = "sig1".
        var receipts = CollectionsUtil.GetDictionaryOrDefault(response, "receipts")
            .Select(static receipt => new Dictionary<string, object?> { [ReclaimKeyReceiptData] = receipt.Value, [ReclaimKeyReceiptSignature] = receipt.Key }).ToList();
        if (receipts.Count == 0)
        {
            Log<GooglePlayStore>.Debug(place + ":: User has no purchases. Returning success without making a request.");
            InAppPurchaser.OnPurchaseRestoredEvent(true);
            return;
        }
        // Reclaim gets a function and not a started task, so that a retry can send a new request.
        Reclaim(() => inAppPurchaseService.SubscriptionReclaim(receipts), ReclaimMaxRetries).Callback(reclaim =>
        {
            // Completion is tested first because reading Result of a faulted or cancelled task
            // throws.
            if (!reclaim.IsCompletedSuccessfully) Log<GooglePlayStore>.Debug(place + ":: Either Faulted or cancelled");
            else if (reclaim.Result.IsSuccessful) Log<GooglePlayStore>.Debug(place + ":: Result is successful");
            else Log<GooglePlayStore>.Debug(place + ":: Result is not successful. Message = {0}.", reclaim.Result.ErrorInfo.Message);
            InAppPurchaser.OnPurchaseRestoredEvent(reclaim is { IsCompletedSuccessfully: true, Result.IsSuccessful: true });
        });
    }

    // ---- Log messages of the plug-in ----

    public override void OnNativeLogCallback(PluginCallbackResult callbackResult)
    {
        base.OnNativeLogCallback(callbackResult);
        // A missing logCode is read as 0 and is not tracked. The pattern binds the value to code
        // when it is not 0.
        if (GetMergedDataErrorDictionary(callbackResult) is { } entry && CollectionsUtil.GetInt(entry, "logCode", 0) is not 0 and var code) TrackOnNativeStateChange(code);
    }

    void TrackOnNativeStateChange(int logCode)
    {
        // Codes that are not about the connection are written to the debug log and not counted.
        // Example: 10012 is counted as "Reconnected", while 10004 is just logged.
        if (connectionStates.TryGetValue(logCode, out var state)) TrackService.Count(InAppPurchaser.SessionId, "native_plugin_android", "state_change", state, value: null);
        else Log<GooglePlayStore>.Debug("TrackOnNativeStateChange:: Default switch case. Unknown log code. Log code = {0}", logCode);
    }
}
