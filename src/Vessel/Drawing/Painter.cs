using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// What a <see cref="Visual"/> draws with: the canvas, set up for its rectangle, and paints that already carry its
/// tint and the fading of all that is above it.
/// </summary>
public sealed class Painter : IDisposable
{
    const float Red = .3f, Green = .59f, Blue = .11f;   // how bright each looks

    readonly SKPaint fill = new() { IsAntialias = true };
    readonly SKPaint stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round };
    readonly SKPaint picture = new() { IsAntialias = false };
    readonly Dictionary<(Color, float), SKColorFilter> filters = [];

    /// <summary>Counts the pictures that were drawn, so that caches know what is idle.</summary>
    internal static int PicturesDrawn { get; set; }

    /// <summary>
    /// Whether the processor draws the window, because there is no OpenGL. Large lights that change in every frame take too long then, so leave them out.
    /// </summary>
    public static bool DrawsInMemory { get; set; }

    public SKCanvas Canvas { get; internal set; } = null!;

    public float Width { get; internal set; }

    public float Height { get; internal set; }

    public SKRect Area => new(0, 0, Width, Height);

    /// <summary>The visual's tint, faded by the groups above it.</summary>
    public Color Tint { get; internal set; }

    /// <summary>How much of its colour everything loses, from 0 to 1.</summary>
    internal float Paleness { get; set; }

    /// <summary>Pixels for one unit here.</summary>
    public float Scale { get; internal set; }

    /// <summary>Whether it may lie on whole pixels, which is sharper and faster: at rest, or so quick that nobody sees it tremble.</summary>
    internal bool KeepsToPixels { get; set; }

    /// <summary>Whether something was drawn that will look better in the next picture.</summary>
    internal bool IsRough { get; set; }

    /// <summary>Whether it is drawn exactly where and as it was drawn in the last picture. Null for parts that a visual places itself.</summary>
    internal bool? IsAtRest { get; set; }

    internal static bool MayKeepToPixels((float X, float Y) before, (float X, float Y) now)
    {
        const float quick = .5f;
        return before == now || Math.Abs(now.X - before.X) + Math.Abs(now.Y - before.Y) > quick;
    }

    /// <summary>Pixels for one unit of an object that is not scaled itself.</summary>
    internal float UsualScale { get; set; }

    /// <summary>A paint that fills. It is good until the next call.</summary>
    public SKPaint Fill(Color color)
    {
        fill.Color = Pale(color * Tint);
        return fill;
    }

    /// <summary>A paint for text: in the tint, or in a colour of its own that is only faded like the rest.</summary>
    internal SKPaint Ink(Color? own, float alpha)
    {
        fill.Color = Pale((own ?? Tint).WithAlpha(Tint.A * alpha));
        return fill;
    }

    /// <summary>A paint that draws lines with round ends. It is good until the next call.</summary>
    public SKPaint Stroke(Color color, float width)
    {
        stroke.Color = Pale(color * Tint);
        stroke.StrokeWidth = width;
        return stroke;
    }

    /// <summary>A paint for what lies around signs, in a colour of its own.</summary>
    internal SKPaint Edge(Color own, float width)
    {
        stroke.Color = Pale(own.WithAlpha(Tint.A * own.A));
        stroke.StrokeWidth = width;
        return stroke;
    }

    /// <summary>What a picture's own colours go through before they are seen.</summary>
    internal (Color Tint, float Paleness) Dye => (Tint.WithAlpha(1), Paleness);

    /// <summary>A paint for pictures: tinted and faded. It is good until the next call.</summary>
    public SKPaint Picture()
    {
        var paint = Faded();
        if (Dye != Undyed) paint.ColorFilter = Filter(Tint.WithAlpha(1), Paleness);
        return paint;
    }

    /// <summary>The same for a picture that is dyed already.</summary>
    internal SKPaint Faded()
    {
        picture.Color = Color.White.WithAlpha(Tint.A);
        picture.ColorFilter = null;
        return picture;
    }

    internal static (Color, float) Undyed => (Color.White, 0);

    /// <summary>Makes a dyed copy.</summary>
    internal SKImage Dyed(SKImage image)
    {
        using var surface = SKSurface.Create(new SKImageInfo(image.Width, image.Height));
        using var paint = new SKPaint { ColorFilter = Filter(Tint.WithAlpha(1), Paleness) };
        surface.Canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Nearest), paint);
        return surface.Snapshot();
    }

    /// <summary>Draws a sprite over an area.</summary>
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
    /// Draws a sprite in its own size, grown and turned (in degrees, anticlockwise) about its middle. One that is neither is drawn on whole
    /// pixels, which is several times as fast.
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

    SKColorFilter Filter(Color color, float paleness)
    {
        if (filters.TryGetValue((color, paleness), out var known)) return known;
        if (filters.Count >= 256) ForgetFilters();   // a colour that glides leaves one a frame behind
        var isPlain = paleness == 0 && color is { R: <= 1, G: <= 1, B: <= 1 };
        return filters[(color, paleness)] = isPlain ? SKColorFilter.CreateBlendMode(color, SKBlendMode.Modulate) : SKColorFilter.CreateColorMatrix(Matrix(color, paleness));
    }

    Color Pale(Color color)
    {
        if (Paleness == 0) return color;
        var grey = Red * color.R + Green * color.G + Blue * color.B;
        return Color.Lerp(color, new(grey, grey, grey, color.A), Paleness);
    }

    /// <summary>Mixes each colour with a grey that is as bright, then tints it.</summary>
    static float[] Matrix(Color tint, float paleness)
    {
        var (r, g, b, own) = (Red * paleness, Green * paleness, Blue * paleness, 1 - paleness);
        return
        [
            tint.R * (r + own), tint.R * g, tint.R * b, 0, 0,
            tint.G * r, tint.G * (g + own), tint.G * b, 0, 0,
            tint.B * r, tint.B * g, tint.B * (b + own), 0, 0,
            0, 0, 0, 1, 0,
        ];
    }

    void ForgetFilters()
    {
        picture.ColorFilter = null;
        foreach (var filter in filters.Values) filter.Dispose();
        filters.Clear();
    }

    public void Dispose()
    {
        if (filters.Count > 0) ForgetFilters();   // not when it is disposed again: a paint that is gone takes no change
        fill.Dispose();
        stroke.Dispose();
        picture.Dispose();
    }
}
