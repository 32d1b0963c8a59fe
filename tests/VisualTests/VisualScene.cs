using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace VisualTests;

/// <summary>
/// Shows one thing that players see, and what can happen to it, in named steps. A person clicks through the steps in a
/// window; <c>dotnet test</c> runs the same steps and keeps a picture of each.
/// </summary>
public abstract class VisualScene
{
    readonly List<VisualStep> steps = [];

    public IReadOnlyList<VisualStep> Steps => steps;

    protected Scene Scene { get; private set; } = null!;

    /// <summary>The canvas on which the scene is built.</summary>
    protected SceneObject Screen { get; set; } = null!;

    /// <summary>Builds what the steps act on, and names them with <see cref="Step"/>.</summary>
    protected abstract void Build();

    /// <summary>What stands behind everything; the town unless a scene wants another.</summary>
    protected virtual Sprite? Backdrop => Town.High;

    /// <param name="name">What happens, in a few words.</param>
    /// <param name="action">Makes it happen; it may check what came of the steps before.</param>
    /// <param name="seconds">How long it takes until the picture is worth keeping.</param>
    protected void Step(string name, Action action, double seconds = 0) => steps.Add(new(name, action, seconds));

    /// <summary>Fills a new scene.</summary>
    public void Open(Scene scene)
    {
        Scene = scene;
        TimeStamp.Clock = new SceneTime(scene);
        steps.Clear();
        Furnish();
        Build();
    }

    /// <summary>Puts up the camera, the canvas and the backdrop.</summary>
    protected virtual void Furnish()
    {
        Scene.Create("Camera").Add<Camera>();
        var canvas = Canvas.Make("Canvas");
        Screen = canvas.Object;
        if (Backdrop is { } backdrop)
        {
            var ground = new SceneObject("Backdrop", Screen);
            ground.Add<Picture>(p => p.Sprite = backdrop);
            ground.Add<FillsView>();
        }
        Scene.Add(Screen);
    }

    // ---- Short words for building ----

    /// <summary>An object on the screen, by the place of its middle from the middle of the screen.</summary>
    protected SceneObject Box(string name, float x, float y, float width, float height, SceneObject? parent = null)
    {
        var box = new SceneObject(name, parent ?? Screen);
        box.Transform.Size = new(width, height);
        box.Transform.AnchoredPosition = new(x, y);
        return box;
    }

    protected Picture Picture(Sprite sprite, float x, float y, float width, float height, SceneObject? parent = null) =>
        Box("Picture", x, y, width, height, parent).Add<Picture>(p => p.Sprite = sprite);

    protected Text Text(string content, float x, float y, float width, float height, float size, SceneObject? parent = null) =>
        Box("Text", x, y, width, height, parent).Add<Text>(t => (t.Content, t.Size, t.Tint) = (content, size, Theme.Cream));

    protected Text Heading(string content, float y = 880) => Heading(content, 0, y, Theme.Heading);

    protected Text Heading(string content, float x, float y, float size)
    {
        var text = Text(content, x, y, 1000, 100, size);
        (text.Font, text.Weight) = (Theme.Serif, 800);
        return text;
    }
}

public sealed record VisualStep(string Name, Action Action, double Seconds);
