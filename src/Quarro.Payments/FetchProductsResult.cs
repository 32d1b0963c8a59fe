using System.Collections.ObjectModel;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

public enum FetchProductsError
{
    NotInitialized = -1000,
    FetchingProductsAlreadyInProgress = -2000,
    FetchCatalogFailed = -2100,
    FetchStoreProductsFailed = -2200,
}

/// <summary>The products that can be sold now, or the reason why they could not be listed.</summary>
public class FetchProductsResult : Result<FetchProductsError>
{
    public FetchProductsResult(ReadOnlyCollection<PurchasableItem>? purchasableItems, ReadOnlyCollection<string>? invalidProductIds = null) =>
        (PurchasableItems, InvalidProductIds) = (purchasableItems, invalidProductIds ?? ReadOnlyCollection<string>.Empty);

    public FetchProductsResult(FetchProductsError fetchProductsError, string? message, ErrorInfo? innerError = null, Exception? e = null)
        : base(new ErrorInfo<FetchProductsError>(fetchProductsError, message, innerError, e)) { }

    /// <summary>The products on sale. Null after a failure, like <see cref="InvalidProductIds"/>.</summary>
    public ReadOnlyCollection<PurchasableItem>? PurchasableItems { get; }

    public ReadOnlyCollection<string>? InvalidProductIds { get; }
}
