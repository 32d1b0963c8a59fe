using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Start;

/// <summary>The pictures that only the start screen uses.</summary>
static class StartArt
{
    const float TitleSize = 272;   // the type size of "Tallow"
    const float TitleTop = 410;    // the position of the title's upper edge on the screen

    /// <summary>The game's name, in letters of wax.</summary>
    public static readonly Sprite Title = new(1080, 480, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 1080);
        canvas.Translate(540, -TitleTop);
        canvas.WaxText("Tallow", 664, TitleSize, 34);
        canvas.WaxText("mere", 856, 222, 30);
    }, overhang: 24);

    /// <summary>Returns the position of a wick, from the centre of the canvas: the two l's of the title are candles, number 0 and 1.</summary>
    public static (float X, float Y) Wick(int number)
    {
        using var font = Theme.Serif!.At(TitleSize, 800);
        var letter = font.MeasureText("l");
        return (font.MeasureText("Ta") - font.MeasureText("Tallow") / 2 + letter * (number + .47f), 960 - 664 + TitleSize * .735f);
    }

    public static readonly Sprite Moon = new(300, 300, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 300);
        canvas.DrawCircle(150, 150, 150, Brush.Down(0, 300, Color.Hex("#fff8e3"), Color.Hex("#ffdf9e")));
        var crater = Brush.Fill(Color.Hex("#e9c98a").WithAlpha(.4f));
        canvas.DrawCircle(100, 110, 24, crater);
        canvas.DrawCircle(200, 200, 34, crater);
        canvas.DrawCircle(180, 85, 14, crater);
    }, overhang: 2);

    /// <summary>A witch who flies in front of the moon.</summary>
    public static readonly Sprite Witch = new(260, 184, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 260);
        canvas.Translate(154, 138);
        var dark = Color.Hex("#2a1640");
        canvas.DrawLine(-96, 26, 104, -12, Brush.Line(dark, 6));
        canvas.Draw("M-58 12 C-96 2 -128 14 -152 40 C-126 46 -88 42 -52 26Z", Brush.Fill(dark));
        canvas.Draw("M-4 -52 C-44 -46 -72 -62 -108 -40 C-80 -34 -62 -12 -34 12 L44 4 C36 -18 28 -46 8 -54Z", Brush.Fill(dark));
        canvas.DrawCircle(14, -66, 15, Brush.Fill(dark));
        canvas.Draw("M-18 -70 L46 -84 C28 -94 14 -126 -30 -134 C-14 -116 -10 -96 -10 -80Z", Brush.Fill(dark));
        canvas.Draw("M-24 -66 C-4 -84 30 -90 54 -86 C40 -74 0 -62 -24 -66Z", Brush.Fill(dark));
        canvas.DrawLine(12, -38, 58, -6, Brush.Line(dark, 10));
        canvas.Draw("M30 -2 C50 12 54 26 78 26", Brush.Line(dark, 11));
    }, overhang: 4);

    /// <summary>The distance from the centre of the canvas down to the roof's upper edge.</summary>
    public const float RoofTop = 480;

    /// <summary>The roof in the foreground, which is as wide as the window.</summary>
    public static readonly Sprite Roof = new(1080, 480, static (canvas, size) =>
    {
        const float farLeft = -2000, farRight = 3100;
        const string ridge = "M-2000 1480 C-1500 1530 -1000 1470 -500 1500 C-330 1510 -150 1533 -20 1510 C200 1470 420 1500 640 1480 "
            + "C820 1464 960 1482 1100 1460 C1260 1434 1500 1500 1900 1476 C2300 1452 2700 1500 3100 1480";
        var bottom = size.Height + 960 + RoofTop;
        canvas.Translate(size.Width / 2 - 540, -960 - RoofTop);
        canvas.Draw(FormattableString.Invariant($"{ridge} V{bottom} H{farLeft}Z"), Brush.Down(1470, 1920, Color.Hex("#2b1840"), Color.Hex("#120a22")));
        canvas.Draw(ridge, Brush.Line(Color.Hex("#ff9f5a").WithAlpha(.5f), 5));
        for (var row = 0; row < 5; row++)
        {
            using var tiles = new SKPathBuilder();
            for (var x = farLeft + row % 2 * 42; x < farRight; x += 84)
            {
                tiles.MoveTo(x, 1530 + row * 80);
                tiles.QuadTo(x + 42, 1574 + row * 80, x + 84, 1530 + row * 80);
            }
            using var scales = tiles.Detach();
            canvas.DrawPath(scales, Brush.Line(Color.Hex("#6b4a8c").WithAlpha(.26f - row * .04f), 5));
        }
    });
}
