using System.Numerics;
using BenchmarkDotNet.Attributes;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;

namespace Benchmarks.App;

/// <summary>
/// A frame of a level, updated and drawn in memory, while the icons of rewards fly to their counters. With 50 flying icons, the median may be at most
/// twice that without any.
/// </summary>
[MedianColumn, MemoryDiagnoser]
public class RewardFlight
{
    const int Width = 1080, Height = 1920;

    /// <summary>The number of frames in which an icon flies: four seconds.</summary>
    const int FlightFrames = 240;

    /// <summary>The number of items. An icon of each starts at the same time.</summary>
    const int Items = 2;

    readonly SKSurface surface = SKSurface.Create(new SKImageInfo(Width, Height));
    readonly Scene scene = new();
    AppManager app = null!;
    ItemAmount[][] rewards = [];
    int frame;

    [Params(0, 50)]
    public int Flying { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        Preferences.Current = new();
        app = GameScene.Enter(scene);
        app.TryStartLevel(Levelset.GetLevelByName(GameEventManager.GetEventList()[0].levelList![1])!);
        rewards = [.. new[] { "e_item_coin", "e_item_gem" }.Select(static id => new ItemAmount[] { new(ModelDatabase.GetModel<Item>(id), 1) })];
        for (var i = 0; i < 2 * FlightFrames; i++) Frame();
        app.UIManager.Hud!.SetHudVisibility(HudVisibilityOptions.Top);
        for (var i = 0; i < 2 * FlightFrames; i++) Frame();
    }

    [Benchmark]
    public void Frame()
    {
        if (Flying > 0 && frame++ % (FlightFrames * Items / Flying) == 0)
            foreach (var reward in rewards) app.CollectibleManager.PopItemsRandom(reward, Vector3.Zero, 0);
        scene.Step(TimeSpan.FromSeconds(1 / 60d));
        scene.Draw(surface.Canvas, Width, Height);
    }
}
