using BenchmarkDotNet.Attributes;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Benchmarks.Engine;

/// <summary>Deactivates and activates a screen with many buttons between two frames. The time may only grow in proportion to the number of buttons.</summary>
public class ScreenSwitch
{
    readonly Scene scene = new();
    SceneObject screen = null!;

    [Params(1000, 2000, 4000)]
    public int Buttons { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        screen = scene.Create("screen");
        for (var i = 0; i < Buttons; i++)
        {
            var button = new SceneObject("button", screen);
            button.Add<Picture>();
            button.Add<Button>();
        }
        scene.Step(TimeSpan.FromSeconds(1 / 60d));
    }

    [Benchmark]
    public void OffAndOn()
    {
        screen.SetActive(false);
        screen.SetActive(true);
        scene.Step(TimeSpan.Zero);
    }
}
