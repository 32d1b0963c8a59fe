/*
 * Lets two players, ada and bob, act on the same local back end, each through a service of their
 * own, and checks that what ada stores is out of bob's reach. Each test lets ada store a purchase
 * or a card, has bob try to use it, and then goes on as ada to see that it is still hers. xUnit
 * builds a new instance for each test, so both players start without purchases or cards.
 */
using System.Collections.ObjectModel;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Payments;

/// <summary>Tests of the purchases and cards that the local back end stores for each player.</summary>
public sealed class PaymentsBackendTests : PaymentsTest
{
    readonly Install ada, bob;
    readonly InAppPurchaseService adas, bobs;

    public PaymentsBackendTests()
    {
        (ada, bob) = (StartAsNewPlayer(), StartAsNewPlayer());
        (adas, bobs) = (Service(ada), Service(bob));
    }

    static readonly Option<PassthroughData> request = Option<PassthroughData>.Some(new("r", Club, DateTime.UnixEpoch, new(new Dictionary<string, object?> { ["for"] = "ada" }), null));

    InAppPurchaseService Service(Install install) => new(install.Client, new InAppPurchaseSettings.Builder
    {
        Environment = Quarro.Payments.IAP.Environment.Local, LocalEnvironmentIp = Server.Address.ToString(), AndroidStoreOverride = AndroidStore.Amazon,
    }.Build());

    static TransactionData Paid(string id) => new(Club, Transaction.TransactionState.Completed, null, new(id, "", "2026", new TransactionData.PurchaseData.AmazonData("u", true)));

    [Fact]
    public void A_purchase_belongs_to_the_player_who_submits_it_first()
    {
        Assert.True((bool)Await(adas.GetSubscriptionIntroductoryPricingStatus()).Response!["eligible"]!);
        // Ada submits first and owns "a/b"; bob is refused the same id, while ada may repeat hers,
        // and the Single below shows that the repeat adds no second purchase.
        Assert.Equal(
            [CreateTransactionResult.Successful, CreateTransactionResult.InvalidTransaction, CreateTransactionResult.Successful],
            [Await(adas.CreateTransaction(Paid("a/b"), request)), Await(bobs.CreateTransaction(Paid("a/b"), request)), Await(adas.CreateTransaction(Paid("a/b"), request))]);
        // The product is the club subscription, so owning it ends the introductory price.
        Assert.False((bool)Await(adas.GetSubscriptionIntroductoryPricingStatus()).Response!["eligible"]!);

        var open = Assert.Single(Await(adas.FetchUnconsumed()).Value());
        Assert.Equal(("a/b", "r", Club, "ada"), (open.TransactionId, open.RequestId, open.ProductId, open.Metadata["for"]));
        // Bob's attempt must come first, while the purchase is still open; ada's second attempt
        // succeeds like her first, so consuming can be repeated.
        Assert.Equal([ConsumeResult.BadRequest, ConsumeResult.Successful, ConsumeResult.Successful], [Await(bobs.Consume("a/b")), Await(adas.Consume("a/b")), Await(adas.Consume("a/b"))]);
        Assert.Empty(Await(adas.FetchUnconsumed()).Value());
        Assert.Empty((List<object?>)Await(bobs.FetchTransactionHistory(1, 9)).Response!["transaction_history"]!);
    }

    [Fact]
    public void A_saved_card_can_be_used_and_deleted_only_by_its_player()
    {
        Assert.True(Pay(adas, "new", isSaved: false));
        var card = Assert.Single(Cards(adas)).Id;
        Assert.False(Pay(bobs, card, isSaved: true));
        Assert.True(Pay(adas, card, isSaved: true));
        // Bob's answer is not looked at; what counts is that ada's list, read next, still holds
        // the card.
        Cards(bobs, card);
        Assert.Single(Cards(adas));
        Assert.Empty(Cards(adas, card));
    }

    bool Pay(InAppPurchaseService service, string id, bool isSaved) =>
        Await(service.MakeWebPurchase(id, null, "r", Gems, isSaved, shouldSaveCard: true, Option<ReadOnlyDictionary<string, object?>>.None())).IsSuccessful;

    /// <summary>
    /// The service answers a deletion with the cards that are left, so a call without ids deletes
    /// nothing and just lists them.
    /// </summary>
    ReadOnlyCollection<WebStoreCardInfo> Cards(InAppPurchaseService service, params string[] toDelete) => Await(service.DeleteSavedCard(toDelete.AsReadOnly())).Value!;
}
