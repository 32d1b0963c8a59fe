using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Shop;

/// <summary>The pictures that only the shop uses.</summary>
static class ShopArt
{
    const float Stripe = 108;   // the width of a stripe
    const float AwningHeight = 310;

    public static readonly Sprite Wall = Rooms.Wall(Color.Hex("#34193a"), Color.Hex("#5e3036"), lamp: (530, 800));

    /// <summary>The worktop beneath the shelves, as wide as the window, with a bright upper edge.</summary>
    public static readonly Sprite Worktop = new(1080, 1300, static (canvas, size) =>
    {
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#8a5236")), (1, Color.Hex("#321a26")));
        canvas.DrawRect(0, 0, size.Width, 16, Brush.Fill(Color.Hex("#ffcf98").WithAlpha(.75f)));
    });

    /// <summary>The shadow of the worktop's edge on the shelves that are scrolled below it.</summary>
    public static readonly Sprite EdgeShade = new(1080, 26, static (canvas, size) =>
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, Theme.Shadow.WithAlpha(.35f), Theme.Shadow.WithAlpha(0))));

    /// <summary>The striped awning. Its stripes start from the middle, so that a wider window shows more of them.</summary>
    public static readonly Sprite Awning = new(1080, AwningHeight, static (canvas, size) =>
    {
        var first = -(int)MathF.Ceiling(size.Width / 2 / Stripe);
        canvas.Translate(size.Width / 2, 0);
        for (var layer = 0; layer < 2; layer++)
            for (var i = first; i < -first; i++)
            {
                var cloth = (i & 1) != 0 ? Color.Hex("#d9584a") : Color.Hex("#fff0d0");
                var drop = layer == 0 ? 14 : 0;
                canvas.Draw(FormattableString.Invariant($"M{i * Stripe} 0 h{Stripe} v{size.Height - 48 + drop} q0 48 -54 48 t-54 -48Z"),
                    layer == 0 ? Brush.Fill(Theme.Shadow.WithAlpha(.4f)) : Brush.Down(0, size.Height, Color.Lerp(cloth, Color.Hex("#2a1238"), .72f), cloth));
            }
    }, overhang: 16);

    /// <summary>The velvet background of an offer, lit by a candle.</summary>
    public static readonly Sprite Niche = new(280, 238, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        using var inside = new SKRoundRect(all, 24);
        canvas.ClipRoundRect(inside, antialias: true);
        canvas.Block(all, 24, Color.Hex("#6b4a9c"), Color.Hex("#3a2460"));
        canvas.Shine(all.MidX, size.Height * .47f, 190, Theme.Candle, .8f);
    });

    /// <summary>Darkens the background of an offer that was bought.</summary>
    public static readonly Sprite NicheShade = new(280, 238, static (canvas, size) =>
        canvas.Block(SKRect.Create(size), 24, Color.Hex("#2a1a4c").WithAlpha(.3f), Color.Hex("#2a1a4c").WithAlpha(.3f)));

    /// <summary>The red paper star that shows a discount.</summary>
    public static readonly Sprite Burst = new(126, 118, static (canvas, size) =>
    {
        const string star = "M0 -56 L14 -44 L32 -48 L38 -30 L55 -24 L50 -6 L60 9 L45 21 L44 40 L26 41 L14 55 L-2 46 L-19 54 L-30 40 L-48 38 L-48 20 L-61 8 L-51 -8 L-55 -26 L-37 -31 L-31 -48 L-13 -44Z";
        canvas.Scale(size.Width / 126, size.Height / 118);
        canvas.Translate(63, 65);
        canvas.Draw(star, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 6));
        canvas.Translate(0, -6);
        canvas.Draw(star, Brush.Down(-56, 56, Color.Hex("#ff9a76"), Color.Hex("#cf4630")));
        canvas.Draw(star, Brush.Line(Color.Hex("#fff0d8"), 4));
    }, overhang: 20);
}
