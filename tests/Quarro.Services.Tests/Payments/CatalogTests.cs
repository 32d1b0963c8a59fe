/*
 * Checks how CatalogService verifies and parses a product catalogue, and how
 * PrefsCatalogSerializer saves and loads one. Texts go straight to ParseProducts without a
 * request. One test uses a fixed text and digest to check the signature itself; ParseSigned
 * computes a matching digest for any content, so that the tests of product rules get past that
 * check. The cache works on preferences held in memory.
 */
using System.Text;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Vessel.Tests;

namespace Quarro.Services.Tests.Payments;

public sealed class CatalogTests : SceneTest
{
    /// <summary>
    /// The exact text that the digest below covers: no spaces, é as an escape sequence and the
    /// price as 4.9. Changing a character here requires a new digest.
    /// </summary>
    const string signed = """[{"product_code":"c1","name":"Caf\u00e9","usd_amount":4.9,"product_id":"a.b.c"}]""";
    const string digest = "D7BD0D9B37E1E9F11BBD9C80320A5966E5895B68511579D8DE3913209FB31747";

    /// <summary>
    /// Shared by the tests. Its key must equal the one in ParseSigned, or each catalogue signed
    /// there is refused.
    /// </summary>
    static readonly CatalogService service = new(new WebClientNoOp(), "there", TimeSpan.Zero, "key", new InAppPurchaseSettings.Builder().Build());

    static FetchCatalogProductsResult Parse(string text) => service.ParseProducts(text, null);

    /// <summary>Parses a document with a valid signature for any content.</summary>
    static FetchCatalogProductsResult ParseSigned(string catalog) =>
        Parse($$"""{"catalog": {{catalog}}, "digest": "{{Convert.ToHexString(CryptoUtil.ComputeHMACSHA256Hash("key"u8.ToArray(), Encoding.UTF8.GetBytes(catalog)))}}"}""");

    [Fact]
    public void A_catalogue_is_accepted_only_with_the_makers_signature()
    {
        CatalogService.VerifyCatalog(signed, digest, "key").AssertSuccess();
        // The same content in another layout: spaces, a literal é, 4.90 and a digest in lower
        // case. It has to match the same signature, so verification cannot depend on the layout
        // received. The timestamp is in seconds, and 60 becomes one minute after the epoch.
        var layout = $$"""
            {"digest": "{{digest.ToLowerInvariant()}}", "generatedTimestamp": 60,
             "catalog": [ {"product_code": "c1", "name": "Café", "usd_amount": 4.90, "product_id": "a.b.c"} ] }
            """;
        var catalogue = Parse(layout);
        Assert.Equal(("Café", 4.9m, DateTime.UnixEpoch.AddMinutes(1)), (catalogue.CatalogProducts!.Single().Name, catalogue.CatalogProducts!.Single().UsdAmount, catalogue.CatalogTimestamp));

        using var log = new CapturedLog();
        // The price, the product code and the name of the digest field are changed in turn. In the
        // last case the content is intact but no digest is found.
        foreach (var forged in new[] { layout.Replace("4.90", "0.49"), layout.Replace("\"key", "\"kex").Replace("c1", "c2"), layout.Replace("digest", "x") })
        {
            var refused = Parse(forged);
            Assert.Equal(FetchCatalogProductsError.InvalidDigest, refused.ErrorValue);
            // The digest computed for a refused text would make that text pass, so the log and the
            // error message may show it only as asterisks.
            Assert.DoesNotContain(log.Messages.Append(refused.ErrorInfo!.Message), static line => line.Contains("computed_digest=") && !line.Contains("computed_digest=***"));
        }
    }

    [Theory]
    [InlineData("", FetchCatalogProductsError.EmptyResponse)]
    [InlineData("[]", FetchCatalogProductsError.InvalidResponse)]
    [InlineData("{\"catalog\": 1.2.3}", FetchCatalogProductsError.InvalidResponse)]
    public void Text_that_is_no_catalogue_is_refused(string text, FetchCatalogProductsError error) => Assert.Equal(error, Parse(text).ErrorValue);

    [Fact]
    public void Invalid_products_are_skipped_and_the_others_kept()
    {
        // Only the last of five entries is kept: the first two are not objects, a has no
        // product_id, and the billing period of b has an unknown unit.
        var catalogue = ParseSigned("""["x",7,{"id":"a"},{"id":"b","product_id":"b","billing_period":{"unit_of_time":"Blue Moon"}},{"id":"c","product_id":"c"}]""");
        Assert.Equal("c", Assert.Single(catalogue.CatalogProducts!).ProductCode);
        // A correctly signed but empty list is an error of its own, not an empty success.
        Assert.Equal(FetchCatalogProductsError.NoProducts, ParseSigned("[]").ErrorValue);
    }

    [Fact]
    public void A_saved_catalogue_can_be_loaded_and_a_damaged_one_is_refused()
    {
        var item = new PurchasableItem(new() { ProductCode = "c", ProductId = "p", UsdAmount = 4.99m }, new("p", "n", "d", "5 €", "EUR", 5));
        var preferences = new InMemoryPreferences();
        var cache = new PrefsCatalogSerializer(preferences, "k");
        // Loading before anything was saved differs from loading damaged data, which gives Unknown
        // below.
        Assert.Equal(CatalogSerializerError.NoCacheFound, cache.Load().ErrorValue);
        // The null entry and the half second are there to be lost: loading returns a single item
        // and a timestamp of 1 second instead of 1.5.
        cache.Save(new([item, null], DateTime.UnixEpoch.AddSeconds(1.5))).AssertSuccess();

        var loaded = cache.Load().Value();
        Assert.Equal((item, "EUR", 4.99m, DateTime.UnixEpoch.AddSeconds(1)), (loaded.Items!.Single(), loaded.Items!.Single()!.StoreInfo!.Currency, loaded.Items!.Single()!.CatalogInfo!.UsdAmount, loaded.CatalogTimestamp));
        // The first text is valid JSON without the expected fields, the second breaks off inside
        // an escape sequence. Both have to end in an error value, not an exception.
        foreach (var damaged in new[] { "{}", "{\"timestamp\": 1, \"catalog\": [{\"x\": \"\\u0" })
        {
            preferences.SetString("k", damaged);
            Assert.Equal(CatalogSerializerError.Unknown, cache.Load().ErrorValue);
        }
    }
}
