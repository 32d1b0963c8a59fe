/*
 * Holds shared static sprites whose callbacks paint in layers from the bottom up, so the order of
 * the drawing calls decides what covers what. The four tile faces come from one method and differ
 * only in colours and rim opacity; the light is drawn separately.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>The pictures of the level buttons, which look like letter tiles.</summary>
static class LevelArt
{
    public const float Side = 118;
    const float Radius = 30, Depth = 11;

    public static readonly Sprite Won = Face(Theme.Parchment, Theme.ParchmentLow, Theme.ParchmentEdge, .6f),
        Next = Face(Color.Hex("#fff0b0"), Color.Hex("#fdae3c"), Color.Hex("#b45f16"), .6f),
        Priced = Face(Color.Hex("#b79af0"), Color.Hex("#7450bd"), Color.Hex("#3a2470"), .25f),
        Locked = Face(Color.Hex("#75629a"), Color.Hex("#453463"), Color.Hex("#1d1230"), .25f);

    /// <summary>
    /// The shadow reaches 15 units past each side (74 - 118 / 2) and 25 below, before its blur, so
    /// it needs the overhang.
    /// </summary>
    static Sprite Face(Color top, Color low, Color edge, float rim) => new(Side, Side, (canvas, size) =>
    {
        var face = SKRect.Create(size);
        canvas.DrawOval(face.MidX, face.Bottom + 3, 74, 22, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 8));
        // Drawn before the face, which then covers all but the lowest 11 units, leaving a visible
        // edge.
        canvas.Block(SKRect.Create(0, Depth, size.Width, size.Height), Radius, edge, edge);
        canvas.Block(face, Radius, top, low);
        canvas.Rim(SKRect.Inflate(face, -3, -3), Radius - 3, Color.White.WithAlpha(rim), 3);
    }, overhang: 44);

    /// <summary>The rays of light around the button of the player's next level.</summary>
    public static readonly Sprite Light = new(500, 500, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        var pale = Color.Hex("#ffd79a");
        using (var fading = SKShader.CreateRadialGradient(new(0, 0), 250, [pale.WithAlpha(.42f), pale.WithAlpha(.2f), pale.WithAlpha(0)], SKShaderTileMode.Clamp))
            for (var i = 0; i < 14; i++)
            {
                // Without the restore, each ray's angle would add to the previous ones.
                canvas.Save();
                canvas.RotateDegrees(8 + i * 360f / 14);
                // About 16 degrees wide at a spacing of 25.7, so gaps remain between rays.
                canvas.Draw("M0 0 L-35 -250 L35 -250 Z", Brush.Shade(fading));
                canvas.Restore();
            }
        canvas.Shine(0, 0, 230, Theme.Candle, .95f);
    });
}
