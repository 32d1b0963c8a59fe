using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Services.Tests.Payments;
using Vessel;
using Kit = Quarro.SocialEngine.Core.SocialEngine;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Selling with the whole kit, as a game does that has it switched on.</summary>
public sealed class PurchaseTests : KitTest
{
    readonly string content = Content.Folder;
    readonly AttributionEvent[] before = [.. AttributionLibrary.Events];
    Kit? kit;

    public PurchaseTests() : base(Stock.Know) => Stock.Fill(Path.Combine(Machine.DataPath, "content"));

    public override void Dispose()
    {
        base.Dispose();
        Content.Folder = content;
    }

    [Fact]
    public void A_purchase_survives_a_restart_and_brings_its_money_in_once()
    {
        var first = Sell(out var heard);
        Until(() => first.PurchasableItems!.Any(static item => item.StoreInfo is not null));   // whose price it is that counts
        first.Purchase(new(Stock.Gems, new() { ["for"] = "ada" }));
        Until(() => heard.Count == 1);
        kit!.Dispose();

        var second = Sell(out var later);
        Until(() => later.Count == 1);
        Assert.Equal((heard[0].TransactionId, "ada"), (later[0].TransactionId, later[0].PurchaseRequestInfo.Value!.Metadata!["for"]));
        second.FinishTransaction(later[0].TransactionId);
        Until(() => second.GetDiagnosticInfo().PendingComplete == 0);
        Assert.Equal((4.9, "EUR"), Assert.Single(Revenue));

        second.Purchase(new(Stock.Gems));   // the store answers the kit that there is now
        Until(() => later.Count == 2);
        Assert.Equal(2, Revenue.Count());
    }

    InAppPurchaserBase Sell(out List<PurchaseCompleteEventArgs> heard)
    {
        kit = Start(settings => settings.InAppPurchaseSettings = Stock.Settings(Server.Address, Dispatcher).Build());
        var completed = heard = [];
        var shop = kit.Payments!.InAppPurchaser;
        shop.PurchaseCompleted += (_, args) => { if (completed.TrueForAll(known => known.TransactionId != args.TransactionId)) completed.Add(args); };
        return shop;
    }

    /// <summary>What those learned who brought the player.</summary>
    IEnumerable<(double Amount, string Currency)> Revenue => AttributionLibrary.Events.Except(before).Where(static told => told.Token == "purchase").Select(static told => told.Revenue!.Value);
}
