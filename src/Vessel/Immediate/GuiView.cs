/*
 * Turns input events and a menu's code into pictures, once per frame. The event handlers only note
 * what happened in the pass's pointer and writer; the next OnUpdate runs the code through
 * GuiPass.Run, which uses up these notes and leaves a list of laid-out items. Draw paints that
 * list without running the code, and Find and Texts read it too. Screen positions have y upwards
 * while the pass works with y downwards, so positions are flipped on the way in and out. The view
 * holds the scene's keyboard only while a text area has the focus.
 */
using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>
/// Shows a menu that consists only of code: runs the code in every frame, and draws the controls that it calls with <see cref="Gui"/>. Its object
/// should cover the whole view of the camera.
/// </summary>
public sealed class GuiView : Visual, IKeyboardTarget, IPointerDown, IPointerUp, IPointerScroll
{
    readonly GuiPass pass;
    readonly List<SKRect> selection = [];
    /// <summary>
    /// The real time of the last typed text, key or focus change. The caret's light depends on the
    /// time since then.
    /// </summary>
    double caretSince;

    public GuiView() => pass = new(this);

    /// <summary>The code of the menu. Null for an empty one.</summary>
    public Action? Code;

    public GuiSkin Skin = new();

    /// <summary>Returns the screen position of the control with this text; null if it is not visible.</summary>
    public Vector2? Find(string text)
    {
        foreach (var item in pass.Shown)
        {
            // Groups are skipped because a window's title is also stored as its text.
            if (item.IsGroup || item.Text != text) continue;
            var seen = SKRect.Intersect(item.Place, item.Window);
            if (seen.IsEmpty) continue;
            // The inverse of GuiPass.ToMenu: with Scale 2 and Corner.X 5, a middle at 20 becomes
            // pixel 45. Taking the middle of the visible part keeps the result on the control when
            // a scroll view cuts it off.
            var pixel = new Vector2(seen.MidX, seen.MidY) * pass.Scale + pass.Corner;
            return new(pixel.X, Scene.ScreenSize.Y - pixel.Y);
        }
        return null;
    }

    /// <summary>The texts of all controls in the menu, from top to bottom.</summary>
    public IEnumerable<string> Texts => pass.Shown.ToArray().Where(static item => !item.IsGroup).Select(static item => item.Text);

    // ---- Frames ----

    protected override void OnUpdate()
    {
        if (Code is null) return;
        pass.Pointer.Place = Downwards(Scene.Input.PointerPosition);
        // Another target may have taken the keyboard since the last frame. The writer must learn
        // of it before the run, in which Write asks for its text.
        if (Scene.Input.Keyboard != this) pass.Writer.Finish();
        // The keyboard is given up even if the menu's code throws, because Run may leave the text
        // area in its own finally block.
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
        pass.Writer.Finish();   // a press on a text area starts the input again
        pass.Pointer.Press(Downwards(e.Position));
    }

    /// <summary>
    /// The press stays noted, so a press and release between two frames still count as a click.
    /// </summary>
    public void OnPointerUp(PointerEvent e) => pass.Pointer.Release(Downwards(e.Position));

    /// <summary>
    /// Adds up, since several events may arrive before the run resets the wheel to 0.
    /// </summary>
    public void OnScroll(PointerEvent e) => pass.Pointer.Wheel += e.Scroll.Y;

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
        // Another target's keyboard focus must not be cleared, and the object may have no scene.
        if (Object.Scene?.Input is { } input && input.Keyboard == this) input.Keyboard = null;
    }

    /// <summary>Converts a screen position to one whose y points downwards.</summary>
    Vector2 Downwards(Vector2 screen) => new(screen.X, Scene.ScreenSize.Y - screen.Y);

    // ---- Drawing ----

    protected internal override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        // Undoes the painter's scale, because Corner is in pixels. After the next two steps, a
        // menu point p lands at p * Scale + Corner, which matches the hit tests in ToMenu.
        canvas.Scale(1 / painter.Scale);
        canvas.Translate(pass.Corner.X, pass.Corner.Y);
        canvas.Scale(pass.Scale);
        var window = SKRect.Empty;
        // Gives the first Restore in the loop its counterpart. A clip can only be narrowed, so
        // each change of area goes back to this unclipped state first.
        canvas.Save();
        foreach (var item in pass.Shown)
        {
            if (item.Window != window)
            {
                canvas.Restore();
                canvas.Save();
                window = item.Window;
                // An empty area means that no window surrounds the item, as for a top-level window
                // itself, so nothing is clipped.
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
                // Passes the window's own place, since the area around a top-level window is empty
                // and would give no useful range for the title.
                DrawText(painter, item.Lines, item.TextCorner, style.Color, place);
                break;
            case GuiKind.Scroll:
                if (item.IsOn) DrawBar(painter, item);
                break;
            case GuiKind.Toggle:
                var box = SKRect.Create(place.Left + style.Padding.Left, item.TextCorner.Y + (item.Lines.Size.Y - GuiLayout.ToggleBox) / 2, GuiLayout.ToggleBox, GuiLayout.ToggleBox);
                DrawGround(painter, box, style, Lit(item, style.Ground), item.IsOn ? Skin.Accent : style.Edge);
                // Leaves a mark 7 units wide in the box of 13. This changes the box itself, so its
                // ground has to be drawn before.
                box.Inflate(-3, -3);
                if (item.IsOn) painter.Canvas.DrawRoundRect(box, 2, 2, painter.Fill(Skin.Accent));
                DrawText(painter, item.Lines, item.TextCorner, style.Color * item.Color, item.Window);
                break;
            default:
                var isWritten = item.Kind == GuiKind.TextArea && item.Number == pass.FocusedField;
                // White stands for no tint; any other colour is mixed in by 60%, so .1 tinted with
                // .6 gives .4.
                var ground = item.Background == Color.White ? style.Ground : Color.Lerp(style.Ground, item.Background, .6f);
                DrawGround(painter, place, style, item.Kind is GuiKind.Button or GuiKind.RepeatButton ? Lit(item, ground) : ground, isWritten ? Skin.Accent : style.Edge);
                // Columns and rows get no text layout, and a reused item may still hold the one of
                // an earlier control.
                if (item.IsGroup) break;
                if (isWritten) DrawSelection(painter, item);
                DrawText(painter, item.Lines, item.TextCorner, style.Color * item.Color, item.Window);
                if (isWritten) DrawCaret(painter, item);
                break;
        }
    }

    /// <summary>Returns the background colour of a control that can be clicked: brighter under the pointer, and darker while it is pressed.</summary>
    Color Lit(GuiItem item, Color ground)
    {
        if (!pass.IsOver(item, pass.Pointer.Place)) return ground;
        // While the pointer is down on something else, the control keeps its plain colour.
        return pass.Pointer.Holds(item) ? Color.Lerp(ground, Color.Black, .35f) : pass.Pointer.IsDown ? ground : Color.Lerp(ground, Color.White, .1f);
    }

    static void DrawGround(Painter painter, SKRect place, GuiStyle style, Color ground, Color edge)
    {
        if (ground.A > 0) painter.Canvas.DrawRoundRect(place, style.Radius, style.Radius, painter.Fill(ground));
        if (edge.A <= 0) return;
        // Half the stroke's width of .8, so that the outline stays inside the place. The rectangle
        // is a copy, so the caller's is unchanged.
        place.Inflate(-.4f, -.4f);
        painter.Canvas.DrawRoundRect(place, style.Radius, style.Radius, painter.Stroke(edge, .8f));
    }

    static void DrawText(Painter painter, TextLayout lines, Vector2 corner, Color color, SKRect window)
    {
        painter.Canvas.Translate(corner.X, corner.Y);
        // The visible range is passed relative to the text's origin: a window top of 50 with a
        // corner at 30 gives 20.
        lines.Draw(painter, color, window.Top - corner.Y, window.Bottom - corner.Y);
        painter.Canvas.Translate(-corner.X, -corner.Y);
    }

    void DrawBar(Painter painter, GuiItem item)
    {
        var (place, width) = (item.Place, Skin.VerticalScrollBar.FixedWidth);
        var groove = SKRect.Create(place.Right - width, place.Top, width, place.Height);
        DrawGround(painter, groove, Skin.VerticalScrollBar, Skin.VerticalScrollBar.Ground, Skin.VerticalScrollBar.Edge);
        var style = Skin.VerticalScrollBarThumb;
        // Maps the position to the thumb's free way. With a height of 100 and content of 400, the
        // thumb is 25 high and 300 are hidden, so position 150 puts it 37.5 below the top. The
        // lower limit of 1 avoids a division by zero when everything fits.
        var y = place.Top + (place.Height - item.ThumbHeight) * item.Position / MathF.Max(1, item.HiddenHeight);
        DrawGround(painter, SKRect.Create(groove.MidX - style.FixedWidth / 2, y, style.FixedWidth, item.ThumbHeight), style, style.Ground, style.Edge);
    }

    void DrawSelection(Painter painter, GuiItem item)
    {
        selection.Clear();
        item.Lines.AddAreas(pass.Writer.Editor.Start, pass.Writer.Editor.End, selection);
        var (x, y) = (item.TextCorner.X, item.TextCorner.Y);
        // The areas are relative to the text's origin and are moved to the menu's units here.
        foreach (var area in selection) painter.Canvas.DrawRect(new(area.Left + x, area.Top + y, area.Right + x, area.Bottom + y), painter.Fill(Skin.Accent.WithAlpha(.4f)));
    }

    void DrawCaret(Painter painter, GuiItem item)
    {
        if (pass.Writer.Editor.HasSelection) return;
        var (x, top, bottom) = item.Lines.CaretAt(pass.Writer.Editor.Caret);
        var light = TextEditor.CaretLight(Scene.Clock.RealTime - caretSince);
        // Half a unit to the left centres the caret, which is 1 wide, on its position.
        painter.Canvas.DrawRect(SKRect.Create(item.TextCorner.X + x - .5f, item.TextCorner.Y + top, 1, bottom - top), painter.Fill(Skin.Accent.WithAlpha(light)));
    }
}
