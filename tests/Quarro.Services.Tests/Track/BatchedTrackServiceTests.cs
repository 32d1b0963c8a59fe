/*
 * Tests the service that queues track calls and events, stores them and sends them in batches.
 * Most tests log numbered counts with Count and compare the numbers the back end received, in
 * Arrived, with those reported as dropped. There are two queues, one of them for high priority,
 * and each sends its own requests. Installs that share one preferences object act as later starts
 * of the same game, which send what an earlier one left behind. Several tests set the clock by
 * hand, because flood limits, timeouts and tokens depend on it.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Track;

public sealed class BatchedTrackServiceTests : TrackTest
{
    [Theory]
    [InlineData(1500)]
    [InlineData(2600)]   // more than a queue holds
    public void Calls_logged_offline_arrive_once_or_are_reported_as_dropped(int count)
    {
        var preferences = new InMemoryPreferences();
        var first = Begin(preferences);
        var dropped = Dropped(first);
        Count(first, Enumerable.Range(0, count));
        first.Dispose();

        var second = Begin(preferences);
        var droppedLater = Dropped(second);
        SignIn(second);
        // The last number arrives at the end, so nothing is still on its way once it is there.
        Until(() => Arrived.LastOrDefault() == count - 1);
        // Each number has to turn up exactly once and in order. With 2600 calls the oldest are the
        // ones given up, so the dropped numbers come before those that arrived.
        Assert.Equal(Enumerable.Range(0, count), dropped.Concat(droppedLater).Concat(Arrived));
    }

    public static TheoryData<string> Faults => ["no answer", "cut off", "not processed", "503", "garbage", "expired"];

    [Theory, MemberData(nameof(Faults))]
    public void Events_arrive_once_after_every_kind_of_failed_request(string fault)
    {
        using var clock = new KitClock();
        var preferences = new InMemoryPreferences();
        var game = Play(preferences);
        Server.Faults.Plan(fault switch
        {
            "no answer" => Fault.NoAnswer,
            "cut off" => Fault.CutOff,
            "not processed" => Fault.NotProcessed,
            "503" => Fault.Status(503),
            "garbage" => Fault.Garbage,
            _ => Fault.Refused("vesk.auth.Expired"),
        }, "track/events", times: 2);   // one for each queue
        var endedQueues = new HashSet<bool>();   // the queues whose request has ended; one can retry before the request of the other has ended
        game.Track.BatchedService.OnBatchFlush += (_, args) => endedQueues.Add(args.IsHighPriority);
        // Counts go to the normal queue and levels to the one for high priority, so each queue
        // runs into one of the two planned faults.
        Count(game, 1, 2);
        game.Track.Service.LogLevel(7);
        if (fault == "no answer")
        {
            // Here the back end does receive the reports and only its answer is missing. The clock
            // moves on after they have arrived, so that the timeout makes the game send again
            // something that is already there.
            Until(() => Arrived.Contains(2) && Levels.Any());
            clock.Pass(10);
        }
        Until(() => endedQueues.Count == 2);
        Await(game.Client.RequestString("builds", WebMethod.Get));   // the device may count as offline until something arrives
        Count(game, 3);   // ends the file of the first batch
        Until(() => Arrived.Contains(3));
        game.Dispose();

        // A later start sends whatever is still stored. If a confirmed batch had been left in the
        // files, its numbers would arrive a second time.
        var later = Begin(preferences);
        SignIn(later);
        Until(() => Arrived.Count() >= 3 && Levels.Any());
        // Sorted, because a batch that is retried can arrive after a newer one.
        Assert.Equal([1, 2, 3], Arrived.Order());
        Assert.Single(Levels);
    }

    IEnumerable<JsonNode> Levels => Events.Where(static item => item["level"] is not null);

    [Fact]
    public void Calls_that_have_used_up_their_retries_are_sent_after_the_next_start()
    {
        var preferences = new InMemoryPreferences();
        var game = Play(preferences);
        var dropped = Dropped(game);
        Server.Faults.Plan(Fault.Status(503), "track/events");
        Count(game, 1);
        // Reported as dropped, yet still stored: the call is given up for this run only.
        Until(() => dropped.Count > 0);
        Count(game, 2);
        Until(() => Arrived.Any());
        Assert.Equal([2], Arrived);
        game.Dispose();

        SignIn(Begin(preferences));
        Until(() => Arrived.Count() == 2);
        // The call that failed arrives last, since only the second start sends it.
        Assert.Equal([2, 1], Arrived);
    }

    [Fact]
    public void A_batch_that_was_refused_for_an_expired_token_waits_for_a_new_one()
    {
        var game = Play();
        var dropped = Dropped(game);
        var (batches, refusals) = (0, 0);
        game.Net.WebClient.OnError += (_, args) =>
        {
            // Counts failed requests only. Whatever fails outside track/events is taken for the
            // attempt to refresh the token.
            if (args.Request!.Url!.Contains("track/events")) batches++;
            else refusals++;
        };

        // Two days are enough for the token to expire, and the planned 500 keeps the game from
        // getting a new one by itself.
        Folder.Clock.Now += TimeSpan.FromDays(2);
        Server.Faults.Plan(Fault.Status(500), "token/refresh");
        Count(game, 1);
        Until(() => refusals == 1);
        // Gives the game time for a retry it must not make.
        Frames(100);
        Assert.Equal(1, batches);   // nothing is sent with the old token again
        SignIn(game);
        Until(() => Arrived.Any());
        Assert.Empty(dropped);
    }

    [Fact]
    public void Listeners_can_cancel_reports_and_receive_what_was_sent_and_dropped()
    {
        var game = Play();
        var service = game.Track.BatchedService;
        var received = new List<string>();
        service.OnBeforeSend += (_, args) =>
        {
            // A canceled call is dropped with its reason, while the rest of the batch is sent.
            foreach (var call in args.TrackCalls.Where(static call => call.Job.TrackType == "visit")) (call.IsCanceled, call.CancelReason) = (true, "x");
            foreach (var item in args.TrackEvents.Where(static item => item.Job.EventName == "a")) item.IsCanceled = true;
        };
        service.OnCallDropped += (_, args) => received.Add($"{args.DroppedCall!.TrackType} {args.Cause} {args.CancelReason}");
        service.OnTrackEventDropped += (_, args) => received.Add($"{args.DroppedEvent!.EventName} {args.Cause}");
        service.OnAfterSent += (_, args) => received.Add($"{string.Join(',', args.TrackCalls.Select(static call => call.TrackType))}+{string.Join(',', args.TrackEvents.Select(static item => item.EventName))} {args.IsHighPriority}");
        service.LogVisit();
        service.LogCount("n", 1);
        // The null entry is skipped, and so is the count without a name below. If either were
        // sent, it would show up in the texts of OnAfterSent.
        service.LogEvents([new TrackEvent("a", "1", "{}", false), null!, new TrackEvent("b", "1", "{}", false)]);
        // The last argument asks for high priority, so this event travels with the level and not
        // with "b".
        service.LogEvent(new TrackEvent("c", "1", "{}", true));
        service.LogLevel(3);
        service.LogCount("");
        Until(() => received.Count == 4);
        // Sorted, because the two queues finish in no fixed order.
        Assert.Equal(["a Canceled", "count+b False", "level+c True", "visit Canceled x"], received.Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Reports_that_are_logged_twice_arrive_twice()
    {
        var game = Play();
        // The same objects are logged in both rounds. Protection against double sending must
        // therefore work on each logging and not on the object or its content.
        TrackCallBase call = new JsonTrackCallFactory().CreateCountTrack("n", 1)!;
        var item = new TrackEvent("e", "1", """{"counter":"n","value":2}""", false);
        for (var time = 0; time < 2; time++)
        {
            game.Track.Service.LogMulti([call]);
            game.Track.Service.LogEvent(item);
        }
        Until(() => Arrived.Count() == 4);
        Assert.Equal([1, 2, 1, 2], Arrived);
    }

    [Fact]
    public void FloodWindow_returns_how_many_reports_exceed_the_limit_for_a_period()
    {
        var now = new DateTime(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc);
        TimeUtil.OverrideDateTimeUtc = now;
        var window = new RateLimiter();
        var time = TimeSpan.FromMinutes(1);
        // The limit is 5: 2 and 1 fit, 5 more make 8 and exceed it by 3, and after that all 8 are
        // too many.
        Assert.Equal([0, 0, 3, 8], new[] { 2, 1, 5, 8 }.Select(count => window.CheckFloodControl(count, 5, time)));
        TimeUtil.OverrideDateTimeUtc = now.AddSeconds(61);
        // After 61 seconds the period of one minute is over and counting starts again: 4 fit, and
        // 2 more make 6, one too many.
        Assert.Equal([0, 1], new[] { 4, 2 }.Select(count => window.CheckFloodControl(count, 5, time)));
        // A limit or a period of zero means that there is no limit.
        Assert.Equal([0, 0], [window.CheckFloodControl(9, 0, time), window.CheckFloodControl(9, 5, default)]);

        TimeUtil.OverrideDateTimeUtc = now.AddYears(-1);   // somebody set the clock back
        // Exactly 5 fit, so counts from what is now the future must have been forgotten. Otherwise
        // the limit would block for a year.
        Assert.Equal(0, window.CheckFloodControl(5, 5, time));
    }

    [Fact]
    public void Flood_limits_apply_to_logged_calls_and_to_sent_calls_and_batches()
    {
        // The clock stands still, so the whole test falls within one period of a minute and no
        // count runs out.
        TimeUtil.OverrideDateTimeUtc = new(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc);
        var game = Play();
        var causes = new List<TrackCallDroppedCause>();
        game.Track.BatchedService.OnCallDropped += (_, args) => causes.Add(args.Cause);
        var live = ((TrackPackage)game.Track).BatchedTrackSettings;
        live.FloodTime = TimeSpan.FromMinutes(1);

        live.MaxCallsQueuedBeforeFlood = 3;
        Count(game, 1, 2, 3, 4);
        // Checked without waiting: the fourth call is refused as it is logged.
        Assert.Equal([TrackCallDroppedCause.CallsQueuedMaxFloodControl], causes);
        live.MaxCallsQueuedBeforeFlood = 0;
        live.MaxCallsSentBeforeFlood = 2;
        // Three calls are queued and two may be sent, so 3 is dropped at sending.
        Until(() => Arrived.Count() == 2);
        // The batch with 1 and 2 has already used up this limit, so the one with 5 is dropped as a
        // whole.
        live.MaxBatchesSentBeforeFlood = 1;
        Count(game, 5);
        Until(() => causes.Count == 3);
        Assert.Equal([TrackCallDroppedCause.CallsSentMaxFloodControl, TrackCallDroppedCause.BatchesSentMaxFloodControl], causes.Skip(1));
        Assert.Equal([1, 2], Arrived);
    }

    [Fact]
    public void A_message_is_sent_after_signing_in_with_the_time_and_id_from_when_it_was_logged()
    {
        var then = TimeUtil.CurrentDateTime();
        TimeUtil.OverrideDateTimeUtc = then;
        var game = Begin();
        var run = game.Track.Service.AppLoadId;
        var message = game.Track.Service.LogMessage(null, "c");
        // A message needs the player as its sender, so it has to wait for the sign-in.
        Assert.False(message.IsCompleted);

        TimeUtil.OverrideDateTimeUtc = then.AddHours(1);
        // Time and load id both change before the message is sent, so values taken at sending
        // would differ from the expected ones.
        game.Track.Service.RefreshAppLoadId();
        SignIn(game);
        Await(message).AssertSuccess();
        Until(() => Events.Any(IsMessage));
        var arrived = Events.First(IsMessage);
        Assert.Equal(PlayerOf(game).ToString(), (string?)arrived["fromPlayerId"]);
        Assert.Equal((TimeUtil.DateTimeToTimestamp(then), run?.ToString(CultureInfo.InvariantCulture)), ((long)arrived["clientDeviceTs"]!, (string?)arrived["appLoadId"]));

        static bool IsMessage(JsonNode item) => (string?)item["channel"] == "c";
    }

    [Fact]
    public void A_null_event_is_refused()
    {
        var game = Begin();
        // The exception ends up in the result and does not reach the caller. In a list, by
        // contrast, a null entry is merely skipped.
        var failed = Await(game.Track.Service.LogEvent(null!));
        Assert.Equal((-1, "Exception has been thrown in BatchedTrackService."), (failed.ErrorValue.ErrorCode, failed.ErrorInfo!.Message));
    }

    [Fact]
    public void A_disposed_service_refuses_all_reports()
    {
        var game = Begin();
        // Kept from before the disposal, because the package no longer gives it out afterwards.
        var service = game.Track.BatchedService;
        game.Track.Dispose();
        Assert.Null(game.Track.Service);
        Assert.Equal((TrackCallDroppedCause.ServiceDisposed, "BatchedTrackService is disposed"), Error(Await(service.LogCount("x")).ErrorInfo!));
        // Even an empty list is refused, so the check for disposal comes before any look at the
        // content.
        Assert.Equal((TrackCallDroppedCause.ServiceDisposed, "BatchedTrackService is disposed"), Error(Await(service.LogMulti([])).ErrorInfo!));
        // For events the cause is one level deeper, in the inner error.
        Assert.Equal((TrackEventDroppedCause.ServiceDisposed, "BatchedTrackService is disposed"), Error(Await(service.LogEvents([])).ErrorInfo!.InnerError!));
        Assert.Equal("BatchedTrackService disposed", Await(service.LogBatch([])).ErrorInfo!.Message);
        Assert.Equal((null, null), (service.AppLoadId, service.GetTrackCallFactory()));
        // The one call here that still succeeds after the disposal.
        Await(service.LogIosAdNetworkAttributionRegistration()).AssertSuccess();

        static (object?, string) Error(ErrorInfo error) => (error.Error, error.Message);
    }
}
