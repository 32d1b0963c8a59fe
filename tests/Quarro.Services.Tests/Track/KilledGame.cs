using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;
using Vessel;

namespace Quarro.Services.Tests.Track;

/// <summary>A game in its own process, which signs in, logs increasing numbers to both queues, and prints them. It runs until it is killed.</summary>
sealed class KilledGame : EngineTest
{
    /// <summary>Settings with small and frequent batches, so that some are always being sent, and without flood limits.</summary>
    public static TrackSettings Settings(string folder)
    {
        var settings = new TrackSettings.Builder { StoragePath = folder };
        settings.BatchedTrackSettings = new(
            new(maxQueuedJobs: 100_000, maxConcurrentBatches: 1, maxBatchSize: 25, interval: 0.01f, maxRetries: 0),
            new(maxQueuedJobs: 100_000, maxConcurrentBatches: 1, maxBatchSize: 25, interval: 0.01f, maxRetries: 5), 0, 0, 0, default);
        return settings.Build()!;
    }

    public static Process Start(string folder, Uri services, string name)
    {
        var program = Path.ChangeExtension(typeof(KilledGame).Assembly.Location, OperatingSystem.IsWindows() ? ".exe" : null);
        var start = new ProcessStartInfo(program, [nameof(KilledGame), folder, services.ToString(), name]) { RedirectStandardOutput = true };
        start.Environment["TMPDIR"] = start.Environment["TMP"] = folder;   // its temporary files are deleted with the folder
        return Process.Start(start)!;
    }

    [DoesNotReturn]
    public static void Run(string folder, Uri services, string name)
    {
        Config.Current = new([]);
        Preferences.Current = new(Path.Combine(folder, "preferences.json"));
        using var engine = new KilledGame();
        using var game = new Install(services, engine.Dispatcher, new VesselPreferences(), timeout: 0.3, track: Settings(folder));
        var login = game.Flow.Login(true);
        for (var number = 0; ; number++)
        {
            game.Track.Service.LogCount("n", number, attribute: name);
            game.Track.Service.LogMilestone(name, number.ToString(CultureInfo.InvariantCulture));
            Console.WriteLine(number);
            engine.Frames(1, seconds: 0.001);
            Thread.Sleep(1);   // time for sending batches and receiving answers
            if (login.IsCompleted && login is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) login = game.Flow.Login(true);
        }
    }
}
