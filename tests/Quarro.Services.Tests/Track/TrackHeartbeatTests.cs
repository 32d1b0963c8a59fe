/*
 * Checks the heartbeat, a count sent periodically that reports how many track calls of each kind
 * were logged since the one before. The first test replaces the clock, moves it on by a minute at
 * a time and reads the heartbeats that reach the back end. The second looks at the scheduler
 * inside the track package, which must stop without a signed-in player and start again after
 * signing in.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

public sealed class TrackHeartbeatTests : TrackTest
{
    static readonly DateTime start = new(2026, 12, 1, 0, 0, 0, DateTimeKind.Utc);

    [Fact]
    public void The_heartbeat_reports_each_minute_how_many_calls_of_each_kind_were_logged()
    {
        // Set before the game begins, so that its first minute is counted from this time.
        TimeUtil.OverrideDateTimeUtc = start;
        var game = Begin(change: static settings => settings.InitializeForServer = true);
        SignIn(game);
        for (var i = 0; i < 3; i++) game.Track.Service.LogLevel(i);

        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(60);
        // Sending goes on in the background, so the test waits for the arrival. Single then fails
        // if one minute has produced more than one heartbeat.
        Until(() => Heartbeats.Any());
        var first = Heartbeats.Single();
        Assert.Equal(("ServerQDKHeartbeatV1.0", "7", "0"), ((string?)first["kingdom"], (string?)first["class"], (string?)first["family"]));
        // The genus holds the counts as pairs of kind and number, separated by semicolons. The
        // three levels logged above appear as "14:3", and kinds without calls are listed with 0.
        // The value of the heartbeat is the sum of these numbers.
        var counts = ((string)first["genus"]!).Split(';');
        Assert.Equal((33, "14:3", "25:0"), (counts.Length, counts[14], counts[25]));
        Assert.Equal((long)first["value"]!, counts.Sum(static count => int.Parse(count.Split(':')[1], CultureInfo.InvariantCulture)));
        Assert.Equal((game.Track.Service.AppLoadId?.ToString(CultureInfo.InvariantCulture), TimeUtil.CurrentTimestamp()), ((string?)first["attribute"], (long)first["phylum"]!));

        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(120);
        Until(() => Heartbeats.Count() == 2);
        // The family numbers the heartbeats from 0. The counts start again after each one, or the
        // value would include the first minute's calls.
        Assert.Equal(("1", 1), ((string?)Heartbeats.Last()["family"], (int)Heartbeats.Last()["value"]!));   // the first heartbeat was a count, too
    }

    [Fact]
    public void The_heartbeat_stops_while_no_player_is_signed_in_and_is_sampled_for_one_player_in_a_thousand()
    {
        var game = Begin();
        var heartbeat = (TrackHeartbeat)((TrackPackage)game.Track).TrackHeartbeat;
        Assert.Equal(1000, heartbeat.SampleRate);
        Count(game, 1);
        Until(() => heartbeat.JobScheduler!.State == PeriodicJobSchedulerState.Stopped);
        SignIn(game);
        Until(() => heartbeat.JobScheduler!.State == PeriodicJobSchedulerState.Running);
    }

    /// <summary>
    /// Evaluated anew on each access, so that a waiting condition sees heartbeats that arrive
    /// later.
    /// </summary>
    IEnumerable<JsonNode> Heartbeats => Events.Where(static item => (string?)item["counter"] == TrackServiceConstants.ImplementationTag);
}
