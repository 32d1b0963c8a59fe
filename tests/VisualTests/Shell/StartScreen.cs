using Tallowmere.UI.Start;

namespace VisualTests.Shell;

/// <summary>From the title to the button that begins the game.</summary>
public sealed class StartScreen : ShellScene
{
    LoadingController Title => UI.LoadingController!;

    protected override void Build()
    {
        UI.OpenDialog(Title);

        Step("it begins", () => Title.OnLoadingProgress(2 / 12f, "Data Services"), .3);
        Step("the fuse burns", () => Title.OnLoadingProgress(8 / 12f, "Fetch Varo Data"), 1.2);
        Step("almost there", () => Title.OnLoadingProgress(1, "Almost There"), 1);
        Step("the bar becomes a spark", Title.OnLoadingComplete, .15);
        Step("the button grows", () => { }, .2);
        Step("the cat wakes", () => { }, 1);
        Step("in a square window", () => Scene.ScreenSize = new(1000, 1000), .1);
        Step("in a high one", () => Scene.ScreenSize = new(800, 1900), .1);
    }
}
