using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Vessel;

namespace Benchmarks.Levels;

/// <summary>
/// Scrolls a map of 200 rows from end to end, drawn in memory. 99 % of its frames are there within the time that those of a busy minute of play
/// take in the same run; scrolling makes no new tiles, and a map at rest allocates nothing. <c>-- map-scroll</c>
/// </summary>
static class MapScroll
{
    const int Width = 1080, Height = 1920, Rows = 200, Frames = 1200, Rest = 600;

    public static void Compare()
    {
        var busy = BusyMinute.Replay().Most;
        Scene.Current.Dispose();
        using var scene = new Scene { ScreenSize = new(Width, Height) };
        Preferences.Current = new();
        var map = Open(scene);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        Scroll();   // whatever is made once is made now
        var tiles = CountTiles(map);
        var milliseconds = Scroll();
        Array.Sort(milliseconds);
        Console.WriteLine(FormattableString.Invariant(
            $"Scrolling {map.sizeY} rows: half of the frames within {milliseconds[Frames / 2]:0.0} ms, 99% within {milliseconds[Frames * 99 / 100]:0.0} ms (a busy minute: {busy:0.0} ms); {CountTiles(map) - tiles} new tiles"));

        for (var i = 0; i < Rest; i++) Show();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Rest; i++) Show();
        Console.WriteLine(FormattableString.Invariant($"{Rest} frames at rest allocated {GC.GetAllocatedBytesForCurrentThread() - before} bytes"));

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
        for (var i = 0; i < Rows * 2 / 5; i++)   // as many as that takes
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
