using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Immediate;

/// <summary>
/// Runs a menu's code: first it lists what there is, then it goes through the list again and tells the code what was done to each. If the code
/// takes another way then, or throws, the list is dropped, and what was seen before stays for a frame more.
/// </summary>
sealed class GuiPass(GuiView view)
{
    public static readonly GuiStyle Plain = new();

    /// <summary>So many pixels a finger may slip on a button before it scrolls.</summary>
    const float Slip = 14;

    const float NotchHeight = 45;

    readonly List<GuiItem> spare = [];
    readonly int[] counts = new int[Enum.GetValues<GuiKind>().Length];
    List<GuiItem> items = [], shown = [];
    int next;
    bool isLost;

    // What holds for the items that follow.
    float scrolled;
    SKRect window;

    public GuiView View => view;

    public GuiTexts Texts { get; } = new();

    public GuiHand Hand { get; } = new();

    public GuiWriter Writer { get; } = new();

    /// <summary>What is seen.</summary>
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
            Hand.Settle();
            if (Writer.IsDone) Writer.Leave();
        }
    }

    /// <summary>Forgets everything: the menu is closed.</summary>
    public void Clear()
    {
        spare.AddRange(shown);
        shown.Clear();
        Texts.Clear();
        Hand.Drop();
        Writer.Leave();
    }

    void Begin(bool isDrawing)
    {
        (IsDrawing, next, isLost) = (isDrawing, 0, false);
        (Color, Background, Corner, Scale) = (Color.White, Color.White, Vector2.Zero, 1);
        (scrolled, window) = (0, SKRect.Empty);
        Array.Clear(counts);
    }

    // ---- The list ----

    /// <summary>Notes what there is, and gives nothing yet; or gives what was noted, in its place.</summary>
    public GuiItem? Add(GuiKind kind, string text, GuiStyle style)
    {
        var number = counts[(int)kind]++;
        if (!IsDrawing)
        {
            var fresh = spare.Count > 0 ? spare[^1] : new();
            if (spare.Count > 0) spare.RemoveAt(spare.Count - 1);
            items.Add(fresh);
            (fresh.Kind, fresh.Text, fresh.Style, fresh.Number, fresh.End) = (kind, text, style, number, items.Count);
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
        if (Hand.Pressed is { } from && IsOver(item, from)) Hand.Take(item);
        return Hand.Released is { } to && Hand.Holds(item) && IsOver(item, to);
    }

    public bool Hold(string text, GuiStyle style)
    {
        if (Add(GuiKind.RepeatButton, text, style) is not { } item) return false;
        if (Hand.Pressed is { } from && IsOver(item, from)) Hand.Take(item);
        return Hand.Holds(item) && IsOver(item, Hand.Place);
    }

    public bool Toggle(bool value, string text)
    {
        value ^= Press(GuiKind.Toggle, text, view.Skin.Toggle);
        if (IsDrawing && !isLost) items[next - 1].IsOn = value;
        return value;
    }

    /// <summary>What was typed is told already while the list is made, so that no press comes before it.</summary>
    public string Write(string text, GuiStyle style)
    {
        var number = counts[(int)GuiKind.TextArea];
        if (Add(GuiKind.TextArea, Writer.Field == number ? Writer.Show(text) : text, style) is not { } item) return Writer.Field == number ? Writer.Tell() : text;
        if (Hand.Pressed is { } from && IsOver(item, from))
        {
            Hand.Take(item);
            Writer.Begin(number, text);
            Writer.Editor.MoveTo(IndexAt(item, from));
            view.TakeKeyboard();
        }
        else if (Hand.Holds(item) && Hand.Place != Hand.From) Writer.Editor.MoveTo(IndexAt(item, Hand.Place), selects: true);
        if (Writer.Field != number) return text;
        Writer.Lines = item.Lines;
        return Writer.Tell();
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

    /// <summary>Where the hand leaves a view that was scrolled so far.</summary>
    float Scroll(GuiItem item, float position)
    {
        if (IsOver(item, Hand.Place)) position -= Hand.Wheel * NotchHeight;
        if (Hand.Pressed is { } from && IsOver(item, from) && ToMenu(from).X >= item.Place.Right - view.Skin.VerticalScrollBar.FixedWidth)
        {
            Hand.Take(item);
            Hand.OnBar = true;
        }
        else if (Hand is { IsDown: true, IsFree: true } && IsOver(item, Hand.From) && MathF.Abs(Hand.Place.Y - Hand.From.Y) > Slip)
        {
            Hand.Take(item);
            (Hand.OnBar, Hand.Grip) = (false, position + ToMenu(Hand.From).Y);
        }
        if (!Hand.Holds(item)) return position;

        var (hand, thumb) = (ToMenu(Hand.Place).Y, item.ThumbHeight);
        return Hand.OnBar ? (hand - item.Place.Top - thumb / 2) / MathF.Max(1, item.Height - thumb) * item.HiddenHeight : Hand.Grip - hand;
    }

    // ---- Places ----

    public Vector2 ToMenu(Vector2 pixel) => (pixel - Corner) / Scale;

    public bool IsOver(GuiItem item, Vector2 pixel)
    {
        var at = ToMenu(pixel);
        return item.Window.Contains(at.X, at.Y) && item.Place.Contains(at.X, at.Y);
    }
}
