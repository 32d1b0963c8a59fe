using System.Collections.ObjectModel;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>A purchase that the game requests.</summary>
public class PurchaseRequest
{
    public const int REQUEST_EXPIRATION_IN_DAYS = 30;

    /// <param name="metadata">Any data of the game. The events of the purchase return it, even after a restart.</param>
    public PurchaseRequest(string? productId, Dictionary<string, object?>? metadata = null) =>
        (ProductId, ReadOnlyMetadata) = (productId, new(metadata ?? []));

    /// <inheritdoc cref="PurchaseRequest(string, Dictionary{string, object})"/>
    public PurchaseRequest(PurchasableItem purchasableItem, Dictionary<string, object?>? metadata = null) : this(purchasableItem.ProductId, metadata) =>
        PurchasableItem = purchasableItem;

    public TimeSpan Expires { get; set; } = TimeSpan.FromDays(REQUEST_EXPIRATION_IN_DAYS);
    public string? RequestId { get; set; } = Guid.NewGuid().ToString();
    public string? TransactionId { get; set; }
    public PurchasableItem? PurchasableItem { get; set; }

    /// <summary>The product's id in the store.</summary>
    public string? ProductId { get; set; }

    /// <summary>The URL of the product's description; null until the payments service has returned it.</summary>
    public string? ProductUrl { get; set; }

    public ReadOnlyDictionary<string, object?> ReadOnlyMetadata { get; set; }
    public DateTime StartTime { get; set; } = TimeUtil.CurrentDateTime();

    public bool IsProcessing() => TransactionId is null;

    public bool HasExpired() => TimeUtil.CurrentDateTime() - StartTime > Expires;

    public override bool Equals(object? obj) => obj is PurchaseRequest other && other.RequestId == RequestId;

    public override int GetHashCode() => RequestId?.GetHashCode() ?? 0;

    public override string ToString() => FormattableString.Invariant(
        $"[RequestId={RequestId}, PurchasableItem={PurchasableItem}, ProductId={ProductId}, StartTime={StartTime}, Metadata={PrintUtil.CollectionToString(ReadOnlyMetadata)}, Expires={Expires}, ProductUrl={ProductUrl}]");
}

/// <summary>The data of a purchase request that the events of the purchase contain.</summary>
public class PurchaseRequestInfo
{
    public PurchaseRequestInfo(string? requestId, ReadOnlyDictionary<string, object?>? metadata, PurchasableItem? purchasableItem)
    {
        Preconditions.NotNull(purchasableItem, "PurchasableItem is null when constructing PurchaseRequestInfo. RequestId={0}", requestId);
        (RequestId, Metadata, PurchasableItem) = (requestId, metadata, purchasableItem);
    }

    public string? RequestId { get; set; }
    public ReadOnlyDictionary<string, object?>? Metadata { get; set; }
    public PurchasableItem? PurchasableItem { get; set; }

    public override string ToString() => $"RequestId: {RequestId}, Metadata: {PrintUtil.CollectionToString(Metadata)}, PurchasableItem: {PurchasableItem}";
}
