using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Small readings that the purchaser needs.</summary>
public static class InAppPurchaserUtil
{
    const string UserHashPrefix = "u-";
    const string ProductUrlKey = "product_url";

    /// <summary>Where a product is described, if the payments service knows.</summary>
    public static string? GetProductUrl(InAppPurchaseServiceResult? result)
    {
        Log<InAppPurchaser>.Trace("InAppPurchaser: GetProductUrl() result={0}", result);
        return result?.Response is { } response ? CollectionsUtil.GetString(response, ProductUrlKey, null) : null;
    }

    /// <summary>Stands for the player at the store, which can then notice somebody who buys for many.</summary>
    public static string? ComputeUserHash(ServiceClientBase? serviceClient)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(serviceClient, "Invalid service client input - service client cannot be null");
        checks.NotNull(serviceClient?.Session, "Invalid service client input - session cannot be null");
        return checks.IsSuccessful
            ? UserHashPrefix + Convert.ToHexStringLower(CryptoUtil.ComputeSHA1Hash(Encoding.UTF8.GetBytes(serviceClient.Session.Qid.ToString())))
            : null;
    }

    public static string? ProductToId(CatalogProduct? product) =>
        Preconditions.NotNull(product, "InAppPurchaserUtil.ProductToId - Invalid CatalogProduct provided. Value is null") ? product.ProductId : null;
}
