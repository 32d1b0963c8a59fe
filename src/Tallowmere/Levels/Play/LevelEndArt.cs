using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>The pictures behind the popup at the end of a level.</summary>
static class LevelEndArt
{
    const float CanvasHeight = 1920;

    /// <summary>
    /// The background after a win: beams of candlelight over the darkened town. It is a single picture without moving parts, because it covers the whole
    /// window in every frame.
    /// </summary>
    public static readonly Sprite Candlelight = new(1080, CanvasHeight, static (canvas, size) =>
    {
        canvas.DrawRect(SKRect.Create(size), Brush.Fill(Theme.Ink.WithAlpha(.5f)));
        canvas.Glow(size.Width / 2, 460, 700, .45f);
        canvas.Beam(size.Width / 2, 460, 1100);
    });

    /// <summary>The background after a loss: a clear night sky with the moon.</summary>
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

    /// <summary>The smoke that rises from a star that was not earned, as from a snuffed candle.</summary>
    public static readonly Sprite Smoke = new(60, 160, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 60, size.Height / 160);
        using var fade = SKShader.CreateLinearGradient(new(0, 155), new(0, 5), [Color.Hex("#c9d6ff").WithAlpha(.6f), Color.Hex("#c9d6ff").WithAlpha(0)], SKShaderTileMode.Clamp);
        var line = Brush.Line(Color.White, 9);
        line.Shader = fade;
        canvas.Draw("M30 155 q-26 -36 0 -72 t0 -78", line);
    }, overhang: 6);
}
