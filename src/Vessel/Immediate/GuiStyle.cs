using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>How something in a menu looks. Change it by <c>with</c>.</summary>
public sealed record GuiStyle
{
    public float FontSize { get; init; } = 12;
    public int Weight { get; init; } = 600;
    public bool IsItalic { get; init; }
    public Color Color { get; init; } = Color.White;

    /// <summary>Whether lines stand in the middle of the control.</summary>
    public bool IsCentered { get; init; }

    /// <summary>What lies behind it, and the line around that. Clear for nothing.</summary>
    public Color Ground { get; init; } = Color.Clear;
    public Color Edge { get; init; } = Color.Clear;

    public float Radius { get; init; } = 4;

    /// <summary>Between the edge and what stands within.</summary>
    public Edges Padding { get; init; }

    /// <summary>NaN where content and neighbours decide.</summary>
    public float FixedWidth { get; init; } = float.NaN;
}

/// <summary>The looks of everything that a menu can be made of. Not only code may change them: they are the same until somebody does.</summary>
public sealed class GuiSkin
{
    static readonly Edges written = new(6, 6, 4, 4);

    /// <summary>Room between neighbours.</summary>
    public float Gap = 3;

    public GuiStyle Window = new() { IsCentered = true, FontSize = 14, Weight = 800, Ground = new(.11f, .09f, .16f, .95f), Radius = 0, Padding = new(6) };
    public GuiStyle Box = new() { Ground = new(1, 1, 1, .05f), Edge = new(1, 1, 1, .08f), Padding = new(4) };
    public GuiStyle Label = new() { Padding = new(2, 2, 4, 4) };
    public GuiStyle Button = new() { IsCentered = true, Weight = 700, Ground = new(.3f, .25f, .42f), Edge = new(1, 1, 1, .14f), Padding = written };
    public GuiStyle Toggle = new() { Ground = new(.06f, .05f, .1f), Edge = new(1, 1, 1, .25f), Padding = new(2, 4, 4, 4) };
    public GuiStyle TextArea = new() { Ground = new(.06f, .05f, .1f), Edge = new(1, 1, 1, .14f), Padding = written };

    /// <summary>The groove, whose width is the bar's, and what slides in it.</summary>
    public GuiStyle VerticalScrollBar = new() { Ground = new(0, 0, 0, .3f), FixedWidth = 10 };
    public GuiStyle VerticalScrollBarThumb = new() { Ground = new(.5f, .44f, .64f), FixedWidth = 10 };

    /// <summary>What is switched on, marked or being written in.</summary>
    public Color Accent = new(1, .78f, .34f);
}
