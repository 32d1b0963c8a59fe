using SkiaSharp;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>The two lights in which a level ends.</summary>
static class LevelEndArt
{
    const float CanvasHeight = 1920;

    /// <summary>Beams of candlelight from the middle of the picture, to turn slowly behind what was won.</summary>
    public static readonly Sprite Rays = new(2000, 2000, static (canvas, size) =>
    {
        const int beams = 16;
        var r = size.Width / 2;
        using var light = SKShader.CreateRadialGradient(new(0, 0), r, [Theme.Candle.WithAlpha(.3f), Theme.Candle.WithAlpha(.13f), Theme.Candle.WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.Translate(r, r);
        for (var i = 0; i < beams; i++)
        {
            canvas.Draw(FormattableString.Invariant($"M0 0 L{-r * .1f} {-r} L{r * .1f} {-r} Z"), Brush.Shade(light));
            canvas.RotateDegrees(360f / beams);
        }
    });

    /// <summary>A clear night, without anything that burns.</summary>
    public static readonly Sprite Moonlight = new(1080, CanvasHeight, static (canvas, size) =>
    {
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#0f1638")), (.5f, Color.Hex("#263468")), (1, Color.Hex("#141230")));
        var random = new Random(3);
        for (var i = 0; i < size.Width * .04f; i++)
        {
            var (x, y, r) = (random.NextSingle() * size.Width, 60 + random.NextSingle() * 560, 1 + random.NextSingle() * 2);
            canvas.DrawCircle(x, y, r * 5, Brush.Blur(Color.Hex("#8fa8ff").WithAlpha(.35f), r * 3));
            canvas.DrawCircle(x, y, r, Brush.Fill(Color.Hex("#eef2ff").WithAlpha(.5f + random.NextSingle() * .5f)));
        }
        Town.Moon(canvas, size.Width / 2 - 334, 300, 1.3f);
    });

    /// <summary>What rises from a star that does not shine, as from a snuffed wick.</summary>
    public static readonly Sprite Smoke = new(60, 160, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 60, size.Height / 160);
        using var fade = SKShader.CreateLinearGradient(new(0, 155), new(0, 5), [Color.Hex("#c9d6ff").WithAlpha(.6f), Color.Hex("#c9d6ff").WithAlpha(0)], SKShaderTileMode.Clamp);
        var line = Brush.Line(Color.White, 9);
        line.Shader = fade;
        canvas.Draw("M30 155 q-26 -36 0 -72 t0 -78", line);
    }, overhang: 6);
}
