using System.Globalization;
using System.Text.Json.Nodes;
using Quarro.Qdk.Services.Track;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Track;

/// <summary>Kills games again and again, two at a time with the same folder, while their requests fail.</summary>
public sealed class KillTests : TrackTest
{
    static readonly Fault[] faults =
        [Fault.NoAnswer, Fault.CutOff, Fault.NotProcessed, Fault.Status(503), Fault.Garbage, Fault.Refused("vesk.auth.Expired")];

    /// <summary>The number of rounds, in each of which twenty games are killed. Set the environment variable KILLS to 50 for a thorough test.</summary>
    static readonly int rounds = int.Parse(Environment.GetEnvironmentVariable("KILLS") ?? "1", CultureInfo.InvariantCulture);

    readonly List<string> arrived = [];
    long lastReport;

    [Fact]
    public void Every_stored_event_arrives_once_although_the_games_were_killed_at_random_times()
    {
        for (var round = 0; round < rounds; round++)
        {
            var onDisk = new HashSet<string>();
            for (var pair = 0; pair < 10; pair++)
            {
                foreach (var fault in Random.Shared.GetItems(faults, 8)) Server.Faults.Plan(fault, "track/events");
                Parallel.Invoke(() => Kill($"{round}.{pair}a"), () => Kill($"{round}.{pair}b"));
                onDisk.UnionWith(ReadStored());
                ReadNewReports();
            }

            Server.Faults.Clear();
            using var survivor = Start(track: KilledGame.Settings(StoragePath));
            SignIn(survivor);
            Until(() =>
            {
                ReadNewReports();
                return onDisk.IsSubsetOf(arrived);
            });
            Assert.NotEmpty(onDisk);
            Assert.Equal(arrived.Distinct(), arrived);
        }
    }

    /// <summary>Starts a game and kills it after a random time.</summary>
    void Kill(string name)
    {
        using var game = KilledGame.Start(StoragePath, Server.Address, name);
        var last = Random.Shared.Next(300).ToString(CultureInfo.InvariantCulture);
        while (game.StandardOutput.ReadLine() is { } number && number != last) { }
        game.Kill();
        game.WaitForExit();
    }

    /// <summary>Adds the events that the back end has received since the previous call to the list.</summary>
    void ReadNewReports()
    {
        var reports = Server.Reports("event", lastReport);
        arrived.AddRange(Names(reports.Select(static report => JsonNode.Parse(report.Text)!)));
        lastReport = reports.LastOrDefault()?.Id ?? lastReport;
    }

    /// <summary>Returns the names of the events in the files of the games.</summary>
    IEnumerable<string> ReadStored()
    {
        var serializer = new TrackJobSerializer(new JsonTrackCallFactory());
        var lines = Directory.GetFiles(StoragePath, "TrackCalls*.txt", SearchOption.AllDirectories).SelectMany(File.ReadLines);
        return Names(lines.Select(line => line.LastIndexOf(',') is >= 0 and var comma ? serializer.Deserialize(line[..comma], line[(comma + 1)..]) : null)
            .OfType<TrackEvent>().Select(static item => JsonNode.Parse($"{{{item.Data}}}")!));
    }

    /// <summary>Returns a unique name for each event that the games have logged.</summary>
    static IEnumerable<string> Names(IEnumerable<JsonNode> events) => events
        .Where(static item => item["milestone"] is not null || (string?)item["counter"] == "n")
        .Select(static item => $"{item["milestone"]}{item["attribute"]}/{item["value"]}/{item["milestone"] is null}");
}
