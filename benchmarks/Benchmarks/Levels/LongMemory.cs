using System.Diagnostics;
using System.Text;
using Tallowmere.App;
using Tallowmere.Progress.Save;
using Vessel;

namespace Benchmarks.Levels;

/// <summary>A player of whom much is remembered, and what it costs the frame in which they are saved.</summary>
static class LongMemory
{
    public const int Counters = 2000;

    static ContextManager Context => AppManager.singleton.Context;

    /// <summary>A player comes back, and after a second of looking around is saved, on the disk.</summary>
    public static double SaveForTheFirstTime()
    {
        var counters = string.Join(',', Enumerable.Range(0, Counters).Select(static i => FormattableString.Invariant($"\"{Name(i)}\":{i}")));
        var record = Convert.ToBase64String(Encoding.UTF8.GetBytes($"{{\"counters\":{{{counters}}}}}"));
        var folder = Directory.CreateTempSubdirectory("long-memory");
        Preferences.Current = new(Path.Combine(folder.FullName, "preferences.json"));
        Preferences.Current.SetString(ContextManager.BlobKey, $"{{\"data\":\"{record}\"}}");
        var scene = new Scene();
        GameScene.Enter(scene, Preparations.Begin());
        Rehearsal.Compile(typeof(GameScene).Assembly, typeof(Scene).Assembly).Wait();
        for (var i = 0; i < 60; i++) scene.Step(TimeSpan.FromSeconds(1 / 60d));
        var time = Save();
        scene.Dispose();
        folder.Delete(recursive: true);
        return time;
    }

    public static void Fill()
    {
        for (var i = 0; i < Counters; i++) Context.Player!.Counters[Name(i)] = i;
    }

    /// <summary>Gives the milliseconds until the frame can go on, waiting included.</summary>
    public static double Save()
    {
        var start = Stopwatch.GetTimestamp();
        _ = Context.SaveLocalBlobAsync();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    static string Name(int number) => $"stars_of_some_level_{number}";
}
