using Tallowmere.UI;
using Vessel;
using Vessel.Desktop;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace VisualTests;

/// <summary>
/// Shows the visual scenes in a window. The bar at the bottom goes to the scene before and after, and runs the next step;
/// so do the arrow keys and Enter.
/// </summary>
sealed class Browser : Component
{
    Text title = null!, next = null!;
    VisualScene shown = null!;
    int number, step;

    public static void Run(string first) => GameWindow.Run(new("Visual tests"), scene =>
    {
        var bar = Canvas.Make("Browser").Object;
        bar.Add<Browser>(b => b.number = Math.Max(0, VisualScenes.All.ToList().FindIndex(t => t.Name == first)));
        scene.Add(bar);
    });

    protected override void OnCreated()
    {
        Button("Previous", -470, 90, nameof(Previous), Art.Back);
        Button("Next", 470, 90, nameof(Next), Art.Back).LocalAngle = 180;
        var run = Button("Step", 0, 800, nameof(RunStep), null);
        title = Label(run, 0, 20, Theme.Small, Theme.FaintCream);
        next = Label(run, 0, -14, Theme.Label, Theme.GoldTop);
        Show();
    }

    protected override void OnUpdate()
    {
        if (Scene.Input.WasPressed(Key.Left)) Previous();
        if (Scene.Input.WasPressed(Key.Right)) Next();
        if (Scene.Input.WasPressed(Key.Enter)) RunStep();
    }

    public void Previous() => Go(-1);

    public void Next() => Go(1);

    public void RunStep()
    {
        if (step == shown.Steps.Count) { Show(); return; }
        shown.Steps[step++].Action();
        Tell();
    }

    void Go(int by)
    {
        number = (number + by + VisualScenes.All.Count) % VisualScenes.All.Count;
        Show();
    }

    /// <summary>Replaces everything but the bar.</summary>
    void Show()
    {
        foreach (var root in Scene.Roots.ToArray())
            if (root != Object) root.DestroyNow();
        shown = VisualScenes.Make(VisualScenes.All[number].Name);
        shown.Open(Scene);
        Transform.MoveToFront();
        step = 0;
        Tell();
    }

    void Tell()
    {
        title.Content = $"{VisualScenes.All[number].Name}, {step} of {shown.Steps.Count}";
        next.Content = step < shown.Steps.Count ? shown.Steps[step].Name : "from the start";
    }

    Transform Button(string name, float x, float width, string operation, Sprite? sign)
    {
        var button = new SceneObject(name, Object);
        (button.Transform.Size, button.Transform.AnchoredPosition) = (new(width, 90), new(x, -905));
        button.Add<Picture>(p => p.Sprite = Art.Plaque);
        button.Add<Button>(b => b.Clicked.Bind(this, operation));
        if (sign is null) return button.Transform;
        var arrow = new SceneObject("Arrow", button);
        arrow.Transform.Size = new(44, 44);
        arrow.Add<Picture>(p => (p.Sprite, p.Tint) = (sign, Theme.GoldTop));
        return arrow.Transform;
    }

    static Text Label(Transform on, float x, float y, float size, Color color)
    {
        var label = new SceneObject("Label", on.Object);
        (label.Transform.Size, label.Transform.AnchoredPosition) = (new(760, 50), new(x, y));
        return label.Add<Text>(t => (t.Size, t.Tint, t.Wraps) = (size, color, false));
    }
}
