using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>
/// Shows a menu that is nothing but code: it runs the code in every frame, and draws what that says by <see cref="Gui"/>. While it is off,
/// nothing is run, laid out or kept. Its object is to cover what the camera shows.
/// </summary>
public sealed class GuiView : Visual, IKeyboardTarget, IPointerDown, IPointerUp, IPointerScroll
{
    readonly GuiPass pass;
    readonly List<SKRect> marks = [];
    double caretSince;

    public GuiView() => pass = new(this);

    public Action? Code;

    public GuiSkin Skin = new();

    /// <summary>Where on the screen something says this; null while it isn't seen.</summary>
    public Vector2? Find(string text)
    {
        foreach (var item in pass.Shown)
        {
            if (item.IsGroup || item.Text != text) continue;
            var seen = SKRect.Intersect(item.Place, item.Window);
            if (seen.IsEmpty) continue;
            var pixel = new Vector2(seen.MidX, seen.MidY) * pass.Scale + pass.Corner;
            return new(pixel.X, Scene.ScreenSize.Y - pixel.Y);
        }
        return null;
    }

    /// <summary>What the controls say that can be seen, from top to bottom.</summary>
    public IEnumerable<string> Texts => pass.Shown.ToArray().Where(static item => !item.IsGroup).Select(static item => item.Text);

    // ---- Frames ----

    protected override void OnUpdate()
    {
        if (Code is null) return;
        pass.Hand.Place = Downwards(Scene.Input.PointerPosition);
        if (Scene.Input.Keyboard != this) pass.Writer.Finish();
        try { pass.Run(Code); }
        finally { if (pass.FocusedField == GuiWriter.None) LeaveKeyboard(); }
    }

    protected override void OnDisabled()
    {
        LeaveKeyboard();
        pass.Clear();
    }

    // ---- Input ----

    public void OnPointerDown(PointerEvent e)
    {
        pass.Writer.Finish();   // unless it turns out that the field is pressed again
        pass.Hand.Press(Downwards(e.Position));
    }

    public void OnPointerUp(PointerEvent e) => pass.Hand.Release(Downwards(e.Position));

    public void OnScroll(PointerEvent e) => pass.Hand.Wheel += e.Scroll.Y;

    public void OnText(string text)
    {
        pass.Writer.Insert(text);
        caretSince = Scene.Clock.RealTime;
    }

    public bool OnKey(Key key, bool withControl, bool withShift)
    {
        caretSince = Scene.Clock.RealTime;
        return pass.Writer.OnKey(key, withControl, withShift, Scene.Input.Clipboard);
    }

    internal void TakeKeyboard() => (Scene.Input.Keyboard, caretSince) = (this, Scene.Clock.RealTime);

    void LeaveKeyboard()
    {
        if (Object.Scene?.Input is { } input && input.Keyboard == this) input.Keyboard = null;
    }

    Vector2 Downwards(Vector2 screen) => new(screen.X, Scene.ScreenSize.Y - screen.Y);

    // ---- The picture ----

    protected internal override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        canvas.Scale(1 / painter.Scale);
        canvas.Translate(pass.Corner.X, pass.Corner.Y);
        canvas.Scale(pass.Scale);
        var window = SKRect.Empty;
        canvas.Save();
        foreach (var item in pass.Shown)
        {
            if (item.Window != window)
            {
                canvas.Restore();
                canvas.Save();
                window = item.Window;
                if (!window.IsEmpty) canvas.ClipRect(window, antialias: true);
            }
            if (window.IsEmpty || window.IntersectsWith(item.Place)) Draw(painter, item);
        }
        canvas.Restore();
    }

    void Draw(Painter painter, GuiItem item)
    {
        var (place, style) = (item.Place, item.Style);
        switch (item.Kind)
        {
            case GuiKind.Window:
                DrawGround(painter, place, style, style.Ground, style.Edge);
                DrawText(painter, item.Lines, item.TextCorner, style.Color, place);
                break;
            case GuiKind.Scroll:
                if (item.IsOn) DrawBar(painter, item);
                break;
            case GuiKind.Toggle:
                var box = SKRect.Create(place.Left + style.Padding.Left, item.TextCorner.Y + (item.Lines.Size.Y - GuiLayout.ToggleBox) / 2, GuiLayout.ToggleBox, GuiLayout.ToggleBox);
                DrawGround(painter, box, style, Lit(item, style.Ground), item.IsOn ? Skin.Accent : style.Edge);
                box.Inflate(-3, -3);
                if (item.IsOn) painter.Canvas.DrawRoundRect(box, 2, 2, painter.Fill(Skin.Accent));
                DrawText(painter, item.Lines, item.TextCorner, style.Color * item.Color, item.Window);
                break;
            default:
                var isWritten = item.Kind == GuiKind.TextArea && item.Number == pass.FocusedField;
                var ground = item.Background == Color.White ? style.Ground : Color.Lerp(style.Ground, item.Background, .6f);
                DrawGround(painter, place, style, item.Kind is GuiKind.Button or GuiKind.RepeatButton ? Lit(item, ground) : ground, isWritten ? Skin.Accent : style.Edge);
                if (item.IsGroup) break;
                if (isWritten) DrawMarks(painter, item);
                DrawText(painter, item.Lines, item.TextCorner, style.Color * item.Color, item.Window);
                if (isWritten) DrawCaret(painter, item);
                break;
        }
    }

    /// <summary>What can be pressed is brighter under the pointer, and darker while it is held.</summary>
    Color Lit(GuiItem item, Color ground)
    {
        if (!pass.IsOver(item, pass.Hand.Place)) return ground;
        return pass.Hand.Holds(item) ? Color.Lerp(ground, Color.Black, .35f) : pass.Hand.IsDown ? ground : Color.Lerp(ground, Color.White, .1f);
    }

    static void DrawGround(Painter painter, SKRect place, GuiStyle style, Color ground, Color edge)
    {
        if (ground.A > 0) painter.Canvas.DrawRoundRect(place, style.Radius, style.Radius, painter.Fill(ground));
        if (edge.A <= 0) return;
        place.Inflate(-.4f, -.4f);
        painter.Canvas.DrawRoundRect(place, style.Radius, style.Radius, painter.Stroke(edge, .8f));
    }

    static void DrawText(Painter painter, TextLayout lines, Vector2 corner, Color color, SKRect window)
    {
        painter.Canvas.Translate(corner.X, corner.Y);
        lines.Draw(painter, color, window.Top - corner.Y, window.Bottom - corner.Y);
        painter.Canvas.Translate(-corner.X, -corner.Y);
    }

    void DrawBar(Painter painter, GuiItem item)
    {
        var (place, width) = (item.Place, Skin.VerticalScrollBar.FixedWidth);
        var groove = SKRect.Create(place.Right - width, place.Top, width, place.Height);
        DrawGround(painter, groove, Skin.VerticalScrollBar, Skin.VerticalScrollBar.Ground, Skin.VerticalScrollBar.Edge);
        var style = Skin.VerticalScrollBarThumb;
        var y = place.Top + (place.Height - item.ThumbHeight) * item.Position / MathF.Max(1, item.HiddenHeight);
        DrawGround(painter, SKRect.Create(groove.MidX - style.FixedWidth / 2, y, style.FixedWidth, item.ThumbHeight), style, style.Ground, style.Edge);
    }

    void DrawMarks(Painter painter, GuiItem item)
    {
        marks.Clear();
        item.Lines.AddAreas(pass.Writer.Editor.Start, pass.Writer.Editor.End, marks);
        var (x, y) = (item.TextCorner.X, item.TextCorner.Y);
        foreach (var mark in marks) painter.Canvas.DrawRect(new(mark.Left + x, mark.Top + y, mark.Right + x, mark.Bottom + y), painter.Fill(Skin.Accent.WithAlpha(.4f)));
    }

    void DrawCaret(Painter painter, GuiItem item)
    {
        if (pass.Writer.Editor.HasSelection) return;
        var (x, top, bottom) = item.Lines.CaretAt(pass.Writer.Editor.Caret);
        var light = TextEditor.CaretLight(Scene.Clock.RealTime - caretSince);
        painter.Canvas.DrawRect(SKRect.Create(item.TextCorner.X + x - .5f, item.TextCorner.Y + top, 1, bottom - top), painter.Fill(Skin.Accent.WithAlpha(light)));
    }
}
