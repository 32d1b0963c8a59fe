using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Vessel;

namespace Benchmarks.Levels;

/// <summary>
/// Scrolls a map of 200 rows from end to end, drawn in memory. The 99th percentile of its frame times may be at most that of <see cref="BusyMinute"/>,
/// which is replayed first. Scrolling may not create tiles, and a map at rest may not allocate. <c>-- map-scroll</c>
/// </summary>
static class MapScroll
{
    const int Width = 1080, Height = 1920;
    const int Rows = 200;
    const int Frames = 1200;      // in which the map is scrolled up and down again
    const int RestFrames = 600;   // frames without input, in which nothing may be allocated

    public static void Compare()
    {
        var busy = BusyMinute.Replay().Percentile99;
        Scene.Current.Dispose();
        using var scene = new Scene { ScreenSize = new(Width, Height) };
        Preferences.Current = new();
        var map = Open(scene);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        Scroll();   // not measured: creates everything that is created only once
        var tiles = CountTiles(map);
        var milliseconds = Scroll();
        Array.Sort(milliseconds);
        Console.WriteLine(FormattableString.Invariant(
            $"Scrolling {map.sizeY} rows: median frame {milliseconds[Frames / 2]:0.0} ms, 99% within {milliseconds[Frames * 99 / 100]:0.0} ms (in the busy minute: {busy:0.0} ms); {CountTiles(map) - tiles} tiles were created"));

        for (var i = 0; i < RestFrames; i++) Show();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < RestFrames; i++) Show();
        Console.WriteLine(FormattableString.Invariant($"{RestFrames} frames at rest allocated {GC.GetAllocatedBytesForCurrentThread() - before} bytes"));

        double[] Scroll()
        {
            var times = new double[Frames];
            for (var frame = 0; frame < Frames; frame++)
            {
                map.ScrollRect!.Position = 1 - Math.Abs(2f * frame / Frames - 1);   // up and down again
                times[frame] = Show();
            }
            return times;
        }

        double Show()
        {
            var start = BusyMinute.OwnTime();
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
            scene.Draw(surface.Canvas, Width, Height);
            return (BusyMinute.OwnTime() - start).TotalMilliseconds;
        }
    }

    static NodeMapGenerator Open(Scene scene)
    {
        var app = GameScene.Enter(scene);
        var chapter = new GameEvent { eTID = "long_chapter", randomSeed = 7, nodeMap = GameEventManager.GetEventByETID("e_event_tallowmere")!.nodeMap };
        for (var i = 0; i < Rows * 2 / 5; i++)   // the map has five rows for two levels
        {
            Levelset.AddLevel(new() { eTID = $"long_{i}" });
            chapter.addLevel($"long_{i}");
        }
        app.StartGame(chapter, null);
        for (var i = 0; i < 200; i++) scene.Step(TimeSpan.FromSeconds(1 / 60d));
        return app.UIManager.LevelMenuController!.Object.GetBelow<NodeMapGenerator>()!;
    }

    static int CountTiles(NodeMapGenerator map) => map.Object.GetAllBelow<NodeMapBaseNodeController>().Count;
}
