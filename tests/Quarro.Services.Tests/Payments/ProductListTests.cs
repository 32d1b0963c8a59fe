/*
 * Checks where a shop's product list comes from: the catalogue shipped in the content folder, the
 * copy cached by an earlier start, or the server. Some tests plan 404 for the server's catalogue,
 * edit the files on the computer and open a new shop to see what it makes of them. Those about
 * updates replace the time with KitClock, move it by hand and count CatalogUpdated events. The
 * last test covers the currency and locale of a web store.
 */
using System.Text.Json.Nodes;
using Quarro.Core.Tests;
using Quarro.Payments.IAP;
using Tallowmere.Backend;
using Vessel;

namespace Quarro.Services.Tests.Payments;

/// <summary>Tests of the list of products, with and without the network and the store.</summary>
public sealed class ProductListTests : PaymentsTest
{
    [Fact]
    public void The_game_starts_with_the_newest_valid_catalogue_on_the_computer()
    {
        var shipped = Path.Combine(Content.Folder, "IAP", "GOOGLE_PLAY.json");
        var cache = InAppPurchaseSettings.GetCachedCatalogDefaultPath();
        Server.Faults.Plan(Fault.Status(404), "iap/catalog", times: 99);
        // The first start finds no cache and leaves one behind, so the second prefers that copy,
        // although both have timestamp 1.
        Assert.Equal("default_only", InitialCatalogue());
        Assert.Equal("cached_selected", InitialCatalogue());

        var text = File.ReadAllText(shipped);
        // The digest covers the product list and not the timestamp, so the altered catalogue is
        // still valid and now newer than the cache.
        File.WriteAllText(shipped, text.Replace("\"generatedTimestamp\":1", "\"generatedTimestamp\":9999999999"));
        Assert.Equal("default_selected", InitialCatalogue());
        // JSON that breaks off counts as no cache at all.
        File.WriteAllText(cache, "{\"timestamp\": 1, \"catalog\": [");
        Assert.Equal("default_only", InitialCatalogue());
        // The cache must go first, or it could stand in for the shipped catalogue, whose changed
        // price no longer matches its digest.
        File.Delete(cache);
        File.WriteAllText(shipped, text.Replace("4.99", "0.01"));   // forged
        Assert.Equal("no_catalog", InitialCatalogue());
    }

    /// <summary>
    /// Returns the third level of the one initial_catalog count that a start tracks. The shop is
    /// disposed at the end, so the next call starts afresh from the files.
    /// </summary>
    string InitialCatalogue()
    {
        using var shop = Open(Start());
        var choice = shop.Counts.Single(static count => count.StartsWith("initial_catalog", StringComparison.Ordinal)).Split('/')[2];
        Assert.Equal(choice == "no_catalog" ? 0 : 2, shop.Purchaser.PurchasableItems!.Count);
        return choice;
    }

    [Fact]
    public void The_list_of_products_is_refreshed_every_few_minutes()
    {
        var install = StartAsNewPlayer();
        using var clock = new KitClock();
        var shop = Open(install);
        var updates = 0;
        shop.Purchaser.CatalogUpdated += (_, args) =>
        {
            Assert.Equal((2, 2), (args.OldPurchasableItems!.Count, args.NewPurchasableItems.Count));
            updates++;
        };
        // Calls made while a fetch is running share its task, so they lead to one update.
        Assert.Same(shop.Purchaser.FetchProducts(), shop.Purchaser.FetchProducts());
        Until(() => updates == 1);
        clock.Pass(shop.Settings.RefreshCatalogDelay.TotalSeconds);
        Until(() => updates == 2);

        // After disposal the same delay must start nothing, so the count stays at two: the shared
        // first fetch and one refresh.
        shop.Dispose();
        clock.Pass(shop.Settings.RefreshCatalogDelay.TotalSeconds);
        Frames(3);
        Assert.Equal(2, shop.Counts.Count(static count => count.StartsWith("get_products/started", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData("product_id")]
    [InlineData("product_code")]
    public void A_damaged_item_in_the_cache_does_not_stop_the_updates(string missing)
    {
        Server.Faults.Plan(Fault.Status(404), "iap/catalog", times: 99);
        var install = StartAsNewPlayer();
        // This shop is opened only to write the cache that is damaged next.
        Open(install).Dispose();
        var cache = InAppPurchaseSettings.GetCachedCatalogDefaultPath();
        var saved = JsonNode.Parse(File.ReadAllText(cache))!;
        // Item 0 is the gems product, so the club is the one that remains below.
        saved["catalog"]![0]!["catalog_info"]![missing] = null;
        File.WriteAllText(cache, saved.ToJsonString());

        using var clock = new KitClock();
        var shop = Open(install);
        var updates = 0;
        shop.Purchaser.CatalogUpdated += (_, _) => updates++;
        var fetch = shop.Purchaser.FetchProducts();
        PassUntil(() => fetch.IsCompleted);
        Assert.True(Await(fetch).IsSuccessful);
        Assert.Equal(Club, Assert.Single(shop.Purchaser.PurchasableItems!).ProductId);
        PassUntil(() => updates == 2);

        void PassUntil(Func<bool> reached) => Until(() =>
        {
            clock.Pass(1);   // requests are repeated after a while
            return reached();
        });
    }

    [Fact]
    public void Only_a_web_store_can_change_its_currency()
    {
        var phone = Open();
        Assert.Contains("iap_update_web_currency_unsupported", Await(phone.Purchaser.UpdateWebCurrency("EUR")).ErrorInfo!.Message);
        phone.Dispose();

        var web = Open(store: Store.Stripe);
        Assert.Contains("null_or_empty", Await(web.Purchaser.UpdateWebLocale("")).ErrorInfo!.Message);
        Await(web.Purchaser.UpdateWebCurrency("EUR")).AssertSuccess();
        // The refused empty locale has left the default en_US in place.
        Assert.Equal(("EUR", "en_US"), (web.Purchaser.WebCurrency, web.Purchaser.WebLocale));
        using var log = new CapturedLog();
        // A failed screening ends the purchase early, but the request that asks for it already
        // contains the locale and currency.
        Server.Faults.Plan(Fault.Reply(200, """{"screen_result": {"success": false}}"""), "initialize");
        web.Buy();
        Next(web);
        Assert.Contains(log.Messages, static line => line.Contains("\"locale\":\"en_US\",\"localized_currency\":\"EUR\"", StringComparison.Ordinal));
    }
}
