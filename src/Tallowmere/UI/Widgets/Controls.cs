using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Widgets;

/// <summary>Creates switches, text fields, lists and scroll views in the style of the game. Positions are those of <see cref="Build"/>.</summary>
public static class Controls
{
    static readonly Color hintBrown = Theme.FaintBrown.WithAlpha(.75f), markGold = Theme.Candle.WithAlpha(.5f);

    /// <summary>The tints of controls made of paper: they hardly change, and disabled ones only fade.</summary>
    static readonly Looks paper = new(Color.White, Color.White, new(.94f, .92f, .9f), Color.White);

    // ---- On or off ----

    /// <summary>Adds an on/off switch with a sliding knob.</summary>
    public static Toggle Switch(this SceneObject parent, string name, float x, float y)
    {
        var groove = parent.Box(name, x, y, 136, 76).Show(Art.SwitchGroove, catches: true);
        var light = groove.Fill("Light").Show(Art.SwitchLight);
        var knob = groove.Box("Knob", -30, 1, 62, 62).Show(Art.Knob);
        return groove.Add<Toggle>(t =>
        {
            (t.WhileOn, t.Knob, t.Travel) = (light.Add<CanvasGroup>(), knob.Transform, new(60, 0));
            (t.Looks, t.Whole) = (paper, groove.Add<CanvasGroup>());
        });
    }

    /// <summary>Adds a checkbox.</summary>
    public static Toggle TickBox(this SceneObject parent, string name, float x, float y)
    {
        var box = parent.Box(name, x, y, 76, 76).Show(Art.Field, catches: true);
        var tick = box.Fill("Tick").Show(Art.Tick);
        return box.Add<Toggle>(t => (t.WhileOn, t.GrowsFrom, t.Looks, t.Whole) = (tick.Add<CanvasGroup>(), .3f, paper, box.Add<CanvasGroup>()));
    }

    /// <summary>Adds a row of tabs, of which one is selected, at first the first one. Each tab's object has its word as its name.</summary>
    public static ToggleGroup Tabs(this SceneObject parent, string name, float x, float y, float width, params ReadOnlySpan<string> words)
    {
        var groove = parent.Box(name, x, y, width, 92).Show(Art.SwitchGroove);
        var each = (width - 16) / words.Length;
        for (var i = 0; i < words.Length; i++)
        {
            var tab = groove.Box(words[i], (i - (words.Length - 1) / 2f) * each, 0, each, 76);
            tab.Add<Picture>(p => p.Tint = Color.Clear);   // transparent, so that the whole tab receives presses
            var (on, off) = (tab.Fill("On").Show(Art.Tab), tab.Fill("Off"));
            on.Fill("Word", 6).ShowText(words[i], Theme.Label, Theme.LitBrown);
            off.Fill("Word", 6).ShowText(words[i], Theme.Label, Theme.FaintCream);
            tab.Add<Toggle>(t => (t.WhileOn, t.WhileOff, t.Face) = (on.Add<CanvasGroup>(), off.Add<CanvasGroup>(), on.Get<Picture>()))
                .SetQuietly(i == 0);
        }
        return groove.Add<ToggleGroup>();
    }

    // ---- Text fields and dropdowns ----

    /// <summary>Adds a text field. One that is higher than 150 units takes several lines.</summary>
    public static InputField Field(this SceneObject parent, string name, string hint, float x, float y, float width, float height = 104)
    {
        var hasLines = height > 150;
        var strip = parent.Box(name, x, y, width, height).Show(Art.Field, catches: true);
        var light = strip.Fill("Light").Show(Art.FieldLight).Add<CanvasGroup>();
        var window = strip.Fill("Window");
        (window.Transform.OffsetMin, window.Transform.OffsetMax) = (new(24, hasLines ? 16 : 4), new(-24, hasLines ? -16 : -4));
        window.Add<Mask>();

        var faint = Write(window.Fill("Hint", 4), hint, hintBrown);
        var sheet = window.Fill("Sheet");
        var mark = sheet.Fill("Mark", 4).Add<TextMark>(m => (m.Tint, m.CatchesPointer) = (markGold, false));
        var text = mark.Text = Write(sheet.Fill("Text", 4), "", Theme.InkBrown);
        var caret = sheet.Box("Caret", 0, 0, 4, Theme.Body * 1.2f).Add<Picture>(p => (p.Tint, p.CatchesPointer) = (Theme.Ember, false));
        return strip.Add<InputField>(f =>
        {
            f.Text = text;
            f.Hint = faint;
            f.Caret = caret;
            f.Mark = mark;
            f.WhileWriting = light;
            (f.HasSeveralLines, f.Looks, f.Whole) = (hasLines, paper, strip.Add<CanvasGroup>());
        });

        Text Write(SceneObject on, string content, Color color)
        {
            var written = on.ShowText(content, Theme.Body, color, weight: 700);
            (written.Alignment, written.SmallestSize, written.Wraps) = (hasLines ? Alignment.TopLeft : Alignment.Left, 0, hasLines);
            return written;
        }
    }

    /// <summary>Adds a dropdown. Its list shows up to <paramref name="mostRows"/> options at once, and scrolls if there are more.</summary>
    public static Dropdown Choice(this SceneObject parent, string name, float x, float y, float width, IEnumerable<string> options, int mostRows = 6)
    {
        const float row = 88, margin = 12;
        var strip = parent.Box(name, x, y, width, 104).Show(Art.Field, catches: true);
        var chosen = strip.Fill("Chosen");
        (chosen.Transform.OffsetMin, chosen.Transform.OffsetMax) = (new(28, 8), new(-80, -8));
        var label = chosen.ShowText("", Theme.Body, Theme.InkBrown, weight: 700);
        label.Alignment = Alignment.Left;
        strip.Box("Arrow", -46, 0, 34, 34).At(1, .5f).Show(Art.Back, Theme.FaintBrown).Transform.LocalAngle = 90;

        // Half a row more shows that the list continues below.
        var list = strip.Box("List", 0, -12, width, (mostRows + .45f) * row + 2 * margin).At(.5f, 0).Show(Art.Leaf, catches: true);
        list.Transform.Pivot = new(.5f, 1);
        list.Add<CanvasGroup>();
        var rows = list.Fill("Rows", margin).Scroll();
        var option = rows.Content!.Object.Box("Option", 0, 0, width - 2 * margin, row);
        option.Add<Picture>(p => p.Tint = Color.Clear);
        var light = option.Fill("Light").Show(Art.Option).Add<CanvasGroup>();
        var word = option.Fill("Word");
        (word.Transform.OffsetMin, word.Transform.OffsetMax) = (new(20, 6), new(-20, -6));
        word.ShowText("", Theme.Body, Theme.InkBrown, weight: 700).Alignment = Alignment.Left;
        option.Add<Toggle>(t => (t.WhileOn, t.Face, t.Dip) = (light, light.Object.Get<Picture>(), .98f));
        list.SetActive(false);

        return strip.Add<Dropdown>(d =>
        {
            d.Options.AddRange(options);
            (d.Label, d.List, d.Looks, d.Whole) = (label, list, paper, strip.Add<CanvasGroup>());
        });
    }

    // ---- Scrolling ----

    /// <summary>Adds a scrolling column in a frame that looks sunk into the paper.</summary>
    public static ScrollView ScrollTray(this SceneObject parent, string name, float x, float y, float width, float height, float spacing = 12)
    {
        var tray = parent.Box(name, x, y, width, height).Show(Art.Hollow);
        var view = tray.Fill("Window", 4).Scroll(spacing, Theme.FieldRadius - 4);
        view.Content!.Object.Get<VerticalLayout>()!.Padding = new(14);
        tray.Fill("Edge").Show(Art.HollowEdge);
        return view;
    }

    /// <summary>Makes the object a vertical scroll view. Its content is a column that grows with its children.</summary>
    public static ScrollView Scroll(this SceneObject window, float spacing = 0, float radius = 18)
    {
        var (view, column) = Window(window, radius);
        (column.AnchorMin, column.AnchorMax, column.Pivot) = (new(0, 1), new(1, 1), new(.5f, 1));
        column.Size = new(window.Transform.Size.X, 0);
        column.Object.Add<VerticalLayout>(l => (l.Spacing, l.FitsHeight, l.Alignment) = (new(0, spacing), true, Alignment.Top));
        return view;
    }

    /// <summary>Makes the object a horizontal scroll view. Its content is a row that grows with its children.</summary>
    public static ScrollView Shelf(this SceneObject window, float spacing, float margin)
    {
        var (view, row) = Window(window, radius: 0);
        (view.Horizontal, view.Vertical) = (true, false);
        (row.AnchorMin, row.AnchorMax, row.Pivot) = (new(0, .5f), new(0, .5f), new(0, .5f));
        row.Object.Add<HorizontalLayout>(l => (l.Spacing, l.Padding, l.FitsWidth) = (new(spacing, 0), new(margin, margin, 0, 0), true));
        return view;
    }

    static (ScrollView, Transform) Window(SceneObject window, float radius)
    {
        window.Add<Picture>(p => p.Tint = Color.Clear);   // transparent, so that the gaps between the children can be dragged, too
        window.Add<Mask>(m => m.Radius = radius);
        var content = window.Fill("Content").Transform;
        return (window.Add<ScrollView>(v => v.Content = content), content);
    }

    /// <summary>Adds a scroll bar at the right side of a scroll view.</summary>
    public static ScrollBar Bar(this ScrollView view, float x = 26)
    {
        var window = view.Transform;
        var groove = window.Object.Parent!.Box("Bar", 0, 0, 14, 0).Show(Art.BarGroove, catches: true);
        var place = groove.Transform;
        (place.AnchorMin, place.AnchorMax) = (new(window.AnchorMax.X, window.AnchorMin.Y), window.AnchorMax);
        place.Size = new(14, window.Size.Y);
        place.LocalPosition = window.LocalPosition + new System.Numerics.Vector3(window.Rect.MaxX + x, window.Rect.Center.Y, 0);
        var handle = groove.Box("Handle", 0, 0, 14, 100).Show(Art.BarHandle);
        return groove.Add<ScrollBar>(b => (b.View, b.Handle) = (view, handle.Transform));
    }
}
