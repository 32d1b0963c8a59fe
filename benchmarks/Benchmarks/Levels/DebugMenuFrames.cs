/*
 * Prints how many milliseconds the open menu adds to a median frame, beside the median of the busy
 * minute. The busy minute is replayed first and its scene disposed, then a new scene is begun and
 * filled with counters. Median is taken once with the menu closed and once on the counters page,
 * which Press reaches. Every frame goes through Show, so both medians time the same work on one
 * scene and surface.
 */
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.DebugMenu;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Immediate;

namespace Benchmarks.Levels;

/// <summary>
/// Measures how much time the developers' menu adds to a frame of a level while it shows a page of 2,000 counters. That may be at most the median frame time
/// of <see cref="BusyMinute"/>, which is replayed first. <c>-- debug-menu</c>
/// </summary>
static class DebugMenuFrames
{
    const int Width = 1080, Height = 1920;
    const int Counters = 2000;
    const int Frames = 600;

    public static void Compare()
    {
        var busy = BusyMinute.Replay().Median;
        Scene.Current.Dispose();
        AppConfig.HasDebugMenu = true;
        using var scene = BusyMinute.Begin();
        for (var i = 0; i < Counters; i++) GameState.GetGameState().setCounter($"system.counter_of_some_level_{i}", i);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        var menu = AppManager.singleton.DebugMenu;
        var closed = Median();
        menu.DebugMenuShowing = true;
        Show();
        Press("Counters");
        var open = Median();
        Console.WriteLine(FormattableString.Invariant(
            $"The menu with {Counters} counters adds {open - closed:0.0} ms to a frame of {closed:0.0} ms; it may add the median frame time of the busy minute, {busy:0.0} ms"));

        void Press(string label)
        {
            var view = scene.Find<GuiView>()!;
            // Find must give a place for the label before it can be pressed. The label has to be
            // reachable by scrolling, because nothing else ends this loop.
            while (view.Find(label) is null)
            {
                scene.Input.MovePointer(new(Width / 2f, Height / 2f));
                scene.Input.Scroll(new(0, -5));
                Show();
            }
            scene.Input.PressPointer(view.Find(label)!.Value);
            scene.Input.ReleasePointer(view.Find(label)!.Value);
            Show();
        }

        double Median()
        {
            // One second of unmeasured frames, so that what happens just after the menu opens
            // stays out of the median.
            for (var i = 0; i < 60; i++) Show();
            var milliseconds = new double[Frames];
            for (var i = 0; i < Frames; i++) milliseconds[i] = Show();
            Array.Sort(milliseconds);
            // With 600 sorted times this is index 300, the upper of the two middle values.
            return milliseconds[Frames / 2];
        }

        double Show()
        {
            var start = BusyMinute.OwnTime();
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
            scene.Draw(surface.Canvas, Width, Height);
            return (BusyMinute.OwnTime() - start).TotalMilliseconds;
        }
    }
}
