using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>Creates the pictures of a level's notices: an icon and one or two lines of text on dark glass.</summary>
static class NoticeArt
{
    /// <summary>The height of a notice with one line.</summary>
    public const float Height = 96;

    const float TextSize = 42;
    const float LineHeight = 52;
    const float AroundText = 150;   // the width of the icon and the margins beside the text
    const float Widest = 880;       // the width above which the text is split into two lines
    const float IconSize = 54;

    static readonly Sprite glass = Art.Glass(Height / 2);

    /// <summary>Creates the sprite of a notice, which is as wide as its text needs.</summary>
    /// <param name="text">The text of the notice.</param>
    /// <param name="icon">The name of the icon.</param>
    public static Sprite Paint(string text, string icon)
    {
        using var font = Theme.Sans!.At(TextSize, 800);
        string[] lines = font.MeasureText(text) > Widest - AroundText ? Halve(text, font) : [text];
        var width = AroundText;
        foreach (var line in lines) width = Math.Max(width, AroundText + font.MeasureText(line));
        var sign = Sprite.At($"Icons/{icon}");
        return new(width, Height + (lines.Length - 1) * LineHeight, (canvas, size) => Draw(canvas, size, lines, sign), overhang: 40) { IsPaintedOnce = true };
    }

    static void Draw(SKCanvas canvas, SKSize size, string[] lines, Sprite sign)
    {
        canvas.DrawRoundRect(-6, -6, size.Width + 12, size.Height + 12, 54, 54, Brush.Blur(Theme.Candle.WithAlpha(.35f), 16));
        glass.PaintOn(canvas, SKRect.Create(size));
        using (var gold = SKColorFilter.CreateBlendMode(Theme.GoldTop, SKBlendMode.Modulate))
        using (var paint = new SKPaint { ColorFilter = gold })
        {
            canvas.SaveLayer(paint);
            sign.PaintOn(canvas, SKRect.Create(58 - IconSize / 2, (size.Height - IconSize) / 2, IconSize, IconSize));
            canvas.Restore();
        }
        using var font = Theme.Sans!.At(TextSize, 800);
        for (var i = 0; i < lines.Length; i++)
            canvas.DrawText(lines[i], size.Width / 2 + 38, size.Height / 2 + 15 + (i - (lines.Length - 1) / 2f) * LineHeight, SKTextAlign.Center, font, Brush.Fill(Theme.Cream));
    }

    /// <summary>Splits a text into two lines of the most similar width; a single word stays one line.</summary>
    static string[] Halve(string text, SKFont font)
    {
        var (best, least) = (text.Length, float.PositiveInfinity);
        for (var at = text.IndexOf(' '); at >= 0; at = text.IndexOf(' ', at + 1))
        {
            var longer = Math.Max(font.MeasureText(text.AsSpan(0, at)), font.MeasureText(text.AsSpan(at + 1)));
            if (longer < least) (best, least) = (at, longer);
        }
        return best == text.Length ? [text] : [text[..best], text[(best + 1)..]];
    }
}
