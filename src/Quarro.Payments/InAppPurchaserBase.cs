using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

/// <summary>
/// How a game sells: it lists products, asks for purchases, and learns from events what became of them. Handlers may be added on any
/// thread; they are called on the main thread.
/// </summary>
public abstract class InAppPurchaserBase : IDisposable
{
    public abstract event EventHandler<PurchaseWarningEventArgs>? PurchaseWarningOccurred;

    /// <summary>
    /// Raised for what was paid, until <see cref="FinishTransaction"/>: again with every other purchase, at each new handler and at each
    /// start. Grant each transaction id once.
    /// </summary>
    public abstract event EventHandler<PurchaseCompleteEventArgs>? PurchaseCompleted;

    public abstract event EventHandler<PurchaseFailedEventArgs>? PurchaseFailed;
    public abstract event EventHandler<PurchaseCanceledEventArgs>? PurchaseCancelled;
    public abstract event EventHandler<PurchasePendingEventArgs>? PurchasePending;
    public abstract event EventHandler<PurchaseRestoredEventArgs>? PurchaseRestored;
    public abstract event EventHandler<PurchasePendingApprovalEventArgs>? PurchasePendingApprovalOccurred;

    /// <summary>Raised whenever the lists of products were made anew.</summary>
    public virtual event EventHandler<CatalogEventArgs>? CatalogUpdated;

    public abstract ReadOnlyCollection<PurchasableItem>? PurchasableItems { get; protected set; }

    /// <summary>By product code, in spite of its name.</summary>
    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsById { get; }

    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductCode { get; protected set; }

    /// <summary>By the products' ids in the store.</summary>
    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductId { get; protected set; }

    /// <summary>What the payments service says about first prices; null until it has.</summary>
    public abstract ReadOnlyDictionary<string, object?>? SubscriptionIntroductoryPricingEligibility { get; protected set; }

    /// <summary>Names this run of the game in reports.</summary>
    public abstract string SessionId { get; protected set; }

    public virtual DateTime CatalogTimestamp { get; protected set; }

    public string? WebCurrency { get; protected set; }
    public string? WebLocale { get; protected set; }

    public abstract void Dispose();

    public abstract void OnResume();

    /// <summary>Lists the products anew; while that is going on, gives the same task again.</summary>
    public abstract Task<FetchProductsResult> FetchProducts();

    /// <summary>Asks for a purchase. Events tell how it ends.</summary>
    public abstract Task Purchase(PurchaseRequest purchaseRequest);

    public abstract Task<FetchTransactionHistoryResult> FetchTransactionHistory(TransactionHistoryRequest request);

    /// <summary>To be called when what was bought has been granted.</summary>
    public abstract void FinishTransaction(string? transactionId);

    public abstract Task<FetchProductsResult> UpdateWebCurrency(string currency);

    public abstract Task<FetchProductsResult> UpdateWebLocale(string locale);

    public abstract DiagnosticInfo GetDiagnosticInfo();

    /// <summary>Asks for <see cref="SubscriptionIntroductoryPricingEligibility"/>.</summary>
    public abstract void GetSubscriptionIntroductoryPricingEligibility();

    /// <returns>The subscriptions by the ids of their products.</returns>
    public abstract Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active);

    /// <summary>Has the store bring back what the player subscribes to. <see cref="PurchaseRestored"/> tells how that went.</summary>
    public abstract void SubscriptionManualReclaim();

    // ---- How a purchase ended, told by the store's adapter ----

    protected internal abstract void OnPurchaseWarningEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, string message);
    protected internal abstract void OnPurchaseCompletedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchaseCancelledEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchaseFailedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchasePendingApprovalEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchasePendingEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, bool willComplete);
    protected internal abstract void OnPurchaseRestoredEvent(bool status);

    protected void RaiseCatalogUpdated(CatalogEventArgs args) => CatalogUpdated?.Invoke(this, args);
}

/// <summary>Everything that a game needs to sell.</summary>
public abstract class InAppPurchasePackageBase : IDisposable
{
    /// <summary>Null after disposal.</summary>
    public abstract InAppPurchaserBase InAppPurchaser { get; set; }

    public abstract InAppPurchaseSettings Settings { get; set; }

    public abstract void Dispose();
}
