using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Immediate;

/// <summary>
/// Runs a menu's code twice per frame. The first run collects the items, which are then laid out; the second one draws them and reports the user's
/// input. If the code calls other controls in the second run, or throws an exception, the new items are dropped and the menu of the last frame stays
/// visible.
/// </summary>
sealed class GuiPass(GuiView view)
{
    /// <summary>The style of groups without looks of their own.</summary>
    public static readonly GuiStyle Plain = new();

    /// <summary>How many pixels the pointer may move while it presses a button before the press becomes a scrolling drag.</summary>
    const float Slip = 14;

    /// <summary>How far one notch of the wheel scrolls, in the menu's units.</summary>
    const float NotchHeight = 45;

    readonly List<GuiItem> spare = [];   // items to be reused
    readonly int[] counts = new int[Enum.GetValues<GuiKind>().Length];
    List<GuiItem> items = [];   // the items of the current run
    List<GuiItem> shown = [];   // the items of the menu that is visible now
    int next;   // the index of the next item in the second run
    bool isLost;   // whether the second run has called other controls than the first

    // The scroll offset and the visible area for the following items.
    float scrolled;
    SKRect window;

    public GuiView View => view;

    public GuiTexts Texts { get; } = new();

    public GuiPointer Pointer { get; } = new();

    public GuiWriter Writer { get; } = new();

    /// <summary>The items of the menu that is visible now.</summary>
    public ReadOnlySpan<GuiItem> Shown => CollectionsMarshal.AsSpan(shown);

    public bool IsDrawing { get; private set; }

    public Color Color, Background;
    public Vector2 Corner;
    public float Scale = 1;

    public int FocusedField => Writer.Field;

    public void Run(Action code)
    {
        try
        {
            Begin(isDrawing: false);
            Gui.Run(this, code);
            new GuiLayout(items, Texts, view.Skin).Arrange();
            Begin(isDrawing: true);
            Gui.Run(this, code);
            if (isLost || next < items.Count) return;
            (shown, items) = (items, shown);
            Texts.Tidy();
        }
        finally
        {
            spare.AddRange(items);
            items.Clear();
            Pointer.Settle();
            if (Writer.IsDone) Writer.Leave();
        }
    }

    /// <summary>Removes all items and cached texts, and resets the input, after the menu was closed.</summary>
    public void Clear()
    {
        spare.AddRange(shown);
        shown.Clear();
        Texts.Clear();
        Pointer.Drop();
        Writer.Leave();
    }

    void Begin(bool isDrawing)
    {
        (IsDrawing, next, isLost) = (isDrawing, 0, false);
        (Color, Background, Corner, Scale) = (Color.White, Color.White, Vector2.Zero, 1);
        (scrolled, window) = (0, SKRect.Empty);
        Array.Clear(counts);
    }

    // ---- Items ----

    /// <summary>
    /// In the first run, adds an item to the list and returns null. In the second run, returns the item that the first run has added at this place,
    /// or null if there is none.
    /// </summary>
    public GuiItem? Add(GuiKind kind, string text, GuiStyle style)
    {
        var number = counts[(int)kind]++;
        if (!IsDrawing)
        {
            var fresh = spare.Count > 0 ? spare[^1] : new();
            if (spare.Count > 0) spare.RemoveAt(spare.Count - 1);
            items.Add(fresh);
            fresh.Kind = kind;
            fresh.Text = text;
            fresh.Style = style;
            fresh.Number = number;
            fresh.End = items.Count;
            return null;
        }
        if (isLost |= next == items.Count || items[next].Kind != kind) return null;

        var item = items[next++];
        (item.Color, item.Background, item.Scrolled, item.Window) = (Color, Background, scrolled, window);
        if (item.IsGroup || (item.Text == text && item.Style == style)) return item;
        (item.Text, item.Style) = (text, style);
        item.Lines = Texts.Get(text, style, GuiLayout.RoomForText(item));
        return item;
    }

    public Gui.Group Begin(GuiKind kind, GuiStyle style, string title = "", Rect place = default)
    {
        var index = IsDrawing ? next : items.Count;
        var item = Add(kind, title, style);
        if (kind == GuiKind.Window)
        {
            if (item is null && !IsDrawing) (items[index].X, items[index].Y, items[index].Width, items[index].Height) = (place.X, place.Y, place.Width, place.Height);
            else if (item is not null) window = item.Place;
        }
        return new(this, IsDrawing && item is null ? -1 : index);
    }

    public void End(int group)
    {
        if (group < 0 || isLost) return;
        if (!IsDrawing) { items[group].End = items.Count; return; }
        isLost |= next != items[group].End;
        (scrolled, window) = (items[group].Scrolled, items[group].Window);
    }

    // ---- Controls ----

    public bool Press(GuiKind kind, string text, GuiStyle style)
    {
        if (Add(kind, text, style) is not { } item) return false;
        if (Pointer.Pressed is { } from && IsOver(item, from)) Pointer.Take(item);
        return Pointer.Released is { } to && Pointer.Holds(item) && IsOver(item, to);
    }

    public bool Hold(string text, GuiStyle style)
    {
        if (Add(GuiKind.RepeatButton, text, style) is not { } item) return false;
        if (Pointer.Pressed is { } from && IsOver(item, from)) Pointer.Take(item);
        return Pointer.Holds(item) && IsOver(item, Pointer.Place);
    }

    public bool Toggle(bool value, string text)
    {
        value ^= Press(GuiKind.Toggle, text, view.Skin.Toggle);
        if (IsDrawing && !isLost) items[next - 1].IsOn = value;
        return value;
    }

    /// <summary>
    /// Shows a text area, and returns its text. Typed text is returned in the first run already, so that the menu has it before it handles a click.
    /// </summary>
    public string Write(string text, GuiStyle style)
    {
        var number = counts[(int)GuiKind.TextArea];
        if (Add(GuiKind.TextArea, Writer.Field == number ? Writer.GetVisibleText(text) : text, style) is not { } item) return Writer.Field == number ? Writer.GetText() : text;
        if (Pointer.Pressed is { } from && IsOver(item, from))
        {
            Pointer.Take(item);
            Writer.Begin(number, text);
            Writer.Editor.MoveTo(IndexAt(item, from));
            view.TakeKeyboard();
        }
        else if (Pointer.Holds(item) && Pointer.Place != Pointer.PressPlace) Writer.Editor.MoveTo(IndexAt(item, Pointer.Place), selects: true);
        if (Writer.Field != number) return text;
        Writer.Lines = item.Lines;
        return Writer.GetText();
    }

    int IndexAt(GuiItem item, Vector2 pixel)
    {
        var at = ToMenu(pixel) - item.TextCorner;
        return item.Lines.IndexAt(at.X, at.Y);
    }

    // ---- Scrolling ----

    public Gui.Group BeginScroll(ref Vector2 position, bool showsBar)
    {
        var group = Begin(GuiKind.Scroll, Plain);
        if (isLost) return group;
        var item = items[IsDrawing ? next - 1 : ^1];
        if (!IsDrawing)
        {
            item.IsOn = showsBar;
            return group;
        }
        position.Y = item.Position = Math.Clamp(Scroll(item, position.Y), 0, item.HiddenHeight);
        scrolled += position.Y;
        window = SKRect.Intersect(window, item.Place);
        return group;
    }

    /// <summary>Returns the scroll position after wheel and drag.</summary>
    float Scroll(GuiItem item, float position)
    {
        if (IsOver(item, Pointer.Place)) position -= Pointer.Wheel * NotchHeight;
        if (Pointer.Pressed is { } from && IsOver(item, from) && ToMenu(from).X >= item.Place.Right - view.Skin.VerticalScrollBar.FixedWidth)
        {
            Pointer.Take(item);
            Pointer.OnBar = true;
        }
        else if (Pointer is { IsDown: true, IsFree: true } && IsOver(item, Pointer.PressPlace) && MathF.Abs(Pointer.Place.Y - Pointer.PressPlace.Y) > Slip)
        {
            Pointer.Take(item);
            (Pointer.OnBar, Pointer.Grip) = (false, position + ToMenu(Pointer.PressPlace).Y);
        }
        if (!Pointer.Holds(item)) return position;

        var (pointer, thumb) = (ToMenu(Pointer.Place).Y, item.ThumbHeight);
        return Pointer.OnBar ? (pointer - item.Place.Top - thumb / 2) / MathF.Max(1, item.Height - thumb) * item.HiddenHeight : Pointer.Grip - pointer;
    }

    // ---- Positions ----

    /// <summary>Converts a position in pixels to the menu's units.</summary>
    public Vector2 ToMenu(Vector2 pixel) => (pixel - Corner) / Scale;

    public bool IsOver(GuiItem item, Vector2 pixel)
    {
        var at = ToMenu(pixel);
        return item.Window.Contains(at.X, at.Y) && item.Place.Contains(at.X, at.Y);
    }
}
