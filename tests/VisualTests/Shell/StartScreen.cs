/*
 * Drives the start screen by reporting loading progress by hand, so nothing is really loaded.
 * Completion must follow the progress steps, as it turns the bar into the button. The last steps
 * only change the window's shape.
 */
using Tallowmere.UI.Start;

namespace VisualTests.Shell;

/// <summary>The start screen: the progress of loading, and the button that starts the game.</summary>
public sealed class StartScreen : ShellScene
{
    LoadingController Title => UI.LoadingController!;

    protected override void Build()
    {
        UI.OpenDialog(Title);

        // The float divisor keeps the fraction: 2 / 12f is about .17, where whole numbers would
        // give 0.
        Step("loading starts", () => Title.OnLoadingProgress(2 / 12f, "Data Services"), .3);
        Step("the progress bar burns like a fuse", () => Title.OnLoadingProgress(8 / 12f, "Fetch Varo Data"), 1.2);
        Step("loading is complete", () => Title.OnLoadingProgress(1, "Almost There"), 1);
        Step("the bar becomes a spark", Title.OnLoadingComplete, .15);
        Step("the button grows", () => { }, .2);
        Step("the cat wakes", () => { }, 1);
        Step("in a square window", () => Scene.ScreenSize = new(1000, 1000), .1);
        Step("in a high window", () => Scene.ScreenSize = new(800, 1900), .1);
    }
}
