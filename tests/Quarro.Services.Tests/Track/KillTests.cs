using System.Globalization;
using System.Text.Json.Nodes;
using Quarro.Qdk.Services.Track;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Track;

/// <summary>Two games over one folder, killed again and again while the network fails them.</summary>
public sealed class KillTests : TrackTest
{
    static readonly Fault[] faults =
        [Fault.NoAnswer, Fault.CutOff, Fault.Unheard, Fault.Status(503), Fault.Garbage, Fault.Refused("vesk.auth.Expired")];

    /// <summary>How often twenty games are killed. Set KILLS to 50 to be sure.</summary>
    static readonly int rounds = int.Parse(Environment.GetEnvironmentVariable("KILLS") ?? "1", CultureInfo.InvariantCulture);

    readonly List<string> arrived = [];
    long lastReport;

    [Fact]
    public void Every_event_on_the_disk_arrives_once_whatever_was_killed_and_when()
    {
        for (var round = 0; round < rounds; round++)
        {
            var onDisk = new HashSet<string>();
            for (var pair = 0; pair < 10; pair++)
            {
                foreach (var fault in Random.Shared.GetItems(faults, 8)) Server.Faults.Plan(fault, "track/events");
                Parallel.Invoke(() => Kill($"{round}.{pair}a"), () => Kill($"{round}.{pair}b"));
                onDisk.UnionWith(ReadStored());
                TakeNews();
            }

            Server.Faults.Clear();
            using var survivor = Start(track: KilledGame.Settings(StoragePath));
            SignIn(survivor);
            Until(() =>
            {
                TakeNews();
                return onDisk.IsSubsetOf(arrived);
            });
            Assert.NotEmpty(onDisk);
            Assert.Equal(arrived.Distinct(), arrived);
        }
    }

    /// <summary>Lets a game run for a while that nobody knows before.</summary>
    void Kill(string name)
    {
        using var game = KilledGame.Start(StoragePath, Server.Address, name);
        var last = Random.Shared.Next(300).ToString(CultureInfo.InvariantCulture);
        while (game.StandardOutput.ReadLine() is { } number && number != last) { }
        game.Kill();
        game.WaitForExit();
    }

    void TakeNews()
    {
        var news = Server.Reports("event", lastReport);
        arrived.AddRange(Names(news.Select(static report => JsonNode.Parse(report.Text)!)));
        lastReport = news.LastOrDefault()?.Id ?? lastReport;
    }

    IEnumerable<string> ReadStored()
    {
        var serializer = new TrackJobSerializer(new JsonTrackCallFactory());
        var lines = Directory.GetFiles(StoragePath, "TrackCalls*.txt", SearchOption.AllDirectories).SelectMany(File.ReadLines);
        return Names(lines.Select(line => line.LastIndexOf(',') is >= 0 and var comma ? serializer.Deserialize(line[..comma], line[(comma + 1)..]) : null)
            .OfType<TrackEvent>().Select(static item => JsonNode.Parse($"{{{item.Data}}}")!));
    }

    /// <summary>What tells the events of the games from each other.</summary>
    static IEnumerable<string> Names(IEnumerable<JsonNode> events) => events
        .Where(static item => item["milestone"] is not null || (string?)item["counter"] == "n")
        .Select(static item => $"{item["milestone"]}{item["attribute"]}/{item["value"]}/{item["milestone"] is null}");
}
