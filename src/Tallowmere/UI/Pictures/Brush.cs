using SkiaSharp;
using Vessel;

namespace Tallowmere.UI.Pictures;

/// <summary>
/// Creates paints and draws shapes for sprites. All methods return the same paint object of the thread, so use a paint before
/// you request the next one. None of this has to be fast, because sprites are painted once and cached.
/// </summary>
static class Brush
{
    /// <summary>The number of pixels in which a linear gradient is computed. Two colours have at most 256 shades between them.</summary>
    const int Steps = 256;

    [ThreadStatic] static SKPaint? paint;   // one for each thread, because sprites are also painted in the background

    public static SKPaint Fill(Color color) => ResetPaint(color);

    public static SKPaint Shade(SKShader shader)
    {
        var newPaint = ResetPaint(Color.White);
        newPaint.Shader = shader;
        return newPaint;
    }

    /// <summary>Returns a paint with a vertical gradient.</summary>
    public static SKPaint Down(float from, float to, Color top, Color low) =>
        Shades(new(1, Steps), SKMatrix.CreateScaleTranslation(1, (to - from) / Steps, 0, from), top, low);

    /// <summary>Returns a paint with a horizontal gradient of evenly spaced colours.</summary>
    public static SKPaint Across(float from, float to, params ReadOnlySpan<Color> colors) =>
        Shades(new(Steps, 1), SKMatrix.CreateScaleTranslation((to - from) / Steps, 1, from, 0), colors);

    static SKPaint Shades(SKSizeI line, SKMatrix place, params ReadOnlySpan<Color> colors)
    {
        var all = new SKColor[colors.Length];
        for (var i = 0; i < all.Length; i++) all[i] = colors[i];
        using var gradient = SKShader.CreateLinearGradient(new(0, 0), new(line.Width, line.Height), all, SKShaderTileMode.Clamp);
        return Enlarge(gradient, line, place);
    }

    /// <summary>Returns a paint for a soft round light, whose brightness falls to about half at a third of its radius.</summary>
    public static SKPaint Glow(float x, float y, float reach, Color color)
    {
        const int radius = 64;
        using var light = SKShader.CreateRadialGradient(new(radius, radius), radius,
            [color, color.WithAlpha(color.A * .47f), color.WithAlpha(color.A * .12f), color.WithAlpha(0)], [0, .3f, .65f, 1], SKShaderTileMode.Clamp);
        return Enlarge(light, new(2 * radius, 2 * radius), SKMatrix.CreateScaleTranslation(reach / radius, reach / radius, x - reach, y - reach));
    }

    /// <summary>Computes a gradient for a small image, and returns a paint that enlarges the image. That is many times faster than computing each pixel.</summary>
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
        var newPaint = ResetPaint(color);
        newPaint.MaskFilter = filter;
        return newPaint;
    }

    public static SKPaint Line(Color color, float width)
    {
        var newPaint = ResetPaint(color);
        newPaint.Style = SKPaintStyle.Stroke;
        newPaint.StrokeWidth = width;
        return newPaint;
    }

    /// <summary>Draws an outline that is given as SVG path data.</summary>
    public static void Draw(this SKCanvas canvas, string outline, SKPaint paint)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        canvas.DrawPath(path, paint);
    }

    /// <summary>Draws a shape together with an outline of the same colour, moved down by some distance. Used for rims, sides and shadows.</summary>
    public static void Solid(this SKCanvas canvas, SKPath shape, SKPaint paint, float edge, float down = 0)
    {
        (paint.Style, paint.StrokeWidth) = (SKPaintStyle.StrokeAndFill, edge);
        canvas.Save();
        canvas.Translate(0, down);
        canvas.DrawPath(shape, paint);
        canvas.Restore();
    }

    /// <summary>Draws a rounded rectangle with a vertical gradient.</summary>
    public static void Block(this SKCanvas canvas, SKRect area, float radius, Color top, Color low) =>
        canvas.DrawRoundRect(area, radius, radius, top == low ? Fill(top) : Down(area.Top, area.Bottom, top, low));

    /// <summary>Fills a large area with a vertical gradient, and dithers it, so that slow changes between dark colours show no bands.</summary>
    public static void Wash(this SKCanvas canvas, SKRect area, params ReadOnlySpan<(float At, Color Color)> stops)
    {
        const int width = 16;   // the pattern of the dithering repeats, so a narrow strip is painted and tiled
        var scale = canvas.TotalMatrix.ScaleY;
        var height = (int)MathF.Ceiling(area.Height * scale);
        if (height <= 0) return;
        var (colors, places) = (new SKColor[stops.Length], new float[stops.Length]);
        for (var i = 0; i < stops.Length; i++) (places[i], colors[i]) = stops[i];
        using var shader = SKShader.CreateLinearGradient(new(0, 0), new(0, height), colors, places, SKShaderTileMode.Clamp);
        var newPaint = Shade(shader);
        newPaint.IsDither = true;
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.DrawPaint(newPaint);
        using var strip = surface.Snapshot();

        canvas.Save();
        canvas.ClipRect(area, antialias: true);
        for (var x = area.Left; x < area.Right; x += width / scale)
            canvas.DrawImage(strip, SKRect.Create(x, area.Top, width / scale, area.Height), new SKSamplingOptions(SKFilterMode.Nearest));
        canvas.Restore();
    }

    /// <summary>Draws a blurred rounded rectangle, as a glow or shadow.</summary>
    public static void Soft(this SKCanvas canvas, SKRect area, float radius, Color color, float softness) =>
        canvas.DrawRoundRect(area, radius, radius, Blur(color, softness));

    public static void Rim(this SKCanvas canvas, SKRect area, float radius, Color color, float width) =>
        canvas.DrawRoundRect(area, radius, radius, Line(color, width));

    /// <summary>Draws the inner shadow of a rounded rectangle that looks sunken.</summary>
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

    /// <summary>Draws a glow around a rounded rectangle, but not inside it.</summary>
    public static void Halo(this SKCanvas canvas, SKRect area, float radius, Color color, float softness)
    {
        using var inside = new SKRoundRect(SKRect.Inflate(area, -1, -1), radius);
        canvas.Save();
        canvas.ClipRoundRect(inside, SKClipOperation.Difference, antialias: true);
        canvas.Soft(SKRect.Inflate(area, 3, 3), radius + 3, color, softness);
        canvas.Restore();
    }

    /// <summary>Draws large letters with a dark edge, centred at x = 0. They are golden unless other colours are given.</summary>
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

    static SKPaint ResetPaint(Color color)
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
