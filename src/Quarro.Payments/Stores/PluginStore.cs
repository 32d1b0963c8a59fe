using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>A store that is reached through a native plug-in, which responds through callbacks.</summary>
public abstract class PluginStore(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseSettings settings, IPassthroughDataRepository passthroughDataRepository, TrackServiceBase trackService)
    : StoreCommon(passthroughDataRepository)
{
    bool isDisposed;

    protected InAppPurchaserBase InAppPurchaser { get; } = inAppPurchaser;
    protected InAppPurchaseSettings Settings { get; } = settings;
    protected TrackServiceBase TrackService { get; } = trackService;

    /// <summary>The store's name in analytics.</summary>
    protected abstract string ReportName { get; }

    public override void Dispose()
    {
        isDisposed = true;
        TransactionFactory.Dispose();
        UnregisterCallbacks();
        GC.SuppressFinalize(this);
    }

    /// <summary>Fails the initialisation when the plug-in does not respond within the timeout.</summary>
    protected void LimitInitialization(TaskCompletionSource<Result> initialization, string message, string code) =>
        initialization.Task.Timeout(Settings.StoreInitTimeout, Settings.ThreadDispatcher).Callback(wait =>
        {
            if (wait.IsCanceled && initialization.TrySetResult(Result.Error(null, message))) Log<PluginStore>.Warn(message.TrimEnd('.') + ", code=" + code + ".");
        });

    /// <summary>Returns the products, or a cancelled task when the plug-in does not respond within the timeout.</summary>
    protected Task<FetchStoreProductsResult> LimitFetch(Task<FetchStoreProductsResult> fetch, string warning, Action? atTimeout = null) =>
        fetch.Timeout(Settings.StoreFetchProductsTimeout, Settings.ThreadDispatcher).Callback(wait =>
        {
            if (!wait.IsCanceled) return wait;

            Log<PluginStore>.Warn(warning);
            atTimeout?.Invoke();
            return wait;
        }).SynchronousUnwrap();

    /// <summary>The data that is collected while a response to a purchase is read.</summary>
    protected sealed class Answer
    {
        public string? ProductId;
        public string? Genus;
        public string? RequestId;
        public TransactionData? Data;
        public Option<PassthroughData> Request;

        /// <summary>Sets the request to which the response belongs. Returns false when there is none.</summary>
        public bool SetRequest(Option<PassthroughData> request)
        {
            Request = request;
            RequestId = request.Value?.PurchaseRequestId;
            return request.IsSet;
        }
    }

    /// <summary>Handles the plug-in's response to a purchase: saves the transaction and completes the task that waits for the purchase.</summary>
    /// <param name="read">Finds the request and creates the transaction. Returns false when there is nothing to save.</param>
    protected void HandlePurchase(PluginCallbackResult? callbackResult, Func<Dictionary<string, object?>, Answer, bool> read)
    {
        if (!Preconditions.NotNull(callbackResult, "callbackResult")) return;

        TrackService.Count(InAppPurchaser.SessionId, "purchase", "purchase_callback", "", "start", value: null);
        var answer = new Answer();
        try
        {
            if (GetMergedDataErrorDictionary(callbackResult) is not { } response)
                Log<PluginStore>.Error(
                    "Purchase callback response is null. response_string={0} code={1} category=purchase_callback_invalid_response_data",
                    TextOf(callbackResult), PurchaseFailureString());
            else if (read(response, answer))
            {
                TransactionFactory.Save(answer.Data, answer.Request);
                OnSaved(answer.Data, CheckAndCompletePurchaseTask(answer.Data));
            }
        }
        catch (Exception e)
        {
            FinalizeTaskWithException(GetPurchaseCompletionSourceForProductId(answer.ProductId), e, $"Exception in {GetType().Name}.OnPurchaseCallback: {e.Message}");
        }

        var product = Transaction.GetSanitizedProductId(answer.ProductId);
        TrackService.Count(answer.RequestId, "purchase", "purchase_callback", product, ReportName, answer.Genus, value: null);
        if (answer.Data?.State is Transaction.TransactionState.Completed)
            TrackService.Count(answer.RequestId, "purchase", "purchase_callback", product, "complete", InAppPurchaser.SessionId, value: null);
    }

    /// <param name="wasAwaited">Whether a task was waiting for the purchase.</param>
    protected virtual void OnSaved(TransactionData? data, bool wasAwaited) { }

    /// <summary>Starts a purchase. The returned task completes when the plug-in has responded.</summary>
    /// <param name="ask">Starts the purchase in the plug-in. Called even when another purchase of the same product is pending.</param>
    protected Task<Result> AwaitPurchase(PurchaseRequest request, Action ask)
    {
        CreateOrGetPurchaseTaskForProductId(request.ProductId!, out var purchase);
        try { ask(); }
        catch (Exception e) { FinalizeTaskWithException(purchase, e, $"Exception in {GetType().Name}.Purchase: {e.Message}"); }
        return purchase.Task;
    }

    /// <summary>Sends restored subscriptions to the payments service, with retries.</summary>
    protected Task<Result> Reclaim(Func<Task<Result>> reclaim, int maxRetries) => new RetryHelper<Result>(
        () => isDisposed ? Task.FromCanceled<Result>(new(canceled: true)) : reclaim(), maxRetries, Settings.TransactionRetryInitialDelay,
        Settings.TransactionRetryIntervalMultiplier, Settings.TransactionMaxRetryDelay, Log<PluginStore>.Instance, Settings.ThreadDispatcher).RunTask();

    /// <summary>Returns a response as text for the log, without secrets.</summary>
    protected static string TextOf(Dictionary<string, object?> response) => LogText.Body(GetMergedDataErrorDictionaryAsString(response));

    protected static string Json(params ReadOnlySpan<(string Key, object? Value)> members)
    {
        var json = new Dictionary<string, object?>();
        foreach (var (key, value) in members) json[key] = value;
        return Core.JsonUtil.Json.Serialize(json);
    }
}
