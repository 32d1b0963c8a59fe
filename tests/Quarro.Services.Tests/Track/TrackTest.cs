using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Track;

/// <summary>Games that report to one back end, from one start to the next. Their batches leave with the next frame.</summary>
public abstract class TrackTest : SignInTest
{
    /// <summary>Where events wait.</summary>
    protected string StoragePath { get; } = Directory.CreateTempSubdirectory("track").FullName;

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(StoragePath, recursive: true);
    }

    protected static BatcherSettings Queue(int most = 2000, int batch = 1000, int retries = 0) => new(most, 1, batch, 0, retries);

    /// <summary>Starts the game, in which nobody is signed in yet.</summary>
    private protected Install Begin(PreferencesBase? preferences = null, BatcherSettings? normal = null, Action<TrackSettings.Builder>? change = null)
    {
        var settings = new TrackSettings.Builder { StoragePath = StoragePath, AppVersion = "1.4.0" };
        settings.BatchedTrackSettings!.NormalPrioritySettings = normal ?? Queue();
        settings.BatchedTrackSettings.HighPrioritySettings = Queue(retries: 5);
        settings.BatchedTrackSettings.FloodTime = default;
        change?.Invoke(settings);
        return Start(preferences, track: settings.Build());
    }

    /// <summary>Starts the game for a new player, and lets it report what it reports then.</summary>
    private protected Install Play(PreferencesBase? preferences = null)
    {
        const int firstReports = 21;   // on the game and the device, and the two steps of signing in
        var game = Begin(preferences);
        ((TrackPackage)game.Track).TrackHeartbeat.Dispose();   // one player in a thousand would report more than the others
        var sent = 0;
        game.Track.BatchedService.OnAfterSent += (_, args) => sent += args.TrackCalls.Count() + args.TrackEvents.Count();
        SignIn(game);
        Until(() => sent == firstReports);
        return game;
    }

    private protected static void Count(Install game, params IEnumerable<int> numbers)
    {
        foreach (var number in numbers) game.Track.Service.LogCount("n", number).Result.AssertSuccess();
    }

    /// <summary>The values of the counts that will not be sent in this run.</summary>
    private protected static List<int> Dropped(Install game)
    {
        var dropped = new List<int>();
        game.Track.BatchedService.OnCallDropped += (_, args) => dropped.AddRange(Values([JsonNode.Parse($"{{{args.DroppedCall!.SerializeData()}}}")!]));
        return dropped;
    }

    /// <summary>What the back end has.</summary>
    protected IEnumerable<JsonNode> Events => Server.Reports("event").Select(static report => JsonNode.Parse(report.Text)!);

    protected IEnumerable<int> Arrived => Values(Events);

    /// <summary>The values of the counts that a test has made itself.</summary>
    static IEnumerable<int> Values(IEnumerable<JsonNode> events) => events.Where(static item => (string?)item["counter"] == "n").Select(static item => (int)item["value"]!);
}
