using System.Numerics;
using SkiaSharp;
using Vessel.UI;

namespace Vessel.Drawing;

/// <summary>The direction in which the visible part of a picture grows.</summary>
public enum FillDirection { Right, Left, Up, Down, Clockwise, Anticlockwise }

/// <summary>Shows a sprite in its object's rectangle or, without a sprite, a plain area in its tint.</summary>
public class Picture : Visual, IPreferredSize
{
    public Sprite? Sprite;

    /// <summary>Whether the sprite keeps its proportions and is centred, instead of filling the rectangle.</summary>
    public bool KeepsAspect;

    /// <summary>The visible share of the picture, from 0 to 1.</summary>
    public float FillAmount = 1;

    /// <summary>The direction in which the visible part grows with <see cref="FillAmount"/>.</summary>
    public FillDirection FillDirection;

    /// <summary>Whether a bar that grows to the right always has a round end, not only when it is full.</summary>
    public bool EndsRound;

    SKPath? slice;
    SKRoundRect? bar;
    (SKRect, float, FillDirection) sliced;   // the area, amount and direction for which the slice was made

    public Vector2 PreferredSize => Sprite?.Size ?? Transform.Size;

    protected internal override SKRect Bounds
    {
        get
        {
            var own = base.Bounds;
            if (Sprite is not null) own.Inflate(Sprite.Overhang, Sprite.Overhang);
            return own;
        }
    }

    /// <summary>Whether the picture fills its whole rectangle with its tint.</summary>
    internal bool IsSolid => Sprite is null && FillAmount >= 1;

    (Sprite?, bool, float, FillDirection, bool) look;   // everything that determined what was drawn last

    protected internal override bool LooksNew()
    {
        var now = (Sprite, KeepsAspect, FillAmount, FillDirection, EndsRound);
        if (now == look) return false;
        look = now;
        return true;
    }

    protected internal override void Draw(Painter painter)
    {
        if (FillAmount >= 1) { DrawWhole(painter); return; }
        if (FillAmount <= 0) return;
        var canvas = painter.Canvas;
        canvas.Save();
        ClipToFill(canvas, Bounds, painter.Area);
        DrawWhole(painter);
        canvas.Restore();
    }

    /// <summary>Paints the sprites of an object that is still hidden, and of its descendants, on other threads.</summary>
    /// <param name="hidden">The object, which may also be a template.</param>
    /// <param name="near">An object that has the camera and the scale with which the hidden one will be shown; by default the hidden one itself.</param>
    public static void PaintAhead(SceneObject hidden, SceneObject? near = null)
    {
        near ??= hidden;
        if (Camera.Showing(near) is not { } camera) return;
        var whole = FillsView.SizeIn(camera, near.Transform.Scale);
        foreach (var picture in hidden.GetAllBelow<Picture>())
            picture.PaintAhead(camera.PixelsPerUnit / Camera.CanvasUnits, picture.Object.Get<FillsView>() is null ? picture.Transform.Size : whole);
    }

    internal void PaintAhead(float scale) => PaintAhead(scale, Transform.Size);

    void PaintAhead(float scale, Vector2 size)
    {
        if (Sprite is not { } sprite || size is not { X: > 0, Y: > 0 }) return;
        var covers = Covers(sprite, new(0, 0, size.X, size.Y));
        sprite.PaintAhead(covers.Width, covers.Height, scale);
    }

    void DrawWhole(Painter painter)
    {
        if (Sprite is null) painter.Canvas.DrawRect(painter.Area, painter.Fill(Color.White));
        else painter.Draw(Sprite, Covers(Sprite, painter.Area));
    }

    /// <summary>Returns the part of an area in which the sprite is drawn.</summary>
    SKRect Covers(Sprite sprite, SKRect area) => KeepsAspect ? Fit(sprite.Size, area) : area;

    static SKRect Fit(Vector2 size, SKRect area)
    {
        var scale = Math.Min(area.Width / size.X, area.Height / size.Y);
        float w = size.X * scale, h = size.Y * scale;
        return SKRect.Create(area.MidX - w / 2, area.MidY - h / 2, w, h);
    }

    void ClipToFill(SKCanvas canvas, SKRect all, SKRect area)
    {
        switch (FillDirection)
        {
            case FillDirection.Right when EndsRound:
                bar ??= new();
                bar.SetRect(new(all.Left - area.Height, area.Top, area.Left + area.Width * FillAmount, area.Bottom), area.Height / 2, area.Height / 2);
                canvas.ClipRoundRect(bar, antialias: true);
                return;
            case FillDirection.Right: all.Right = area.Left + area.Width * FillAmount; break;
            case FillDirection.Left: all.Left = area.Right - area.Width * FillAmount; break;
            case FillDirection.Up: all.Top = area.Bottom - area.Height * FillAmount; break;
            case FillDirection.Down: all.Bottom = area.Top + area.Height * FillAmount; break;
            default:
                canvas.ClipPath(Slice(all, area), antialias: true);
                return;
        }
        canvas.ClipRect(all, antialias: true);
    }

    /// <summary>Returns the outline of a round fill: a slice that begins at the top and reaches all corners. It is cached until it changes.</summary>
    SKPath Slice(SKRect all, SKRect area)
    {
        var now = (area, FillAmount, FillDirection);
        if (slice is not null && now == sliced) return slice;
        slice?.Dispose();
        sliced = now;
        using var outline = new SKPathBuilder();
        var reach = all.Width + all.Height;
        outline.MoveTo(area.MidX, area.MidY);
        outline.ArcTo(new(area.MidX - reach, area.MidY - reach, area.MidX + reach, area.MidY + reach), -90,
            360 * FillAmount * (FillDirection == FillDirection.Clockwise ? 1 : -1), false);
        outline.Close();
        return slice = outline.Detach();
    }

    protected override void OnDestroyed()
    {
        slice?.Dispose();
        bar?.Dispose();
        (slice, bar) = (null, null);
    }
}
