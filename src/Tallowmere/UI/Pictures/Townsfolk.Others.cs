using SkiaSharp;
using Vessel;

namespace Tallowmere.UI.Pictures;

// Animals and a ghost, drawn to the same measures as the people.
public static partial class Townsfolk
{
    /// <summary>Hoot, an owl who is the postman.</summary>
    static void Owl(SKCanvas canvas, bool talks)
    {
        var k = Color.Hex("#a9714a");
        canvas.Draw("M-110 40 C-150 130 -140 260 -130 420 H130 C140 260 150 130 110 40Z", Brush.Across(-140, 140, Color.Lerp(k, Color.Hex("#ffd9a0"), .3f), k, Color.Lerp(k, Theme.Ink, .55f)));
        canvas.Draw("M-62 110 C-70 200 -50 330 0 420 C50 330 70 200 62 110Z", Brush.Fill(Color.Hex("#f3d9a8").WithAlpha(.75f)));
        canvas.Draw("M-104 0 C-112 -50 -110 -96 -96 -122 C-70 -104 -40 -94 0 -94 C40 -94 70 -104 96 -122 C110 -96 112 -50 104 0 C104 66 56 96 0 96 C-56 96 -104 66 -104 0Z",
            Brush.Across(-104, 104, Color.Lerp(k, Color.Hex("#ffd9a0"), .35f), k, Color.Lerp(k, Theme.Ink, .4f)));
        foreach (var e in new[] { -43, 43 })
        {
            canvas.DrawCircle(e, 0, 44, Brush.Fill(Color.Hex("#f8e2b4")));
            canvas.DrawCircle(e, 0, 29, Brush.Down(-28, 28, Color.Hex("#ffe06a"), Color.Hex("#f09a2e")));
            canvas.DrawCircle(e, 1, 17, Brush.Fill(Color.Hex("#24102e")));
            canvas.DrawCircle(e + 7, -8, 7, Brush.Fill(Color.White));
        }
        canvas.Draw("M-15 24 Q0 14 15 24 L0 56Z", Brush.Down(16, 56, Color.Hex("#ffc04a"), Color.Hex("#c8701c")));
    }

    /// <summary>Fennimore, a fox who binds books.</summary>
    static void Fox(SKCanvas canvas, bool talks)
    {
        Color fur = Color.Hex("#e07b3c"), dark = Color.Hex("#4a2430"), cream = Color.Hex("#fff0da");
        Bust(canvas, Color.Hex("#2f7d62"), Color.Hex("#fff0d0"));
        canvas.Draw("M0 142 L-46 118 V168Z M0 142 L46 118 V168Z", Brush.Down(118, 168, Color.Hex("#c98be8"), Color.Hex("#6b3fa8")));
        canvas.DrawCircle(0, 143, 13, Brush.Fill(Color.Hex("#f0d0ff")));
        foreach (var side in new[] { -1, 1 })
        {
            canvas.Draw(FormattableString.Invariant($"M{side * 30} -74 L{side * 96} -164 C{side * 112} -120 {side * 110} -70 {side * 92} -28Z"), Brush.Down(-164, -30, dark, fur));
            canvas.Draw(FormattableString.Invariant($"M{side * 56} -78 L{side * 88} -128 C{side * 96} -100 {side * 94} -70 {side * 84} -46Z"), Brush.Fill(Color.Hex("#f5b9a0")));
        }
        canvas.Draw("M-112 16 C-104 -56 -56 -92 0 -92 C56 -92 104 -56 112 16 C84 26 60 92 0 98 C-60 92 -84 26 -112 16Z",
            Brush.Across(-112, 112, Color.Lerp(fur, Color.Hex("#ffd9a0"), .4f), fur, Color.Lerp(fur, Theme.Ink, .38f)));
        canvas.Draw("M-112 16 C-70 0 -40 20 0 40 C40 20 70 0 112 16 C84 26 60 92 0 98 C-60 92 -84 26 -112 16Z", Brush.Across(-112, 112, Color.White, cream, Color.Lerp(cream, Theme.Ink, .22f)));
        foreach (var side in new[] { -1, 1 })
        {
            Eye(canvas, side * 42, -8, 12.5f);
            canvas.DrawCircle(side * 42, -6, 31, Brush.Fill(Color.White.WithAlpha(.14f)));
            canvas.DrawCircle(side * 42, -6, 31, Brush.Line(Theme.Gold, 5));
        }
        canvas.Draw("M-11 -8 Q0 -16 11 -8", Brush.Line(Theme.Gold, 5));
        canvas.DrawOval(0, 38, 16, 12, Brush.Down(26, 50, Color.Hex("#5a3040"), Color.Hex("#24101e")));
        canvas.DrawOval(-5, 34, 5, 3, Brush.Fill(Color.White.WithAlpha(.6f)));
        if (talks)
        {
            canvas.Draw("M-22 56 Q0 64 22 56 Q18 86 0 86 Q-18 86 -22 56Z", Brush.Fill(Color.Hex("#7a2432")));
            canvas.Draw("M-10 80 Q0 68 10 80 Q0 88 -10 80Z", Brush.Fill(Color.Hex("#f08a80")));
        }
        else
            canvas.Draw("M0 50 V60 M-22 58 Q-10 72 0 60 Q10 72 22 58", Brush.Line(dark, 5));
    }

    /// <summary>Nib, the ghost of an old inkwell.</summary>
    static void Ghost(SKCanvas canvas, bool talks)
    {
        Color body = Color.Hex("#bfe3f5"), low = Color.Hex("#7a8fd8");
        using var shape = SKPath.ParseSvgPathData("M-98 20 C-104 -70 -56 -112 0 -112 C56 -112 104 -70 98 20 C100 120 150 170 132 250 C118 300 80 262 60 300 C40 340 0 290 -22 326 C-48 352 -64 292 -92 300 C-150 300 -98 150 -98 20Z");
        using var mist = SKShader.CreateLinearGradient(new(-60, -110), new(70, 330), [Color.White.WithAlpha(.97f), body.WithAlpha(.94f), low.WithAlpha(.5f)], [0, .4f, 1], SKShaderTileMode.Clamp);
        canvas.DrawPath(shape, Brush.Shade(mist));
        canvas.Draw("M-74 -20 C-72 -70 -44 -92 -12 -96", Brush.Line(Color.White.WithAlpha(.9f), 9));
        canvas.Draw("M-92 110 C-140 120 -146 160 -128 176 C-112 186 -98 168 -88 158 M92 110 C140 110 156 84 142 66 C128 54 112 72 96 84", Brush.Fill(Color.Lerp(body, Color.White, .4f)));
        canvas.DrawCircle(-52, 34, 15, Brush.Blur(Color.Hex("#8f6ad6").WithAlpha(.5f), 6));
        canvas.DrawCircle(52, 34, 15, Brush.Blur(Color.Hex("#8f6ad6").WithAlpha(.5f), 6));
        Eye(canvas, -30, 0, 15);
        Eye(canvas, 30, 0, 15);
        if (talks)
            canvas.DrawOval(0, 48, 15, 19, Brush.Down(30, 66, Color.Hex("#2b1d5a"), Color.Hex("#5a48a8")));
        else
            canvas.Draw("M-13 44 Q0 54 13 44", Brush.Line(Color.Hex("#2b1d5a"), 6));
        Candles.DrawLit(canvas, 0, -102, 40, 46);
        canvas.DrawOval(0, -102, 42, 11, Brush.Down(-112, -92, Color.Hex("#f6cc74"), Color.Hex("#a9661f")));
    }

    static void Eye(SKCanvas canvas, float x, float y, float size)
    {
        canvas.DrawOval(x, y, size, size * 1.3f, Brush.Fill(Color.Hex("#24122e")));
        canvas.DrawCircle(x + size * .35f, y - size * .5f, size * .42f, Brush.Fill(Color.White));
        canvas.DrawCircle(x - size * .3f, y + size * .5f, size * .22f, Brush.Fill(Color.White.WithAlpha(.7f)));
    }
}
