using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

/// <summary>The game's view of one transaction of the store.</summary>
public class Transaction(TransactionData data, Option<PassthroughData> passthoughData)
{
    const int longestProductId = 45;

    string? sanitizedProductId;

    public TransactionData Data { get; } = data;

    /// <summary>The purchase request to which the transaction belongs, if one was found.</summary>
    public Option<PassthroughData> PassthoughData { get; } = passthoughData;

    public int RetryCount { get; set; }

    public string? RequestId => PassthoughData.IsSet ? PassthoughData.Value.PurchaseRequestId : "";
    public PurchasableItem? PurchasableItem => PassthoughData.Value?.PurchasableItem;
    public string? ProductId => Data.ProductId;
    public string? SanitizedProductId => sanitizedProductId ??= GetSanitizedProductId(ProductId);
    public string? TransactionId => Data.Purchase.IsSet ? Data.Purchase.Value.TransactionId : "";
    public string? ReceiptData => Data.Purchase.IsSet ? Data.Purchase.Value.ReceiptData : "";
    public string? Date => Data.Purchase.IsSet ? Data.Purchase.Value.Date : "";
    public TransactionState State => Data.State;

    /// <summary>A copy of the metadata of the purchase request; empty when there is none.</summary>
    public Dictionary<string, object?> Metadata => PassthoughData.Value?.Metadata is { } metadata ? new(metadata) : [];

    /// <summary>The reason of a failure; null when the transaction did not fail, and for errors of web stores, which have no value here.</summary>
    public TransactionError? Error => Data.Failed.Value?.Error switch
    {
        null => null,
        TransactionData.FailedData.ErrorType.PrePurchaseAuthFailed => TransactionError.RiskScreenFailed,
        { } error => Enum.IsDefined((TransactionError)error) ? (TransactionError)error : null,
    };

    public string? ErrorMessage => Data.Failed.IsSet ? Data.Failed.Value.ErrorMessage : "";
    public string RecoveryMessage => "";

    /// <summary>Returns a shorter product id for analytics: its parts in reverse order, so that the end, in which products differ, is not cut off.</summary>
    public static string? GetSanitizedProductId(string? productId)
    {
        if (productId is null) return null;

        var reversed = string.Join('.', productId.Split('.').Reverse());
        return reversed.Length > longestProductId ? reversed[..longestProductId] : reversed;
    }

    /// <summary>Only logs a warning; kept for existing callers.</summary>
    public void SetPurchaseRequest(PurchaseRequest? request)
    {
        Log<Transaction>.Trace("Entered Transaction.SetPurchaseRequest() request = {0}", request);
        Log<Transaction>.Warn("Transaction is no longer Mutable. SetPurchaseRequest is no Obsolete.");
    }

    public override bool Equals(object? obj) => obj is Transaction other && other.TransactionId == TransactionId;

    public override int GetHashCode() => TransactionId?.GetHashCode() ?? 0;

    public override string ToString() =>
        $"[RequestId={RequestId}, PurchasableItem={PurchasableItem}, ProductId={ProductId}, TransactionId={TransactionId}, State={State}]";

    public enum TransactionState { Unknown, Failed, Pending, PendingApproval, Cancelled, Completed }

    public enum TransactionError
    {
        NotInitialized = -1000,
        RiskScreenFailed = -3000,
        PurchaseAlreadyInProgress = -3100,
        ReceiptValidationError = -4000,
        PurchaseError = -5000,
        FinishRetryExceeded = -6000,
    }
}
