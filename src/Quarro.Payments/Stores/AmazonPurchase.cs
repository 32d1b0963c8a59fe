/*
 * Carries Amazon's purchase details from the plug-in's response to the finished transaction.
 * CreateAmazonComplete packs the user id and sandbox flag into the TransactionData of a completed
 * purchase. Create later turns such data into an AmazonTransaction, whose constructor unpacks them
 * again.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>A product of Amazon's store, which returns the price only as text.</summary>
public sealed class AmazonStoreProduct(string? productId, string? name, string? description, string? displayPrice, string? currency, decimal priceAmount)
    : StoreProduct(productId, name, description, displayPrice, currency, priceAmount);

public class AmazonTransaction : Transaction
{
    public AmazonTransaction(TransactionData data, Option<PassthroughData> passthroughData) : base(data, passthroughData)
    {
        // Data without an Amazon purchase, such as that of a cancelled one, leaves UserId null and
        // Sandbox false. A false Sandbox therefore proves a real payment only if the purchase
        // completed.
        if (data.Purchase.Value?.Amazon.Value is { } amazon) (UserId, Sandbox) = (amazon.UserId, amazon.Sandbox);
    }

    public string? UserId { get; set; }

    /// <summary>Whether this was a test purchase, for which no money was taken.</summary>
    public bool Sandbox { get; set; }
}

public class AmazonTransactionFactory(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, TrackServiceBase trackService, InAppPurchaseSettings inAppPurchaseSettings,
    TaskDelayer? taskDelayer)
    : TransactionFactoryBase(inAppPurchaser, service, trackService, inAppPurchaseSettings, taskDelayer)
{
    public override Transaction Create(TransactionData data, Option<PassthroughData> passthroughData)
    {
        Log<AmazonTransactionFactory>.Trace("Entered AmazonTransactionFactory.Create()");
        return new AmazonTransaction(data, passthroughData);
    }

    /// <summary>
    /// Passes the values on unchecked in a Completed state, so call it only after the store has
    /// reported success.
    /// </summary>
    public virtual TransactionData CreateAmazonComplete(string? productId, string? transactionId, string? receiptData, string? date, string? userId, bool sandbox) => Make(
        productId, Transaction.TransactionState.Completed, new(transactionId, receiptData, date, new TransactionData.PurchaseData.AmazonData(userId, sandbox)));
}
