using System.Numerics;

namespace Vessel.Immediate;

/// <summary>
/// An immediate-mode GUI: in every frame, a menu's code calls one method per control, which returns what the user has done with it. So the menu
/// stores its own state, and no control objects have to be created or updated. A <see cref="GuiView"/> runs the code twice per frame: first to
/// measure the controls, while none of them reports a click, and then to draw them and handle input.
/// </summary>
public static class Gui
{
    static GuiPass? current;

    /// <summary>The pass of the menu whose code is running.</summary>
    static GuiPass Now => current ?? throw new InvalidOperationException("Gui can only be used by the code that a GuiView runs.");

    internal static void Run(GuiPass pass, Action code)
    {
        var before = current;
        current = pass;
        try { code(); }
        finally { current = before; }
    }

    /// <summary>The styles of this menu's controls.</summary>
    public static GuiSkin Skin => Now.View.Skin;

    /// <summary>Whether this is the second run of the frame, in which controls report clicks. Code that must run only once per frame checks this.</summary>
    public static bool IsDrawing => Now.IsDrawing;

    /// <summary>Multiplies the text colours of the following controls.</summary>
    public static Color Color { get => Now.Color; set => Now.Color = value; }

    /// <summary>Tints the backgrounds of the following controls. White leaves them as they are.</summary>
    public static Color BackgroundColor { get => Now.Background; set => Now.Background = value; }

    /// <summary>The number of the text area that has the keyboard focus, counted among the text areas of the menu; -1 for none.</summary>
    public static int FocusedField => Now.FocusedField;

    /// <summary>Sets the origin of the menu's coordinates, in pixels from the upper left corner of the screen, and the size of its unit in pixels.</summary>
    public static void Place(Vector2 corner, float scale) => (Now.Corner, Now.Scale) = (corner, scale);

    // ---- Groups: each ends at the end of its using block ----

    /// <summary>Begins a window, which contains the following controls in a column.</summary>
    public static Group Window(string title, Rect place) => Now.Begin(GuiKind.Window, Skin.Window, title, place);

    /// <summary>Begins a column: the following controls are placed one below the other.</summary>
    public static Group Vertical(GuiStyle? style = null) => Now.Begin(GuiKind.Column, style ?? GuiPass.Plain);

    /// <summary>Begins a row: the following controls are placed side by side.</summary>
    public static Group Horizontal(GuiStyle? style = null) => Now.Begin(GuiKind.Row, style ?? GuiPass.Plain);

    /// <summary>Begins a view that scrolls the following controls vertically, by the wheel, the scroll bar or a drag.</summary>
    /// <param name="position">The scroll position, which the menu stores. Only Y is used.</param>
    /// <param name="showsBar">Whether the scroll bar is also shown while there is nothing to scroll.</param>
    public static Group ScrollView(ref Vector2 position, bool showsBar = false) => Now.BeginScroll(ref position, showsBar);

    /// <summary>A group of controls, which ends when it is disposed.</summary>
    public readonly struct Group : IDisposable
    {
        readonly GuiPass pass;
        readonly int item;

        internal Group(GuiPass pass, int item) => (this.pass, this.item) = (pass, item);

        public void Dispose() => pass.End(item);
    }

    // ---- Controls ----

    public static void Label(string text, GuiStyle? style = null) => Now.Add(GuiKind.Label, text, style ?? Skin.Label);

    /// <summary>Shows a button. Returns whether it was clicked in this frame.</summary>
    public static bool Button(string text, GuiStyle? style = null) => Now.Press(GuiKind.Button, text, style ?? Skin.Button);

    /// <summary>Shows a button. Returns whether it is held down.</summary>
    public static bool RepeatButton(string text, GuiStyle? style = null) => Now.Hold(text, style ?? Skin.Button);

    /// <summary>Shows a toggle. Returns its new value: the opposite one if it was clicked in this frame, otherwise the same.</summary>
    public static bool Toggle(bool value, string text) => Now.Toggle(value, text);

    /// <summary>Shows a text area. Returns its text, which the user may have changed. Enter ends the input; with Shift, it inserts a line break.</summary>
    public static string TextArea(string? text, GuiStyle? style = null) => Now.Write(text ?? "", style ?? Skin.TextArea);

    /// <summary>Returns the width of a control with this text and style.</summary>
    public static float WidthOf(string text, GuiStyle style) => Now.Texts.Get(text, style).Size.X + style.Padding.Total.X;
}
