using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>Shows one of several options. A press unfolds the list of them over everything else.</summary>
public sealed class Dropdown : Button, IKeyTaker
{
    /// <summary>Makes one that does not dip, since the list would shrink with it.</summary>
    public Dropdown() => Dip = 1;

    public List<string> Options = [];

    /// <summary>Shows the chosen option.</summary>
    public Text? Label;

    /// <summary>
    /// The unfolded list where it belongs, inactive, and as high as it may become. The first toggle in it is a row, with a
    /// text somewhere below: each option gets a copy.
    /// </summary>
    public SceneObject? List;

    /// <summary>Tells the index of the option whenever another is chosen.</summary>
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

    /// <summary>Sets the value without an event, as when a page shows what was chosen before.</summary>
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

        // Behind the list lies something that catches a press beside it.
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

    /// <summary>Chooses an option as a press on it does.</summary>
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

    /// <summary>Makes the list no higher than its options, and turns it upwards where there is no room below.</summary>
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
