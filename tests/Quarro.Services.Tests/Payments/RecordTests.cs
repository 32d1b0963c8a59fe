/*
 * Checks the value types of the payment code that need no running shop: product ids, catalogue and
 * store products, settings, request times and failed transactions. Each test builds its records
 * directly or from JSON read by Parse and compares the values derived from them. The tests that
 * depend on the time set the static TimeUtil.OverrideDateTimeUtc before they call the code that
 * reads the clock.
 */
using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Services.Tests.Payments;

public sealed class RecordTests : EngineTest
{
    static Dictionary<string, object?> Parse(string json) => Json.DeserializeObject(json, out _)!;

    /// <summary>
    /// The parts between the dots change places, and the result is cut to 45 characters. In the
    /// last case the second part has 36 characters and the dot is one more, so only 8 of the 10
    /// digits of the first part remain.
    /// </summary>
    [Theory]
    [InlineData(null, null)]
    [InlineData("a.b.c", "c.b.a")]
    [InlineData("a..b", "b..a")]
    [InlineData("0123456789.123456789012345678901234567890123456", "123456789012345678901234567890123456.01234567")]
    public void Ids_of_products_are_reversed_and_shortened_for_reports(string? id, string? expected) => Assert.Equal(expected, Transaction.GetSanitizedProductId(id));

    [Fact]
    public void Names_and_prices_from_the_store_replace_those_of_the_catalogue()
    {
        // Of the three adjustments only coins has a number. Null and a text that is no number are
        // dropped rather than read as 0, which Single proves below.
        var catalogue = CatalogProduct.FromDictionary(Parse("""
            {"id": "gems", "name": "Gems", "usd_amount": "1234.5", "product_id": "game.gems", "tags": ["new"], "adjustments": {"coins": 5, "x": null, "y": "many"},
             "billing_period": {"unit_of_time": "month", "duration": 1}}
            """));
        var alone = new PurchasableItem(catalogue, null);
        Assert.Equal(("gems", "$1,234.50", "USD", null, "game.gems"), (alone.ProductCode, alone.DisplayPrice, alone.Currency, alone.Description, alone.ProductId));
        Assert.Equal(5, alone.Adjustments!.Single().Value);
        Assert.Equal("""{"unit_of_time":"Month","duration":1}""", Json.Serialize(alone.BillingPeriod!.AsDictionary()));

        // An empty currency code from the store becomes XXX; it does not fall back to the USD of
        // the catalogue.
        var sold = new PurchasableItem(catalogue, new("game.gems.2", "Edelsteine", null, "4,90 €", "", 4.90m));
        Assert.Equal(("Edelsteine", null, "4,90 €", "XXX", 4.9m, "game.gems.2"), (sold.Name, sold.Description, sold.DisplayPrice, sold.Currency, sold.PriceAmount, sold.ProductId));
        // A decimal keeps its trailing zero, so 4.90m is written as 4.90 although it equals the
        // 4.9m compared above.
        Assert.Contains("\"price_amount\":4.90,", Json.Serialize(sold.ToDictionary()));
        Assert.Equal(sold, PurchasableItem.FromDictionary(Parse(Json.Serialize(sold.ToDictionary()))));
        Assert.NotEqual(sold, alone);
        Assert.Null(PurchasableItem.FromDictionary(Parse("""{"product_code": 7, "product_id": "x"}""")));
    }

    [Fact]
    public void The_address_of_the_catalogue_depends_on_environment_store_and_label()
    {
        static InAppPurchaseSettings Create(Quarro.Payments.IAP.Environment environment, string? address = null, string? label = null, AndroidStore? store = null) => new InAppPurchaseSettings.Builder
        {
            Environment = environment, LocalEnvironmentIp = address, GameSkuLabel = label, AndroidStoreOverride = store, QuarroAppId = "7",
        }.Build();

        Assert.EndsWith(".example/smoke/catalog/7/GOOGLE_PLAY-b.json", Create(Quarro.Payments.IAP.Environment.Smoke3, label: "b").CatalogUrl);
        // An empty address counts as none, so even the local environment then uses the public
        // host, and an empty label adds no suffix.
        Assert.EndsWith(".example/catalog/7/AMAZON.json", Create(Quarro.Payments.IAP.Environment.Local, "", "", AndroidStore.Amazon).CatalogUrl);
        Assert.Equal("https://10.0.0.1/iap/catalog/7/GOOGLE_PLAY.json", Create(Quarro.Payments.IAP.Environment.Local, "10.0.0.1").CatalogUrl);
        Assert.Equal("http://10.0.0.1:80/iap/catalog/7/GOOGLE_PLAY.json", Create(Quarro.Payments.IAP.Environment.Local, "http://10.0.0.1:80/").CatalogUrl);

        // Not every setting survives Build and the copy: the retries of the store start and the
        // local address come back as fixed values, whereas the other two keep what was set.
        var copy = new InAppPurchaseSettings.Builder(new InAppPurchaseSettings.Builder { StoreInitMaxRetries = 5, LocalEnvironmentIp = "x", TransactionMaxRetries = 5, GameVersion = "1" }.Build());
        Assert.Equal((int.MaxValue, "127.0.0.1", 5, "1"), (copy.StoreInitMaxRetries, copy.LocalEnvironmentIp, copy.TransactionMaxRetries, copy.GameVersion));
    }

    [Fact]
    public void A_request_expires_after_thirty_days()
    {
        var start = TimeUtil.CurrentDateTime();
        var request = new PurchaseRequest("p") { StartTime = start };
        // Exactly thirty days is still valid and one tick more is not, so the comparison is
        // strict.
        TimeUtil.OverrideDateTimeUtc = start.AddDays(30);
        Assert.False(request.HasExpired());
        TimeUtil.OverrideDateTimeUtc = start.AddDays(30).AddTicks(1);
        Assert.True(request.HasExpired());
    }

    [Theory]
    [InlineData("2026-12-01T18:00:00.0000000Z", "18:00")]
    [InlineData("2026-12-01T18:00:00.0000000+02:00", "16:00")]
    [InlineData("2026-12-01T18:00:00.0000000", "18:00")]
    [InlineData("2026-12-01T18:00:00.000Z", "07:00")]
    public void An_unreadable_start_time_of_a_request_becomes_the_current_time(string text, string time)
    {
        // No input contains 07:00, so that result can come only from the fallback, which the
        // fraction of three digits triggers. An offset is converted, so 18:00+02:00 gives 16:00,
        // and a text without a zone keeps its hour.
        TimeUtil.OverrideDateTimeUtc = new(2027, 1, 1, 7, 0, 0, DateTimeKind.Utc);
        Assert.Equal(time, PassthroughData.ParseStartTime(text).ToString("HH:mm", CultureInfo.InvariantCulture));
    }

    [Fact]
    public void The_error_of_a_failed_transaction_is_converted_for_the_game()
    {
        static Transaction Create(TransactionData.FailedData.ErrorType error) =>
            new(new("a.b", Transaction.TransactionState.Failed, new TransactionData.FailedData(error, "m"), null), Option<PassthroughData>.None());

        Assert.Equal(Transaction.TransactionError.RiskScreenFailed, Create(TransactionData.FailedData.ErrorType.PrePurchaseAuthFailed).Error);
        Assert.Null(Create(TransactionData.FailedData.ErrorType.StripeKeyNotFound).Error);
        Assert.Equal(PurchaseFailedEventArgs.ErrorType.InvalidStripeResponse, new TransactionData.FailedData(TransactionData.FailedData.ErrorType.InvalidWebResponse, "").EventArgErrorType());
        Assert.Equal(("", "b.a", "m"), (Create(default).RequestId, Create(default).SanitizedProductId, Create(default).ErrorMessage));
    }
}
