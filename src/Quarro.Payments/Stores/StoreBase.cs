using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;

namespace Quarro.Payments.IAP.Impl;

public enum FetchStoreProductsError
{
    EmptyResponse = -2210,
    InvalidResponse = -2220,
    CouldNotReachStore = -2230,
    InvalidRequest = -2240,
}

/// <summary>The products that a store returned, or the reason for a failure.</summary>
public class FetchStoreProductsResult : Result<FetchStoreProductsError>
{
    public FetchStoreProductsResult(ReadOnlyCollection<StoreProduct> storeProducts, ReadOnlyCollection<StoreProduct> invalidStoreProducts) =>
        (StoreProducts, InvalidStoreProducts) = (storeProducts, invalidStoreProducts);

    public FetchStoreProductsResult(FetchStoreProductsError fetchError, string? message, ErrorInfo? innerError = null, Exception? e = null)
        : base(new ErrorInfo<FetchStoreProductsError>(fetchError, message, innerError, e)) { }

    /// <summary>The products that can be sold. Null after a failure, like <see cref="InvalidStoreProducts"/>.</summary>
    public ReadOnlyCollection<StoreProduct>? StoreProducts { get; }

    /// <summary>The products that cannot be sold because the store returned too little about them.</summary>
    public ReadOnlyCollection<StoreProduct>? InvalidStoreProducts { get; }

    public override string ToString() => "FetchStoreProductsResult: [ IsSuccessful = " + (PeekSuccessful()
        ? $"True, StoreProducts = [ {string.Join(", ", StoreProducts!)} ], InvalidStoreProducts = [ {string.Join(", ", InvalidStoreProducts!)} ] ]"
        : $"False, ErrorInfo = {errorInfo} ]");
}

/// <summary>Connects the purchaser to the store of one platform, and receives that store's callbacks.</summary>
public abstract class StoreBase : IDisposable
{
    /// <summary>Creates transactions from the store's responses, and has them validated.</summary>
    public abstract TransactionFactoryBase TransactionFactory { get; }

    public abstract Task<Result> Initialize();

    /// <summary>Called once the store is ready. Asks it for paid purchases that were never finished.</summary>
    public abstract bool PostInitialize();

    public abstract void Dispose();

    public abstract Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds);

    public Task<Result> Purchase(PurchaseRequest purchaseRequest) => Purchase(purchaseRequest, null);

    /// <returns>A task that completes when the store has responded. The response itself goes to <see cref="TransactionFactory"/>.</returns>
    public abstract Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams);

    /// <summary>Reports to the store that a purchase was granted.</summary>
    public abstract Task<Result> FinishPurchase(TransactionData? transactionData);

    public abstract void SubscriptionManualReclaim();

    /// <summary>Whether the store can list its unfinished purchases.</summary>
    public abstract bool CanAccessInflightPurchases { get; }

    public abstract bool IsPurchaseInflight(string? productId);

    /// <summary>Deletes the saved requests to which the store will not respond any more.</summary>
    public abstract void PruneNonInflightPassthroughData();

    /// <summary>Called when the player returns to the game.</summary>
    public abstract void OnResume();

    // ---- Callbacks of the store ----

    public abstract void OnInitializationCallback(PluginCallbackResult callbackResult);
    public abstract void OnGetProductsCallback(PluginCallbackResult callbackResult);
    public abstract void OnPurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnRestorePurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnFinishPurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnNativeLogCallback(PluginCallbackResult callbackResult);
}
