/*
 * Draws the pictures that only ads need, with Skia and in fixed design units. The candle's parts
 * and the steam are shared sprites, while Title and Strip create a new sprite on each call because
 * they depend on the shop's name or colors. AdTemplates uses the candle's measures for its layout
 * and ShopAdView for its motion, so they must change together.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Ads;

/// <summary>Drawings that only ads use.</summary>
static class ShopArt
{
    /// <summary>The height of a candle before it burns.</summary>
    public const float CandleHeight = 560;

    public const float CandleWidth = 104;

    /// <summary>Creates a picture of a shop's name in golden wax.</summary>
    public static Sprite Title(string shop) => new(1000, 170, (canvas, size) =>
    {
        using var font = Theme.Serif!.At(112, 800);
        canvas.Scale(size.Width / 1000);
        canvas.Translate(500, 0);
        // Long names shrink to 940 units, which leaves 30 on each side: a name 1175 wide at size
        // 112 is drawn at 89.6. Shorter names keep 112.
        canvas.WaxText(shop, 118, Math.Min(112, 112 * 940 / font.MeasureText(shop)), 15);
    }, overhang: 20);

    // ---- The candle ----

    /// <summary>The outline of the candle at its full size.</summary>
    public static readonly Sprite CandleOutline = new(CandleWidth, CandleHeight, static (canvas, size) =>
    {
        using var dashes = SKPathEffect.CreateDash([4, 16], 0);
        var paint = Brush.Line(Theme.Cream.WithAlpha(.55f), 5);
        paint.PathEffect = dashes;
        canvas.DrawRoundRect(SKRect.Create(size), 20, 20, paint);
    }, overhang: 6);

    public static readonly Sprite Holder = new(208, 56, static (canvas, size) =>
    {
        canvas.DrawOval(104, 30, 104, 26, Brush.Down(4, 56, Color.Hex("#ffd98a"), Color.Hex("#a9661f")));
        canvas.DrawOval(104, 22, 76, 16, Brush.Fill(Color.Hex("#fff0d0")));
    });

    public static readonly Sprite Steam = new(150, 180, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 150, size.Height / 180);
        foreach (var (x, high) in new[] { (30f, 1f), (75f, 1.3f), (120f, .9f) })
        {
            // The invariant format keeps a decimal point in numbers such as -41.6, since a decimal
            // comma would change the path. Each wisp rises by 128 times its factor, and "t"
            // mirrors the first curve into an S.
            var wisp = FormattableString.Invariant($"M{x} 175 q-28 {-32 * high} 0 {-64 * high} t0 {-64 * high}");
            var paint = Brush.Blur(Color.White.WithAlpha(.4f), 4);
            (paint.Style, paint.StrokeWidth) = (SKPaintStyle.Stroke, 12);
            canvas.Draw(wisp, paint);
        }
    }, overhang: 12);

    // ---- The banner ----

    public static Sprite Strip(Color top, Color low) => new(1000, 168, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 8, size.Width, size.Height), 30, Theme.Shadow.WithAlpha(.7f), 10);
        canvas.DrawRoundRect(all, 30, 30, Brush.Across(0, size.Width, Color.Lerp(top, low, .3f), Color.Lerp(low, Theme.Candle, .25f)));
        canvas.Rim(SKRect.Inflate(all, -3, -3), 27, Color.Hex("#ffd98a").WithAlpha(.7f), 4);
    }, overhang: 40);
}
