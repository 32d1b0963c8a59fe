using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>The two lights in which a level ends.</summary>
static class LevelEndArt
{
    const float CanvasHeight = 1920;

    /// <summary>
    /// Dusk over the town, and beams of candlelight behind what was won. It is one picture, and nothing in it turns: it lies over all
    /// that is seen, in every frame.
    /// </summary>
    public static readonly Sprite Candlelight = new(1080, CanvasHeight, static (canvas, size) =>
    {
        canvas.DrawRect(SKRect.Create(size), Brush.Fill(Theme.Ink.WithAlpha(.5f)));
        canvas.Glow(size.Width / 2, 460, 700, .45f);
        canvas.Beam(size.Width / 2, 460, 1100);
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
