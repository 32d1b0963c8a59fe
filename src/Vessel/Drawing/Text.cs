using System.Numerics;
using SkiaSharp;
using Vessel.UI;

namespace Vessel.Drawing;

/// <summary>
/// Shows a text in its object's rectangle, in the colour of its tint. Tags change parts of it: color, alpha, size, weight, b and link, as in "only
/// &lt;color=#ffbd00&gt;3&lt;/color&gt; left".
/// </summary>
public sealed class Text : Visual, IPreferredSize
{
    /// <summary>The distance of the copy in the colour <see cref="Relief"/> from the letters, as a share of the font size.</summary>
    const float ReliefDepth = .036f;

    /// <summary>The width of the outline in the colour <see cref="Edge"/>, as a share of the font size.</summary>
    const float EdgeWidth = .24f;

    public string Content = "";

    /// <summary>The font; null for the standard one.</summary>
    public Font? Font;

    public float Size = 40;

    /// <summary>The weight of the font, from 100 (thin) to 900 (black).</summary>
    public int Weight = 700;

    public Alignment Alignment = Alignment.Center;

    /// <summary>Whether lines are wrapped at the width of the rectangle.</summary>
    public bool Wraps = true;

    /// <summary>The smallest font size to which the text shrinks to fit into the rectangle; 0 if it does not shrink.</summary>
    public float SmallestSize;

    /// <summary>The distance between lines, relative to the usual one of the font.</summary>
    public float LineSpacing = 1;

    /// <summary>Whether tags are interpreted. Switch it off for texts that players write.</summary>
    public bool ReadsTags = true;

    /// <summary>
    /// The colour of a copy that is visible slightly below the letters: a light one makes them look engraved, a dark one raised. Transparent for
    /// none.
    /// </summary>
    public Color Relief = Color.Clear;

    /// <summary>The colour of a thick outline around the letters, which makes them readable on any background. Transparent for none.</summary>
    public Color Edge = Color.Clear;

    TextLayout? layout;
    Look laidOut;   // the look for which the layout was made
    Look measured;   // the look for which the free size was measured
    (Look, Color, Color) look;   // everything that determined what was drawn last
    Vector2 freeSize;   // the size of the text if no line is wrapped

    /// <summary>The width and height of the drawn lines.</summary>
    public Vector2 DrawnSize => Layout?.Size ?? Vector2.Zero;

    /// <summary>The width of the longest line if none is wrapped, and the height of the text at the current width of the rectangle.</summary>
    public Vector2 PreferredSize
    {
        get
        {
            if (Family is not { } font) return Vector2.Zero;
            // Stored, since layouts read it in every frame.
            var now = Now with { Room = default, Wraps = false };
            if (now != measured)
            {
                using var free = new TextLayout(Spans, font, Vector2.Zero, float.PositiveInfinity, Alignment, LineSpacing, 1);
                (freeSize, measured) = (free.Size, now);
            }
            return new(MathF.Ceiling(freeSize.X), Wraps && Transform.Size.X > 0 ? DrawnSize.Y : freeSize.Y);
        }
    }

    /// <summary>Returns the id of the link at a point in the object's coordinates, or null.</summary>
    public string? LinkAt(Vector2 local)
    {
        var rect = Transform.Rect;
        return Layout?.LinkAt(local.X - rect.X, rect.MaxY - local.Y);
    }

    /// <summary>Returns the id of the link under a point of the screen, or null.</summary>
    public string? LinkAt(Vector2 screen, Camera camera) =>
        camera.TryScreenToLocal(screen, Transform, out var local) ? LinkAt(local) : null;

    /// <summary>Returns the position of a caret before the character at an index: a rectangle without width, in the object's coordinates.</summary>
    public Rect CaretAt(int index)
    {
        var rect = Transform.Rect;
        if (Layout is not { } text) return new(rect.X, rect.Y, 0, rect.Height);
        var (x, top, bottom) = text.CaretAt(index);
        return new(rect.X + x, rect.MaxY - bottom, 0, bottom - top);
    }

    /// <summary>Returns the index of the caret position that is nearest to a point in the object's coordinates.</summary>
    public int IndexAt(Vector2 local)
    {
        var rect = Transform.Rect;
        return Layout?.IndexAt(local.X - rect.X, rect.MaxY - local.Y) ?? 0;
    }

    /// <inheritdoc cref="TextLayout.IndexAbove"/>
    internal int IndexAbove(int caret, int lines, float x) => Layout?.IndexAbove(caret, lines, x) ?? caret;

    /// <summary>
    /// Adds the areas of the characters from one index to before another, in drawing coordinates: from the upper left corner, with y downwards.
    /// </summary>
    internal void AddAreas(int from, int to, List<SKRect> areas) => Layout?.AddAreas(from, to, areas);

    protected internal override SKRect Bounds
    {
        get
        {
            if (Layout is not { } text) return SKRect.Empty;
            var lines = SKRect.Create(text.Corner.X, text.Corner.Y, text.Size.X, text.Size.Y);
            lines.Inflate(Size / 4, Size / 4);   // some letters reach beyond their lines
            return lines;
        }
    }

    protected internal override bool LooksNew()
    {
        var now = (Now, Relief, Edge);
        if (now == look) return false;
        look = now;
        return true;
    }

    protected internal override void Draw(Painter painter)
    {
        if (Layout is not { } text) return;
        if (Edge.A > 0) text.DrawEdge(painter, Edge, Size * EdgeWidth);
        if (Relief.A > 0)
        {
            var depth = Size * ReliefDepth;
            painter.Canvas.Translate(0, depth);
            text.Draw(painter, Relief);
            painter.Canvas.Translate(0, -depth);
        }
        text.Draw(painter);
    }

    protected override void OnDestroyed()
    {
        layout?.Dispose();
        layout = null;
    }

    Font? Family => Font ?? Font.Standard;

    List<TextSpan> Spans
    {
        get
        {
            var style = new TextStyle(Size, Weight);
            return ReadsTags ? TextMarkup.Read(Content ?? "", style) : [new(Content ?? "", style)];
        }
    }

    Look Now => new(Content, Font, Size, Weight, Alignment, Wraps, SmallestSize, LineSpacing, ReadsTags, Transform.Size, SystemFonts.Found);

    TextLayout? Layout
    {
        get
        {
            var now = Now;
            if (layout is not null && now == laidOut) return layout;
            layout?.Dispose();
            laidOut = now;
            return layout = Family is { } font ? LayOut(font) : null;
        }
    }

    TextLayout LayOut(Font font)
    {
        var (spans, room) = (Spans, Transform.Size);
        var whole = At(1);
        if (SmallestSize <= 0 || SmallestSize >= Size || Fits(whole)) return whole;

        // The largest size that fits, to within half a unit.
        var (low, high) = (SmallestSize, Size);
        while (high - low > .5f)
        {
            whole.Dispose();
            var middle = (low + high) / 2;
            whole = At(middle / Size);
            if (Fits(whole)) low = middle;
            else high = middle;
        }
        whole.Dispose();
        return At(low / Size);

        TextLayout At(float scale) =>
            new(spans, font, room, Wraps && room.X > 0 ? room.X + .01f : float.PositiveInfinity, Alignment, LineSpacing, scale);

        bool Fits(TextLayout text) => !text.TearsWords && text.Size.X <= room.X + .5f && text.Size.Y <= room.Y + .5f;
    }

    /// <summary>Everything that determines the layout.</summary>
    readonly record struct Look(string? Content, Font? Font, float Size, int Weight, Alignment Alignment, bool Wraps, float SmallestSize, float LineSpacing, bool ReadsTags, Vector2 Room, int SystemSigns);
}
