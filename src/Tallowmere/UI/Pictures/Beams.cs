using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>Draws beams of golden light, which are shown behind rewards.</summary>
static class Beams
{
    const int Count = 16;

    /// <summary>The beams as a sprite that can be rotated. Use it for small pictures only: rotating a large one costs too much in every frame.</summary>
    public static readonly Sprite Turning = new(600, 600, static (canvas, size) => canvas.Beam(size.Width / 2, size.Height / 2, size.Width / 2));

    /// <summary>Draws beams around a point, with this length.</summary>
    public static void Beam(this SKCanvas canvas, float x, float y, float reach, float strength = .3f)
    {
        using var light = SKShader.CreateRadialGradient(new(0, 0), reach, [Theme.Candle.WithAlpha(strength), Theme.Candle.WithAlpha(strength * .45f), Theme.Candle.WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.Save();
        canvas.Translate(x, y);
        canvas.RotateDegrees(6);
        for (var i = 0; i < Count; i++)
        {
            canvas.Draw(FormattableString.Invariant($"M0 0 L{-reach * .1f} {-reach} L{reach * .1f} {-reach} Z"), Brush.Shade(light));
            canvas.RotateDegrees(360f / Count);
        }
        canvas.Restore();
    }

    /// <summary>Draws the glow in the middle of the beams.</summary>
    public static void Glow(this SKCanvas canvas, float x, float y, float reach, float strength)
    {
        using var glow = SKShader.CreateRadialGradient(new(x, y), reach, [Theme.Candle.WithAlpha(strength), Theme.Candle.WithAlpha(strength * .3f), Theme.Candle.WithAlpha(0)], [0, .4f, 1], SKShaderTileMode.Clamp);
        canvas.DrawCircle(x, y, reach, Brush.Shade(glow));
    }
}
