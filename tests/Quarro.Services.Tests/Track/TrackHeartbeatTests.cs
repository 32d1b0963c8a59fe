using System.Globalization;
using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

public sealed class TrackHeartbeatTests : TrackTest
{
    static readonly DateTime start = new(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc);

    [Fact]
    public void Reports_are_counted_by_kind_and_told_of_each_minute()
    {
        TimeUtil.OverrideDateTimeUtc = start;
        var game = Begin(change: static settings => settings.InitializeForServer = true);
        SignIn(game);
        for (var i = 0; i < 3; i++) game.Track.Service.LogLevel(i);

        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(60);
        Until(() => Told.Any());
        var first = Told.Single();
        Assert.Equal(("ServerQDKHeartbeatV1.0", "7", "0"), ((string?)first["kingdom"], (string?)first["class"], (string?)first["family"]));
        var counts = ((string)first["genus"]!).Split(';');
        Assert.Equal((33, "14:3", "25:0"), (counts.Length, counts[14], counts[25]));
        Assert.Equal((long)first["value"]!, counts.Sum(static count => int.Parse(count.Split(':')[1], CultureInfo.InvariantCulture)));
        Assert.Equal((game.Track.Service.AppLoadId?.ToString(CultureInfo.InvariantCulture), TimeUtil.CurrentTimestamp()), ((string?)first["attribute"], (long)first["phylum"]!));

        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(120);
        Until(() => Told.Count() == 2);
        Assert.Equal(("1", 1), ((string?)Told.Last()["family"], (int)Told.Last()["value"]!));   // the first of these was a count, too
    }

    [Fact]
    public void It_rests_while_nothing_can_be_sent_and_one_player_in_a_thousand_has_it()
    {
        var game = Begin();
        var heartbeat = (TrackHeartbeat)((TrackPackage)game.Track).TrackHeartbeat;
        Assert.Equal(1000, heartbeat.SampleRate);
        Count(game, 1);
        Until(() => heartbeat.JobScheduler!.State == PeriodicJobSchedulerState.Stopped);
        SignIn(game);
        Until(() => heartbeat.JobScheduler!.State == PeriodicJobSchedulerState.Running);
    }

    IEnumerable<JsonNode> Told => Events.Where(static item => (string?)item["counter"] == TrackServiceConstants.ImplementationTag);
}
