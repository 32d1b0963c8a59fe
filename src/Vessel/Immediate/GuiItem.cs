using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.Immediate;

enum GuiKind { Window, Column, Row, Scroll, Label, Button, RepeatButton, Toggle, TextArea }

/// <summary>One thing that a menu's code has named: what it says, where it lies, and how it is to be drawn. Groups come before what is in them.</summary>
sealed class GuiItem
{
    public GuiKind Kind;
    public GuiStyle Style = null!;
    public string Text = "";

    /// <summary>The number of this among those of its kind: by it a control is known again in the next frame.</summary>
    public int Number;

    /// <summary>The index behind the last item within.</summary>
    public int End;

    // ---- What the layout finds out ----

    public TextLayout Lines = null!;

    /// <summary>Width without neighbours and borders.</summary>
    public float Wish;

    /// <summary>Whether it takes the room that is left over beside it, or below it.</summary>
    public bool IsWide, IsHigh;

    /// <summary>Of a view that scrolls: all that is in it.</summary>
    public float ContentHeight;

    /// <summary>The upper left corner, y downwards, before anything is scrolled.</summary>
    public float X, Y;

    public float Width, Height;

    // ---- How it is drawn ----

    public Color Color, Background;

    /// <summary>How far it is scrolled, and what can be seen of it.</summary>
    public float Scrolled;
    public SKRect Window;

    /// <summary>Of a toggle, whether it is on; of a view that scrolls, whether it has a bar.</summary>
    public bool IsOn;

    /// <summary>Of a view that scrolls: how far.</summary>
    public float Position;

    public SKRect Place => SKRect.Create(X, Y - Scrolled, Width, Height);

    /// <summary>Of a view that scrolls: how much of its content has no room.</summary>
    public float HiddenHeight => MathF.Max(0, ContentHeight - Height);

    /// <summary>The length of what slides in the bar of a view that scrolls.</summary>
    public float ThumbHeight => MathF.Max(MathF.Min(24, Height), Height * MathF.Min(1, Height / MathF.Max(1, ContentHeight)));

    /// <summary>Where the text begins: its upper left corner, or the middle above it.</summary>
    public Vector2 TextCorner
    {
        get
        {
            var padding = Style.Padding;
            var corner = new Vector2(X + padding.Left + (Kind == GuiKind.Toggle ? GuiLayout.ToggleRoom : 0), Y - Scrolled + padding.Top);
            if (Style.IsCentered) corner.X = X + Width / 2;
            if (Kind is GuiKind.Button or GuiKind.RepeatButton) corner.Y += (Height - padding.Total.Y - Lines.Size.Y) / 2;
            return corner;
        }
    }

    public bool IsGroup => Kind <= GuiKind.Scroll;
}
