using System.Diagnostics;
using System.Text;
using Tallowmere.App;
using Tallowmere.Progress.Save;
using Vessel;

namespace Benchmarks.Levels;

/// <summary>Measures how long saving a player with many counters holds up a frame.</summary>
static class PlayerSaves
{
    public const int Counters = 2000;

    static ContextManager Context => AppManager.singleton.Context;

    /// <summary>Starts the game with such a player, saves them for the first time one second later, to a file, and returns the milliseconds that this took.</summary>
    public static double SaveForTheFirstTime()
    {
        var counters = string.Join(',', Enumerable.Range(0, Counters).Select(static i => FormattableString.Invariant($"\"{CounterName(i)}\":{i}")));
        var record = Convert.ToBase64String(Encoding.UTF8.GetBytes($"{{\"counters\":{{{counters}}}}}"));
        var folder = Directory.CreateTempSubdirectory("long-memory");
        Preferences.Current = new(Path.Combine(folder.FullName, "preferences.json"));
        Preferences.Current.SetString(ContextManager.BlobKey, $"{{\"data\":\"{record}\"}}");
        var scene = new Scene();
        GameScene.Enter(scene, Preparations.Begin());
        Precompiler.Compile(typeof(GameScene).Assembly, typeof(Scene).Assembly).Wait();
        for (var i = 0; i < 60; i++) scene.Step(TimeSpan.FromSeconds(1 / 60d));
        var time = Save();
        scene.Dispose();
        folder.Delete(recursive: true);
        return time;
    }

    /// <summary>Adds the counters to the current player.</summary>
    public static void Fill()
    {
        for (var i = 0; i < Counters; i++) Context.Player!.Counters[CounterName(i)] = i;
    }

    /// <summary>Saves the player, and returns the milliseconds until the frame can continue; the file is written on another thread.</summary>
    public static double Save()
    {
        var start = Stopwatch.GetTimestamp();
        _ = Context.SaveLocalBlobAsync();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    static string CounterName(int number) => $"stars_of_some_level_{number}";
}
