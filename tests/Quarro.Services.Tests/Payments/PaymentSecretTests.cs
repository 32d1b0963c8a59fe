/*
 * Runs a purchase that fails, completes after a restart and is then finished, followed by direct
 * service calls for reclaiming, card payment and card deletion, while a CapturedLog collects what
 * is logged. Values that must stay out of the log gather in one list, some fixed and some taken
 * from the completed purchase. The log is searched at the end, after checks that the list is full
 * and the log is in use.
 */
using System.Collections.ObjectModel;
using Quarro.Core.JsonUtil;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Payments;

public sealed class PaymentSecretTests : PaymentsTest
{
    [Fact]
    public void No_payment_secret_appears_in_the_log()
    {
        var secrets = new List<string> { SharedKey, "a card", "an Apple receipt" };
        using var log = new CapturedLog();
        var install = StartAsNewPlayer();
        var shop = Open(install);
        Settle(shop);

        Server.Faults.Plan(Fault.Reply(200, """{"player_data": {"saved_cards": [{"id": "a card"}]}}"""), "initialize");
        Server.Faults.Plan(Fault.Status(428), "v3/transactions");   // failures are logged in detail
        shop.Buy(Club);
        Assert.StartsWith("failed", Next(shop));
        shop.Dispose();

        shop = Open(install);
        // Subscribed before Next waits, so that the receipt, signature and token of the purchase
        // left over from the first shop are caught.
        shop.Purchaser.PurchaseCompleted += (_, args) => secrets.AddRange([args.ReceiptData!, args.GooglePlay.Value!.Signature!, TokenOf(args.ReceiptData!)]);
        Assert.StartsWith("completed", Next(shop));
        shop.Purchaser.FinishTransaction(shop.LastTransaction);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingComplete == 0);
        shop.Purchaser.SubscriptionManualReclaim();
        Assert.Equal("restored True", Next(shop));

        var service = new InAppPurchaseService(install.Client, shop.Settings);
        Await(service.SubscriptionReclaim("an Apple receipt"));
        Await(service.MakeWebPurchase("a card", null, "r", "p", true, false, Option<ReadOnlyDictionary<string, object?>>.None()));
        Await(service.DeleteSavedCard(new(["a card"])));
        Assert.False(CatalogService.VerifyCatalog("[]", "forged", SharedKey).IsSuccessful);

        // Three fixed values and three from the purchase make six; fewer would mean that the
        // handler did not deliver its values.
        Assert.Equal(6, secrets.Distinct().Count());
        // Guards against an empty log, in which the search would find nothing either.
        Assert.Contains(log.Messages, static line => line.Contains("google_play/reclaim", StringComparison.Ordinal));
        foreach (var secret in secrets)
            Assert.DoesNotContain(log.Lines, line => $"{line.Message}{line.Exception}".Contains(secret, StringComparison.Ordinal));
    }

    static string TokenOf(string receipt) => CollectionsUtil.GetString(Json.DeserializeObject(receipt, out _)!, "purchaseToken", "");
}
