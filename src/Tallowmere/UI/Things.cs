using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI;

/// <summary>What players own, as things that one could pick up. An item's flat icon stands on buttons; this is what lies on a shelf.</summary>
public static class Things
{
    public static readonly Sprite Coin = new(100, 100, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        canvas.DrawCoin(50, 48, 92);
    }, overhang: 14);

    /// <summary>A few of them.</summary>
    public static readonly Sprite Coins = Heap((-.2f, .16f, .62f), (.22f, .12f, .62f), (0, -.12f, .68f));

    /// <summary>As many as one could wish for.</summary>
    public static readonly Sprite Hoard = Heap((-.32f, .2f, .5f), (.34f, .2f, .5f), (0, .24f, .5f), (-.18f, -.06f, .5f), (.2f, -.06f, .5f), (0, -.3f, .5f));

    /// <summary>Pictures that items name by path.</summary>
    public static void AddPictures()
    {
        Content.Add("Things/Coin", Coin);
        Content.Add("Things/Coins", Coins);
        Content.Add("Things/Hoard", Hoard);
    }

    static Sprite Heap(params (float X, float Y, float Size)[] coins) => new(100, 100, (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        foreach (var (x, y, s) in coins) canvas.DrawCoin(50 + 100 * x, 50 + 100 * y, 100 * s);
    }, overhang: 14);

    static void DrawCoin(this SKCanvas canvas, float x, float y, float side)
    {
        canvas.Save();
        canvas.Translate(x, y);
        canvas.Scale(side / 100);
        canvas.DrawCircle(0, 9, 46, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 5));
        canvas.DrawCircle(0, 5, 46, Brush.Fill(Color.Hex("#a9560f")));
        canvas.DrawCircle(0, 0, 46, Brush.Down(-46, 46, Color.Hex("#ffeb9c"), Color.Hex("#f7a530")));
        canvas.DrawCircle(0, 0, 35, Brush.Down(-36, 36, Color.Hex("#f3a02c"), Color.Hex("#ffd873")));
        canvas.DrawCircle(0, 0, 45, Brush.Line(Color.White.WithAlpha(.4f), 3));
        if (Content.Outline("Icons/flame") is { } flame)
        {
            canvas.Translate(-27, -26);
            canvas.Scale(54 / 512f);
            canvas.DrawPath(flame, Brush.Down(0, 512, Color.Hex("#fff3c0"), Color.Hex("#ffe08a")));
        }
        canvas.Restore();
    }
}
