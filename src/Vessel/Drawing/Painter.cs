using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Passed to a <see cref="Visual"/> when it draws. Contains the canvas, set up for the visual's rectangle, and returns paints that include the
/// visual's tint and the opacity of all groups above it.
/// </summary>
public sealed class Painter : IDisposable
{
    readonly SKPaint fill = new() { IsAntialias = true };
    readonly SKPaint stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round };
    readonly SKPaint picture = new() { IsAntialias = false };
    readonly Dictionary<Dye, SKColorFilter> filters = [];

    /// <summary>Counts the drawn frames. Caches use it to find entries that are no longer used.</summary>
    internal static int FramesDrawn { get; set; }

    /// <summary>
    /// Whether the processor draws the window, because OpenGL does not work. Large lights that change in every frame take too long then, and should
    /// be left out.
    /// </summary>
    public static bool DrawsInMemory { get; set; }

    public SKCanvas Canvas { get; internal set; } = null!;

    public float Width { get; internal set; }

    public float Height { get; internal set; }

    public SKRect Area => new(0, 0, Width, Height);

    /// <summary>The visual's tint, with the opacity of the groups above it.</summary>
    public Color Tint { get; internal set; }

    /// <summary>How much everything is desaturated, from 0 (not at all) to 1 (grey).</summary>
    internal float Paleness { get; set; }

    /// <summary>The number of pixels for one unit of the visual.</summary>
    public float Scale { get; internal set; }

    /// <summary>
    /// Whether images may be moved to whole pixels, which is sharper and faster. True while the visual rests, or moves so fast that the rounding
    /// cannot be seen.
    /// </summary>
    internal bool KeepsToPixels { get; set; }

    /// <summary>Whether something was drawn in lower quality, so that it should be drawn again in the next frame.</summary>
    internal bool IsRough { get; set; }

    /// <summary>Whether the visual has kept its position, size and angle for several frames. Null while a visual draws sprites at positions of its own.</summary>
    internal bool? IsAtRest { get; set; }

    /// <summary>Returns the value of <see cref="KeepsToPixels"/> for a movement since the last frame.</summary>
    internal static bool MayKeepToPixels((float X, float Y) before, (float X, float Y) now)
    {
        const float quick = .5f;
        return before == now || Math.Abs(now.X - before.X) + Math.Abs(now.Y - before.Y) > quick;
    }

    /// <summary>The number of pixels for one unit of an object that is not scaled itself.</summary>
    internal float UsualScale { get; set; }

    /// <summary>Returns a paint that fills shapes. It is valid until the next call.</summary>
    public SKPaint Fill(Color color)
    {
        fill.Color = Pale(color * Tint);
        return fill;
    }

    /// <summary>Returns a paint for text: in the tint, or in a colour of its own with the opacity of the tint.</summary>
    internal SKPaint Ink(Color? own, float alpha)
    {
        fill.Color = Pale((own ?? Tint).WithAlpha(Tint.A * alpha));
        return fill;
    }

    /// <summary>Returns a paint for lines with round ends. It is valid until the next call.</summary>
    public SKPaint Stroke(Color color, float width)
    {
        stroke.Color = Pale(color * Tint);
        stroke.StrokeWidth = width;
        return stroke;
    }

    /// <summary>Returns a paint for the outline around glyphs, in a colour of its own.</summary>
    internal SKPaint Edge(Color own, float width)
    {
        stroke.Color = Pale(own.WithAlpha(Tint.A * own.A));
        stroke.StrokeWidth = width;
        return stroke;
    }

    /// <summary>The tint without its opacity, and the paleness: both change the colours of images.</summary>
    internal Dye Dye => new(Tint.WithAlpha(1), Paleness);

    /// <summary>Returns a paint for images, with tint, paleness and opacity. It is valid until the next call.</summary>
    public SKPaint Picture()
    {
        var paint = Faded();
        if (Dye != Undyed) paint.ColorFilter = Filter(Dye);
        return paint;
    }

    /// <summary>Returns a paint for images that have their tint and paleness already: it only adds the opacity.</summary>
    internal SKPaint Faded()
    {
        picture.Color = Color.White.WithAlpha(Tint.A);
        picture.ColorFilter = null;
        return picture;
    }

    /// <summary>The <see cref="Dye"/> that does not change the colours of images.</summary>
    internal static Dye Undyed => new(Color.White, 0);

    /// <summary>Returns a copy of an image with the tint and the paleness applied.</summary>
    internal SKImage Dyed(SKImage image)
    {
        if (Dye.Copy(image) is { } copy) return copy;
        using var surface = SKSurface.Create(new SKImageInfo(image.Width, image.Height));
        using var paint = new SKPaint { ColorFilter = Filter(Dye) };
        surface.Canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Nearest), paint);
        return surface.Snapshot();
    }

    /// <summary>Draws a sprite in an area.</summary>
    public void Draw(Sprite sprite, SKRect area) => sprite.Draw(this, area);

    /// <inheritdoc cref="Draw(Sprite, SKRect)"/>
    public void Draw(Sprite sprite, SKRect area, float opacity)
    {
        if (opacity <= 0) return;
        var before = Tint;
        Tint = Tint.WithAlpha(Tint.A * opacity);
        sprite.Draw(this, area);
        Tint = before;
    }

    /// <summary>
    /// Draws a sprite in its own size around a point, scaled by a factor and rotated (in degrees, anticlockwise). If it is neither scaled nor
    /// rotated, it is drawn on whole pixels, which is several times as fast.
    /// </summary>
    public void Draw(Sprite sprite, float x, float y, float zoom, float angle = 0, float opacity = 1)
    {
        if (opacity <= 0 || zoom <= 0) return;
        var (before, size) = ((Scale, KeepsToPixels, IsAtRest, Tint), sprite.Size);
        (Scale, KeepsToPixels, IsAtRest, Tint) = (Scale * zoom, zoom == 1 && angle == 0, null, Tint.WithAlpha(Tint.A * opacity));
        Canvas.Save();
        Canvas.Translate(x, y);
        if (angle != 0) Canvas.RotateDegrees(-angle);
        Canvas.Scale(zoom);
        sprite.Draw(this, new(-size.X / 2, -size.Y / 2, size.X / 2, size.Y / 2));
        Canvas.Restore();
        (Scale, KeepsToPixels, IsAtRest, Tint) = before;
    }

    SKColorFilter Filter(Dye dye)
    {
        if (filters.TryGetValue(dye, out var known)) return known;
        if (filters.Count >= 256) ClearFilters();   // a colour that changes gradually adds one in every frame
        var isPlain = dye is { Paleness: 0, Tint: { R: <= 1, G: <= 1, B: <= 1 } };
        return filters[dye] = isPlain ? SKColorFilter.CreateBlendMode(dye.Tint, SKBlendMode.Modulate) : SKColorFilter.CreateColorMatrix(Matrix(dye));
    }

    /// <summary>Mixes a colour with a grey of the same brightness, by <see cref="Paleness"/>.</summary>
    Color Pale(Color color)
    {
        if (Paleness == 0) return color;
        var grey = Dye.Red * color.R + Dye.Green * color.G + Dye.Blue * color.B;
        return Color.Lerp(color, new(grey, grey, grey, color.A), Paleness);
    }

    /// <summary>Returns a colour matrix that mixes each colour with a grey of the same brightness, and then tints it.</summary>
    static float[] Matrix(Dye dye)
    {
        var (tint, paleness) = dye;
        var (r, g, b, own) = (Dye.Red * paleness, Dye.Green * paleness, Dye.Blue * paleness, 1 - paleness);
        return
        [
            tint.R * (r + own), tint.R * g, tint.R * b, 0, 0,
            tint.G * r, tint.G * (g + own), tint.G * b, 0, 0,
            tint.B * r, tint.B * g, tint.B * (b + own), 0, 0,
            0, 0, 0, 1, 0,
        ];
    }

    void ClearFilters()
    {
        picture.ColorFilter = null;
        foreach (var filter in filters.Values) filter.Dispose();
        filters.Clear();
    }

    public void Dispose()
    {
        if (filters.Count > 0) ClearFilters();   // not when called again: a disposed paint cannot be changed
        fill.Dispose();
        stroke.Dispose();
        picture.Dispose();
    }
}
