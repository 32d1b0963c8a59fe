using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Helper functions for <see cref="InAppPurchaser"/>.</summary>
public static class InAppPurchaserUtil
{
    const string UserHashPrefix = "u-";
    const string ProductUrlKey = "product_url";

    /// <summary>Returns the URL of the product's description from a response of the payments service; null when it has none.</summary>
    public static string? GetProductUrl(InAppPurchaseServiceResult? result)
    {
        Log<InAppPurchaser>.Trace("InAppPurchaser: GetProductUrl() result={0}", result);
        return result?.Response is { } response ? CollectionsUtil.GetString(response, ProductUrlKey, null) : null;
    }

    /// <summary>Returns a hash of the player's id, with which the store can detect unusual purchases; null when nobody is signed in.</summary>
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
