/*
 * Checks what the immediate track service sends and how it reads the answers. The constructor
 * starts a game, takes the service that lies beneath the batching one, and notes each group of
 * calls that the hooks announce. Tests then either look at the events that the back end stored, or
 * plan an answer for one path and check the result made from it. Planned answers must be set
 * before the request they are meant for.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Track;

/// <summary>Tests of the track service that sends each report immediately, with a real back end.</summary>
public sealed class TrackServiceJsonTests : TrackTest
{
    readonly Install game;
    readonly TrackServiceBase service;
    readonly List<string> generated = [];

    public TrackServiceJsonTests()
    {
        game = Play();
        service = ((TrackPackage)game.Track).RawService;
        // Notes kind and number of calls, such as "count 1" for a single count.
        game.Track.TrackHooks.TrackCallsGenerated += (_, args) => generated.Add($"{args.TrackType} {args.Count}");
    }

    [Fact]
    public void Each_report_contains_the_network_of_its_sender()
    {
        Qid[] friends = [new(1)];
        // Functions instead of started tasks, so that the loop sends each report only after the
        // one before has been answered. The events are therefore stored in the order of this list,
        // which the comparison below relies on.
        Func<Task<Result>>[] reports =
        [
            () => service.LogCount("x"), () => service.LogVisitSendKey("s"), () => service.LogPreinstallSendkey("s"),
            () => service.LogAssociate("a", "b", overrideSnid: Snid.Facebook), () => service.LogAuth("f", sessionId: "s"),
            () => service.LogSocialNetworkTransition(Snid.Facebook, new(2)), () => service.LogMessageSendKey("s", "t"), () => service.LogMessage(friends, "c"),
            () => service.LogMessageClickSendKey("s"), () => service.LogMessageClick("s"),
        ];
        foreach (var report in reports) Assert.Equal("Success", Await(report()).ToString());

        // The player's own network, unless the report names another one. Messages also contain the network that sender and receiver share.
        Assert.Equal(
        [
            "count 18", "visitSendKey 18", "preinstallSendkey 18", "associate 1", "auth 18", "socialNetworkTransition 18", "messageSendKey 18 from 47",
            "message 18 from 47", "messageClickSendKey 18 to 47", "messageClick 18 to 47",
        ], Events.TakeLast(reports.Length).Select(static item => $"{item["qtrackEvent"]} {item["overrideSnid"]}"
            + (item["fromPrimarySn"] is { } from ? $" from {from}" : "") + (item["targetPrimarySn"] is { } to ? $" to {to}" : "")));
        // The last event is the message click, whose target is the player who clicked.
        Assert.Equal(PlayerOf(game).ToString(), (string?)Events.Last()["targetPlayerId"]);
        Assert.Equal("count 1", generated[0]);
    }

    /// <summary>
    /// The first half leaves the player signed in and omits required values. The second half signs
    /// the player out and repeats the check with valid values. Failures come back as results, even
    /// for a null sequence, and do not throw.
    /// </summary>
    [Fact]
    public void Without_a_player_or_a_required_value_nothing_is_sent()
    {
        Assert.Equal("Precondition failed", Await(service.LogCount("")).ErrorInfo!.Message);
        Assert.Equal("Precondition failed", Await(service.LogAuth("f")).ErrorInfo!.Message);
        Assert.Equal("Precondition failed when creating RebuildSendKey", Await(service.RebuildSendKey("")).ErrorInfo!.Message);
        Assert.False(Await(service.LogMulti(null!)).IsSuccessful);

        game.Client.SetSession(null);
        // Taken after signing out and compared at the end, to show that the refused reports did
        // not reach the back end.
        var count = Events.Count();
        Assert.Equal("serviceClient.Session must be set", Await(service.LogCount("x")).ErrorInfo!.Message);
        Assert.Equal("Precondition failed", Await(service.LogMessage(null, "c")).ErrorInfo!.Message);
        Assert.Equal("Precondition failed", Await(service.BuildSendKey("c")).ErrorInfo!.Message);
        Assert.Equal("Precondition failed", Await(service.GetAnalyticsFlow("7")).ErrorInfo!.Message);
        // Even an empty list fails without a player, and the error is marked as not worth
        // retrying.
        var events = Await(service.LogEvents([]));
        Assert.Equal(("Failed to write standard properties to service request", false), (events.ErrorInfo!.Message, events.ErrorValue.IsRetryable));
        Assert.Equal(count, Events.Count());
    }

    /// <summary>
    /// The answer is compared exactly: "True" with a capital letter counts as unrecognised, just as
    /// an empty answer does, although the status is 200.
    /// </summary>
    [Theory]
    [InlineData("true", null)]
    [InlineData("True", "Server returned unrecognized data for track call.")]
    [InlineData("", "Server returned unrecognized data for track call.")]
    public void A_single_report_succeeds_only_if_the_service_answers_true(string answer, string? error)
    {
        Server.Faults.Plan(Fault.Reply(200, answer), "track/logCount");
        Assert.Equal(error, Await(service.LogCount("x")).ErrorInfo?.Message);
    }

    [Fact]
    public void Send_keys_and_analytics_flows_are_read_from_the_answers()
    {
        Assert.Equal(32, Await(service.BuildSendKey("c")).SendKey!.Length);
        // Rebuilding the same old key twice gives two different keys.
        Assert.NotEqual(Await(service.RebuildSendKey("old")).SendKey, Await(service.RebuildSendKey("old")).SendKey);
        // The answer false means that there is no key. This is a successful result with a null
        // key, not an error.
        Server.Faults.Plan(Fault.Reply(200, "false"), "track/buildSendKey");
        var none = Await(service.BuildSendKey("c"));
        Assert.Equal((true, null), (none.IsSuccessful, none.SendKey));

        Assert.Equal((null, true), Flow(Await(service.GetSandboxAndAnalyticsFlow("7"))));
        // A sandbox flag that is not a JSON boolean, here "no", is read as false, and the flow is
        // still returned.
        Server.Faults.Plan(Fault.Reply(200, """{"data": {"analyticsFlow": "f", "isSandbox": "no"}}"""), "track/getAnalyticsFlow");
        Assert.Equal(("f", false), Flow(Await(service.GetAnalyticsFlow("7"))));

        static (string?, bool) Flow(AnalyticsFlowResult result) => (result.AnalyticsFlow, result.IsSandbox);
    }

    [Fact]
    public void Calls_without_a_batch_get_a_new_one_together()
    {
        TrackCallBase[] calls = [Call("a"), Call("b"), Call("c")];
        (calls[1].BatchUuid, calls[1].BatchIndex) = ("mine", 7);
        // The first round writes the new batch and index into the calls themselves. The second
        // round sends the same objects with the same values, by which the back end can recognise
        // them, so each counter is stored only once.
        for (var time = 0; time < 2; time++) Assert.All(Await(service.LogBatch(calls)).Value().CallResults, static result => result.AssertSuccess());
        // Sorting moves the call with index 7 to the front and leaves a before c, because
        // OrderByDescending is stable. The indexes of a and c are 0 and 1, so the call between
        // them that has its own batch is not counted.
        Assert.Equal([("mine", 7), (calls[0].BatchUuid, 0), (calls[0].BatchUuid, 1)], calls.OrderByDescending(static call => call.BatchIndex == 7).Select(static call => (call.BatchUuid, call.BatchIndex)));
        Assert.Equal(["a", "c", "b"], Counters);   // ordered by batch, and stored only once

        Assert.Equal([true, true], Await(service.LogMulti([Call("d"), Call("e")])).CallResults);
        Assert.Equal([true], Await(service.LogMultiCount([Call("f")])).CallResults);
        Assert.Equal(["a", "c", "b", "d", "e", "f"], Counters);
    }

    [Fact]
    public void Each_event_has_its_own_result()
    {
        // Three events of batch U with the indexes 0 to 2 and one of batch V, so each outcome
        // below has four parts in this order.
        TrackEvent[] events = [.. Enumerable.Range(0, 3).Select(static index => Event("U", index)), Event("V", 0)];

        // The answer lists the batches and records that have failed. All others have succeeded.
        Assert.Equal("ok ok ok ok", Outcome("""{"batches": 1}"""));
        // Record 1 of U failed with code 5. The record status 202 marks it as logged nevertheless,
        // shown by "!", while 429 in the next line does not. A status may be a number or text, as
        // "200" here.
        Assert.Equal("ok 5!m ok ok", Outcome("""{"batches": 1, "batchResults": [{"batchUuid": "U", "httpCode": "200", "records": [{"index": 1, "errorCode": 5, "errorMsg": "m", "httpCode": 202}]}]}"""));
        Assert.Equal("ok 5m ok ok", Outcome("""{"batches": 1, "batchResults": [{"batchUuid": "U", "httpCode": 200, "records": [{"index": 1, "errorCode": 5, "errorMsg": "m", "httpCode": 429}]}]}"""));
        // A listed record without an error code counts as successful.
        Assert.Equal("ok ok ok ok", Outcome("""{"batches": 1, "batchResults": [{"batchUuid": "U", "httpCode": 201, "records": [{"index": 1}]}]}"""));
        // An error of the whole batch applies to all three events of U, and the one of V is not
        // affected.
        Assert.Equal("7x 7x 7x ok", Outcome("""{"batches": 1, "batchResults": [{"batchUuid": "U", "httpCode": 500, "errorCode": 7, "errorMsg": "x"}]}"""));
        // If the answer has the wrong form, names a batch twice or omits its name, no single
        // result can be relied on, so the whole call fails and is not retryable.
        foreach (var garbage in new[] { "[]", "{}", "<", """{"batches": 1, "batchResults": [{"batchUuid": "U"}, {"batchUuid": "U"}]}""", """{"batches": 1, "batchResults": [{}]}""" })
            Assert.Equal("Failed to extract response/Unexpected response./False", Outcome(garbage));

        // Plans one answer, sends the four events and shortens the results to text: "ok", or the
        // error code, then "!" if the event has been logged, then the message. If the whole call
        // fails, it gives the outer message, the inner message and whether a retry makes sense.
        string Outcome(string answer)
        {
            Server.Faults.Plan(Fault.Reply(200, answer), "track/events");
            var result = Await(service.LogEvents(events));
            return result.IsSuccessful
                ? string.Join(' ', result.SuccessValue.EventResults.Select(static item =>
                    item.IsSuccessful ? "ok" : $"{item.ErrorValue.ErrorCode}{(item.ErrorValue.EventHasBeenLogged ? "!" : "")}{item.ErrorValue.ErrorMsg}"))
                : $"{result.ErrorInfo.Message}/{result.ErrorInfo.InnerError!.Message}/{result.ErrorValue.IsRetryable}";
        }
    }

    [Fact]
    public void Each_call_of_a_batch_has_its_own_result()
    {
        var calls = new JsonTrackCallFactory();
        TrackCallBase[] sent = [calls.FromString("", "count", "U", 0, default), calls.FromString("", "count", "U", 1, default), calls.FromString("", "count", "V", 0, default)];
        // In batch U only record 1 fails. Batch V has an error code of its own, which makes its
        // call fail despite the status 201, and as no message is given, the result has an empty
        // one.
        Server.Faults.Plan(Fault.Reply(200, """
            {"batches": 2, "batchResults": [{"batchUuid": "U", "httpCode": 200, "records": [{"index": 1, "errorCode": 5, "errorMsg": "m"}]}, {"batchUuid": "V", "httpCode": 201, "errorCode": -2}]}
            """), "track/logBatch");
        Assert.Equal(["Success", "Error: Error=5, Message=m.", "Error: Error=InternalError, Message=."],
            Await(service.LogBatch(sent)).Value().CallResults.Select(static result => result.ToString()));

        // With status 503 the whole batch fails, but may be sent again, unlike after an answer
        // that cannot be understood.
        Server.Faults.Plan(Fault.Status(503), "track/logBatch");
        Assert.True(Await(service.LogBatch(sent)).ErrorValue.IsRetryable);
    }

    [Fact]
    public void No_token_appears_in_the_log()
    {
        using var log = new CapturedLog();
        var token = game.Client.Session!.Token!;
        Await(service.LogCount("x"));
        Count(game, 1);
        Until(() => Arrived.Any());
        // Shows that the log was really captured. Without this line the next check would also pass
        // on an empty log.
        Assert.Contains(log.Messages, static line => line == "LogCount called for counter x.");
        Assert.DoesNotContain(log.Messages, line => line.Contains(token, StringComparison.Ordinal));
    }

    /// <summary>
    /// Keeps only counters of one letter other than "n", which leaves out longer names and events
    /// without a counter. Tests that compare this list must name their counters accordingly.
    /// </summary>
    IEnumerable<string> Counters => Events.Select(static item => (string?)item["counter"]).OfType<string>().Where(static counter => counter.Length == 1 && counter != "n");

    static TrackCallBase Call(string counter) => new JsonTrackCallFactory().CreateCountTrack(counter)!;

    /// <summary>
    /// The batch and index are set by hand, because the planned answers refer to events by these
    /// two values.
    /// </summary>
    static TrackEvent Event(string uuid, int index)
    {
        var item = new TrackEvent("e", "1", "{}", false);
        item.BatchUuidAndIndex(uuid, index);
        return item;
    }
}
