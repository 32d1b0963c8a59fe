/*
 * Draws a cat as two sprites of equal size, the body and a pair of open or closed eyes, so the
 * eyes can change while the body stays as it is. Both are painted in one coordinate system whose
 * origin lies midway between the eyes, and both are placed by the same calculation. They line up
 * only when the cat and its eyes get the same parent, position and scale.
 */
using SkiaSharp;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>Creates Soot, the cat of the town.</summary>
public static class Soot
{
    const float Width = 300, Height = 548;

    /// <summary>The distance from the upper edge of the pictures to the nose.</summary>
    const float Above = 128;

    static readonly Color fur = Color.Hex("#3a2752"), warm = Color.Hex("#ffb870");

    /// <summary>The cat without its eyes.</summary>
    static readonly Sprite body = Part(static canvas =>
    {
        // Ends at y = 420, which is the lower edge of the picture: 548 - 128. The head comes later
        // and covers the neck.
        canvas.Draw("M-60 60 C-130 120 -150 240 -150 420 L150 420 C150 240 130 120 60 60Z", Brush.Across(-150, 150, Color.Lerp(fur, warm, .3f), fur, Color.Lerp(fur, Theme.Ink, .6f)));
        canvas.Draw("M-86 -20 L-92 -118 C-92 -128 -82 -130 -76 -124 L-26 -78 L26 -78 L76 -124 C82 -130 92 -128 92 -118 L86 -20Z",
            Brush.Across(-92, 92, Color.Lerp(fur, warm, .35f), fur, Color.Lerp(fur, Theme.Ink, .4f)));
        canvas.Draw("M-78 -60 L-80 -98 L-46 -72Z", Brush.Fill(Color.Hex("#e88a8a").WithAlpha(.75f)));
        canvas.Draw("M78 -60 L80 -98 L46 -72Z", Brush.Fill(Color.Hex("#b0586c").WithAlpha(.75f)));
        canvas.Draw("M-96 4 C-96 -60 -50 -88 0 -88 C50 -88 96 -60 96 4 C96 56 50 82 0 82 C-50 82 -96 56 -96 4Z",
            Brush.Across(-96, 96, Color.Lerp(fur, warm, .3f), fur, Color.Lerp(fur, Theme.Ink, .45f)));
        canvas.Draw("M-9 30 H9 L0 40Z", Brush.Fill(Color.Hex("#f0a0a0")));
        canvas.Draw("M0 40 q-10 14 -22 6 M0 40 q10 14 22 6", Brush.Line(Color.Hex("#1a0d2e"), 5));
        // Side is only -1 or 1, which mirrors the two whiskers of a cheek.
        for (var side = -1; side <= 1; side += 2)
            for (var i = 0; i < 2; i++)
                canvas.DrawLine(side * 58, 32 + i * 13, side * 118, 24 + i * 22, Brush.Line(Theme.Cream.WithAlpha(.5f), 3));
        canvas.Draw("M-66 76 C-30 102 30 102 66 76 L70 92 C30 122 -30 122 -70 92Z", Brush.Fill(Color.Hex("#d0503c")));
        canvas.DrawCircle(0, 114, 15, Brush.Down(98, 130, Theme.GoldTop, Theme.GoldLow));
    });

    /// <summary>
    /// Each lid is 34 wide and centred at -38 or 38, like the open eyes.
    /// </summary>
    static readonly Sprite closedEyes = Part(static canvas => canvas.Draw("M-55 2 q17 15 34 0 M21 2 q17 15 34 0", Brush.Line(Color.Hex("#ffd98a"), 6)));

    static readonly Sprite openEyes = Part(static canvas =>
    {
        foreach (var eye in (int[])[-38, 38])
        {
            canvas.DrawCircle(eye, 0, 30, Brush.Blur(Theme.Gold.WithAlpha(.35f), 10));
            canvas.DrawOval(eye, 0, 21, 23, Brush.Down(-22, 22, Color.Hex("#fff0a0"), Color.Hex("#f5a52e")));
            canvas.DrawOval(eye, 1, 6.5f, 18, Brush.Fill(Color.Hex("#24102e")));
            canvas.DrawCircle(eye + 6, -9, 5, Brush.Fill(Color.White));
        }
    });

    /// <summary>Adds the cat without its eyes. The position is that of its nose.</summary>
    public static SceneObject Cat(this SceneObject parent, float x, float y, float scale) => Place(parent, body, x, y, scale);

    /// <summary>Adds the cat's eyes. Use the same position and scale as for the cat.</summary>
    public static SceneObject CatEyes(this SceneObject parent, bool areOpen, float x, float y, float scale) => Place(parent, areOpen ? openEyes : closedEyes, x, y, scale);

    /// <summary>
    /// Boxes are placed by their centre and y grows upwards, so the centre goes 274 - 128 = 146
    /// units below the given point. At scale .5 that is 73 lower, for a box of 150 by 274.
    /// </summary>
    static SceneObject Place(SceneObject parent, Sprite part, float x, float y, float scale) =>
        parent.Box("Soot", x, y - (Height / 2 - Above) * scale, Width * scale, Height * scale).Show(part);

    static Sprite Part(Action<SKCanvas> paint) => new(Width, Height, (canvas, size) =>
    {
        canvas.Scale(size.Width / Width, size.Height / Height);
        // Comes after the scaling, so the shift is in drawing units and holds at any raster size.
        canvas.Translate(Width / 2, Above);
        paint(canvas);
    }, overhang: 4);
}
