/*
 * Drives the adapters for Google Play, Amazon and iOS with doubles in place of their native
 * plug-ins. A double records the calls it receives and keeps the callback ids that the adapter
 * hands over, joined by '|'. Answer then sends JSON to the scene under one of these ids, as a
 * plug-in would, so the adapter must have handed them over first. The fields calls and callbacks
 * are static because the kit creates the Google double itself from its class, without a reference
 * to the test.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.Tests;
using Quarro.Core.VesselUtil;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Quarro.Services.Tests.Track;
using Vessel;

namespace Quarro.Services.Tests.Payments;

/// <summary>Tests of the store adapters with fake native plug-ins, whose answers the test sends.</summary>
public sealed class StoreTests : PaymentsTest
{
    static readonly List<string> calls = [];
    static string[] callbacks = [];

    /// <summary>
    /// Static state outlives a test, so ids and calls left by the previous one are cleared.
    /// </summary>
    public StoreTests()
    {
        (callbacks, calls.Capacity) = ([], 100);
        calls.Clear();
    }

    /// <summary>Sends an answer of the plug-in.</summary>
    /// <param name="kind">0 for the start, 1 for products, 2 for a purchase, 3 for a restore, 4 for a finished transaction, 5 for a log line.</param>
    void Answer(int kind, string? data, string? error = null) => Scene.Send(PluginCallbackBridge.SceneObjectName, nameof(PluginCallbackBridge.InvokeCallback),
        Json.Serialize(new Dictionary<string, object?> { ["callbackId"] = callbacks[kind], ["data"] = data, ["error"] = error }));

    Shop OpenGoogle(Action<InAppPurchaseSettings.Builder>? change = null)
    {
        Java.Register(GooglePlayStore.BridgeClass, typeof(GoogleDouble));
        return Open(change);
    }

    /// <summary>Opens a shop whose store is ready, but has not returned its products.</summary>
    Shop StartGoogle()
    {
        var shop = OpenGoogle();
        Answer(0, """{"status": true}""");
        // Waiting for the product request ensures that the start has ended and leaves the later
        // answers to the test.
        Until(() => calls.Exists(static call => call.StartsWith("getItemSkus", StringComparison.Ordinal)));
        return shop;
    }

    // ---- Google Play ----

    [Fact]
    public void A_failed_start_of_the_store_is_retried()
    {
        Java.Register(GooglePlayStore.BridgeClass, typeof(GoogleDouble));
        var install = StartAsNewPlayer();
        // The clock is in place before the shop opens, so the pauses between the starts and the
        // timeout pass when the test moves it, not in real time.
        using var clock = new KitClock();
        var shop = Open(install);
        Answer(0, """{"errorCode": 3, "errorMessage": "x"}""");
        NextStart(2);
        Answer(0, """{"errorCode": -2, "errorMessage": "y"}""");
        NextStart(3);
        Answer(0, "no JSON");   // treated like no answer
        // The unreadable answer does not fail the start by itself; the failure comes only once the
        // timeout has passed.
        clock.Pass(shop.Settings.StoreInitTimeout.TotalSeconds);
        NextStart(4);
        Answer(0, """{"status": true}""");
        Until(() => shop.Purchaser.GetDiagnosticInfo().IsStoreInitialized);

        // The fifth part between the slashes holds the error text. Four starts leave three
        // failures, in order.
        var failures = shop.Counts.Where(static count => count.StartsWith("initialize/failed", StringComparison.Ordinal)).Select(static count => count.Split('/')[4]);
        Assert.Equal(
            ["Billing unavailable ResponseCode=3 NativeMessage=x", "Billing is not supported for this device ResponseCode=-2, SubMessage : y", "GooglePlay Initialize timeout occurred."], failures);
        Assert.Contains("getPurchases", calls);

        // Moves the clock by a millisecond per poll, so the pause before a retry elapses whenever
        // its timer is set.
        void NextStart(int number) => Until(() =>
        {
            clock.Pass(0.001);
            return calls.Count(static call => call == "startServiceConnection") == number;
        });
    }

    /// <summary>
    /// Each product falls back by itself: the entry 7 is skipped, and game.club has no price and so
    /// keeps $9.99. 1000000 micros give 1, while an unreadable amount gives 0 and a missing
    /// currency XXX, although the price text of the store stays. An answer that fails as a whole
    /// leaves both prices of the catalogue.
    /// </summary>
    [Theory]
    [InlineData("""{"status": true, "products": [7, {"productId": "game.gems", "title": "t", "description": "d", "price": "1 €", "price_currency_code": "EUR", "price_amount_micros": "1000000"}, {"productId": "game.club"}]}""", "1 €=1EUR $9.99=9.99USD")]
    [InlineData("""{"status": true, "products": [{"productId": "game.gems", "title": "t", "description": "d", "price": "1 €", "price_amount_micros": "x"}]}""", "1 €=0XXX $9.99=9.99USD")]
    [InlineData("""{"status": false}""", "$4.99=4.99USD $9.99=9.99USD")]
    [InlineData("""{"status": true, "products": 7}""", "$4.99=4.99USD $9.99=9.99USD")]
    [InlineData("no JSON", "$4.99=4.99USD $9.99=9.99USD")]
    public void Prices_come_from_the_store_or_else_from_the_catalogue(string answer, string prices)
    {
        // Without retries a failed answer leads straight to the catalogue; otherwise the test
        // would have to answer further requests.
        var shop = OpenGoogle(static builder => builder.StoreCatalogMaxRetries = 0);
        Answer(0, """{"status": true}""");
        Until(() => calls.Contains("getItemSkus [\"game.gems\",\"game.club\"]"));
        Answer(1, answer);
        Until(() => shop.Counts.Exists(static count => count.StartsWith("get_products/succeed", StringComparison.Ordinal)));
        Assert.Equal(prices, string.Join(' ', shop.Purchaser.PurchasableItems!.Select(static item => FormattableString.Invariant($"{item.DisplayPrice}={item.PriceAmount}{item.Currency}"))));
    }

    const string data = "\"INAPP_PURCHASE_DATA\": \"{\\\"orderId\\\": \\\"o\\\", \\\"productId\\\": \\\"game.gems\\\", \\\"purchaseToken\\\": \\\"t\\\"}\"";

    /// <summary>
    /// Both codes and the receipt have to fit: a missing RESPONSE_CODE or a receipt that is no
    /// object fails the purchase even with result -1. The error for an invalid result code quotes
    /// the response with the receipt masked. In the last case the answer names game.club, so the
    /// event belongs to nobody, not to ada, who asked for game.gems.
    /// </summary>
    [Theory]
    [InlineData("""{"status": true, "RESULT_CODE": -1, "RESPONSE_CODE": 0, DATA}""", "failed ReceiptValidationError Server receipt validation failed: game.gems for ada")]   // the receipt is not signed
    [InlineData("""{"status": true, "RESULT_CODE": -1, DATA}""", "failed PurchaseError Error message not found ResponseCode=0: game.gems for ada")]
    [InlineData("""{"status": true, "RESULT_CODE": -1, "RESPONSE_CODE": 0, "INAPP_PURCHASE_DATA": "[]"}""", "failed PurchaseError Error message not found ResponseCode=0: game.gems for ada")]
    [InlineData("""{"RESULT_CODE": -1, "RESPONSE_CODE": 1}""", "cancelled: game.gems for ada")]
    [InlineData("""{"RESULT_CODE": -1, "RESPONSE_CODE": 7}""", "failed PurchaseError GooglePlay reported an error. ResponseCode=7: game.gems for ada")]
    [InlineData("""{"RESULT_CODE": 5, DATA}""", "failed PurchaseError Purchase failed due to invalid result code. ResultCode=5, response={\"RESULT_CODE\":5,\"INAPP_PURCHASE_DATA\":\"***\"}: game.gems for ada")]
    [InlineData("""{"RESULT_CODE": 0, "RESPONSE_CODE": 1, "INAPP_PURCHASE_DATA": "{\"orderId\": \"o\", \"productId\": \"game.club\"}"}""", "cancelled: game.club for nobody")]   // another product belongs to another purchase
    public void A_purchase_ends_with_the_result_in_the_answer(string answer, string expected)
    {
        var shop = StartGoogle();
        shop.Buy();
        Until(() => calls.Exists(static call => call.StartsWith("purchase", StringComparison.Ordinal)));
        // The player is passed on as u- and 40 hex digits, not by name. The text ends with a space
        // because the third argument is empty.
        Assert.Matches("""^purchase {"product_id":"game.gems","user_hash":"u-[0-9a-f]{40}"} inapp $""", calls[^1]);
        // The brace belongs to the search text: without it, the end of the key INAPP_PURCHASE_DATA
        // would be replaced as well.
        Answer(2, answer.Replace("DATA}", data + "}"));
        Assert.Equal(expected, Next(shop));
    }

    [Fact]
    public void An_invalid_answer_to_a_purchase_does_not_affect_the_next_one()
    {
        var shop = StartGoogle();
        var purchase = shop.Buy();
        Until(() => calls.Exists(static call => call.StartsWith("purchase", StringComparison.Ordinal)));
        // An answer marked no_transaction is ignored, even with an error code, so the purchase
        // stays open.
        Answer(2, """{"no_transaction": true, "RESPONSE_CODE": 7}""");
        Assert.False(purchase.IsCompleted);
        Answer(2, """{"status": true, "INAPP_PURCHASE_DATA": "{\"productId\": \"game.gems\"}"}""");   // has no id that would distinguish it from others
        Until(() => purchase.IsCompleted);
        Assert.StartsWith("failed PurchaseError", Next(shop));
        var second = shop.Buy();
        Until(() => calls.FindAll(static call => call.StartsWith("purchase", StringComparison.Ordinal)).Count == 2);
        // The answer above must be spent on the first purchase. If it were kept for its product,
        // it would end this one before the store has spoken.
        Assert.False(second.IsCompleted);
        Assert.Empty(shop.Events);
    }

    [Theory]
    [InlineData(null, "restored False")]
    [InlineData("""{"status": false}""", "restored False")]
    [InlineData("""{"status": true, "receipts": {}}""", "restored True")]
    public void PurchaseRestored_reports_whether_the_restore_has_succeeded(string? answer, string expected)
    {
        var shop = StartGoogle();
        shop.Purchaser.SubscriptionManualReclaim();
        Assert.Equal("reclaim", calls[^1]);
        Answer(3, answer);
        Assert.Equal(expected, Next(shop));
    }

    [Fact]
    public void Log_lines_of_the_plug_in_appear_in_the_log()
    {
        var shop = StartGoogle();
        using var log = new CapturedLog();
        // Data and error are merged into one entry. Both have logCode: the one of data wins, 10011
        // over 1, and the clash is logged; logMessage comes from the error.
        Answer(5, """{"logCode": 10011, "logTag": "billing", "logLevel": 3}""", """{"logCode": 1, "logMessage": "gone"}""");
        Answer(5, """{"logCode": 1, "logLevel": 7}""");
        Answer(5, "{}");
        Assert.Contains("OnNativeLogCallback:: billing: Google Billing service disconnected ResponseCode=10011 NativeMessage=gone", log.Messages);
        Assert.Contains("GetMergedDataErrorDictionary founds equal key: logCode", log.Messages);
        Assert.Contains("OnNativeLogCallback:: invalid log level 7", log.Messages);
        Assert.Contains("native_plugin_android/state_change/disconnected//", shop.Counts);
    }

    // ---- Amazon ----

    [Fact]
    public void Products_are_requested_in_batches_and_a_lost_answer_does_not_block_the_next_request()
    {
        AmazonStore.BillingService = new AmazonDouble();
        var shop = Open(static builder => builder.AndroidStoreOverride = AndroidStore.Amazon);
        using var clock = new KitClock();
        var store = ((InAppPurchaser)shop.Purchaser).Store;
        var ids = Enumerable.Range(0, 250).Select(static number => "p" + number).ToArray();

        var lost = store.FetchProducts(ids);
        // 250 ids are sent as 100, 100 and 50. Splitting at the commas gives the number of ids,
        // since each batch is a JSON array.
        Assert.Equal([100, 100, 50], calls.Where(static call => call.StartsWith("getItemSkus", StringComparison.Ordinal)).Select(static call => call.Split(',').Length));
        // None of the batches is answered, so the request is canceled when its timeout passes, and
        // the next one can start.
        clock.Pass(shop.Settings.StoreFetchProductsTimeout.TotalSeconds);
        Until(() => lost.IsCanceled);

        calls.Clear();
        var next = store.FetchProducts(["a", "b"]);
        // The repeated a counts once as valid and once as invalid, and b is invalid for want of a
        // title and price: 1 valid, 2 invalid.
        Answer(1, """{"status": true, "products": [{"product_id": "a", "title": "t", "description": "d", "price": "1"}, {"product_id": "a", "title": "t", "description": "d", "price": "1"}, {"product_id": "b"}]}""");
        var products = Await(next);
        Assert.Equal(("getItemSkus [\"a\",\"b\"]", 1, 2), (calls.Single(), products.StoreProducts!.Count, products.InvalidStoreProducts!.Count));
        // An empty list gets its error without an answer from the plug-in.
        Assert.Equal(FetchStoreProductsError.EmptyResponse, Await(store.FetchProducts([])).ErrorValue);
    }

    // ---- iOS ----

    [Theory]
    [InlineData(1, "", "completed: game.gems for ada")]
    [InlineData(3, "", "completed: game.gems for ada")]
    [InlineData(4, "", "to be approved: game.gems for ada")]
    [InlineData(2, "\"error_code\": 2, \"error_domain\": \"SKErrorDomain\"", "cancelled: game.gems for ada")]
    [InlineData(2, "\"error_code\": 2, \"error_domain\": \"x\"", "failed PurchaseError SKError=2, Domain=x, Message=unknown: game.gems for ada")]
    public void Each_transaction_state_on_iOS_raises_its_event(int state, string more, string expected)
    {
        var (shop, apple, _) = OpenApple();
        shop.Buy();
        Until(() => apple.Calls.Contains("purchase game.gems"));
        // State 0 raises no event, so the one read below belongs to the second answer.
        Answer(2, """{"product_identifier": "game.gems", "transaction_state": 0}""");
        // If more is empty, the object ends with a comma, which the parser has to accept. The
        // identifier is new in each run.
        Answer(2, $$"""{"product_identifier": "game.gems", "transaction_identifier": "{{Guid.NewGuid()}}", "transaction_receipt": "r", "transaction_state": {{state}}, {{more}}}""");
        Assert.Equal(expected, Next(shop));

        // Only completed purchases go on to be finished; the identifier from the answer then has
        // to come back to the plug-in.
        if (!expected.StartsWith("completed", StringComparison.Ordinal)) return;
        shop.Purchaser.FinishTransaction(shop.LastTransaction);
        Until(() => apple.Calls.Contains("finish " + shop.LastTransaction));
    }

    [Fact]
    public void On_iOS_a_product_cannot_be_bought_twice_at_once_and_requests_without_a_purchase_are_deleted()
    {
        var (shop, apple, requests) = OpenApple();
        requests.Add(new("old", Club, DateTime.UnixEpoch, new(new Dictionary<string, object?>()), null));
        apple.Inflight = """{"status": false}""";
        shop.Buy();
        Until(() => apple.Calls.Contains("purchase game.gems"));
        // A false status says nothing about open purchases, so no request may be deleted on its
        // account.
        Assert.True(requests.FindByPurchaseRequestId("old").IsSet);

        // Now gems is known to be open, which refuses a second purchase of it, whereas the old
        // request for the club has no purchase behind it and is deleted.
        apple.Inflight = """{"status": true, "product_identifiers": ["game.gems"]}""";
        shop.Buy(by: "bob");
        Assert.Equal("failed PurchaseAlreadyInProgress Found an existing purchase request in progress.: game.gems for bob", Next(shop));
        shop.Buy(Club);
        Until(() => apple.Calls.Contains("purchase game.club"));
        Assert.False(requests.FindByPurchaseRequestId("old").IsSet);
    }

    (Shop Shop, AppleDouble Apple, IPassthroughDataRepository Requests) OpenApple()
    {
        var install = StartAsNewPlayer();
        var shop = Open(install, store: Store.Apple);
        var requests = ((InAppPurchaser)shop.Purchaser).GetPassthroughDataRepository();
        var apple = new AppleDouble();
        // Puts a store on top of AppleDouble in place of the one the shop opened with, sharing the
        // shop's settings and repository. Initialize has to run before the first Answer, since it
        // delivers the callback ids.
        InAppPurchaser.OverrideStore = Keep(new IOSStore(
            shop.Purchaser, new InAppPurchaseService(install.Client, shop.Settings), shop.Settings, requests, new TrackServiceNoOp(), apple));
        InAppPurchaser.OverrideStore.Initialize();
        return (shop, apple, requests);
    }

    public override void Dispose()
    {
        // The overrides are static and would reach the next test. They are cleared after the base
        // class has cleaned up, which still runs with them in place.
        base.Dispose();
        (InAppPurchaser.OverrideStore, AmazonStore.BillingService) = (null, null);
    }

    // The kit calls the methods of these classes by their names, like those of Java classes.

    public sealed class GoogleDouble
    {
        public GoogleDouble(string target, string publicKey, string ids) => callbacks = ids.Split('|');

        public void startServiceConnection() => calls.Add("startServiceConnection");
        public void getPurchases() => calls.Add("getPurchases");
        public void getItemSkus(string ids) => calls.Add("getItemSkus " + ids);
        public void purchase(string request, string type, string extra) => calls.Add($"purchase {request} {type} {extra}");
        public void reclaim() => calls.Add("reclaim");
        public void destroy() { }
    }

    public sealed class AmazonDouble
    {
        public void setCallback(string ids) => callbacks = ids.Split('|');
        /// <summary>
        /// Binding succeeds at once, so the Amazon test sends no answer for the start.
        /// </summary>
        public bool bindService() => true;
        public void unbindService() { }
        public void getItemSkus(string ids) => calls.Add("getItemSkus " + ids);
    }

    sealed class AppleDouble : IAppleStoreAdapter
    {
        public List<string> Calls { get; } = [];
        public string? Inflight { get; set; }

        public void Initialize(string callbackObjectName, string ids) => callbacks = ids.Split('|');
        public void PostInitialize() { }
        public void GetProducts(string productIds) => Calls.Add("products " + productIds);
        public void Purchase(string productId, string? userHash) => Calls.Add("purchase " + productId);
        public void RefreshReceipt(bool isUserInitiated) { }
        public void FinishPurchase(string transactionIdentifier) => Calls.Add("finish " + transactionIdentifier);
        public string? GetInflightPurchases() => Inflight;
    }
}
