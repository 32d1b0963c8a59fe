/*
 * Runs whole purchases through an opened shop: the request, the screening by the payments service,
 * the store, the validation of the receipt and the events that reach the game. Buy starts a
 * purchase and Next returns the next event as text, so the expected strings also fix the order of
 * events. DesktopStore.Answer sets the reply of the desktop store and Server.Faults that of the
 * service; both must be set before the step that meets them. Opening a shop again with the same
 * install stands for a later session. Background work is awaited with Until, often on PendingSave
 * or PendingComplete.
 */
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Payments;

public sealed class SellingTests : PaymentsTest
{
    /// <summary>
    /// Both stores give the same price text, but the Amazon one yields no currency, which an item
    /// shows as XXX.
    /// </summary>
    [Theory]
    [InlineData(AndroidStore.GooglePlay, "4,90 € in EUR")]
    [InlineData(AndroidStore.Amazon, "4,90 € in XXX")]
    public void A_completed_purchase_is_reported_again_until_the_game_finishes_it(AndroidStore store, string price)
    {
        var install = StartAsNewPlayer();
        var shop = Open(install, builder => builder.AndroidStoreOverride = store);
        Settle(shop);
        var gems = shop.Purchaser.PurchasableItemsByProductCode!["gems"];
        Assert.Equal(price, $"{gems.DisplayPrice} in {gems.Currency}");

        // ContinueWith runs whatever the outcome, so this waits for the purchase task to end
        // without throwing if it failed or was canceled.
        Await(shop.Buy().ContinueWith(static _ => true, TaskScheduler.Default));
        Assert.Equal("completed: game.gems for ada", Next(shop));
        var first = shop.LastTransaction;
        shop.Buy(by: "bob");
        Assert.Equal(["completed: game.gems for ada", "completed: game.gems for bob"], [Next(shop), Next(shop)]);   // each purchase reports all unfinished ones
        var second = shop.LastTransaction;

        // Neither an unknown id nor null may throw or stop the calls that follow; the unknown one
        // is counted as a failure, which is checked below.
        shop.Purchaser.FinishTransaction("unknown");
        shop.Purchaser.FinishTransaction(null);
        shop.Purchaser.FinishTransaction(first);
        // Finishing goes on in the background, so the count is polled. It falls from 2 to 1 to 0
        // as the two purchases are finished.
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 1);
        shop.Purchaser.FinishTransaction(second);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        Assert.Contains("finishPurchase/failed//could_not_find_transaction/unknown", shop.Counts);
        // Counts name products with their parts reversed, so game.gems appears as gems.game.
        Assert.Contains($"finishPurchase/completed/gems.game//{second}", shop.Counts);

        var history = Await(shop.Purchaser.FetchTransactionHistory(new())).TransactionsHistory!;
        Assert.Equal(new[] { first, second }.Order(), history.Select(static transaction => transaction.TransactionId).Order());
        shop.Dispose();
        var later = Open(install, builder => builder.AndroidStoreOverride = store);
        Settle(later);
        Assert.Empty(later.Events);
    }

    [Theory]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Cancelled, "cancelled: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Refused, "failed PurchaseError Refused ResponseCode=4: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.OwnedAlready, "failed PurchaseError Item already owned: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Late, "completed: game.gems for ada")]
    [InlineData(AndroidStore.Amazon, DesktopAnswer.Cancelled, "cancelled: game.gems for ada")]
    [InlineData(AndroidStore.Amazon, DesktopAnswer.Refused, "failed PurchaseError OnPurchaseCallback exception occurred: Amazon native purchase response failed ResponseCode=10008 NativeMessage=Refused. error=amazon_purchase_failure, category=purchase_exception: game.gems for ada")]
    public void A_purchase_ends_with_the_answer_of_the_store(AndroidStore store, DesktopAnswer answer, string expected)
    {
        DesktopStore.Answer = answer;
        var shop = Open(builder => builder.AndroidStoreOverride = store);
        var purchase = shop.Buy();
        Assert.Equal(expected, Next(shop));
        // The task succeeds even when the store refuses: the result of a purchase reaches the game
        // through events, not as an exception.
        Until(() => purchase.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_product_that_the_store_does_not_have_cannot_be_bought()
    {
        var shop = Open();
        shop.Buy("game.moon");
        Assert.Equal("failed PurchaseError Refused ResponseCode=4: game.moon for ada", Next(shop));
    }

    [Fact]
    public void A_purchase_of_a_product_that_is_already_owned_is_completed()
    {
        var shop = Open();
        Settle(shop);
        DesktopStore.Answer = DesktopAnswer.Never;
        shop.Buy();
        // The answer is switched only after the first purchase has started in the store; earlier,
        // that purchase could meet OwnedAlready itself.
        Until(() => shop.Counts.Any(static count => count.StartsWith("purchase/store_purchase_started", StringComparison.Ordinal)));
        DesktopStore.Answer = DesktopAnswer.OwnedAlready;
        shop.Buy(by: "bob");
        // The request by bob first fails, and the purchase that the store still holds is then
        // completed for him, the latest to ask.
        Assert.Equal(["failed PurchaseError Item already owned: game.gems for bob", "completed: game.gems for bob"], [Next(shop), Next(shop)]);
    }

    /// <summary>
    /// A failed screening takes precedence over a failed authorization. If the fields are missing
    /// or the reply is not JSON, the purchase goes on to the store.
    /// </summary>
    [Theory]
    [InlineData("""{"screen_result": {"success": false}, "auth_result": {"success": false}}""", "failed RiskScreenFailed Risk rejected transactions: game.gems for ada")]
    [InlineData("""{"auth_result": {"success": false}}""", "failed PrePurchaseAuthFailed Pre-Purchase Unauthorized: game.gems for ada")]
    [InlineData("{}", "completed: game.gems for ada")]
    [InlineData("no JSON", "completed: game.gems for ada")]
    public void The_payments_service_can_refuse_a_purchase_before_the_store_is_opened(string screening, string expected)
    {
        var shop = Open();
        Server.Faults.Plan(Fault.Reply(200, screening), "initialize");
        shop.Buy();
        Assert.Equal(expected, Next(shop));
        // The store writes this file when a purchase reaches it, so its absence proves that a
        // refused purchase never got that far.
        Assert.Equal(expected.StartsWith("completed", StringComparison.Ordinal), File.Exists(Path.Combine(Vessel.Device.DataPath, "desktop_store.json")));
    }

    [Fact]
    public void A_purchase_fails_if_the_back_end_cannot_verify_the_receipt()
    {
        using var strict = Await(Folder.Start(static options => options with { Catalogs = new Dictionary<string, string>(), GooglePublicKey = null }));
        var shop = Open(builder => builder.LocalEnvironmentIp = strict.Address.ToString());
        shop.Buy();
        Assert.Equal("failed ReceiptValidationError Server receipt validation failed: game.gems for ada", Next(shop));
    }

    /// <summary>
    /// A 503 is reported as a warning and a 202 as pending. Neither ends the purchase: the next
    /// attempt meets no planned fault and completes it.
    /// </summary>
    [Theory]
    [InlineData(503, "warning")]
    [InlineData(202, "pending")]
    public void The_validation_of_a_purchase_is_retried(int status, string expected)
    {
        var shop = Open();
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Reply(status, ""), "v3/transactions");
        shop.Buy();
        Assert.Equal([expected + ": game.gems for ada", "completed: game.gems for ada"], [Next(shop), Next(shop)]);
    }

    [Fact]
    public void A_purchase_fails_after_the_last_retry_of_its_validation()
    {
        // One retry means two attempts, hence the fault is planned twice and two pending events
        // precede the failure.
        var shop = Open(static builder => builder.TransactionMaxRetries = 1);
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Status(202), "v3/transactions", times: 2);
        shop.Buy();
        Assert.Equal(["pending: game.gems for ada", "pending: game.gems for ada"], [Next(shop), Next(shop)]);
        Assert.StartsWith("failed FinishRetryExceeded Validate Transaction Retry Task was unsuccessful.", Next(shop));
    }

    [Fact]
    public void A_subscription_can_only_be_restored_by_its_player()
    {
        var shop = Open();
        Settle(shop);
        BuyClub(shop);
        shop.Purchaser.SubscriptionManualReclaim();
        Assert.Equal("restored True", Next(shop));
        shop.Dispose();

        var other = Open();   // on the same computer, with the same store
        Settle(other);
        Assert.Empty(Await(other.Purchaser.GetUserSubscriptionsInformation(true)).Value());
        // The store on the same computer still holds the first player's subscription, but the
        // second player neither sees it nor can restore it.
        other.Purchaser.SubscriptionManualReclaim();
        Assert.Equal("restored False", Next(other));
        Assert.Empty(Await(other.Purchaser.GetUserSubscriptionsInformation(false)).Value());

        BuyClub(other);
        other.Purchaser.SubscriptionManualReclaim();   // the store now has receipts of both players
        Assert.Equal("restored True", Next(other));

        void BuyClub(Shop buyer)
        {
            buyer.Buy(Club);
            Assert.Equal("completed: game.club for ada", Next(buyer));
            buyer.Purchaser.FinishTransaction(buyer.LastTransaction);
            Until(() => buyer.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
            Assert.Equal(Club, Assert.Single(Await(buyer.Purchaser.GetUserSubscriptionsInformation(true)).Value()).Key);
        }
    }

    [Theory]
    [InlineData(DesktopAnswer.Bought, "completed: game.gems for ada")]
    [InlineData(DesktopAnswer.Never, null)]   // killed before the store could answer
    public void A_paid_purchase_is_completed_after_a_crash(DesktopAnswer answer, string? expected)
    {
        var install = StartAsNewPlayer();
        var killed = Open(install);
        Settle(killed);
        DesktopStore.Answer = answer;
        killed.Buy();
        // The crash must come after payment. With Bought the event proves it; with Never the file
        // of the store is the only sign, since no event arrives.
        if (expected is not null) Assert.Equal(expected, Next(killed));
        else Until(() => File.Exists(Path.Combine(Vessel.Device.DataPath, "desktop_store.json")));
        Crash();
        killed.Dispose();

        var next = Open(install);
        // The name ada in the event shows that the request and its metadata were saved before the
        // crash and matched to the purchase again.
        Assert.Equal("completed: game.gems for ada", Next(next));
        next.Purchaser.FinishTransaction(next.LastTransaction);
        Until(() => next.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        next.Dispose();

        var last = Open(install);
        Settle(last);
        Assert.Empty(last.Events);
        // In the second case the store was told never to answer, so this has to be reset. That the
        // same product can be bought again shows that finishing released it in the store.
        DesktopStore.Answer = DesktopAnswer.Bought;
        last.Buy();
        Assert.Equal("completed: game.gems for ada", Next(last));
    }

    [Fact]
    public void A_finished_purchase_is_not_reported_again_after_a_second_validation()
    {
        var shop = Open();
        Settle(shop);
        // Two validations of one purchase overlap: the first is held until release is set, while
        // the second, caused by the repeated report of the store, runs to its end.
        var release = new TaskCompletionSource();
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Held(release.Task), "v3/transactions");
        shop.Buy();
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingSave == 1);
        DesktopStore.Answer = DesktopAnswer.OwnedAlready;   // so the store reports the purchase once more
        shop.Buy(by: "bob");
        Assert.Equal(["completed: game.gems for ada", "failed PurchaseError Item already owned: game.gems for bob"], new[] { Next(shop), Next(shop) }.Order());
        shop.Purchaser.FinishTransaction(shop.LastTransaction);
        // The game has finished the purchase while the first validation is still open. When that
        // one ends, it must neither raise an event nor bring the purchase back.
        Until(() => shop.Purchaser.GetDiagnosticInfo() is { PendingComplete: 0, PendingSave: 1 });

        release.SetResult();
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingSave == 0);
        Assert.Equal((0, 0), (shop.Events.Count, shop.Purchaser.GetDiagnosticInfo().PendingComplete));
    }

    [Fact]
    public void After_a_handler_disposes_the_package_no_other_purchase_is_reported()
    {
        var shop = Open();
        shop.Buy();
        Next(shop);
        // The first purchase is still unfinished, so this one yields two events, and both have to
        // be read. Two purchases then wait for the new handler, which must hear of just one.
        shop.Buy();
        Next(shop);
        Next(shop);
        var calls = 0;
        shop.Purchaser.PurchaseCompleted += (_, _) =>
        {
            calls++;
            shop.Dispose();
        };
        Until(() => calls > 0);
        Assert.Equal(1, calls);
    }

    [Fact]
    public void A_handler_that_is_added_later_receives_unfinished_purchases()
    {
        var shop = Open();
        shop.Buy();
        Next(shop);
        var transaction = "";
        shop.Purchaser.PurchaseCompleted += (_, args) => transaction = args.TransactionId;
        Assert.Equal("", transaction);   // not raised while the handler is being added
        Until(() => transaction != "");
        Assert.Equal(shop.LastTransaction, transaction);
    }

    [Fact]
    public void A_purchase_that_is_validated_after_the_game_has_ended_is_reported_at_the_next_start()
    {
        var install = StartAsNewPlayer();
        var shop = Open(install);
        Settle(shop);
        var release = new TaskCompletionSource();
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Held(release.Task), "v3/transactions");
        shop.Buy();
        Until(() => shop.Counts.Contains("purchase/validation_started/gems.game//"));
        shop.Dispose();
        // Taken after Dispose, so that what Dispose itself counts cannot be mistaken for a report
        // of the validation that ends later.
        var counts = shop.Counts.Count;
        release.SetResult();

        var next = Open(install);
        Assert.Equal("completed: game.gems for ada", Next(next));
        Assert.Equal((0, counts), (shop.Events.Count, shop.Counts.Count));
        Assert.Equal(FetchProductsError.NotInitialized, Await(shop.Purchaser.FetchProducts()).ErrorValue);
    }

    [Fact]
    public void With_the_simulated_store_the_payments_service_decides_when_a_purchase_is_completed()
    {
        Folder.Clock.Now = DateTimeOffset.UtcNow;
        var shop = Open(static builder => builder.SimulatorStoreController = new DelayedPurchases(), Store.Simulator);
        Settle(shop);
        Assert.Equal("$9.99", shop.Purchaser.PurchasableItemsByProductId![Club].DisplayPrice);
        shop.Buy();
        Assert.Equal("pending: game.gems for nobody", Next(shop));
        // Two hours exceed the delay of one hour that the controller asked for. Validations may
        // have been retried before this, so the loop skips their pending events.
        Folder.Clock.Now += 2 * DelayedPurchases.Delay;
        string last;
        do last = Next(shop); while (last.StartsWith("pending", StringComparison.Ordinal));
        Assert.Equal("completed: game.gems for nobody", last);
    }

    [Fact]
    public void Without_a_web_store_a_purchase_fails()
    {
        var shop = Open(store: Store.Stripe);
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Status(428), "v3/transactions");
        shop.Buy();
        Assert.StartsWith("failed ReceiptValidationError", Next(shop));
    }

    [Fact]
    public void An_exception_in_the_store_fails_the_purchase()
    {
        var shop = Open(static builder => builder.SimulatorStoreController = new Broken(), Store.Simulator);
        shop.Buy();
        Assert.Equal("failed PurchaseError broken: game.gems for ada", Next(shop));
    }

    sealed class Broken : ISimulatorStoreController
    {
        /// <summary>
        /// Throws before a task exists, so the shop has to handle an exception of the call itself;
        /// its message becomes the error text.
        /// </summary>
        public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) => throw new InvalidOperationException("broken");
    }

    sealed class DelayedPurchases : ISimulatorStoreController
    {
        public static readonly TimeSpan Delay = TimeSpan.FromHours(1);

        /// <summary>
        /// Although the status is Failed, the purchase in the test completes, because the service
        /// has the last word. Dropping the metadata is why the events name nobody.
        /// </summary>
        public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) =>
            Task.FromResult(new SimulatorPurchaseConfig(SimulatorPurchaseStatus.Failed, dropMetadata: true, Delay));
    }
}
