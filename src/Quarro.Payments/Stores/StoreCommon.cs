using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;

namespace Quarro.Payments.IAP.Impl;

/// <summary>What all stores share: the callbacks of the plug-in, the tasks that wait for them, and the search for a transaction's request.</summary>
public abstract class StoreCommon : StoreBase
{
    readonly Dictionary<string, TaskCompletionSource<Result>> currentPurchasesTaskDict = [];
    readonly Dictionary<string, TaskCompletionSource<Result>> currentFinishTaskDict = [];
    string? pluginBridgeCallbacks;

    protected StoreCommon(IPassthroughDataRepository passthroughDataRepository)
    {
        Preconditions.NotNull(passthroughDataRepository, "passthroughDataRepository");
        PassthroughDataRepository = passthroughDataRepository;
    }

    protected IPassthroughDataRepository PassthroughDataRepository { get; }

    public override void SubscriptionManualReclaim() { }
    public override bool CanAccessInflightPurchases => false;
    public override bool IsPurchaseInflight(string? productId) => false;
    public override void PruneNonInflightPassthroughData() { }

    // ---- Error codes in log lines ----

    /// <summary>The prefix of the store's error codes.</summary>
    protected abstract string StorePrefix { get; }

    protected string PurchaseFailureString() => StorePrefix + "purchase_failure";
    protected string GetProductsFailureString() => StorePrefix + "get_products_failure";
    protected string FinishPurchaseFailureString() => StorePrefix + "finish_purchase_failure";
    protected string GetInflightPurchasesFailureString() => StorePrefix + "get_inflight_purchases_failure";
    protected string PurchaseRequestIsNullString() => StorePrefix + "purchase_request_is_null";

    // ---- The plug-in ----

    /// <summary>Registers the plug-in callbacks at the first call, and returns their ids, separated by "|".</summary>
    protected string GetCallbacksInString()
    {
        if (!string.IsNullOrEmpty(pluginBridgeCallbacks)) return pluginBridgeCallbacks;

        Action<PluginCallbackResult>[] callbacks =
            [OnInitializationCallback, OnGetProductsCallback, OnPurchaseCallback, OnRestorePurchaseCallback, OnFinishPurchaseCallback, OnNativeLogCallback];
        pluginBridgeCallbacks = string.Join('|', callbacks.Select(static callback => PluginCallbackBridge.RegisterPluginCallback(callback, keepRegisteredOnCallback: true)));
        Log<StoreCommon>.Trace("pluginBridgeCallbacks = {0}", pluginBridgeCallbacks);
        return pluginBridgeCallbacks;
    }

    protected void UnregisterCallbacks()
    {
        if (string.IsNullOrEmpty(pluginBridgeCallbacks)) return;

        foreach (var id in pluginBridgeCallbacks.Split('|')) PluginCallbackBridge.UnregisterCallback(id);
        pluginBridgeCallbacks = null;
    }

    /// <summary>Returns the data and the error of a response in one dictionary; null when the data is no JSON object.</summary>
    protected static Dictionary<string, object?>? GetMergedDataErrorDictionary(PluginCallbackResult? result)
    {
        if (!Preconditions.NotNull(result, "result") || Json.DeserializeObject(result.Data, out _) is not { } merged) return null;

        foreach (var (key, value) in Json.DeserializeObject(result.Error, out _) ?? [])
            if (!merged.TryAdd(key, value)) Log<StoreCommon>.Error("GetMergedDataErrorDictionary founds equal key: " + key);
        return merged;
    }

    protected static string GetMergedDataErrorDictionaryAsString(Dictionary<string, object?>? data) => Json.Serialize(data);

    /// <summary>Returns a response as text for the log, without secrets.</summary>
    protected static string TextOf(PluginCallbackResult? result) => result is null ? "" : $"data={LogText.Value(result.Data)} error={LogText.Value(result.Error)}";

    public override void OnNativeLogCallback(PluginCallbackResult callbackResult)
    {
        const string place = "OnNativeLogCallback:: ", codeKey = "logCode";

        Log<StoreCommon>.Trace("OnNativeLogCallback::Entered StoreCommon.OnNativeLogCallback() callbackResult = {0}", TextOf(callbackResult));
        if (GetMergedDataErrorDictionary(callbackResult) is not { } entry)
        {
            Log<StoreCommon>.Warn(place + "invalid callbackResult={0}", TextOf(callbackResult));
            return;
        }
        var code = CollectionsUtil.GetInt(entry, codeKey, 0);
        if (code == 0)
        {
            Log<StoreCommon>.Warn(place + "callbackResult={0} does not contain required key {1}", TextOf(callbackResult), codeKey);
            return;
        }
        var level = (LogLevel)CollectionsUtil.GetInt(entry, "logLevel", 0);
        if (!Enum.IsDefined(level))
        {
            Log<StoreCommon>.Warn(place + "invalid log level {0}", (int)level);
            return;
        }
        Log<StoreCommon>.LogLevel(level, place + "{0}: {1}",
            CollectionsUtil.GetString(entry, "logTag", "UndefinedTag"), GetNativeLogCodeMessage(code, CollectionsUtil.GetString(entry, "logMessage", "")));
    }

    /// <summary>Returns the meaning of a plug-in code, followed by the code and the plug-in's own message.</summary>
    public string GetNativeLogCodeMessage(int nativeCode, string? nativeMessage) => FormattableString.Invariant(
        $"{GetMessageForNativeLogCode(nativeCode)} ResponseCode={nativeCode}{(string.IsNullOrEmpty(nativeMessage) ? "" : " NativeMessage=" + nativeMessage)}");

    protected virtual string GetMessageForNativeLogCode(int nativeLogCode) => "";

    // ---- Tasks that wait for the plug-in ----

    /// <summary>Gets or creates the completion source for a purchase of the product. Returns whether it was created.</summary>
    protected bool CreateOrGetPurchaseTaskForProductId(string productId, out TaskCompletionSource<Result> purchaseCompletionSource)
    {
        if (currentPurchasesTaskDict.TryGetValue(productId, out purchaseCompletionSource!)) return false;

        currentPurchasesTaskDict[productId] = purchaseCompletionSource = new();
        return true;
    }

    protected TaskCompletionSource<Result>? GetPurchaseCompletionSourceForProductId(string? productId) =>
        productId is null ? null : currentPurchasesTaskDict.GetValueOrDefault(productId);

    protected TaskCompletionSource<Result> CreateOrGetFinishTaskForId(string id)
    {
        if (!currentFinishTaskDict.TryGetValue(id, out var source)) currentFinishTaskDict[id] = source = new();
        return source;
    }

    protected TaskCompletionSource<Result>? GetFinishCompletionSourceForId(string? id) => id is null ? null : currentFinishTaskDict.GetValueOrDefault(id);

    /// <summary>
    /// Completes the task that waits for a purchase, whether that succeeded or not; not while the purchase needs approval. Returns whether a task was
    /// waiting.
    /// </summary>
    protected bool CheckAndCompletePurchaseTask(TransactionData? transactionData)
    {
        Log<StoreCommon>.Trace("Entered StoreCommon.CheckAndCompletePurchaseTask() transactionData={0}", transactionData);
        if (transactionData is null or { State: Transaction.TransactionState.Unknown or Transaction.TransactionState.PendingApproval }) return false;
        if (string.IsNullOrEmpty(transactionData.ProductId))
        {
            Log<StoreCommon>.Warn("CheckAndCompletePurchaseTask: productId is null or empty");
            return false;
        }
        if (!currentPurchasesTaskDict.Remove(transactionData.ProductId, out var waiting)) return false;

        waiting.SetResult(Result.Success());
        return true;
    }

    /// <summary>Completes the task that waits for a purchase to be finished. Returns false when the response contains no id.</summary>
    protected bool CheckAndSetFinishTaskResult(string? id, Result result)
    {
        if (string.IsNullOrEmpty(id))
        {
            Log<StoreCommon>.Warn("CheckAndSetFinishTaskResult: productId is null or empty !");
            return false;
        }
        if (currentFinishTaskDict.Remove(id, out var waiting)) waiting.SetResult(result);
        else Log<StoreCommon>.Warn("CheckAndSetFinishTaskResult: completion source was null");
        return true;
    }

    /// <summary>Fails a waiting task and removes it, so that the next purchase of the product gets a new one.</summary>
    protected void FinalizeTaskWithException(TaskCompletionSource<Result>? completionSource, Exception e, string? optionalLogMessage)
    {
        foreach (var (product, waiting) in currentPurchasesTaskDict)
            if (waiting == completionSource) currentPurchasesTaskDict.Remove(product);
        completionSource?.TrySetResult(Result.Error(null, e.Message, null, e));
        if (!string.IsNullOrEmpty(optionalLogMessage)) Log<StoreCommon>.Error(e, optionalLogMessage);
    }

    // ---- Finding the request of a transaction ----

    /// <summary>Returns the request that a transaction pays for: the linked one, or else the newest unpaid one for the product, which is then linked.</summary>
    protected Option<PassthroughData> FindPassthroughData(string? transactionId, string? productId)
    {
        Log<StoreCommon>.Trace("Entered FindPurchaseRequest with transactionId {0} and productId {1}", transactionId, productId);
        var known = PassthroughDataRepository.FindByTransactionId(transactionId);
        if (known.IsSet) return known;

        var newest = FindNewestUnpaid(data => data.ProductId == productId);
        if (newest.IsSet && !string.IsNullOrEmpty(transactionId) && !PassthroughDataRepository.Associate(newest.Value.PurchaseRequestId, transactionId))
            Log<StoreCommon>.Warn(
                "Unable to Associate Transaction with PassthroughData stored in the Repository. purchaseRequestId={0}, transactionId={1}",
                newest.Value.PurchaseRequestId, transactionId);
        return newest;
    }

    /// <summary>Returns the newest request without a transaction; of several with the same time, the first.</summary>
    protected Option<PassthroughData> FindNewestUnpaid(Func<PassthroughData, bool> matcher) => CollectionsUtil.MinNoLinq(
        PassthroughDataRepository.SelectMany((data, transaction) => transaction.IsEmpty && matcher(data)), static (a, b) => b.StartTime.CompareTo(a.StartTime));

    // ---- Products ----

    protected static Result<List<Dictionary<string, object?>>, ErrorInfo> FetchProductResultToProductsList(Dictionary<string, object?>? result, string productsKey)
    {
        const string message = "Unable to parse FetchProduct result to List of Products";
        return result?.ContainsKey(productsKey) == true
            ? Result<List<Dictionary<string, object?>>, ErrorInfo>.Success(CollectionsUtil.GetListOrDefault<Dictionary<string, object?>>(result, productsKey))
            : Result<List<Dictionary<string, object?>>, ErrorInfo>.Error(new(null, message), message);
    }

    /// <summary>Separates the products that can be sold from the others.</summary>
    /// <param name="noObject">The log message for an entry that is no JSON object: {0} is the entry, {1} the error code.</param>
    /// <param name="invalid">The log message for a product with missing values: {0} is its id, {1} the error code, {2} and {3} say what is missing.</param>
    /// <param name="onceEach">Whether a repeated product counts as invalid.</param>
    protected FetchStoreProductsResult SortProducts(
        IEnumerable<object?> products, Func<Dictionary<string, object?>, StoreProduct> read, Logger log, string noObject, string invalid, bool onceEach = false)
    {
        List<StoreProduct> valid = [], others = [];
        foreach (var entry in products)
        {
            if (entry is not Dictionary<string, object?> json)
            {
                log.Error(noObject, entry, GetProductsFailureString());
                continue;
            }
            var product = read(json);
            if (!product.IsValid())
                log.WarnParams(invalid, product.ProductId, GetProductsFailureString(), product.GetErrorReasonString(), product.ValidationErrorInfo().Message);
            (product.IsValid() && !(onceEach && valid.Contains(product)) ? valid : others).Add(product);
        }
        return new(valid.AsReadOnly(), others.AsReadOnly());
    }
}
