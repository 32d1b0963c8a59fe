using SkiaSharp;
using Vessel;

namespace Tallowmere.UI.Pictures;

/// <summary>
/// Paints and shapes for art that is drawn by code. A paint is good until the next one of its kind is asked for; art is
/// painted once and kept, so nothing here is on the way of a frame.
/// </summary>
static class Brush
{
    /// <summary>Between two colours there are no more.</summary>
    const int Steps = 256;

    [ThreadStatic] static SKPaint? paint;   // art is also painted ahead, on other threads

    public static SKPaint Fill(Color color) => Fresh(color);

    public static SKPaint Shade(SKShader shader)
    {
        var fresh = Fresh(Color.White);
        fresh.Shader = shader;
        return fresh;
    }

    /// <summary>From one colour above to another below.</summary>
    public static SKPaint Down(float from, float to, Color top, Color low) =>
        Shades(new(1, Steps), SKMatrix.CreateScaleTranslation(1, (to - from) / Steps, 0, from), top, low);

    /// <summary>From one colour at the left to another at the right, evenly over those between them.</summary>
    public static SKPaint Across(float from, float to, params ReadOnlySpan<Color> colors) =>
        Shades(new(Steps, 1), SKMatrix.CreateScaleTranslation((to - from) / Steps, 1, from, 0), colors);

    static SKPaint Shades(SKSizeI line, SKMatrix place, params ReadOnlySpan<Color> colors)
    {
        var all = new SKColor[colors.Length];
        for (var i = 0; i < all.Length; i++) all[i] = colors[i];
        using var gradient = SKShader.CreateLinearGradient(new(0, 0), new(line.Width, line.Height), all, SKShaderTileMode.Clamp);
        return Enlarge(gradient, line, place);
    }

    /// <summary>A soft round light: half of it is in its innermost third.</summary>
    public static SKPaint Glow(float x, float y, float reach, Color color)
    {
        const int radius = 64;
        using var light = SKShader.CreateRadialGradient(new(radius, radius), radius,
            [color, color.WithAlpha(color.A * .47f), color.WithAlpha(color.A * .12f), color.WithAlpha(0)], [0, .3f, .65f, 1], SKShaderTileMode.Clamp);
        return Enlarge(light, new(2 * radius, 2 * radius), SKMatrix.CreateScaleTranslation(reach / radius, reach / radius, x - reach, y - reach));
    }

    /// <summary>To work out a gradient takes many times as long as to copy a pixel. So it is worked out for a few, of which all others are made.</summary>
    static SKPaint Enlarge(SKShader gradient, SKSizeI size, SKMatrix place)
    {
        using var surface = SKSurface.Create(new SKImageInfo(size.Width, size.Height));
        surface.Canvas.DrawPaint(Shade(gradient));
        using var image = surface.Snapshot();
        using var shader = image.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, new(SKFilterMode.Linear), place);
        return Shade(shader);
    }

    public static SKPaint Blur(Color color, float softness)
    {
        using var filter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, softness);
        var fresh = Fresh(color);
        fresh.MaskFilter = filter;
        return fresh;
    }

    public static SKPaint Line(Color color, float width)
    {
        var fresh = Fresh(color);
        fresh.Style = SKPaintStyle.Stroke;
        fresh.StrokeWidth = width;
        return fresh;
    }

    /// <summary>Draws an outline that is written like the paths of vector art.</summary>
    public static void Draw(this SKCanvas canvas, string outline, SKPaint paint)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        canvas.DrawPath(path, paint);
    }

    /// <summary>Draws a shape with a thick edge of the same colour, perhaps lower than it lies: so things get a rim, a side or a shadow.</summary>
    public static void Solid(this SKCanvas canvas, SKPath shape, SKPaint paint, float edge, float down = 0)
    {
        (paint.Style, paint.StrokeWidth) = (SKPaintStyle.StrokeAndFill, edge);
        canvas.Save();
        canvas.Translate(0, down);
        canvas.DrawPath(shape, paint);
        canvas.Restore();
    }

    /// <summary>A rounded block, shaded from above to below.</summary>
    public static void Block(this SKCanvas canvas, SKRect area, float radius, Color top, Color low) =>
        canvas.DrawRoundRect(area, radius, radius, top == low ? Fill(top) : Down(area.Top, area.Bottom, top, low));

    /// <summary>Fills a wide area from above to below, without the bands that a slow change between dark colours would show.</summary>
    public static void Wash(this SKCanvas canvas, SKRect area, params ReadOnlySpan<(float At, Color Color)> stops)
    {
        const int width = 16;   // the grain that hides the bands repeats itself, so a narrow strip is painted and laid side by side
        var scale = canvas.TotalMatrix.ScaleY;
        var height = (int)MathF.Ceiling(area.Height * scale);
        if (height <= 0) return;
        var (colors, places) = (new SKColor[stops.Length], new float[stops.Length]);
        for (var i = 0; i < stops.Length; i++) (places[i], colors[i]) = stops[i];
        using var shader = SKShader.CreateLinearGradient(new(0, 0), new(0, height), colors, places, SKShaderTileMode.Clamp);
        var fresh = Shade(shader);
        fresh.IsDither = true;
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.DrawPaint(fresh);
        using var strip = surface.Snapshot();

        canvas.Save();
        canvas.ClipRect(area, antialias: true);
        for (var x = area.Left; x < area.Right; x += width / scale)
            canvas.DrawImage(strip, SKRect.Create(x, area.Top, width / scale, area.Height), new SKSamplingOptions(SKFilterMode.Nearest));
        canvas.Restore();
    }

    /// <summary>The soft light or shadow of a rounded block.</summary>
    public static void Soft(this SKCanvas canvas, SKRect area, float radius, Color color, float softness) =>
        canvas.DrawRoundRect(area, radius, radius, Blur(color, softness));

    public static void Rim(this SKCanvas canvas, SKRect area, float radius, Color color, float width) =>
        canvas.DrawRoundRect(area, radius, radius, Line(color, width));

    /// <summary>The shadow that the upper edge of a hollow throws into it.</summary>
    public static void Hollow(this SKCanvas canvas, SKRect area, float radius, Color color, float softness, float down)
    {
        using var inside = new SKRoundRect(area, radius);
        using var lit = new SKRoundRect(SKRect.Create(area.Left, area.Top + down, area.Width, area.Height), radius);
        using var around = new SKRoundRect(SKRect.Inflate(area, 4 * softness + down, 4 * softness + down));
        canvas.Save();
        canvas.ClipRoundRect(inside, antialias: true);
        canvas.DrawRoundRectDifference(around, lit, Blur(color, softness));
        canvas.Restore();
    }

    /// <summary>Light around a block, but not on it.</summary>
    public static void Halo(this SKCanvas canvas, SKRect area, float radius, Color color, float softness)
    {
        using var inside = new SKRoundRect(SKRect.Inflate(area, -1, -1), radius);
        canvas.Save();
        canvas.ClipRoundRect(inside, SKClipOperation.Difference, antialias: true);
        canvas.Soft(SKRect.Inflate(area, 3, 3), radius + 3, color, softness);
        canvas.Restore();
    }

    /// <summary>Candle-gold letters with a dark edge, centred.</summary>
    public static void WaxText(this SKCanvas canvas, string text, float foot, float size, float edge, Color? top = null, Color? low = null)
    {
        using var font = Theme.Serif!.At(size, 800);
        using var letters = font.GetTextPath(text, new SKPoint(-font.MeasureText(text) / 2, foot));
        Layer(.07f, Line(Color.Hex("#1a0d2e"), edge));
        Layer(0, Line(Color.Hex("#3a1a2c"), edge));
        Layer(.035f, Fill(Theme.GoldEdge));
        Layer(0, Down(foot - size * .75f, foot + size * .05f, top ?? Color.Hex("#fff6cf"), low ?? Color.Hex("#ffb844")));

        void Layer(float lower, SKPaint paint)
        {
            canvas.Save();
            canvas.Translate(0, size * lower);
            canvas.DrawPath(letters, paint);
            canvas.Restore();
        }
    }

    static SKPaint Fresh(Color color)
    {
        paint ??= new();
        paint.Reset();
        paint.IsAntialias = true;
        paint.StrokeCap = SKStrokeCap.Round;
        paint.StrokeJoin = SKStrokeJoin.Round;
        paint.Color = color;
        return paint;
    }
}
