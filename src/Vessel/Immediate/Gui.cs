using System.Numerics;

namespace Vessel.Immediate;

/// <summary>
/// What the code of a menu calls: each call names something that is seen, and says what has been done to it. So the menu's state stays where
/// it belongs, and nothing has to be built or told of a change. A <see cref="GuiView"/> runs the code twice a frame: once to measure, when
/// nothing is pressed, and once to place, draw and take input.
/// </summary>
public static class Gui
{
    static GuiPass? current;

    static GuiPass Now => current ?? throw new InvalidOperationException("Only a menu's code can draw one, while its view runs it.");

    internal static void Run(GuiPass pass, Action code)
    {
        var before = current;
        current = pass;
        try { code(); }
        finally { current = before; }
    }

    /// <summary>The looks of this menu.</summary>
    public static GuiSkin Skin => Now.View.Skin;

    /// <summary>Whether this is the run that counts: it happens once a frame.</summary>
    public static bool IsDrawing => Now.IsDrawing;

    /// <summary>Multiplies the colours of texts from here on.</summary>
    public static Color Color { get => Now.Color; set => Now.Color = value; }

    /// <summary>Dyes the ground of buttons from here on. White leaves it as it is.</summary>
    public static Color BackgroundColor { get => Now.Background; set => Now.Background = value; }

    /// <summary>The field that is being written in, by its number among the fields; -1 for none.</summary>
    public static int FocusedField => Now.FocusedField;

    /// <summary>Says where the menu's own units begin, in pixels from the upper left corner of the screen, and how large they are.</summary>
    public static void Place(Vector2 corner, float scale) => (Now.Corner, Now.Scale) = (corner, scale);

    // ---- Groups: they end with their using ----

    public static Group Window(string title, Rect place) => Now.Begin(GuiKind.Window, Skin.Window, title, place);

    /// <summary>What follows stands one below the other.</summary>
    public static Group Vertical(GuiStyle? style = null) => Now.Begin(GuiKind.Column, style ?? GuiPass.Plain);

    /// <summary>What follows stands side by side.</summary>
    public static Group Horizontal(GuiStyle? style = null) => Now.Begin(GuiKind.Row, style ?? GuiPass.Plain);

    /// <summary>What follows can be scrolled up and down, by the wheel, the bar or a drag.</summary>
    /// <param name="position">How far it is scrolled. It belongs to the menu.</param>
    /// <param name="showsBar">Whether the bar is seen also while there is nothing to scroll.</param>
    public static Group ScrollView(ref Vector2 position, bool showsBar = false) => Now.BeginScroll(ref position, showsBar);

    public readonly struct Group : IDisposable
    {
        readonly GuiPass pass;
        readonly int item;

        internal Group(GuiPass pass, int item) => (this.pass, this.item) = (pass, item);

        public void Dispose() => pass.End(item);
    }

    // ---- Controls ----

    public static void Label(string text, GuiStyle? style = null) => Now.Add(GuiKind.Label, text, style ?? Skin.Label);

    /// <summary>Says whether it was pressed just now.</summary>
    public static bool Button(string text, GuiStyle? style = null) => Now.Press(GuiKind.Button, text, style ?? Skin.Button);

    /// <summary>Says whether it is held.</summary>
    public static bool RepeatButton(string text, GuiStyle? style = null) => Now.Hold(text, style ?? Skin.Button);

    /// <summary>Gives the value that it has now.</summary>
    public static bool Toggle(bool value, string text) => Now.Toggle(value, text);

    /// <summary>Gives the text as it is written now. Enter ends the writing, and with Shift it breaks the line.</summary>
    public static string TextArea(string? text, GuiStyle? style = null) => Now.Write(text ?? "", style ?? Skin.TextArea);

    /// <summary>The width that a style needs for a text.</summary>
    public static float WidthOf(string text, GuiStyle style) => Now.Texts.Get(text, style).Size.X + style.Padding.Total.X;
}
