using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Track;

/// <summary>Base class of tests of the track package. The game can be restarted with the same back end and folder. Batches are sent in the next frame.</summary>
public abstract class TrackTest : SignInTest
{
    /// <summary>The folder in which events are stored until they are sent.</summary>
    protected string StoragePath { get; } = Directory.CreateTempSubdirectory("track").FullName;

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(StoragePath, recursive: true);
    }

    protected static BatcherSettings Queue(int most = 2000, int batch = 1000, int retries = 0) => new(most, 1, batch, 0, retries);

    /// <summary>Starts the game without signing in.</summary>
    private protected Install Begin(PreferencesBase? preferences = null, BatcherSettings? normal = null, Action<TrackSettings.Builder>? change = null)
    {
        var settings = new TrackSettings.Builder { StoragePath = StoragePath, AppVersion = "1.4.0" };
        settings.BatchedTrackSettings!.NormalPrioritySettings = normal ?? Queue();
        settings.BatchedTrackSettings.HighPrioritySettings = Queue(retries: 5);
        settings.BatchedTrackSettings.FloodTime = default;
        change?.Invoke(settings);
        return Start(preferences, track: settings.Build());
    }

    /// <summary>Starts the game, signs in, and waits until the reports that every start causes are sent.</summary>
    private protected Install Play(PreferencesBase? preferences = null)
    {
        const int firstReports = 21;   // about the game and the device, and two about signing in
        var game = Begin(preferences);
        ((TrackPackage)game.Track).TrackHeartbeat.Dispose();   // otherwise the number of reports would be higher for one player in a thousand
        var sent = 0;
        game.Track.BatchedService.OnAfterSent += (_, args) => sent += args.TrackCalls.Count() + args.TrackEvents.Count();
        SignIn(game);
        Until(() => sent == firstReports);
        return game;
    }

    /// <summary>Logs a count for each number.</summary>
    private protected static void Count(Install game, params IEnumerable<int> numbers)
    {
        foreach (var number in numbers) game.Track.Service.LogCount("n", number).Result.AssertSuccess();
    }

    /// <summary>Returns a list to which the values of dropped counts will be added.</summary>
    private protected static List<int> Dropped(Install game)
    {
        var dropped = new List<int>();
        game.Track.BatchedService.OnCallDropped += (_, args) => dropped.AddRange(Values([JsonNode.Parse($"{{{args.DroppedCall!.SerializeData()}}}")!]));
        return dropped;
    }

    /// <summary>The events that the back end has received.</summary>
    protected IEnumerable<JsonNode> Events => Server.Reports("event").Select(static report => JsonNode.Parse(report.Text)!);

    /// <summary>The numbers from <see cref="Count"/> that the back end has received.</summary>
    protected IEnumerable<int> Arrived => Values(Events);

    /// <summary>Returns the numbers from <see cref="Count"/> among the events.</summary>
    static IEnumerable<int> Values(IEnumerable<JsonNode> events) => events.Where(static item => (string?)item["counter"] == "n").Select(static item => (int)item["value"]!);
}
