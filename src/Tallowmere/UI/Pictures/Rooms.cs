using SkiaSharp;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The sprites of the rooms inside the town's houses.</summary>
static class Rooms
{
    /// <summary>Creates a wall of vertical boards, which is as wide as the window.</summary>
    /// <param name="top">The colour at the top.</param>
    /// <param name="low">The colour at the bottom.</param>
    /// <param name="lamp">The height above the middle of the wall at which a lamp shines, and the radius of its light; null for no lamp.</param>
    public static Sprite Wall(Color top, Color low, (float Height, float Reach)? lamp = null) => new(1080, 1920, (canvas, size) =>
    {
        canvas.Wash(SKRect.Create(size), (0, top), (1, low));
        var middle = size.Width / 2;
        for (var x = middle % 120; x < size.Width; x += 120)
        {
            canvas.DrawLine(x, 0, x, size.Height, Brush.Line(Color.Hex("#1d0f22").WithAlpha(.35f), 5));
            canvas.DrawLine(x + 5, 0, x + 5, size.Height, Brush.Line(Color.Hex("#ffcf9a").WithAlpha(.05f), 3));
        }
        if (lamp is { } light) canvas.DrawRect(SKRect.Create(size), Brush.Glow(middle, size.Height / 2 - light.Height, light.Reach, Color.Hex("#ffa04a").WithAlpha(.4f)));
    });

    public static readonly Sprite Board = new(330, 26, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 12, size.Width, size.Height + 14), 8, Theme.Shadow.WithAlpha(.6f), 10);
        canvas.Block(all, 8, Color.Hex("#b8794a"), Color.Hex("#6e3f28"));
        canvas.Block(new(0, 0, size.Width, 6), 4, Color.Hex("#ffd9a0").WithAlpha(.45f), Color.Hex("#ffd9a0").WithAlpha(.45f));
    }, overhang: 44);

    /// <summary>The height of the counter's upper edge above the middle of the screen; negative, because it lies below.</summary>
    public const float CounterTop = -640;

    public static readonly Sprite Counter = new(1080, 320, static (canvas, size) =>
    {
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, Color.Hex("#8c5033"), Color.Hex("#3a1a1f")));
        canvas.DrawRect(0, 0, size.Width, 17, Brush.Fill(Color.Hex("#f6c08c").WithAlpha(.85f)));
    });

    /// <summary>Adds the counter behind which characters stand. It is as wide as its parent.</summary>
    public static void AddCounter(SceneObject parent)
    {
        var wood = parent.Fill("Top").Show(Counter);
        (wood.Transform.AnchorMax, wood.Transform.OffsetMax) = (new(1, .5f), new(0, CounterTop));
    }

    /// <summary>The brass plate on which a candle stands.</summary>
    public static readonly Sprite Plate = new(140, 34, static (canvas, size) =>
        canvas.DrawOval(size.Width / 2, size.Height / 2, size.Width / 2, size.Height / 2, Brush.Down(0, size.Height, Color.Hex("#ffd070"), Color.Hex("#a9661f"))));

    /// <summary>The frame of a round window. The view through the window is a separate sprite behind it.</summary>
    public static readonly Sprite Porthole = new(396, 396, static (canvas, size) =>
    {
        const float r = 176;
        canvas.Scale(size.Width / 396, size.Height / 396);
        canvas.Translate(198, 198);
        using var ring = new SKPathBuilder();
        ring.FillType = SKPathFillType.EvenOdd;
        ring.AddCircle(0, 0, r + 22);
        ring.AddCircle(0, 0, r);
        using var frame = ring.Detach();
        canvas.Save();
        canvas.Translate(0, 8);
        canvas.DrawPath(frame, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 14));
        canvas.Restore();
        canvas.DrawPath(frame, Brush.Down(-r, r, Color.Hex("#a9693f"), Color.Hex("#5e3324")));
        canvas.DrawCircle(0, 0, r, Brush.Line(Color.Hex("#3a1d1a"), 8));
        canvas.DrawLine(0, -r, 0, r, Brush.Line(Color.Hex("#7d4a30"), 13));
        canvas.DrawLine(-r, 0, r, 0, Brush.Line(Color.Hex("#7d4a30"), 13));
    }, overhang: 40);
}
