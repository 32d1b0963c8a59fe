using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>What all events of a purchase tell.</summary>
public class PurchaseEventArgs(string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo) : EventArgs
{
    /// <summary>The product's id in the store.</summary>
    public string? ProductId { get; set; } = productId;

    /// <summary>None when nobody knows any more who asked for the purchase.</summary>
    public Option<PurchaseRequestInfo> PurchaseRequestInfo { get; set; } = purchaseRequestInfo;

    public override string ToString() => $"ProductId: {ProductId}, PurchaseRequestInfo: {PurchaseRequestInfo}";
}

/// <summary>A purchase was paid and validated. It may be told more than once: grant each transaction id once.</summary>
public class PurchaseCompleteEventArgs : PurchaseEventArgs
{
    public PurchaseCompleteEventArgs(
        string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo, string? transactionId, string? receiptData, string? date, string? signature)
        : base(productId, purchaseRequestInfo)
    {
        (TransactionId, ReceiptData, Date) = (transactionId, receiptData, date);
        if (!string.IsNullOrEmpty(signature)) GooglePlay = Option<GooglePlayData>.Some(new(signature));
    }

    public string? TransactionId { get; set; }
    public string? ReceiptData { get; set; }
    public string? Date { get; set; }
    public Option<GooglePlayData> GooglePlay { get; set; }

    public override string ToString() =>
        $"{base.ToString()}, TransactionId: {TransactionId}, ReceiptData: {LogText.Secret(ReceiptData)}, Date: {Date}, GooglePlay: {GooglePlay}";

    public class GooglePlayData(string? signature)
    {
        public string? Signature { get; set; } = signature;
    }
}

/// <summary>The payments service has yet to make up its mind about a purchase.</summary>
/// <param name="willComplete">Whether it is asked again.</param>
public class PurchasePendingEventArgs(
    string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo, string? transactionId, string? receiptData, string? date, string? signature, bool willComplete)
    : PurchaseCompleteEventArgs(productId, purchaseRequestInfo, transactionId, receiptData, date, signature)
{
    public bool WillComplete { get; set; } = willComplete;
}

/// <summary>Somebody else, a parent for example, has to agree to the purchase.</summary>
public class PurchasePendingApprovalEventArgs(
    string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo, string? transactionId, string? receiptData, string? date, string? signature)
    : PurchaseCompleteEventArgs(productId, purchaseRequestInfo, transactionId, receiptData, date, signature);

public class PurchaseFailedEventArgs(
    string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo, PurchaseFailedEventArgs.ErrorType error, string? errorMessage)
    : PurchaseEventArgs(productId, purchaseRequestInfo)
{
    public ErrorType Error { get; set; } = error;
    public string? ErrorMessage { get; set; } = errorMessage;

    public override string ToString() => $"{base.ToString()}, Error: {Error}, ErrorMessage: {ErrorMessage}";

    public enum ErrorType
    {
        NotInitialized = -1000,
        RiskScreenFailed = -3000,
        PrePurchaseAuthFailed = -3001,
        PurchaseAlreadyInProgress = -3100,
        ReceiptValidationError = -4000,
        PurchaseError = -5000,
        FinishRetryExceeded = -6000,
        StripeAuthenticationError = -7001,
        StripeKeyNotFound = -7002,
        InvalidStripeRequest = -7003,
        InvalidStripeResponse = -7004,
        StripeJsError = -7005,
        StripePurchaseFailed = -7006,
    }
}

public class PurchaseCanceledEventArgs(string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo) : PurchaseEventArgs(productId, purchaseRequestInfo);

/// <summary>Something went wrong on the way, and is tried again.</summary>
public class PurchaseWarningEventArgs(string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo) : PurchaseEventArgs(productId, purchaseRequestInfo);

/// <summary>What was asked for by <see cref="InAppPurchaserBase.SubscriptionManualReclaim"/> has ended.</summary>
public class PurchaseRestoredEventArgs(bool restored) : EventArgs
{
    public bool Restored { get; set; } = restored;
}

public class TransactionEventArgs(Transaction transaction) : EventArgs
{
    public Transaction Transaction { get; set; } = transaction;
}
