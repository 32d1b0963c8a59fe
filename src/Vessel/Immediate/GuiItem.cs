using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.Immediate;

enum GuiKind { Window, Column, Row, Scroll, Label, Button, RepeatButton, Toggle, TextArea }

/// <summary>A control or group of a menu in one frame: its text, position and looks. In the list of items, a group comes before its content.</summary>
sealed class GuiItem
{
    public GuiKind Kind;
    public GuiStyle Style = null!;
    public string Text = "";

    /// <summary>The number of the item among those of its kind. It identifies a control from one frame to the next.</summary>
    public int Number;

    /// <summary>The index in the list after the item or, for a group, after its content.</summary>
    public int End;

    // ---- Set by the layout ----

    public TextLayout Lines = null!;

    /// <summary>The preferred width, which the item has if there is neither too much nor too little space.</summary>
    public float PreferredWidth;

    /// <summary>Whether the item takes up spare width in a row.</summary>
    public bool IsWide;

    /// <summary>Whether the item shrinks in a column that is too high.</summary>
    public bool IsHigh;

    /// <summary>For groups: the height of the content, part of which a scroll view may hide.</summary>
    public float ContentHeight;

    /// <summary>The upper left corner in the menu's units, with y downwards, before scrolling.</summary>
    public float X, Y;

    public float Width, Height;

    // ---- Set while the menu is drawn ----

    public Color Color, Background;

    /// <summary>How far the scroll views around the item have moved it upwards.</summary>
    public float Scrolled;

    /// <summary>The visible area of the groups around the item. Parts of the item outside it are clipped.</summary>
    public SKRect Window;

    /// <summary>For toggles, whether it is on; for scroll views, whether it has a scroll bar.</summary>
    public bool IsOn;

    /// <summary>For scroll views: the scroll position.</summary>
    public float Position;

    public SKRect Place => SKRect.Create(X, Y - Scrolled, Width, Height);

    /// <summary>For scroll views: how much of the content's height does not fit.</summary>
    public float HiddenHeight => MathF.Max(0, ContentHeight - Height);

    /// <summary>For scroll views: the height of the scroll bar's thumb.</summary>
    public float ThumbHeight => MathF.Max(MathF.Min(24, Height), Height * MathF.Min(1, Height / MathF.Max(1, ContentHeight)));

    /// <summary>The origin of the text: its upper left corner or, for centred texts, the middle of its upper edge.</summary>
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
