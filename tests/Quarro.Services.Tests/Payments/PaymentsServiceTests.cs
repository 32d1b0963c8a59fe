/*
 * Sends requests through InAppPurchaseService to a local back end whose replies are planned as
 * faults, so that status codes and damaged answers can be chosen freely. The operations table
 * turns a call into a task of text: its key names the case and also picks the requests that get
 * the planned reply, and Describe reduces most results to a string. Two theories run that table,
 * with and without a signed-in player. The remaining tests call the service directly, to check
 * which requests it refuses to send and what the sent ones contain.
 */
using System.Collections.ObjectModel;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Payments;

/// <summary>Tests of the requests that the payments service's client sends, and of how it reads the answers.</summary>
public sealed class PaymentsServiceTests : SignInTest
{
    const string sampleAnswer = """{"a": 1}""";

    /// <summary>
    /// The price is a decimal, which keeps its trailing zero, so the logged request must contain
    /// 4.90 and not 4.9.
    /// </summary>
    static readonly PurchasableItem item = new(new() { ProductCode = "gems", ProductId = "game.gems", GameSkuId = 3 }, new("game.gems", "n", "d", "5 €", "EUR", 4.90m));
    static readonly Option<PassthroughData> request =
        Option<PassthroughData>.Some(new("r", "game.gems", DateTime.UnixEpoch, new(new Dictionary<string, object?> { ["for"] = "ada" }), item));

    static TransactionData Paid(Transaction.TransactionState state = Transaction.TransactionState.Completed, TransactionData.FailedData? failure = null) =>
        new("game.gems", state, failure, new("t/1", "receipt", "2026", new TransactionData.PurchaseData.GooglePlayData("signature", "game", 5, "ticket")));

    /// <summary>
    /// Without sign-in the client has no session for the operations to use. The label is appended
    /// to the store name in the subscription path, so "b" gives GOOGLE_PLAY-b.
    /// </summary>
    InAppPurchaseService Open(bool signedIn = true, string label = "") => new((signedIn ? StartAsNewPlayer() : Start()).Client, new InAppPurchaseSettings.Builder
    {
        Environment = Quarro.Payments.IAP.Environment.Local, LocalEnvironmentIp = Server.Address.ToString(), GameVersion = "1.4", GameSkuLabel = label,
    }.Build());

    /// <summary>
    /// Gives the error message of a failed result, or else the chosen part of a successful one.
    /// Awaiting the same task twice sends nothing again, because a finished Task returns its stored
    /// result. The invariant conversion keeps the text independent of the machine's culture.
    /// </summary>
    static async Task<string> Describe<T>(Task<T> operation, Func<T, object?> success) where T : Result =>
        await operation is { IsSuccessful: false } failed ? failed.ErrorInfo.Message : StringUtil.ToStringInvariant(success(await operation));

    /// <summary>
    /// For operations that return a plain value such as CreateTransactionResult; its member name is
    /// what the tables compare.
    /// </summary>
    static async Task<string> Describe<T>(Task<T> operation) where T : struct => (await operation).ToString()!;

    /// <summary>
    /// The key is passed to Faults.Plan to match the request, so a key that does not fit the path
    /// would leave the planned reply unused. The lambdas take the service as a parameter, so each
    /// case can bring its own, signed in or not.
    /// </summary>
    static readonly Dictionary<string, Func<InAppPurchaseServiceBase, Task<string>>> operations = new()
    {
        ["initialize"] = static service => Describe(service.InitializePurchase(new("p"), null, null), static result => result.Response!["a"]),
        ["products"] = static service => Describe(service.FetchProducts(["p"], null, null), static result => result.Response!["a"]),
        ["transactions"] = static service => Describe(service.CreateTransaction(Paid(), request)),
        ["failed_transactions"] = static service => Describe(service.FailedTransaction(Paid(Transaction.TransactionState.Failed), request), static result => result.Response!["a"]),
        ["/v3/transactions"] = static service => Describe(service.FetchTransactionHistory(1, 5), static result => result.Response!["a"]),
        ["unconsumed"] = static service => Describe(service.FetchUnconsumed(), static result => string.Join(' ', result.SuccessValue.Select(static one => $"{one.TransactionId} {one.RequestDate.Year} {one.Metadata.Count}"))),
        ["consume"] = static service => Describe(service.Consume("t/1")),
        ["ios/reclaim"] = static service => Describe(service.SubscriptionReclaim("receipt"), static _ => "done"),
        ["google_play/reclaim"] = static service => Describe(service.SubscriptionReclaim([]), static _ => "done"),
        ["getSubscriptionIntroPriceEligible"] = static service => Describe(service.GetSubscriptionIntroductoryPricingStatus(), static result => result.Response!["a"]),
        ["getUserSubscriptions"] = static service => Describe(service.GetUserSubscriptionsInformation(true), static result =>
            string.Join(' ', result.SuccessValue.Select(static one => FormattableString.Invariant($"{one.Key} {one.Value.ExpiresAt.Year} {one.Value.CancelledAt.Year} {one.Value.GameSkuId}")))),
        ["purchases"] = static service => Describe(service.MakeWebPurchase("card", "", "r", "p", true, true, default), static result => result.SuccessValue.StatusCode),
        ["config"] = static service => Describe(service.GetWebConfig(), static result => result.SuccessValue.Stripe.Value?.PublishableKey ?? "none"),
        ["cards"] = static async service => (await service.DeleteSavedCard(new(["x"]))) is { IsSet: true } left ? $"{left.Value.Count} left" : "failed",
    };

    /// <summary>
    /// The first text is expected after status 500 as well as 404. The trailing space of the second
    /// belongs to the message, and Assert.Equal would notice its absence.
    /// </summary>
    const string service404 = "Web request error.", reclaim404 = "InAppPurchaseService.HandleSubscriptionReclaimTask:: Something went wrong with code = 404 ";

    /// <summary>
    /// The longer answers mix good and damaged entries. In unconsumed, 7 and the entry with only an
    /// id are left out; "t" gives year 2026 and one attribute; the numeric id 5 is read as text,
    /// its unreadable date becomes year 1, and its missing attributes count 0. In
    /// getUserSubscriptions, three entries for "p" expire in 2027, 2028 and 2026, and the latest
    /// wins; "q" is dropped for its unreadable cancellation date, while "r" with null stays, with
    /// year 1 for both dates and -1 as its sku id.
    /// </summary>
    [Theory]
    [InlineData("initialize", 200, sampleAnswer, "1")]
    [InlineData("initialize", 404, "", service404)]
    [InlineData("products", 200, sampleAnswer, "1")]
    [InlineData("products", 500, "", service404)]
    [InlineData("transactions", 200, "", "Successful")]
    [InlineData("transactions", 202, "", "Pending")]
    [InlineData("transactions", 428, "", "InvalidTransaction")]
    [InlineData("transactions", 404, "", "NetworkFailure")]
    [InlineData("failed_transactions", 200, sampleAnswer, "1")]
    [InlineData("failed_transactions", 500, "", service404)]
    [InlineData("/v3/transactions", 200, sampleAnswer, "1")]
    [InlineData("/v3/transactions", 500, "", service404)]
    [InlineData("unconsumed", 200, """
        {"transactions": [7, {"transaction_id": "u"}, {"transaction_id": "t", "transaction_date": "x", "purchase_request_id": "r", "purchase_request_date": "2026-12-01T00:00:00Z",
         "product_id": "p", "custom_attributes": {"a": 1}}, {"transaction_id": 5, "transaction_date": "x", "purchase_request_id": "r", "purchase_request_date": "?", "product_id": "p"}]}
        """, "t 2026 1 5 1 0")]
    [InlineData("unconsumed", 200, "{}", "FetchUnconsumed Response missing transactions")]
    [InlineData("unconsumed", 403, "", "FetchUnconsumed Unsupported Store - google_play")]
    [InlineData("unconsumed", 500, "", "FetchUnconsumed Task Unsuccessful")]
    [InlineData("consume", 200, "", "Successful")]
    [InlineData("consume", 422, "", "BadRequest")]
    [InlineData("consume", 403, "", "Unfulfilled")]
    [InlineData("consume", 404, "", "Failed")]
    [InlineData("ios/reclaim", 200, "", "done")]
    [InlineData("ios/reclaim", 404, "", reclaim404)]
    [InlineData("google_play/reclaim", 200, "", "done")]
    [InlineData("google_play/reclaim", 404, "", reclaim404)]
    [InlineData("google_play/reclaim", 401, "", "Unhandled Status code.")]
    [InlineData("getSubscriptionIntroPriceEligible", 200, sampleAnswer, "1")]
    [InlineData("getSubscriptionIntroPriceEligible", 200, "<html>", "GetSubscriptionIntroductoryPricingStatus:: The response is no JSON object.")]
    [InlineData("getSubscriptionIntroPriceEligible", 500, "", "GetSubscriptionIntroductoryPricingStatus:: Default case with response status = 500")]
    [InlineData("getUserSubscriptions", 200, """
        {"subscriptions": [{"product_id": "p", "expires_at": "2027-01-01T00:00:00Z"}, {"product_id": "p", "expires_at": "2028-01-01T00:00:00Z", "cancelled_at": "2026-01-01T00:00:00Z", "appId": 7},
         {"product_id": "p", "expires_at": "2026-01-01T00:00:00Z"}, {"product_id": "q", "cancelled_at": "never"}, {"product_id": "r", "cancelled_at": null}, 7, null]}
        """, "p 2028 2026 7 r 1 1 -1")]
    [InlineData("getUserSubscriptions", 200, "{}", "")]
    [InlineData("getUserSubscriptions", 200, """{"subscriptions": {}}""", "Could not parse subscription array. Array is null.")]
    [InlineData("getUserSubscriptions", 201, "{}", "GetUserSubscriptionsInformation:: Default case with response status = 201")]
    [InlineData("getUserSubscriptions", 500, "", service404)]
    [InlineData("purchases", 202, "{}", "202")]
    [InlineData("purchases", 500, "", service404)]
    [InlineData("config", 200, """{"stripe": {"pub_key": "k"}}""", "k")]
    [InlineData("config", 200, """{"stripe": {"pub_key": ""}}""", "none")]
    [InlineData("config", 500, "", service404)]
    [InlineData("cards", 200, """{"active_cards": [{"id": "y"}, 7]}""", "1 left")]
    [InlineData("cards", 200, "{}", "0 left")]
    [InlineData("cards", 500, "", "failed")]
    public void Each_operation_reads_its_answers_and_errors(string operation, int status, string answer, string expected)
    {
        // Open signs the player in before the reply is planned, so the reply can only meet
        // requests that come after the sign-in.
        var service = Open();
        Server.Faults.Plan(Fault.Reply(status, answer), operation);
        Assert.Equal(expected, Await(operations[operation](service)));
    }

    [Theory]
    [InlineData("initialize", "No session is available to screen the user for risk.")]
    [InlineData("transactions", "NoUserAuth")]
    [InlineData("failed_transactions", "No session is available to fail the transaction.")]
    [InlineData("/v3/transactions", "No session is available with a user to get transaction history for.")]
    [InlineData("unconsumed", "NoUserAuth")]
    [InlineData("consume", "Failed")]
    [InlineData("ios/reclaim", "Client does not have user authentication.")]
    [InlineData("google_play/reclaim", "Client does not have user authentication.")]
    [InlineData("config", "No session is available to request the IAP SDK web config info.")]
    public void Without_a_signed_in_player_nothing_is_sent(string operation, string expected)
    {
        // A request that did go out would be answered with 200 and end in a different text, for
        // example Successful and not Failed for consume.
        Server.Faults.Plan(Fault.Reply(200, "{}"), "iap");
        Assert.Equal(expected, Await(operations[operation](Open(signedIn: false))));
    }

    [Fact]
    public void Invalid_requests_are_not_sent()
    {
        var service = Open();
        // Success is planned for more calls than the test makes, so the refusals below come from
        // the client itself.
        Server.Faults.Plan(Fault.Reply(200, "{}"), "iap", times: 9);
        Assert.Equal(CreateTransactionResult.InvalidTransaction, Await(service.CreateTransaction(new("p", Transaction.TransactionState.Completed, null, (TransactionData.PurchaseData?)null), request)));
        // Paid() is in the Completed state, which cannot be reported as failed; the operations
        // table uses the Failed state for this call.
        Assert.False(Await(service.FailedTransaction(Paid(), request)).IsSuccessful);
        Assert.Equal("Receipt is invalid. Receipt = ", Await(service.SubscriptionReclaim("")).ErrorInfo!.Message);
        // Percent-escaping leaves dots alone, and ".." in a path means the parent, so this id
        // cannot be addressed as a segment.
        Assert.Equal(ConsumeResult.Failed, Await(service.Consume("..")));
    }

    [Fact]
    public void Requests_contain_all_available_data()
    {
        var service = Open(label: "b");
        Server.Faults.Plan(Fault.Reply(200, "{}"), "iap", times: 99);
        // Starts after Open, so the sign-in requests are not in the captured log.
        using var log = new CapturedLog();
        Await(service.CreateTransaction(Paid(), request));
        // The default option holds no request data, so the expected text passes from the
        // transaction date straight to the error, whose type is written by its name.
        Await(service.FailedTransaction(Paid(Transaction.TransactionState.Failed, new(TransactionData.FailedData.ErrorType.ReceiptValidationError, "no")), default));
        // Both numbers are out of range and are brought back into it: page 0 becomes 1, and 150
        // per page becomes 100.
        Await(service.FetchTransactionHistory(0, 150));
        Await(service.Consume("t/1"));
        // An empty but present dictionary must be sent as "metadata":{}, unlike an option without
        // a value.
        Await(service.MakeWebPurchase("x", "ada@example.com", "r", "p", false, true, Option<ReadOnlyDictionary<string, object?>>.Some(ReadOnlyDictionary<string, object?>.Empty)));
        Await(service.GetSubscriptionIntroductoryPricingStatus());
        Await(service.GetUserSubscriptionsInformation(true));

        // Each text must occur unbroken in one log line, so it fixes the order of the fields as
        // well as their values. The log can write quotes in a body with a backslash, which is
        // removed before comparing. The user agent is looked for in the same line, so each of
        // these requests has to carry it. The id "t/1" must appear as t%2F1, or its slash would
        // split the path.
        foreach (var part in new[]
        {
            "\"request_id\":\"r\",\"metadata\":{\"for\":\"ada\"},\"game_sku_id\":3,\"localized_amount\":4.90,\"localized_currency\":\"EUR\",\"receipt_signature\":\"***\"",
            "\"transaction_date\":\"2026\",\"error_code\":\"ReceiptValidationError\",\"error_message\":\"no\",\"receipt_signature\":\"***\"",
            "\"game_version\":\"1.4\",\"sdk_version\":\"2.5.1\",\"store\":\"google_play\"",
            "iap/v3/transactions?page=1&per_page=100",
            "iap/v3/transactions/unconsumed/t%2F1/consume",
            "\"save_card\":true,\"payment_source_id\":\"***\",\"receipt_email\":\"ada@example.com\",\"metadata\":{}",
            "iap/v3/subscriptions/GOOGLE_PLAY-b/getSubscriptionIntroPriceEligible",
            "iap/v3/subscriptions/getUserSubscriptions?active=True",
        })
            Assert.Contains(log.Messages, line => line.Replace("\\\"", "\"").Contains(part, StringComparison.Ordinal) && line.Contains("-H 'IAP-User-Agent:IAP/2.5.1'", StringComparison.Ordinal));
    }
}
