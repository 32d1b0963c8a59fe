using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

/// <summary>
/// Sells products for a game: lists them, requests purchases, and reports the results in events. Handlers can be added on any thread, and are called on
/// the main thread.
/// </summary>
public abstract class InAppPurchaserBase : IDisposable
{
    public abstract event EventHandler<PurchaseWarningEventArgs>? PurchaseWarningOccurred;

    /// <summary>
    /// Raised for a paid purchase until <see cref="FinishTransaction"/> is called: again when another purchase completes, when a handler is added, and at
    /// each start. Grant each transaction id only once.
    /// </summary>
    public abstract event EventHandler<PurchaseCompleteEventArgs>? PurchaseCompleted;

    public abstract event EventHandler<PurchaseFailedEventArgs>? PurchaseFailed;
    public abstract event EventHandler<PurchaseCanceledEventArgs>? PurchaseCancelled;
    public abstract event EventHandler<PurchasePendingEventArgs>? PurchasePending;
    public abstract event EventHandler<PurchaseRestoredEventArgs>? PurchaseRestored;
    public abstract event EventHandler<PurchasePendingApprovalEventArgs>? PurchasePendingApprovalOccurred;

    /// <summary>Raised after the lists of products were replaced.</summary>
    public virtual event EventHandler<CatalogEventArgs>? CatalogUpdated;

    public abstract ReadOnlyCollection<PurchasableItem>? PurchasableItems { get; protected set; }

    /// <summary>The products by product code, in spite of the name.</summary>
    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsById { get; }

    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductCode { get; protected set; }

    /// <summary>The products by their ids in the store.</summary>
    public abstract ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductId { get; protected set; }

    /// <summary>The payments service's response on which introductory prices the player can get; null before it arrives.</summary>
    public abstract ReadOnlyDictionary<string, object?>? SubscriptionIntroductoryPricingEligibility { get; protected set; }

    /// <summary>A random id for this purchaser in analytics.</summary>
    public abstract string SessionId { get; protected set; }

    public virtual DateTime CatalogTimestamp { get; protected set; }

    public string? WebCurrency { get; protected set; }
    public string? WebLocale { get; protected set; }

    public abstract void Dispose();

    public abstract void OnResume();

    /// <summary>Reloads the products from the catalogue and the store. Returns the current task when a reload is in progress.</summary>
    public abstract Task<FetchProductsResult> FetchProducts();

    /// <summary>Requests a purchase. The events report its result.</summary>
    public abstract Task Purchase(PurchaseRequest purchaseRequest);

    public abstract Task<FetchTransactionHistoryResult> FetchTransactionHistory(TransactionHistoryRequest request);

    /// <summary>Must be called after the game has granted a purchase. Closes the purchase in the store, which then stops reporting it.</summary>
    public abstract void FinishTransaction(string? transactionId);

    public abstract Task<FetchProductsResult> UpdateWebCurrency(string currency);

    public abstract Task<FetchProductsResult> UpdateWebLocale(string locale);

    public abstract DiagnosticInfo GetDiagnosticInfo();

    /// <summary>Loads <see cref="SubscriptionIntroductoryPricingEligibility"/> from the payments service.</summary>
    public abstract void GetSubscriptionIntroductoryPricingEligibility();

    /// <returns>The subscriptions by the ids of their products.</returns>
    public abstract Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active);

    /// <summary>Asks the store to restore the player's subscriptions. <see cref="PurchaseRestored"/> reports the result.</summary>
    public abstract void SubscriptionManualReclaim();

    // ---- Called by the store's adapter with the result of a purchase ----

    protected internal abstract void OnPurchaseWarningEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, string message);
    protected internal abstract void OnPurchaseCompletedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchaseCancelledEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchaseFailedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchasePendingApprovalEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData);
    protected internal abstract void OnPurchasePendingEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, bool willComplete);
    protected internal abstract void OnPurchaseRestoredEvent(bool status);

    protected void RaiseCatalogUpdated(CatalogEventArgs args) => CatalogUpdated?.Invoke(this, args);
}

/// <summary>The package for in-app purchases: the purchaser and its settings.</summary>
public abstract class InAppPurchasePackageBase : IDisposable
{
    /// <summary>Null after disposal.</summary>
    public abstract InAppPurchaserBase InAppPurchaser { get; set; }

    public abstract InAppPurchaseSettings Settings { get; set; }

    public abstract void Dispose();
}
