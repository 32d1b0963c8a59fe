using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The game's icon for windows and task bars: a flame on a violet background.</summary>
public static class GameIcon
{
    public static readonly Sprite Sprite = new(256, 256, static (canvas, size) =>
    {
        var side = size.Width;
        var (corner, flame) = (side * .22f, side * (side < 40 ? .94f : .8f));   // a small icon is filled by the flame
        canvas.DrawRoundRect(SKRect.Create(size), corner, corner, Brush.Down(0, side, Color.Hex("#6a45b0"), Color.Hex("#24123f")));
        canvas.DrawCircle(side / 2, side * .58f, side * .3f, Brush.Blur(Theme.Candle.WithAlpha(.5f), side * .12f));
        var width = flame * 84 / 124;
        Candles.Flame.PaintOn(canvas, SKRect.Create((side - width) / 2, (side - flame) / 2, width, flame));
    });
}
