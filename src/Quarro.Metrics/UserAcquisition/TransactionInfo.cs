/*
 * Carries the store's data of one purchase from the game through UATracker to each strategy, and
 * cannot be changed once built. Each constructor ends in the primary one, where a missing
 * signature becomes an empty string; the other values stay null when they are not given.
 */
using System.Globalization;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>The store's data of a purchase.</summary>
public class TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature)
{
    public TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature, string? productId)
        : this(transactionId, receiptData, receiptSignature) => ProductId = productId;

    public TransactionInfo(
        string? transactionId, string? receiptData, string? receiptSignature, string? itemSku, string? developerPayload, string? purchaseToken)
        : this(transactionId, receiptData, receiptSignature) => (ItemSku, DeveloperPayload, PurchaseToken) = (itemSku, developerPayload, purchaseToken);

    /// <summary>
    /// Formats a numeric SKU with the invariant culture, so that 1234 becomes "1234" whatever the
    /// device's language, and then continues as the string overload.
    /// </summary>
    public TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature, int itemSku, string? developerPayload, string? purchaseToken)
        : this(transactionId, receiptData, receiptSignature, itemSku.ToString(CultureInfo.InvariantCulture), developerPayload, purchaseToken) { }

    public string? TransactionId { get; } = transactionId;
    public string? ReceiptData { get; } = receiptData;
    public string ReceiptSignature { get; } = receiptSignature ?? "";
    public string? ProductId { get; }
    public string? ItemSku { get; }
    public string? DeveloperPayload { get; }
    public string? PurchaseToken { get; }
}
