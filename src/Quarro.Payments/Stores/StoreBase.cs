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

/// <summary>What a store says about the products that it was asked for.</summary>
public class FetchStoreProductsResult : Result<FetchStoreProductsError>
{
    public FetchStoreProductsResult(ReadOnlyCollection<StoreProduct> storeProducts, ReadOnlyCollection<StoreProduct> invalidStoreProducts) =>
        (StoreProducts, InvalidStoreProducts) = (storeProducts, invalidStoreProducts);

    public FetchStoreProductsResult(FetchStoreProductsError fetchError, string? message, ErrorInfo? innerError = null, Exception? e = null)
        : base(new ErrorInfo<FetchStoreProductsError>(fetchError, message, innerError, e)) { }

    /// <summary>Null for a failure, like the other list.</summary>
    public ReadOnlyCollection<StoreProduct>? StoreProducts { get; }

    /// <summary>Those about which the store says too little to sell them.</summary>
    public ReadOnlyCollection<StoreProduct>? InvalidStoreProducts { get; }

    public override string ToString() => "FetchStoreProductsResult: [ IsSuccessful = " + (PeekSuccessful()
        ? $"True, StoreProducts = [ {string.Join(", ", StoreProducts!)} ], InvalidStoreProducts = [ {string.Join(", ", InvalidStoreProducts!)} ] ]"
        : $"False, ErrorInfo = {errorInfo} ]");
}

/// <summary>The purchaser's way to one platform's store, and the store's way back.</summary>
public abstract class StoreBase : IDisposable
{
    /// <summary>Makes records of the store's answers, and sees to them.</summary>
    public abstract TransactionFactoryBase TransactionFactory { get; }

    public abstract Task<Result> Initialize();

    /// <summary>Does what waits until the store is ready: it asks for what was paid and never finished.</summary>
    public abstract bool PostInitialize();

    public abstract void Dispose();

    public abstract Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds);

    public Task<Result> Purchase(PurchaseRequest purchaseRequest) => Purchase(purchaseRequest, null);

    /// <returns>A task that ends when the store has answered; the answer itself goes to <see cref="TransactionFactory"/>.</returns>
    public abstract Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams);

    /// <summary>Tells the store that what was bought has been granted.</summary>
    public abstract Task<Result> FinishPurchase(TransactionData? transactionData);

    public abstract void SubscriptionManualReclaim();

    /// <summary>Whether the store tells which purchases it has not finished.</summary>
    public abstract bool CanAccessInflightPurchases { get; }

    public abstract bool IsPurchaseInflight(string? productId);

    /// <summary>Forgets the requests for which no answer can come any more.</summary>
    public abstract void PruneNonInflightPassthroughData();

    /// <summary>The player is back in the game.</summary>
    public abstract void OnResume();

    // ---- The store's answers ----

    public abstract void OnInitializationCallback(PluginCallbackResult callbackResult);
    public abstract void OnGetProductsCallback(PluginCallbackResult callbackResult);
    public abstract void OnPurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnRestorePurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnFinishPurchaseCallback(PluginCallbackResult callbackResult);
    public abstract void OnNativeLogCallback(PluginCallbackResult callbackResult);
}
