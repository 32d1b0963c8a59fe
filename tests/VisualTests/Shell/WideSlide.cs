using System.Numerics;
using Tallowmere.UI.Elements;

namespace VisualTests.Shell;

/// <summary>In a window wider than the canvas a screen takes all of itself along, and nothing stays at the edge.</summary>
public sealed class WideSlide : ShellScene
{
    protected override void Build()
    {
        Scene.ScreenSize = new(1600, 900);
        UI.OpenDialog(UI.LoadingController);
        UI.LoadingController!.OnLoadingComplete();

        Step("the title", () => { }, 1.5);
        Step("it leaves", () => UI.Slide(UI.LoadingController, UIManager.AnchorPositions.LEFT), .375);
        Step("it is gone", () => { }, .36);
        Step("and closed", () => Assert.False(UI.LoadingController.IsOpen), .1);
        Step("it comes back", () =>
        {
            UI.OpenDialog(UI.LoadingController);
            var middle = UI.LoadingController.Transform.Position;
            Assert.Equal(Vector2.Zero, new(middle.X, middle.Y));
        }, .5);
    }
}
