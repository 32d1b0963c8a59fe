using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;
using Vessel;

namespace Quarro.Services.Tests.Track;

/// <summary>A game that signs in and reports numbers to both queues, and prints how far it is. It never ends by itself.</summary>
sealed class KilledGame : EngineTest
{
    /// <summary>Batches are small and quick, so that there is always something on its way; and nothing is ever too much.</summary>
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
        start.Environment["TMPDIR"] = start.Environment["TMP"] = folder;   // what it leaves behind goes with the folder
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
            Thread.Sleep(1);   // a frame takes its time, in which batches leave and answers come
            if (login.IsCompleted && login is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) login = game.Flow.Login(true);
        }
    }
}
