using Quarro.Core.Net;
using Quarro.Core.Util;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Track;

public sealed class BatchedTrackServiceTests : TrackTest
{
    [Theory]
    [InlineData(1500)]
    [InlineData(2600)]   // more than a queue holds
    public void What_was_logged_offline_arrives_once_or_was_told_as_dropped(int count)
    {
        var preferences = new InMemoryPreferences();
        var first = Begin(preferences);
        var dropped = Dropped(first);
        Count(first, Enumerable.Range(0, count));
        first.Dispose();

        var second = Begin(preferences);
        var droppedLater = Dropped(second);
        SignIn(second);
        Until(() => Arrived.LastOrDefault() == count - 1);
        Assert.Equal(Enumerable.Range(0, count), dropped.Concat(droppedLater).Concat(Arrived));
    }

    public static TheoryData<string> Faults => ["no answer", "cut off", "unheard", "503", "garbage", "expired"];

    [Theory, MemberData(nameof(Faults))]
    public void Whatever_becomes_of_a_request_its_events_arrive_once(string fault)
    {
        var preferences = new InMemoryPreferences();
        var game = Begin(preferences, timeout: 0.5);
        SignIn(game);
        Until(() => Events.Any());
        Server.Faults.Plan(fault switch
        {
            "no answer" => Fault.NoAnswer,
            "cut off" => Fault.CutOff,
            "unheard" => Fault.Unheard,
            "503" => Fault.Status(503),
            "garbage" => Fault.Garbage,
            _ => Fault.Refused("vesk.auth.Expired"),
        }, "track/events", times: 2);
        var flushes = 0;
        game.Track.BatchedService!.OnBatchFlush += (_, _) => flushes++;
        Count(game, 1, 2);
        game.Track.Service!.LogLevel(7);
        Until(() => flushes >= 2);
        Await(game.Client.RequestString("builds", WebMethod.Get));   // the device may count as offline until something arrives
        Count(game, 3);   // ends the file of the first batch
        Until(() => Arrived.Contains(3));
        game.Dispose();

        var later = Begin(preferences);
        SignIn(later);
        Until(() => Arrived.Count() >= 3 && Events.Any(static item => item["level"] is not null));
        Assert.Equal([1, 2, 3], Arrived.Order());
        Assert.Single(Events, static item => item["level"] is not null);
    }
}
