/*
 * Draws paper cards as stacked layers, from the glow and shadow at the back to the pale rim in
 * front; both sprites come from Card and differ in colours and glow.
 */
using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Widgets;

/// <summary>Backgrounds of the cards that lie on a sheet.</summary>
public static class Cards
{
    public static readonly Sprite Plain = Card(Color.Hex("#fffaea"), Color.Hex("#f5e4bd"), Theme.ParchmentEdge);

    /// <summary>The highlighted card, for the one that is current.</summary>
    public static readonly Sprite Lit = Card(Color.Hex("#fff0b8"), Color.Hex("#ffc55e"), Color.Hex("#b45f16"), Theme.Candle.WithAlpha(.85f));

    static Sprite Card(Color top, Color low, Color edge, Color? glow = null) => new(236, 232, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        // Low cards get smaller corners: at a height of 40 the radius is at most 10.
        var r = Math.Min(Theme.CardRadius, size.Height / 4);
        if (glow is { } light) canvas.Soft(new(-3, -3, size.Width + 3, size.Height + 7), r + 3, light, 16);
        canvas.Soft(SKRect.Create(0, 9, size.Width, size.Height), r, Color.Hex("#4b2a12").WithAlpha(.5f), 6);
        // The same shape 6 units lower, in one colour; the body drawn over it leaves only a strip
        // below, which looks like thickness.
        canvas.Block(SKRect.Create(0, 6, size.Width, size.Height), r, edge, edge);
        canvas.Block(all, r, top, low);
        canvas.Rim(SKRect.Inflate(all, -3, -3), r - 3, Color.White.WithAlpha(.65f), 3);
    }, overhang: 52);
}
