using BenchmarkDotNet.Attributes;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Benchmarks.Engine;

/// <summary>A screen full of buttons that goes off and comes back, as between two frames. Twice the buttons may take twice as long, not four times.</summary>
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
