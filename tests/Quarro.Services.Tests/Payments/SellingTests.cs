using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Payments;

public sealed class SellingTests : PaymentsTest
{
    [Theory]
    [InlineData(AndroidStore.GooglePlay, "4,90 € in EUR")]
    [InlineData(AndroidStore.Amazon, "4,90 € in XXX")]
    public void What_is_bought_is_announced_until_it_is_finished(AndroidStore store, string price)
    {
        var install = StartAsNewPlayer();
        var shop = Open(install, builder => builder.AndroidStoreOverride = store);
        Settle(shop);
        var gems = shop.Purchaser.PurchasableItemsByProductCode!["gems"];
        Assert.Equal(price, $"{gems.DisplayPrice} in {gems.Currency}");

        Await(shop.Buy().ContinueWith(static _ => true, TaskScheduler.Default));
        Assert.Equal("completed: game.gems for ada", Next(shop));
        var first = shop.LastTransaction;
        shop.Buy(by: "bob");
        Assert.Equal(["completed: game.gems for ada", "completed: game.gems for bob"], [Next(shop), Next(shop)]);   // each run tells of all
        var second = shop.LastTransaction;

        shop.Purchaser.FinishTransaction("unknown");
        shop.Purchaser.FinishTransaction(null);
        shop.Purchaser.FinishTransaction(first);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 1);
        shop.Purchaser.FinishTransaction(second);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        Assert.Contains("finishPurchase/failed//could_not_find_transaction/unknown", shop.Counts);
        Assert.Contains($"finishPurchase/completed/gems.game//{second}", shop.Counts);

        var history = Await(shop.Purchaser.FetchTransactionHistory(new())).TransactionsHistory!;
        Assert.Equal(new[] { first, second }.Order(), history.Select(static transaction => transaction.TransactionId).Order());
        shop.Dispose();
        var later = Open(install, builder => builder.AndroidStoreOverride = store);
        Settle(later);
        Assert.Empty(later.Heard);
    }

    [Theory]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Cancelled, "cancelled: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Refused, "failed PurchaseError Refused ResponseCode=4: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.OwnedAlready, "failed PurchaseError Item already owned: game.gems for ada")]
    [InlineData(AndroidStore.GooglePlay, DesktopAnswer.Late, "completed: game.gems for ada")]
    [InlineData(AndroidStore.Amazon, DesktopAnswer.Cancelled, "cancelled: game.gems for ada")]
    [InlineData(AndroidStore.Amazon, DesktopAnswer.Refused, "failed PurchaseError OnPurchaseCallback exception occurred: Amazon native purchase response failed ResponseCode=10008 NativeMessage=Refused. error=amazon_purchase_failure, category=purchase_exception: game.gems for ada")]
    public void The_store_may_say_no(AndroidStore store, DesktopAnswer answer, string heard)
    {
        DesktopStore.Answer = answer;
        var shop = Open(builder => builder.AndroidStoreOverride = store);
        var purchase = shop.Buy();
        Assert.Equal(heard, Next(shop));
        Until(() => purchase.IsCompletedSuccessfully);
    }

    [Fact]
    public void What_the_store_does_not_have_cannot_be_bought()
    {
        var shop = Open();
        shop.Buy("game.moon");
        Assert.Equal("failed PurchaseError Refused ResponseCode=4: game.moon for ada", Next(shop));
    }

    [Fact]
    public void What_is_owned_already_is_granted_after_all()
    {
        var shop = Open();
        Settle(shop);
        DesktopStore.Answer = DesktopAnswer.Never;
        shop.Buy();
        Until(() => shop.Counts.Any(static count => count.StartsWith("purchase/store_purchase_started", StringComparison.Ordinal)));
        DesktopStore.Answer = DesktopAnswer.OwnedAlready;
        shop.Buy(by: "bob");
        Assert.Equal(["failed PurchaseError Item already owned: game.gems for bob", "completed: game.gems for bob"], [Next(shop), Next(shop)]);
    }

    [Theory]
    [InlineData("""{"screen_result": {"success": false}, "auth_result": {"success": false}}""", "failed RiskScreenFailed Risk rejected transactions: game.gems for ada")]
    [InlineData("""{"auth_result": {"success": false}}""", "failed PrePurchaseAuthFailed Pre-Purchase Unauthorized: game.gems for ada")]
    [InlineData("{}", "completed: game.gems for ada")]
    [InlineData("no JSON", "completed: game.gems for ada")]
    public void The_payments_service_may_say_no_before(string screening, string heard)
    {
        var shop = Open();
        Server.Faults.Plan(Fault.Reply(200, screening), "initialize");
        shop.Buy();
        Assert.Equal(heard, Next(shop));
        Assert.Equal(heard.StartsWith("completed", StringComparison.Ordinal), File.Exists(Path.Combine(Vessel.Device.DataPath, "desktop_store.json")));
    }

    [Fact]
    public void A_receipt_that_the_store_did_not_sign_buys_nothing()
    {
        using var strict = Await(Folder.Start(static options => options with { Catalogs = new Dictionary<string, string>(), GooglePublicKey = null }));
        var shop = Open(builder => builder.LocalEnvironmentIp = strict.Address.ToString());
        shop.Buy();
        Assert.Equal("failed ReceiptValidationError Server receipt validation failed: game.gems for ada", Next(shop));
    }

    [Theory]
    [InlineData(503, "warning")]
    [InlineData(202, "pending")]
    public void A_validation_is_tried_again(int status, string heard)
    {
        var shop = Open();
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Reply(status, ""), "v3/transactions");
        shop.Buy();
        Assert.Equal([heard + ": game.gems for ada", "completed: game.gems for ada"], [Next(shop), Next(shop)]);
    }

    [Fact]
    public void A_validation_is_given_up_at_last()
    {
        var shop = Open(static builder => builder.TransactionMaxRetries = 1);
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Status(202), "v3/transactions", times: 2);
        shop.Buy();
        Assert.Equal(["pending: game.gems for ada", "pending: game.gems for ada"], [Next(shop), Next(shop)]);
        Assert.StartsWith("failed FinishRetryExceeded Validate Transaction Retry Task was unsuccessful.", Next(shop));
    }

    [Fact]
    public void A_subscription_is_brought_back()
    {
        var shop = Open();
        Settle(shop);
        shop.Buy(Club);
        Assert.Equal("completed: game.club for ada", Next(shop));
        shop.Purchaser.FinishTransaction(shop.LastTransaction);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        Assert.Equal(Club, Assert.Single(Await(shop.Purchaser.GetUserSubscriptionsInformation(true)).Value()).Key);
        shop.Dispose();

        var other = Open();   // on the same computer, with the same store
        Settle(other);
        Assert.Empty(Await(other.Purchaser.GetUserSubscriptionsInformation(true)).Value());
        other.Purchaser.SubscriptionManualReclaim();
        Assert.Equal("restored True", Next(other));
        Assert.Equal(Club, Assert.Single(Await(other.Purchaser.GetUserSubscriptionsInformation(false)).Value()).Key);
    }

    [Theory]
    [InlineData(DesktopAnswer.Bought, "completed: game.gems for ada")]
    [InlineData(DesktopAnswer.Never, null)]   // killed before the store could answer
    public void What_was_paid_for_outlives_a_crash(DesktopAnswer answer, string? heard)
    {
        var install = StartAsNewPlayer();
        var killed = Open(install);
        Settle(killed);
        DesktopStore.Answer = answer;
        killed.Buy();
        if (heard is not null) Assert.Equal(heard, Next(killed));
        else Until(() => File.Exists(Path.Combine(Vessel.Device.DataPath, "desktop_store.json")));
        Crash();
        killed.Dispose();

        var next = Open(install);
        Assert.Equal("completed: game.gems for ada", Next(next));
        next.Purchaser.FinishTransaction(next.LastTransaction);
        Until(() => next.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        next.Dispose();

        var last = Open(install);
        Settle(last);
        Assert.Empty(last.Heard);
        DesktopStore.Answer = DesktopAnswer.Bought;
        last.Buy();
        Assert.Equal("completed: game.gems for ada", Next(last));
    }

    [Fact]
    public void What_is_finished_stays_finished_though_it_was_validated_twice()
    {
        var shop = Open();
        Settle(shop);
        var release = new TaskCompletionSource();
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Held(release.Task), "v3/transactions");
        shop.Buy();
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingSave == 1);
        DesktopStore.Answer = DesktopAnswer.OwnedAlready;   // so the store brings it once more
        shop.Buy(by: "bob");
        Assert.Equal(["completed: game.gems for ada", "failed PurchaseError Item already owned: game.gems for bob"], new[] { Next(shop), Next(shop) }.Order());
        shop.Purchaser.FinishTransaction(shop.LastTransaction);
        Until(() => shop.Purchaser.GetDiagnosticInfo() is { PendingComplete: 0, PendingSave: 1 });

        release.SetResult();
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingSave == 0);
        Assert.Equal((0, 0), (shop.Heard.Count, shop.Purchaser.GetDiagnosticInfo().PendingComplete));
    }

    [Fact]
    public void A_game_that_ends_at_a_purchase_hears_of_no_other()
    {
        var shop = Open();
        shop.Buy();
        Next(shop);
        shop.Buy();
        Next(shop);
        Next(shop);
        var heard = 0;
        shop.Purchaser.PurchaseCompleted += (_, _) =>
        {
            heard++;
            shop.Dispose();
        };
        Until(() => heard > 0);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void Whoever_comes_late_hears_of_everything()
    {
        var shop = Open();
        shop.Buy();
        Next(shop);
        var heard = "";
        shop.Purchaser.PurchaseCompleted += (_, args) => heard = args.TransactionId;
        Assert.Equal("", heard);   // not before the handler is in its place
        Until(() => heard != "");
        Assert.Equal(shop.LastTransaction, heard);
    }

    [Fact]
    public void After_the_end_nobody_hears_of_a_purchase_until_the_next_start()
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
        var counts = shop.Counts.Count;
        release.SetResult();

        var next = Open(install);
        Assert.Equal("completed: game.gems for ada", Next(next));
        Assert.Equal((0, counts), (shop.Heard.Count, shop.Counts.Count));
        Assert.Equal(FetchProductsError.NotInitialized, Await(shop.Purchaser.FetchProducts()).ErrorValue);
    }

    [Fact]
    public void Without_a_store_the_payments_service_still_decides()
    {
        Folder.Clock.Now = DateTimeOffset.UtcNow;
        var shop = Open(static builder => builder.SimulatorStoreController = new Patient(), Store.Simulator);
        Settle(shop);
        Assert.Equal("$9.99", shop.Purchaser.PurchasableItemsByProductId![Club].DisplayPrice);
        shop.Buy();
        Assert.Equal("pending: game.gems for nobody", Next(shop));
        Folder.Clock.Now += 2 * Patient.Delay;
        string heard;
        do heard = Next(shop); while (heard.StartsWith("pending", StringComparison.Ordinal));
        Assert.Equal("completed: game.gems for nobody", heard);
    }

    [Fact]
    public void A_web_store_that_is_not_there_gives_nothing_away()
    {
        var shop = Open(store: Store.Stripe);
        Server.Faults.Plan(Fault.Reply(200, "{}"), "initialize");
        Server.Faults.Plan(Fault.Status(428), "v3/transactions");
        shop.Buy();
        Assert.StartsWith("failed ReceiptValidationError", Next(shop));
    }

    [Fact]
    public void A_store_that_breaks_ends_the_purchase()
    {
        var shop = Open(static builder => builder.SimulatorStoreController = new Broken(), Store.Simulator);
        shop.Buy();
        Assert.Equal("failed PurchaseError broken: game.gems for ada", Next(shop));
    }

    sealed class Broken : ISimulatorStoreController
    {
        public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) => throw new InvalidOperationException("broken");
    }

    sealed class Patient : ISimulatorStoreController
    {
        public static readonly TimeSpan Delay = TimeSpan.FromHours(1);

        public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) =>
            Task.FromResult(new SimulatorPurchaseConfig(SimulatorPurchaseStatus.Failed, dropMetadata: true, Delay));
    }
}
