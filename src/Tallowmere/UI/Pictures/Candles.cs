using SkiaSharp;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>Creates and draws candles and flames. Only flames that are objects move.</summary>
public static class Candles
{
    /// <summary>A flame without a candle. Its base is in the middle of the sprite's lower edge.</summary>
    public static readonly Sprite Flame = new(84, 124, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 84, size.Height / 124);
        canvas.Translate(43, 123);
        canvas.Draw("M0 0 C-34 0 -42 -30 -28 -58 C-18 -78 -4 -88 2 -122 C14 -92 40 -66 36 -34 C33 -10 20 0 0 0Z", Brush.Down(-120, 0, Color.Hex("#ffb53c"), Color.Hex("#f0781e")));
        canvas.Draw("M0 -2 C-22 -2 -26 -24 -16 -44 C-8 -58 -2 -66 2 -88 C12 -66 26 -48 23 -24 C21 -8 12 -2 0 -2Z", Brush.Down(-90, 0, Color.Hex("#ffe58a"), Color.Hex("#ffc04a")));
        canvas.Draw("M0 -4 C-11 -4 -12 -18 -7 -30 C-3 -38 0 -42 1 -52 C8 -40 13 -28 11 -16 C10 -8 6 -4 0 -4Z", Brush.Fill(Color.Hex("#fffbe8")));
    }, overhang: 4);

    static readonly Sprite lit = Wax(isLit: true), unlit = Wax(isLit: false);

    static readonly Sprite smoke = new(30, 100, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 30, size.Height / 100);
        canvas.Draw("M15 100 q-18 -25 0 -50 t0 -50", Brush.Line(Theme.FaintCream.WithAlpha(.35f), 5));
    }, overhang: 6);

    /// <summary>Adds a moving flame and its light. The position is that of the flame's base.</summary>
    public static SceneObject Burn(this SceneObject parent, float x, float y, float height)
    {
        var fire = parent.Box("Flame", x, y, 0, 0);
        fire.Box("Light", 0, height * .4f, height * 3, height * 3).Show(Art.Glow, Theme.Candle.WithAlpha(.55f));
        var flame = fire.Box("Fire", 0, 0, height * 84 / 124, height).Show(Flame);
        flame.Transform.Pivot = new(.5f, 0);
        flame.Add<Sway>(s => (s.Turn, s.Stretch, s.Seconds, s.Phase) = (2.5f, .06f, 1.7f, x * .013f));
        return fire;
    }

    /// <summary>Adds a candle, which smokes when it is not lit. The position is that of the candle's base.</summary>
    public static SceneObject Candle(this SceneObject parent, float x, float y, float width, float height, bool isLit)
    {
        var candle = parent.Box("Candle", x, y + height / 2, width, height).Show(isLit ? lit : unlit);
        if (isLit) candle.Burn(0, height / 2 + width * .1f, width * 1.1f);
        else candle.Box("Smoke", 0, height / 2 + width * 1.1f, width * .5f, width * 1.6f).Show(smoke);
        return candle;
    }

    /// <summary>Draws a lit candle into another sprite. The position is that of the candle's base, and the flame does not move.</summary>
    public static void DrawLit(SKCanvas canvas, float x, float y, float width, float height)
    {
        var flame = width * .9f;
        canvas.DrawCircle(x, y - height - flame * .5f, flame * 1.3f, Brush.Blur(Theme.Candle.WithAlpha(.35f), flame * .5f));
        lit.PaintOn(canvas, SKRect.Create(x - width / 2, y - height, width, height));
        canvas.Save();
        canvas.Translate(x - flame * .42f, y - height - width * .1f - flame * 1.24f);
        canvas.Scale(flame / 100);
        Flame.PaintOn(canvas, SKRect.Create(84, 124));
        canvas.Restore();
    }

    static Sprite Wax(bool isLit) => new(58, 120, (canvas, size) =>
    {
        var (w, h, wax) = (size.Width, size.Height, Color.Hex("#fff0d0"));
        var dark = Color.Lerp(wax, Color.Hex("#6b3b52"), .55f);
        var body = SKRect.Create(size);
        canvas.DrawRoundRect(body, w * .18f, w * .18f, Brush.Across(0, w, Color.Lerp(wax, dark, .35f), wax, Color.Lerp(wax, dark, .8f)));
        if (isLit)
        {
            var warm = Color.Hex("#ffc65c");
            canvas.DrawRoundRect(SKRect.Create(w, Math.Min(h, w * 1.4f)), w * .18f, w * .18f, Brush.Down(0, w * 1.4f, warm.WithAlpha(.85f), warm.WithAlpha(0)));
        }
        using var outline = new SKRoundRect(body, w * .18f);
        canvas.Save();
        canvas.ClipRoundRect(outline, antialias: true);
        canvas.Scale(w);
        canvas.Draw("M0 .1 v.55 q.11 .2 .2 0 v-.3 q.1 -.12 .18 0 v.75 q.1 .2 .18 0 v-.8 L1 .2 L.9 0 L.1 0 Z", Brush.Fill(Color.Lerp(wax, Color.White, .45f).WithAlpha(isLit ? .85f : .5f)));
        canvas.Restore();
        canvas.DrawLine(w / 2, 0, w / 2, w * -.2f, Brush.Line(Color.Hex("#4a2a1c"), Math.Max(2, w * .07f)));
    }, overhang: 16);
}
