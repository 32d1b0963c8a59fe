using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>The data that all events of a purchase have in common.</summary>
public class PurchaseEventArgs(string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo) : EventArgs
{
    /// <summary>The product's id in the store.</summary>
    public string? ProductId { get; set; } = productId;

    /// <summary>The request that started the purchase; none when it is not known any more.</summary>
    public Option<PurchaseRequestInfo> PurchaseRequestInfo { get; set; } = purchaseRequestInfo;

    public override string ToString() => $"ProductId: {ProductId}, PurchaseRequestInfo: {PurchaseRequestInfo}";
}

/// <summary>The data of a paid and validated purchase. The event can be repeated: grant each transaction id only once.</summary>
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

/// <summary>The data of a purchase whose validation at the payments service is still pending.</summary>
/// <param name="willComplete">Whether the validation is retried.</param>
public class PurchasePendingEventArgs(
    string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo, string? transactionId, string? receiptData, string? date, string? signature, bool willComplete)
    : PurchaseCompleteEventArgs(productId, purchaseRequestInfo, transactionId, receiptData, date, signature)
{
    public bool WillComplete { get; set; } = willComplete;
}

/// <summary>The data of a purchase that needs the approval of somebody else, such as a parent.</summary>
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

/// <summary>The data of a purchase whose validation failed for a technical reason and is retried.</summary>
public class PurchaseWarningEventArgs(string? productId, Option<PurchaseRequestInfo> purchaseRequestInfo) : PurchaseEventArgs(productId, purchaseRequestInfo);

/// <summary>The result of <see cref="InAppPurchaserBase.SubscriptionManualReclaim"/>.</summary>
public class PurchaseRestoredEventArgs(bool restored) : EventArgs
{
    public bool Restored { get; set; } = restored;
}

public class TransactionEventArgs(Transaction transaction) : EventArgs
{
    public Transaction Transaction { get; set; } = transaction;
}
