using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>A store behind a native plug-in, which answers when it likes.</summary>
public abstract class PluginStore(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseSettings settings, IPassthroughDataRepository passthroughDataRepository, TrackServiceBase trackService)
    : StoreCommon(passthroughDataRepository)
{
    bool isDisposed;

    protected InAppPurchaserBase InAppPurchaser { get; } = inAppPurchaser;
    protected InAppPurchaseSettings Settings { get; } = settings;
    protected TrackServiceBase TrackService { get; } = trackService;

    /// <summary>How reports call the store.</summary>
    protected abstract string ReportName { get; }

    public override void Dispose()
    {
        isDisposed = true;
        TransactionFactory.Dispose();
        UnregisterCallbacks();
        GC.SuppressFinalize(this);
    }

    /// <summary>Ends a start on which the plug-in keeps silent.</summary>
    protected void LimitInitialization(TaskCompletionSource<Result> initialization, string message, string code) =>
        initialization.Task.Timeout(Settings.StoreInitTimeout, Settings.ThreadDispatcher).Callback(wait =>
        {
            if (wait.IsCanceled && initialization.TrySetResult(Result.Error(null, message))) Log<PluginStore>.Warn(message.TrimEnd('.') + ", code=" + code + ".");
        });

    /// <summary>The products, or a canceled task when the plug-in takes too long.</summary>
    protected Task<FetchStoreProductsResult> LimitFetch(Task<FetchStoreProductsResult> fetch, string warning, Action? atTimeout = null) =>
        fetch.Timeout(Settings.StoreFetchProductsTimeout, Settings.ThreadDispatcher).Callback(wait =>
        {
            if (!wait.IsCanceled) return wait;

            Log<PluginStore>.Warn(warning);
            atTimeout?.Invoke();
            return wait;
        }).SynchronousUnwrap();

    /// <summary>What is known of a purchase while the plug-in's answer is looked at.</summary>
    protected sealed class Answer
    {
        public string? ProductId, Genus, RequestId;
        public TransactionData? Data;
        public Option<PassthroughData> Request;

        /// <summary>Notes the request, which may know the product when the plug-in does not.</summary>
        public bool Answers(Option<PassthroughData> request)
        {
            Request = request;
            RequestId = request.Value?.PurchaseRequestId;
            return request.IsSet;
        }
    }

    /// <summary>Sees to an answer about a purchase: what it comes to is saved, and whoever waits for the purchase goes on.</summary>
    /// <param name="read">Finds the request and makes the transaction; false when there is nothing to save.</param>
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

    /// <param name="wasAwaited">Whether somebody waited for the purchase.</param>
    protected virtual void OnSaved(TransactionData? data, bool wasAwaited) { }

    /// <summary>Waits for the answer to a purchase.</summary>
    /// <param name="ask">Asks the plug-in for it, also when somebody waits for the same product already.</param>
    protected Task<Result> AwaitPurchase(PurchaseRequest request, Action ask)
    {
        CreateOrGetPurchaseTaskForProductId(request.ProductId!, out var purchase);
        try { ask(); }
        catch (Exception e) { FinalizeTaskWithException(purchase, e, $"Exception in {GetType().Name}.Purchase: {e.Message}"); }
        return purchase.Task;
    }

    /// <summary>Has the payments service take over subscriptions that the store brought back.</summary>
    protected Task<Result> Reclaim(Func<Task<Result>> reclaim, int maxRetries) => new RetryHelper<Result>(
        () => isDisposed ? Task.FromCanceled<Result>(new(canceled: true)) : reclaim(), maxRetries, Settings.TransactionRetryInitialDelay,
        Settings.TransactionRetryIntervalMultiplier, Settings.TransactionMaxRetryDelay, Log<PluginStore>.Instance, Settings.ThreadDispatcher).RunTask();

    /// <summary>An answer as it may stand in the log.</summary>
    protected static string TextOf(Dictionary<string, object?> response) => LogText.Body(GetMergedDataErrorDictionaryAsString(response));

    protected static string Json(params ReadOnlySpan<(string Key, object? Value)> members)
    {
        var json = new Dictionary<string, object?>();
        foreach (var (key, value) in members) json[key] = value;
        return Core.JsonUtil.Json.Serialize(json);
    }
}
