using System.Collections;
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Desktop;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace VisualTests;

/// <summary>
/// Shows the visual scenes in a window. A wide window lists them at its left, with the steps of the one that is shown; a
/// narrow one has a bar at the bottom. The arrow keys open another scene, and Enter runs the next step; while an input
/// field has the keyboard focus, Page Down does that.
/// </summary>
sealed class Browser : Component
{
    const float ListWidth = 400;

    SceneObject view = null!, list = null!, bar = null!;
    ScrollView scenes = null!, steps = null!;
    Text title = null!, next = null!;
    VisualScene shown = null!;
    IKeyboardTarget? focusedField;   // the field that had the keyboard focus before the pointer was pressed
    int number, step;

    /// <summary>Opens the window with the scene of this name, or the first one if there is none, and returns when it is closed.</summary>
    public static void Run(string first) => GameWindow.Run(new("Visual tests") { Width = 1010 }, scene =>
    {
        var sheet = Canvas.Make("Browser").Object;
        sheet.Add<Browser>(b => b.number = Math.Max(0, VisualScenes.All.ToList().FindIndex(t => t.Name == first)));
        scene.Add(sheet);
    });

    protected override void OnCreated()
    {
        view = Object.Box("View", 0, 0, 0, 0);
        view.Add<FillsView>();
        MakeList();
        MakeBar();
        Show();
    }

    protected override void OnUpdate()
    {
        var isWide = view.Transform.Size.X >= Canvas.Size.X + 2 * ListWidth;
        list.SetActive(isWide);
        bar.SetActive(!isWide);

        var input = Scene.Input;
        if (input.WasPressed(Key.PageDown)) RunStep();
        if (focusedField is null && input.Keyboard is null)
        {
            if (input.WasPressed(Key.Left) || input.WasPressed(Key.Up)) Previous();
            if (input.WasPressed(Key.Right) || input.WasPressed(Key.Down)) Next();
            if (input.WasPressed(Key.Enter)) RunStep();
        }
        if (!input.IsPointerHeld) focusedField = input.Keyboard;
    }

    public void Previous() => Open((number + VisualScenes.All.Count - 1) % VisualScenes.All.Count);

    public void Next() => Open((number + 1) % VisualScenes.All.Count);

    /// <summary>Runs the next step; after the last one, shows the scene from its start again.</summary>
    public void RunStep()
    {
        if (step == shown.Steps.Count) Show();
        else RunTo(step);
    }

    /// <summary>Shows a scene from its start.</summary>
    public void Open(int scene)
    {
        number = scene;
        Show();
    }

    /// <summary>Runs all steps up to the one with this index, and waits after each until its time is over.</summary>
    public void RunTo(int last)
    {
        StopAllRoutines();
        if (last < step) Show();
        if (focusedField.Exists()) Scene.Input.Keyboard = focusedField;   // pressing a row of the list has removed the focus
        StartRoutine(Steps());

        IEnumerator Steps()
        {
            while (step <= last)
            {
                var now = shown.Steps[step++];
                UpdateLabels();
                Scene.Post(now.Action);   // between two frames, because some steps run frames themselves
                yield return null;
                if (step <= last) yield return Wait.RealSeconds((float)now.Seconds);
            }
        }
    }

    /// <summary>Removes the last scene, and shows the current one from its start.</summary>
    void Show()
    {
        StopAllRoutines();
        foreach (var root in Scene.Roots.ToArray())
            if (root != Object) root.DestroyNow();
        focusedField = Scene.Input.Keyboard = null;
        shown = VisualScenes.Make(VisualScenes.All[number].Name);
        shown.Open(Scene);
        Transform.MoveToFront();
        step = 0;

        var rows = steps.Content!;
        for (var i = rows.ChildCount - 1; i >= 0; i--) rows.Child(i).Object.DestroyNow();
        for (var i = 0; i < shown.Steps.Count; i++) Row(steps, shown.Steps[i].Name, nameof(RunTo), i);
        steps.Position = 1;
        UpdateLabels();
    }

    void UpdateLabels()
    {
        title.Content = $"{VisualScenes.All[number].Name}, {step} of {shown.Steps.Count}";
        next.Content = step < shown.Steps.Count ? shown.Steps[step].Name : "start again";
        for (var i = 0; i < VisualScenes.All.Count; i++) scenes.Content!.Child(i).Object.Get<Toggle>()!.SetQuietly(i == number);
        for (var i = 0; i < shown.Steps.Count; i++) steps.Content!.Child(i).Object.Get<Toggle>()!.SetQuietly(i == step - 1);
    }

    // ---- Building the window ----

    void MakeList()
    {
        list = view.Box("List", 0, 0, ListWidth, 0).Show(Art.Plaque, catches: true);
        var place = list.Transform;
        (place.AnchorMin, place.AnchorMax, place.Pivot) = (Vector2.Zero, Vector2.UnitY, Vector2.Zero);
        (place.OffsetMin, place.OffsetMax) = (new(16, 16), new(ListWidth, -16));
        scenes = Section("Scenes", .48f, 1);
        steps = Section("Steps", 0, .48f);
        for (var i = 0; i < VisualScenes.All.Count; i++) Row(scenes, VisualScenes.All[i].Name, nameof(Open), i);
    }

    ScrollView Section(string name, float low, float high)
    {
        var part = list.Box(name, 0, 0, 0, 0);
        (part.Transform.AnchorMin, part.Transform.AnchorMax) = (new(0, low), new(1, high));
        (part.Transform.OffsetMin, part.Transform.OffsetMax) = (new(18, 24), new(-18, -24));
        var heading = part.Box("Heading", 0, -30, 340, 60).At(.5f, 1).ShowText(name, Theme.Body, Theme.GoldTop, Theme.Serif);
        heading.Alignment = Alignment.Left;
        var window = part.Fill("Window");
        window.Transform.OffsetMax = new(0, -70);
        return window.Scroll(spacing: 2);
    }

    void Row(ScrollView within, string name, string operation, int argument)
    {
        var row = within.Content!.Object.Box(name, 0, 0, ListWidth - 52, 60);
        row.Add<Picture>(p => p.Tint = Color.Clear);
        var (on, off) = (row.Fill("On").Show(Art.Option), row.Fill("Off"));
        on.Fill("Word", 14).ShowText(name, Theme.Small, Theme.LitBrown).Alignment = Alignment.Left;
        off.Fill("Word", 14).ShowText(name, Theme.Small, Theme.Cream, weight: 700).Alignment = Alignment.Left;
        row.Add<Toggle>(t => (t.WhileOn, t.WhileOff, t.Face, t.Dip) = (on.Add<CanvasGroup>(), off.Add<CanvasGroup>(), on.Get<Picture>(), .98f))
            .Clicked.Bind(this, operation, argument);
    }

    void MakeBar()
    {
        bar = Object.Box("Bar", 0, -905, 0, 0);
        Key("Previous", -470, 90, nameof(Previous)).Box("Arrow", 0, 0, 44, 44).Show(Art.Back, Theme.GoldTop);
        Key("Next", 470, 90, nameof(Next)).Box("Arrow", 0, 0, 44, 44).Show(Art.Back, Theme.GoldTop).Transform.LocalAngle = 180;
        var run = Key("Step", 0, 800, nameof(RunStep));
        title = run.Box("Title", 0, 20, 760, 50).ShowText("", Theme.Small, Theme.FaintCream);
        next = run.Box("Next step", 0, -14, 760, 50).ShowText("", Theme.Label, Theme.GoldTop);

        SceneObject Key(string name, float x, float width, string operation)
        {
            var key = bar.Box(name, x, 0, width, 90).Show(Art.Plaque, catches: true);
            key.Add<Button>().Clicked.Bind(this, operation);
            return key;
        }
    }
}
