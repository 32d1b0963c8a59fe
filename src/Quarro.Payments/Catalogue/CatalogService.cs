/*
 * Turns the signed catalogue at a URL into a list of valid products. FetchProducts downloads the
 * text through FetchCatalogAndRetry, which makes a new request for each try, and hands a
 * successful response to ParseProducts. ParseProducts can also be called directly with text from
 * elsewhere, and it runs its checks in a fixed order: text present, JSON readable, digest correct,
 * at least one product usable. Entries are turned into products only after the digest matches.
 * Each of these failures comes back with its own error code, while single bad entries are logged
 * and left out.
 */
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

public enum FetchCatalogProductsError
{
    RequestFailed = -2100,
    EmptyResponse = -2110,
    InvalidResponse = -2120,
    InvalidDigest = -2130,
    NoProducts = -2140,
}

/// <summary>The products of a catalogue with a valid signature, or the reason for a failure.</summary>
public class FetchCatalogProductsResult : Result<FetchCatalogProductsError>
{
    public FetchCatalogProductsResult(List<CatalogProduct> catalogProducts, DateTime catalogTimestamp) =>
        (CatalogProducts, CatalogTimestamp) = (catalogProducts, catalogTimestamp);

    /// <summary>
    /// CatalogProducts stays null and CatalogTimestamp stays at default(DateTime), so check the
    /// result before using either.
    /// </summary>
    public FetchCatalogProductsResult(FetchCatalogProductsError error, string? message, ErrorInfo? innerError = null, Exception? ex = null)
        : base(new ErrorInfo<FetchCatalogProductsError>(error, message, innerError, ex)) { }

    /// <summary>Null after a failure.</summary>
    public List<CatalogProduct>? CatalogProducts { get; }

    public DateTime CatalogTimestamp { get; }
}

/// <summary>Loads the maker's catalogue of products.</summary>
public abstract class CatalogServiceBase
{
    public abstract Task<FetchCatalogProductsResult> FetchProducts();

    /// <param name="result">The web response that contained the text, for error messages; null for the catalogue that comes with the game.</param>
    public abstract FetchCatalogProductsResult ParseProducts(string? strResponse, WebResult? result);
}

/// <summary>Downloads the catalogue and verifies its signature.</summary>
public sealed class CatalogService(WebClientBase webClient, string url, TimeSpan timeout, string? sharedKey, InAppPurchaseSettings inAppPurchaseSettings) : CatalogServiceBase
{
    public override Task<FetchCatalogProductsResult> FetchProducts()
    {
        Log<CatalogService>.Trace("Entered CatalogService.FetchProducts()");
        return FetchCatalogAndRetry().CallbackOrLogErrors(Log<CatalogService>.Instance, "FetchProducts", download =>
        {
            var result = download.Result;
            // A successful response without a body goes on to ParseProducts as null text and is
            // reported there as EmptyResponse, not as RequestFailed.
            return result.IsSuccessful ? ParseProducts(result.Response?.Text, result) : new(FetchCatalogProductsError.RequestFailed,
                $"Web request Error downloading the catalog at: {url}. Result={result}, code=s3_catalog_failure, category=s3_request_failed", result.ErrorInfo);
        });
    }

    Task<WebResult> FetchCatalogAndRetry()
    {
        Log<CatalogService>.Trace("Entered CatalogService.FetchCatalogAndRetry()");
        // This catches only what is thrown while the retries are being set up and started. The
        // task is returned without an await, so a later failure stays inside it.
        try
        {
            // The retry limits are read from the settings at each fetch, so a change applies to
            // the next one; url, timeout and sharedKey were fixed when the service was built.
            return new RetryHelper<WebResult>(
                CreateRequestAndSend, inAppPurchaseSettings.CatalogMaxRetries, inAppPurchaseSettings.CatalogRetryInitialDelay,
                inAppPurchaseSettings.CatalogRetryIntervalMultiplier, inAppPurchaseSettings.CatalogMaxRetryDelay, null, inAppPurchaseSettings.ThreadDispatcher).RunTask();
        }
        catch (Exception e) { return Task.FromResult(new WebResult(null!, null, true, WebError.UnknownError, e.Message, null, e)); }
    }

    Task<WebResult> CreateRequestAndSend()
    {
        Log<CatalogService>.Trace("Entered CatalogService.CreateRequestAndSend()");
        var request = webClient.CreateRequest(WebMethod.Get, url, null) ?? throw new ObjectDisposedException(nameof(webClient));
        request.TimeoutTimeSpan = timeout;
        return request.Send();
    }

    public override FetchCatalogProductsResult ParseProducts(string? strResponse, WebResult? result)
    {
        Log<CatalogService>.Trace("Entered CatalogService.FetchCatalogProductsResult() strResponse = {0}, result = {1}", strResponse, result);
        if (string.IsNullOrEmpty(strResponse))
            return new(FetchCatalogProductsError.EmptyResponse,
                $"Catalog response is empty. Check S3 content at: {url}. Result={result?.ToString() ?? strResponse}, code=s3_catalog_failure, category=s3_response_null_or_empty");

        if (Json.DeserializeObject(strResponse, out var failure) is not { } document)
            return new(FetchCatalogProductsError.InvalidResponse,
                $"Could not parse the catalog response. strResponse={strResponse}, code=s3_catalog_failure, category=s3_catalog_invalid", null, failure);

        // A missing timestamp is replaced by the present time, so the catalogue counts as just
        // made.
        var timestamp = CollectionsUtil.GetNullableLong(document, "generatedTimestamp") is { } seconds ? TimeUtil.TimestampToDateTime(seconds) : TimeUtil.CurrentDateTime();
        var catalog = CollectionsUtil.GetListOrDefault<object?>(document, "catalog");
        // The digest is checked against this re-serialised list, not against the text that
        // arrived. Json.Serialize must therefore give the same key order, spacing and number
        // format as the signer used; a change in any of them would make correct catalogues fail.
        var canonical = Json.Serialize(catalog);
        var signature = VerifyCatalog(canonical, CollectionsUtil.GetString(document, "digest", null), sharedKey);
        if (!signature.IsSuccessful) return new(FetchCatalogProductsError.InvalidDigest, signature.ErrorInfo.Message);

        var products = ReadProducts(catalog, canonical);
        return products.Count == 0 ? new(FetchCatalogProductsError.NoProducts, null) : new(products, timestamp);
    }

    /// <summary>Checks that the digest is the text's HMAC-SHA256 with the given key, in hexadecimal digits.</summary>
    public static Result VerifyCatalog(string? data, string? digest, string? key)
    {
        Log<CatalogService>.Trace("Entered CatalogService.VerifyCatalog() data = {0}, digest = {1}", data, digest);
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(data, "data");
        checks.NotNull(digest, "digest");
        checks.NotNull(key, "key");
        // A missing digest or an unset shared key ends here as an error, so without a key no
        // catalogue is accepted.
        if (!checks.IsSuccessful) return Result.Error(null, checks.ErrorMessage);

        // The key's UTF-8 bytes are used as they are, without decoding. The 32-byte hash becomes
        // 64 upper-case digits, and the comparison ignores case so that a lower-case digest also
        // matches.
        var computed = Convert.ToHexString(CryptoUtil.ComputeHMACSHA256Hash(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(data)));
        if (string.Equals(computed, digest, StringComparison.OrdinalIgnoreCase)) return Result.Success();

        // The message must not contain the right digest, because anybody who reads it could then sign this data.
        return Result.Error(FetchCatalogProductsError.InvalidDigest,
            $"Invalid catalog digest. code=s3_catalog_failure category=s3_catalog_invalid_digest digest={digest} computed_digest={LogText.Mask} Data={data}");
    }

    static List<CatalogProduct> ReadProducts(List<object?> catalog, string canonical)
    {
        var products = new List<CatalogProduct>();
        List<object?> noObjects = [], noProducts = [];
        foreach (var entry in catalog)
        {
            // For a list with a string, an object that Read rejects and a valid product,
            // noObjects, noProducts and products get one entry each, and the warning below reports
            // 1, 1 and 1.
            if (entry is not Dictionary<string, object?> json) noObjects.Add(entry);
            else if (Read(json) is { } product && product.IsValid()) products.Add(product);
            else noProducts.Add(entry);
        }
        if (noObjects.Count + noProducts.Count > 0)
            Log<CatalogService>.WarnParams(
                "ParseProducts: {0} valid catalog products. {1} invalid JSON string products. {2} invalid catalog products. invalid_json_products={3} invalid_products={4} catalog_string={5}",
                products.Count, noObjects.Count, noProducts.Count, noObjects, noProducts, canonical);
        return products;
    }

    static CatalogProduct? Read(Dictionary<string, object?> json)
    {
        // Only FormatException is turned into null; another exception type leaves ParseProducts
        // and ends the whole parse.
        try { return CatalogProduct.FromDictionary(json); }
        catch (FormatException) { return null; }   // skip a product that cannot be read, and keep the others
    }
}
