/*
 * Buys from a simulated store, restarts the kit before the purchase is finished, and checks that
 * the second kit delivers it again without reporting its revenue twice. Sell starts a kit with
 * purchase settings and collects its completed purchases. Because the store and the network answer
 * later, each step waits with Until before the next.
 */
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Services.Tests.Payments;
using Vessel;
using Kit = Quarro.SocialEngine.Core.SocialEngine;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Tests of purchases with the whole kit.</summary>
public sealed class PurchaseTests : KitTest
{
    readonly string content = Content.Folder;
    /// <summary>
    /// The library's list is static and outlives a test, so earlier events are noted here and left
    /// out of Revenue.
    /// </summary>
    readonly AttributionEvent[] before = [.. AttributionLibrary.Events];
    Kit? kit;

    /// <summary>
    /// The base constructor has already moved DataPath into the test's folder when this body runs.
    /// </summary>
    public PurchaseTests() : base(Stock.Configure) => Stock.Fill(Path.Combine(Machine.DataPath, "content"));

    public override void Dispose()
    {
        base.Dispose();
        Content.Folder = content;
    }

    [Fact]
    public void An_unfinished_purchase_is_reported_after_a_restart_and_its_revenue_only_once()
    {
        var first = Sell(out var purchases);
        Until(() => first.PurchasableItems!.Any(static item => item.StoreInfo is not null));   // the revenue is the store's price
        first.Purchase(new(Stock.Gems, new() { ["for"] = "ada" }));
        Until(() => purchases.Count == 1);
        // FinishTransaction has not been called, so the purchase stays open for the next kit.
        kit!.Dispose();

        var second = Sell(out var later);
        Until(() => later.Count == 1);
        Assert.Equal((purchases[0].TransactionId, "ada"), (later[0].TransactionId, later[0].PurchaseRequestInfo.Value!.Metadata!["for"]));
        second.FinishTransaction(later[0].TransactionId);
        Until(() => second.GetDiagnosticInfo().PendingComplete == 0);
        // Covers both kits: one report in all, although each of them delivered the purchase.
        Assert.Equal((4.9, "EUR"), Assert.Single(Revenue));

        second.Purchase(new(Stock.Gems));   // the store answers the current kit, not the disposed one
        Until(() => later.Count == 2);
        Assert.Equal(2, Revenue.Count());
    }

    InAppPurchaserBase Sell(out List<PurchaseCompleteEventArgs> purchases)
    {
        kit = Start(settings => settings.InAppPurchaseSettings = Stock.Settings(Server.Address, Dispatcher).Build());
        // A lambda cannot capture an out parameter, so a local variable refers to the same list.
        // Repeated deliveries of a transaction are skipped, so Count is the number of different
        // transactions.
        var completed = purchases = [];
        var shop = kit.Payments!.InAppPurchaser;
        shop.PurchaseCompleted += (_, args) => { if (completed.TrueForAll(known => known.TransactionId != args.TransactionId)) completed.Add(args); };
        return shop;
    }

    /// <summary>The revenues that were reported to the attribution library during this test.</summary>
    IEnumerable<(double Amount, string Currency)> Revenue => AttributionLibrary.Events.Except(before).Where(static sent => sent.Token == "purchase").Select(static sent => sent.Revenue!.Value);
}
