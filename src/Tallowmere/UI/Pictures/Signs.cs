using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The pictures of round buttons that need more than a single-coloured icon.</summary>
public static class Signs
{
    static readonly Color page = Color.Hex("#fff6df"), shade = Color.Hex("#e3cfae");

    /// <summary>A folded map with a path and a pin.</summary>
    public static readonly Sprite TownMap = Sign(5, static canvas =>
    {
        const string pin = "M26 -6 C14 -22 8 -30 8 -40 C8 -52 16 -59 26 -59 C36 -59 44 -52 44 -40 C44 -30 38 -22 26 -6Z";
        canvas.Draw("M-46 -22 L-16 -34 L16 -22 L46 -34 V26 L16 38 L-16 26 L-46 38Z", Brush.Line(Color.Hex("#2c1a55"), 9));
        canvas.Draw("M-46 -22 L-16 -34 V26 L-46 38Z M16 -22 L46 -34 V26 L16 38Z", Brush.Fill(page));
        canvas.Draw("M-16 -34 L16 -22 V38 L-16 26Z", Brush.Fill(shade));
        canvas.Draw("M-46 14 L-16 2 V26 L-46 38Z", Brush.Fill(Color.Hex("#7cc9a0")));
        canvas.Draw("M16 12 L46 0 V26 L16 38Z", Brush.Fill(Color.Hex("#6fb7e0")));
        using (var dashes = SKPathEffect.CreateDash([1, 11], 0))
        {
            var way = Brush.Line(Color.Hex("#c2553c"), 6);
            way.PathEffect = dashes;
            canvas.Draw("M-34 20 C-24 -6 -6 26 4 4 C8 -6 16 -4 24 -6", way);
        }
        canvas.Draw(pin, Brush.Line(Color.Hex("#5a1a1c"), 7));
        canvas.Draw(pin, Brush.Down(-59, -6, Color.Hex("#ff9a76"), Color.Hex("#d2452f")));
        canvas.DrawCircle(26, -41, 7.5f, Brush.Fill(page));
    });

    /// <summary>A glowing open book.</summary>
    public static readonly Sprite OpenBook = Sign(8, static canvas =>
    {
        canvas.Draw("M-48 -12 C-32 -22 -12 -20 0 -8 C12 -20 32 -22 48 -12 V34 C32 26 12 28 0 40 C-12 28 -32 26 -48 34Z", Brush.Line(Color.Hex("#2a1a55"), 13));
        canvas.Draw("M-48 -12 C-32 -22 -12 -20 0 -8 V38 C-12 26 -32 24 -48 32Z", Brush.Fill(page));
        canvas.Draw("M48 -12 C32 -22 12 -20 0 -8 V38 C12 26 32 24 48 32Z", Brush.Across(0, 48, shade, page));
        canvas.Draw("M-38 0 C-28 -5 -18 -4 -10 1 M-38 13 C-28 8 -18 9 -10 14 M38 0 C28 -5 18 -4 10 1 M38 13 C28 8 18 9 10 14", Brush.Line(Color.Hex("#8a63c8"), 5));
        canvas.DrawCircle(0, -38, 24, Brush.Blur(Theme.Candle.WithAlpha(.7f), 9));
    });

    /// <param name="down">The distance by which the drawing is moved down from the middle of the sprite.</param>
    /// <param name="paint">Draws the sign with a width of 100, centred at (0, 0).</param>
    static Sprite Sign(float down, Action<SKCanvas> paint) => new(100, 100, (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        canvas.Translate(50, 50 + down);
        paint(canvas);
    }, overhang: 24);
}
