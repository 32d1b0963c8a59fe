/*
 * Paints the small objects of a street as vector shapes, back to front, onto a SkiaSharp canvas.
 * Cottage, Tree, Fir, Bush and Lamp each begin with From, which saves the canvas and moves it, so
 * their numbers are local: y is 0 at the ground and negative above it. Chimney, Roof and Trunk
 * rely on that and must run inside such a method. Window and Shine draw at the canvas's current
 * origin, so other pictures can use them too.
 */
using SkiaSharp;
using Vessel;

namespace Tallowmere.UI.Pictures;

/// <summary>Draws houses, trees and lamps of the town's streets. Positions are those of the base of each object, and a size of 1 is that of a usual house.</summary>
static class Street
{
    public enum Gable { Low, Cut, Tall }

    /// <summary>
    /// Tree and Fir have a parameter that hides the field leaf; Bush uses the field as its default
    /// colour.
    /// </summary>
    static readonly Color leaf = Color.Hex("#3f8070"), iron = Color.Hex("#2b1a3c"), wood = Color.Hex("#5e3020");

    /// <summary>
    /// Cottage looks its gable up here without a fallback, so a new Gable needs an entry or the
    /// lookup throws. The outlines end at y -84, below the top of the wall at -92, which leaves no
    /// gap between them.
    /// </summary>
    static readonly Dictionary<Gable, string> roofs = new()
    {
        [Gable.Low] = "M-88 -84 C-62 -108 -40 -150 -12 -186 C24 -158 62 -112 88 -84 C50 -74 -50 -74 -88 -84Z",
        [Gable.Cut] = "M-90 -84 C-66 -104 -50 -136 -34 -164 L40 -164 C52 -136 68 -104 90 -84 C50 -74 -50 -74 -90 -84Z",
        [Gable.Tall] = "M-88 -84 C-60 -110 -36 -170 6 -214 C26 -166 62 -108 88 -84 C50 -74 -50 -74 -88 -84Z",
    };

    public static void Cottage(this SKCanvas canvas, float x, float y, float size, Color roof, Color wall, Gable gable = Gable.Low, bool isLit = true)
    {
        using var here = canvas.From(x, y, size);
        canvas.DrawOval(0, 0, 96, 18, Brush.Blur(Theme.Shadow.WithAlpha(.55f), 8));
        canvas.Draw("M-66 -4 L-70 -92 L70 -92 L66 -4 Z", Brush.Down(-92, 0, wall, Color.Lerp(wall, Theme.Ink, .45f)));
        // The chimney comes before the roof, so that the roof overlaps its foot.
        if (gable != Gable.Cut) Chimney(canvas);
        Roof(canvas, roof, roofs[gable]);
        if (isLit)
        {
            canvas.Window(new(-48, -70, -22, -38));
            canvas.Window(new(22, -70, 48, -38));
            // This window lies on the roof, so it has to follow Roof. An unlit house leaves it out
            // and gets only the two dark panes.
            canvas.Window(new(-14, -128, 8, -104), isRound: true);
        }
        else
        {
            canvas.DrawRoundRect(-48, -70, 26, 32, 9, 9, Brush.Fill(Theme.Ink.WithAlpha(.5f)));
            canvas.DrawRoundRect(22, -70, 26, 32, 9, 9, Brush.Fill(Theme.Ink.WithAlpha(.5f)));
        }
        canvas.Block(new(-13, -46, 13, -2), 11, Color.Hex("#a2643a"), wood);
        canvas.DrawCircle(6, -22, 2.6f, Brush.Fill(Theme.Gold));
        // The glow comes last because it brightens only what is already painted.
        if (isLit) canvas.Shine(0, -30, 130, Theme.Candle, .3f);
    }

    static void Chimney(SKCanvas canvas)
    {
        canvas.Draw("M34 -128 h22 v-62 h-22Z", Brush.Across(34, 56, Color.Hex("#b5786a"), Color.Hex("#5e3448")));
        canvas.Draw("M30 -186 h30 v-11 h-30Z", Brush.Fill(Color.Hex("#8a5058")));
        // The puffs drift to the right as they rise, grow and fade: radii 9, 14 and 19 with
        // opacities .25, .19 and .13.
        for (var i = 0; i < 3; i++) canvas.DrawCircle(48 + i * 9, -212 - i * 24, 9 + i * 5, Brush.Blur(Theme.FaintCream.WithAlpha(.25f - i * .06f), 6));
    }

    static void Roof(SKCanvas canvas, Color color, string shape)
    {
        using var outline = SKPath.ParseSvgPathData(shape);
        canvas.Save();
        // The shadow is the same outline 9 lower, which darkens the wall just under the eaves.
        canvas.Translate(0, 9);
        canvas.DrawPath(outline, Brush.Fill(Theme.Ink.WithAlpha(.45f)));
        canvas.Restore();
        canvas.DrawPath(outline, Brush.Down(-200, -80, Color.Lerp(color, Color.White, .2f), Color.Lerp(color, Theme.Ink, .3f)));
        canvas.Save();
        // The rows of tiles are wider than the roof and are cut to its shape. The clip must be
        // gone before the rim is drawn, or it would cut off the outer half of that line.
        canvas.ClipPath(outline, antialias: true);
        // Odd rows shift by 12, half a tile, so that the joints alternate.
        for (var row = 0; row < 5; row++)
            for (var tile = -4; tile < 5; tile++)
                canvas.Draw(FormattableString.Invariant($"M{tile * 24 + row % 2 * 12} {-178 + row * 22} q12 16 24 0"), Brush.Line(Theme.Ink.WithAlpha(.2f), 3));
        canvas.Restore();
        canvas.DrawPath(outline, Brush.Line(Color.Lerp(color, Color.White, .5f).WithAlpha(.45f), 3));
    }

    /// <summary>Draws a lit window.</summary>
    public static void Window(this SKCanvas canvas, SKRect pane, float light = 1, bool isRound = false)
    {
        // Sizes follow from the pane's width: 26 gives a corner of 9.36, and a round pane of 22
        // gives 11. Pane.Draw in Town uses the same proportions and colours, so change both to
        // keep the windows alike.
        var (w, corner) = (pane.Width, pane.Width * (isRound ? .5f : .36f));
        canvas.DrawCircle(pane.MidX, pane.MidY, w * 1.7f, Brush.Blur(Color.Hex("#ffb347").WithAlpha(light * .5f), w * .9f));
        canvas.DrawRoundRect(pane, corner, corner, Brush.Down(pane.Top, pane.Bottom, Color.Hex("#ffe7a6").WithAlpha(light), Color.Hex("#ffb850").WithAlpha(light)));
        var bar = Brush.Line(Color.Hex("#7a3f2a").WithAlpha(light * .6f), w * .1f);
        canvas.DrawLine(pane.MidX, pane.Top + 1, pane.MidX, pane.Bottom - 1, bar);
        canvas.DrawLine(pane.Left + 1, pane.Top + pane.Height * .48f, pane.Right - 1, pane.Top + pane.Height * .48f, bar);
    }

    public static void Tree(this SKCanvas canvas, float x, float y, float size, Color leaf)
    {
        using var here = canvas.From(x, y, size);
        Trunk(canvas);
        // The top crown is last and overlaps the others. A higher shade means less white and more
        // ink: .4 gives .08 and .46, while .08 gives .144 and .364.
        foreach (var (cx, cy, r, shade) in (ReadOnlySpan<(float, float, float, float)>)[(20, -56, 30, .4f), (-20, -54, 30, .16f), (0, -82, 32, .08f)])
            canvas.DrawCircle(cx, cy, r, Brush.Down(cy - r, cy + r, Color.Lerp(leaf, Color.White, .16f - shade * .2f), Color.Lerp(leaf, Theme.Ink, .34f + shade * .3f)));
        canvas.DrawCircle(-10, -92, 12, Brush.Fill(Color.White.WithAlpha(.09f)));
    }

    public static void Fir(this SKCanvas canvas, float x, float y, float size, Color leaf)
    {
        using var here = canvas.From(x, y, size);
        Trunk(canvas);
        // Tiers go from the lowest to the top, each overlapping the one below: the first reaches
        // up to -76, and the second starts at -50. Invariant formatting matters, as a decimal
        // comma in 17.6 would split the number in the path data.
        foreach (var (foot, w, h) in (ReadOnlySpan<(float, float, float)>)[(-20, 44, 56), (-50, 36, 50), (-78, 26, 46)])
            canvas.Draw(FormattableString.Invariant($"M{-w} {foot} Q0 {foot + 14} {w} {foot} Q{w * .4f} {foot - h * .4f} 0 {foot - h} Q{-w * .4f} {foot - h * .4f} {-w} {foot}Z"),
                Brush.Across(-w, w, Color.Lerp(leaf, Color.White, .14f), Color.Lerp(leaf, Theme.Ink, .42f)));
    }

    /// <summary>
    /// Draws the shadow and trunk first, so that the foliage added by the caller covers the trunk's
    /// upper end.
    /// </summary>
    static void Trunk(SKCanvas canvas)
    {
        canvas.DrawOval(0, 0, 36, 9, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 5));
        canvas.DrawRoundRect(-6, -36, 12, 38, 5, 5, Brush.Fill(Color.Hex("#4e2c34")));
    }

    public static void Bush(this SKCanvas canvas, float x, float y, float size, Color? color = null, bool blooms = false)
    {
        using var here = canvas.From(x, y, size);
        var green = color ?? leaf;
        canvas.DrawOval(0, 0, 44, 8, Brush.Blur(Theme.Shadow.WithAlpha(.4f), 4));
        // Each circle's centre is .7 of its radius above the ground, so its lowest part dips
        // below: a radius of 25 spans -42.5 to 7.5.
        foreach (var (cx, r) in (ReadOnlySpan<(float, float)>)[(-24, 18), (22, 20), (0, 25)])
            canvas.DrawCircle(cx, -r * .7f, r, Brush.Down(-r * 1.7f, 4, Color.Lerp(green, Color.White, .16f), Color.Lerp(green, Theme.Ink, .4f)));
        if (!blooms) return;
        foreach (var (fx, fy) in (ReadOnlySpan<(float, float)>)[(-24, -18), (-6, -32), (14, -20), (28, -12), (-12, -10)])
            canvas.DrawCircle(fx, fy, 4, Brush.Fill(Color.Hex("#ffd0c0")));
    }

    /// <summary>
    /// The post is 100 high, and LampPost in Town counts on that when it derives the foot from the
    /// lantern's lower end.
    /// </summary>
    public static void Lamp(this SKCanvas canvas, float x, float y, float size, bool isLit = true)
    {
        using var here = canvas.From(x, y, size);
        if (isLit) canvas.DrawOval(0, -4, 90, 30, Lit(Brush.Blur(Pale(Theme.Candle).WithAlpha(.3f), 14)));
        canvas.DrawRoundRect(-4, -100, 8, 100, 3, 3, Brush.Across(-4, 4, Color.Hex("#5d4473"), Color.Hex("#21132f")));
        canvas.DrawRoundRect(-11, -8, 22, 9, 4, 4, Brush.Fill(iron));
        canvas.Draw("M-15 -104 L-11 -136 L11 -136 L15 -104Z", isLit ? Brush.Down(-136, -104, Color.Hex("#fff1b0"), Color.Hex("#ffb03e")) : Brush.Fill(Color.Hex("#4b3a60")));
        canvas.Draw("M-18 -134 L0 -156 L18 -134Z", Brush.Fill(iron));
        canvas.DrawRoundRect(-17, -106, 34, 7, 3, 3, Brush.Fill(iron));
        canvas.DrawLine(0, -134, 0, -106, Brush.Line(iron.WithAlpha(.5f), 2.5f));
        if (isLit) canvas.Shine(0, -120, 110, Theme.Candle, .8f);
    }

    // ---- Helpers ----

    /// <summary>Draws a soft light that brightens everything around a point.</summary>
    public static void Shine(this SKCanvas canvas, float x, float y, float reach, Color color, float strength)
    {
        (color, strength) = (Pale(color), strength * .8f);
        // The last stop has no opacity and lies at the circle's radius, so the light ends without
        // a visible rim. A strength of .8 becomes .64 in the centre.
        using var light = SKShader.CreateRadialGradient(new(x, y), reach,
            [color.WithAlpha(strength), color.WithAlpha(strength * .42f), color.WithAlpha(strength * .12f), color.WithAlpha(0)], [0, .32f, .65f, 1], SKShaderTileMode.Clamp);
        canvas.DrawCircle(x, y, reach, Lit(Brush.Shade(light)));
    }

    /// <summary>Makes a light's colour paler. On a separate layer a light cannot brighten the layers below it; a paler colour looks as if it did.</summary>
    static Color Pale(Color light) => Color.Lerp(light, Color.White, .42f);

    /// <summary>
    /// Changes the given paint itself and returns it, so a paint used elsewhere would change there
    /// too. Screen blending can only lighten what lies below.
    /// </summary>
    static SKPaint Lit(SKPaint paint)
    {
        paint.BlendMode = SKBlendMode.Screen;
        return paint;
    }

    /// <summary>Moves the canvas's origin to the base of an object, and scales it. Disposing the result restores the canvas.</summary>
    public static SKAutoCanvasRestore From(this SKCanvas canvas, float x, float y, float size)
    {
        // Saving comes before the changes, so that disposal undoes them. Moving comes before
        // scaling, which keeps x and y in the caller's units: with x 100 and size 2, a local 10
        // lands at 120, not 220.
        var before = new SKAutoCanvasRestore(canvas);
        canvas.Translate(x, y);
        canvas.Scale(size);
        return before;
    }
}
