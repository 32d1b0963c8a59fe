using System.Numerics;
using BenchmarkDotNet.Attributes;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Vessel;

namespace Benchmarks.App;

/// <summary>
/// A frame of the head-up display over the town, stepped and drawn in memory, while rewards fly to it. With 50 in the air the median is at most
/// twice that without any, where nothing is allocated.
/// </summary>
[MemoryDiagnoser]
public class RewardFlight
{
    const int Width = 1080, Height = 1920;

    readonly SKSurface surface = SKSurface.Create(new SKImageInfo(Width, Height));
    readonly Scene scene = new();
    AppManager app = null!;
    ItemAmount[][] rewards = [];

    [Params(0, 50)]
    public int Flying { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        Preferences.Current = new();
        app = GameScene.Enter(scene);
        app.UIManager!.Hud!.SetHudVisibility(Tallowmere.UI.Elements.HudVisibilityOptions.Top);
        rewards = [.. new[] { "e_item_coin", "e_item_gem" }.Select(static id => new ItemAmount[] { new(ModelDatabase.GetModel<Item>(id), 1) })];
        for (var i = 0; i < 600; i++) Frame();
    }

    [Benchmark]
    public void Frame()
    {
        // One for each that has landed: so there are some in every part of their way.
        foreach (var reward in rewards)
            if (app.CollectibleManager!.GetAmount(reward[0].Item!.Name) < Flying / rewards.Length) app.CollectibleManager.PopItemsRandom(reward, Vector3.Zero, 0);
        scene.Step(TimeSpan.FromSeconds(1 / 60d));
        scene.Draw(surface.Canvas, Width, Height);
    }
}
