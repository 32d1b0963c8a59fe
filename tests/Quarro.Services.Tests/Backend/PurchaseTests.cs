/*
 * Checks how the back end accepts store receipts and assigns subscriptions to players. Each test
 * has its own RSA key pair: the constructor gives the public half to the server through
 * TestFolder.Configure, and Sign uses the private half to make receipts. Buy sends such a receipt
 * as a transaction with a chosen identifier, and the tests compare status codes and the expiry of
 * the subscription.
 */
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;
using Quarro.Services.Tests.Payments;

namespace Quarro.Services.Tests.Backend;

public sealed class PurchaseTests : IDisposable
{
    readonly RSA store = RSA.Create(2048);
    readonly TestFolder folder;

    /// <summary>
    /// The function runs at each start of a server, so the key must not be disposed before then.
    /// Options that are not named here keep the values of TestFolder.
    /// </summary>
    public PurchaseTests() => folder = new()
    {
        Configure = options => options with { Catalogs = Stock.Catalogs, GooglePublicKey = Convert.ToBase64String(store.ExportSubjectPublicKeyInfo()) },
    };

    public void Dispose()
    {
        folder.Dispose();
        store.Dispose();
    }

    /// <summary>
    /// The three cases are a receipt with an order, with an empty one and with none. The last two
    /// expect the same identifier, because it then comes from the purchase token.
    /// </summary>
    [Theory]
    [InlineData("order", "order")]
    [InlineData("", "8efd86fb78a56a5145ed7739dcb00c78581c5375")]   // the hash of the token, as clients send it
    [InlineData(null, "8efd86fb78a56a5145ed7739dcb00c78581c5375")]
    public async Task A_purchase_with_or_without_an_order_is_accepted(string? order, string id)
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        Assert.Equal(HttpStatusCode.OK, (await Buy(game, Stock.Gems, order, id)).Status);
        // The receipt is the one just accepted, so only the wrong identifier can cause the
        // refusal.
        Assert.Equal((HttpStatusCode)428, (await Buy(game, Stock.Gems, order, "another")).Status);
    }

    [Fact]
    public async Task A_receipt_that_is_sent_again_does_not_extend_its_subscription()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        await Buy(game, Stock.Club, "order", "order");
        var first = await Subscription();
        // Time has to pass before the receipt is sent again: an expiry counted anew from the
        // present would otherwise equal the first one and go unnoticed.
        folder.Clock.Now += TimeSpan.FromHours(20);
        Assert.Equal(HttpStatusCode.OK, (await Buy(game, Stock.Club, "order", "order")).Status);
        Assert.Equal(first, await Subscription());

        // A new order for the same purchase token counts as a renewal and changes the expiry.
        await Buy(game, Stock.Club, "renewal", "renewal");
        Assert.NotEqual(first, await Subscription());

        async Task<string?> Subscription() =>
            (string?)(await game.Send("GET", "iap/v3/subscriptions/getUserSubscriptions", token: game.Token)).Json["subscriptions"]!.AsArray().Single()!["expires_at"];
    }

    [Fact]
    public async Task A_subscription_whose_purchase_was_not_stored_belongs_to_the_first_player_who_restores_it()
    {
        await using var server = await folder.Start();
        using var first = await Game.New(server);
        using var second = await Game.New(server);
        // The first restore claims the subscription, the second player is then refused, and the
        // owner can still repeat the request.
        foreach (var (game, status) in new[] { (first, 200), (second, 422), (first, 200) })
            Assert.Equal((HttpStatusCode)status, (await Restore(game)).Status);

        // The claim also holds for purchases: identifier and order match here, yet the second
        // player is refused and the owner is accepted.
        Assert.Equal((HttpStatusCode)428, (await Buy(second, Stock.Club, "order", "order")).Status);
        Assert.Equal(HttpStatusCode.OK, (await Buy(first, Stock.Club, "order", "order")).Status);

        Task<Reply> Restore(Game game) => game.Send(
            "POST", "iap/v3/subscriptions/google_play/reclaim", new JsonObject { ["receipts"] = new JsonArray(Sign(Stock.Club, "order")) }.ToJsonString(), game.Token);
    }

    /// <summary>
    /// The members added here lie outside the signed text, so a test can vary the identifier while
    /// the signature stays valid.
    /// </summary>
    Task<Reply> Buy(Game game, string product, string? order, string id)
    {
        var request = Sign(product, order);
        request["transaction_identifier"] = id;
        request["product_id"] = product;
        request["device"] = new JsonObject { ["store"] = "google_play" };
        return game.Send("POST", "iap/v3/transactions", request.ToJsonString(), game.Token);
    }

    /// <summary>Returns a receipt with the signature of the store.</summary>
    JsonObject Sign(string product, string? order)
    {
        // Token and time are constant, so receipts with equal product and order are identical.
        var receipt = new JsonObject { ["productId"] = product, ["purchaseToken"] = "t", ["purchaseTime"] = 1 };
        if (order != null)
            receipt["orderId"] = order;

        // Serialized once, because the signature covers exactly these bytes; the same JSON with
        // other spacing would not match it.
        var data = receipt.ToJsonString();
        return new JsonObject
        {
            ["receipt_data"] = data,
            ["receipt_signature"] = Convert.ToBase64String(store.SignData(Encoding.UTF8.GetBytes(data), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1)),
        };
    }
}
