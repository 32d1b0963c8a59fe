using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>Shows one of several options. A click opens the list of all options on top of everything else.</summary>
public sealed class Dropdown : Button, IKeyTaker
{
    /// <summary>Creates a dropdown that does not shrink while it is pressed, since the list would shrink with it.</summary>
    public Dropdown() => Dip = 1;

    public List<string> Options = [];

    /// <summary>The text that shows the chosen option.</summary>
    public Text? Label;

    /// <summary>
    /// The template of the open list: inactive, at its place, and as high as it may become. The first toggle in it is the template of a row, with a
    /// text on or below it, and is copied for each option.
    /// </summary>
    public SceneObject? List;

    /// <summary>Raised with the index of the option whenever another one is chosen.</summary>
    public ChangeEvent<int> Changed = new();

    [Cloned] int value;
    SceneObject? open;

    /// <summary>The index of the chosen option; -1 for none.</summary>
    public int Value
    {
        get => value;
        set
        {
            if (value == this.value) return;
            SetQuietly(value);
            Changed.Raise(value);
        }
    }

    /// <summary>The text of the chosen option; empty for none.</summary>
    public string Chosen => value >= 0 && value < Options.Count ? Options[value] : "";

    public bool IsOpen => open.Exists();

    /// <summary>Sets the value without raising <see cref="Changed"/>, to show an earlier choice for example.</summary>
    public void SetQuietly(int index)
    {
        value = index;
        if (Label is not null) Label.Content = Chosen;
    }

    public override void Click()
    {
        if (!IsUsable) return;
        base.Click();
        if (IsOpen) Close();
        else Open();
    }

    public void Open()
    {
        if (IsOpen || List is null || Object.GetAbove<Canvas>() is not { } canvas) return;
        while (canvas.Object.Parent?.GetAbove<Canvas>() is { } around) canvas = around;

        Scene.Input.KeyTakers.Add(this);

        // An invisible button behind the list closes it when the player presses beside it.
        open = new("Open list", canvas.Object) { Layer = Object.Layer };
        open.Add<FillsView>();
        open.Add<Picture>(p => p.Tint = Color.Clear);
        open.Add<Button>(b => b.Dip = 1).Clicked.Bind(this, nameof(Close));

        var list = List.Clone(List.Parent);
        var size = list.Transform.Size;
        list.Transform.SetParent(open.Transform);
        list.Transform.Size = size;
        if (list.GetBelow<Toggle>()?.Object is { } row)
        {
            for (var i = 0; i < Options.Count; i++) AddRow(row, i);
            row.SetActive(false);
            Fit(list, row.Transform.Parent!);
        }
        list.SetActive(true);
        Unfold(list.Transform);
    }

    public void Close()
    {
        open?.Destroy();
        open = null;
        Object.Scene?.Input.KeyTakers.Remove(this);
    }

    /// <summary>Closes the list and chooses an option, like a click on it.</summary>
    public void Choose(int index)
    {
        Close();
        Value = index;
    }

    public bool OnKey(Key key, bool withControl, bool withShift)
    {
        if (!IsOpen || key != Key.Escape) return false;
        Close();
        return true;
    }

    void AddRow(SceneObject template, int index)
    {
        var row = template.Clone(template.Parent);
        row.Name = Options[index];
        foreach (var text in row.GetAllBelow<Text>()) text.Content = Options[index];
        var toggle = row.Get<Toggle>()!;
        toggle.SetQuietly(index == value);
        toggle.Clicked.Bind(this, nameof(Choose), index);
    }

    /// <summary>Reduces the list's height to that of its options, and opens it upwards if there is no space below.</summary>
    void Fit(SceneObject list, Transform rows)
    {
        LayoutPart.Rebuild(list);
        var place = list.Transform;
        place.Size = place.Size with { Y = Math.Min(place.Size.Y, place.Size.Y + rows.Size.Y - rows.Parent!.Size.Y) };
        if (list.GetBelow<ScrollView>() is { } view && Options.Count > 1) view.Position = 1 - value / (Options.Count - 1f);

        if (place.LocalPosition.Y + place.Rect.Y >= place.Parent!.Rect.Y) return;
        var middle = place.Parent.ToLocal(Transform.ToWorldPoint(new(Transform.Rect.Center, 0))).Y;
        place.Pivot = place.Pivot with { Y = 1 - place.Pivot.Y };
        place.LocalPosition = place.LocalPosition with { Y = 2 * middle - place.LocalPosition.Y };
    }

    static void Unfold(Transform list)
    {
        var size = list.LocalScale;
        list.LocalScale = size * new Vector3(1, .6f, 1);
        list.ScaleTo(size, .2f).Ease(Ease.OutBack).InRealTime();
        if (list.Object.Get<CanvasGroup>() is not { } group) return;
        group.Alpha = 0;
        group.FadeTo(1, .12f).InRealTime();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        SetQuietly(value);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Close();
    }
}
