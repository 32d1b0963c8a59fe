using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>The looks of a control in a menu. To change a style, copy it with a <c>with</c> expression.</summary>
public sealed record GuiStyle
{
    public float FontSize { get; init; } = 12;
    public int Weight { get; init; } = 600;
    public bool IsItalic { get; init; }
    public Color Color { get; init; } = Color.White;

    /// <summary>Whether the text is centred horizontally.</summary>
    public bool IsCentered { get; init; }

    /// <summary>The colour of the background; transparent for none.</summary>
    public Color Ground { get; init; } = Color.Clear;

    /// <summary>The colour of the outline; transparent for none.</summary>
    public Color Edge { get; init; } = Color.Clear;

    /// <summary>The radius of the corners.</summary>
    public float Radius { get; init; } = 4;

    /// <summary>The space between the edge and the content.</summary>
    public Edges Padding { get; init; }

    /// <summary>The width of the control; NaN if it depends on its content and neighbours.</summary>
    public float FixedWidth { get; init; } = float.NaN;
}

/// <summary>The styles of all controls in a menu. The menu's code can change them, and changes also apply to later frames.</summary>
public sealed class GuiSkin
{
    static readonly Edges textPadding = new(6, 6, 4, 4);

    /// <summary>The space between neighbouring controls.</summary>
    public float Gap = 3;

    public GuiStyle Window = new() { IsCentered = true, FontSize = 14, Weight = 800, Ground = new(.11f, .09f, .16f, .95f), Radius = 0, Padding = new(6) };
    public GuiStyle Box = new() { Ground = new(1, 1, 1, .05f), Edge = new(1, 1, 1, .08f), Padding = new(4) };
    public GuiStyle Label = new() { Padding = new(2, 2, 4, 4) };
    public GuiStyle Button = new() { IsCentered = true, Weight = 700, Ground = new(.3f, .25f, .42f), Edge = new(1, 1, 1, .14f), Padding = textPadding };
    public GuiStyle Toggle = new() { Ground = new(.06f, .05f, .1f), Edge = new(1, 1, 1, .25f), Padding = new(2, 4, 4, 4) };
    public GuiStyle TextArea = new() { Ground = new(.06f, .05f, .1f), Edge = new(1, 1, 1, .14f), Padding = textPadding };

    /// <summary>The track of the scroll bar. Its fixed width is that of the whole bar.</summary>
    public GuiStyle VerticalScrollBar = new() { Ground = new(0, 0, 0, .3f), FixedWidth = 10 };
    public GuiStyle VerticalScrollBarThumb = new() { Ground = new(.5f, .44f, .64f), FixedWidth = 10 };

    /// <summary>The colour that marks toggles that are on, selected text and the text area that has the keyboard focus.</summary>
    public Color Accent = new(1, .78f, .34f);
}
