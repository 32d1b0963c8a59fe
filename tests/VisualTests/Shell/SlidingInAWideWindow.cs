using System.Numerics;
using Tallowmere.UI.Elements;

namespace VisualTests.Shell;

/// <summary>A screen slides out of a window that is wider than the canvas. No part of it may stay at the edge.</summary>
public sealed class SlidingInAWideWindow : ShellScene
{
    protected override void Build()
    {
        Scene.ScreenSize = new(1600, 900);
        UI.OpenDialog(UI.LoadingController);
        UI.LoadingController!.OnLoadingComplete();

        Step("the title", () => { }, 1.5);
        Step("sliding out", () => UI.Slide(UI.LoadingController, UIManager.AnchorPositions.LEFT), .375);
        Step("out of the window", () => { }, .36);
        Step("closed", () => Assert.False(UI.LoadingController.IsOpen), .1);
        Step("open again", () =>
        {
            UI.OpenDialog(UI.LoadingController);
            var middle = UI.LoadingController.Transform.Position;
            Assert.Equal(Vector2.Zero, new(middle.X, middle.Y));
        }, .5);
    }
}
