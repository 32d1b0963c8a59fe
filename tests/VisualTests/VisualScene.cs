using Quarro.Core.Tasks;
using Quarro.Core.VesselUtil;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace VisualTests;

/// <summary>
/// Base class of the visual scenes. Each shows a part of the game in named steps: a person clicks through them in a window,
/// and <c>dotnet test</c> runs them and saves a picture after each.
/// </summary>
public abstract class VisualScene
{
    readonly List<VisualStep> steps = [];

    public IReadOnlyList<VisualStep> Steps => steps;

    protected Scene Scene { get; private set; } = null!;

    /// <summary>The canvas on which the scene is built.</summary>
    protected SceneObject Screen { get; set; } = null!;

    /// <summary>Builds the objects of the scene, and adds its steps with <see cref="Step"/>.</summary>
    protected abstract void Build();

    /// <summary>The picture behind everything, by default the town; null for none.</summary>
    protected virtual Sprite? Backdrop => Town.High;

    /// <summary>Adds a step.</summary>
    /// <param name="name">What happens, in a few words; also part of the name of the saved picture.</param>
    /// <param name="action">Performs the step. It may also check the result of earlier steps.</param>
    /// <param name="seconds">The time from the action to the picture, on the clock of the scene.</param>
    protected void Step(string name, Action action, double seconds = 0) => steps.Add(new(name, action, seconds));

    /// <summary>Sets up this visual scene in a new, empty scene.</summary>
    public void Open(Scene scene)
    {
        Scene = scene;
        TimeStamp.Clock = new SceneTime(scene);
        if (TaskUtil.DefaultDispatcher is not VesselThreadDispatcher { Script.IsInCurrentScene: true }) TaskUtil.DefaultDispatcher = new VesselThreadDispatcher();   // the kit's heartbeats run with the frames, as in the game
        steps.Clear();
        Furnish();
        Build();
    }

    /// <summary>Prepares the scene for <see cref="Build"/>: adds the camera, the canvas and the backdrop.</summary>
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

    // ---- Helpers for building ----

    /// <summary>Creates an object. Its position is that of its middle, relative to the middle of its parent, by default the screen.</summary>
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
