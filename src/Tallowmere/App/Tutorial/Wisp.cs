using System.Numerics;
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// Draws Wisp, the firefly who guides the player. For a tap, she flies to the element and back; for a drag, she flies with the finger and leaves
/// a trail. She stays on the side towards the middle of the screen, so that its edge never cuts her off.
/// </summary>
public sealed class Wisp : Visual
{
    /// <summary>The time in which she flies to an element and back.</summary>
    const float TapSeconds = 1.4f;

    /// <summary>The distance between the dots of her trail.</summary>
    const float DotGap = 26;

    static readonly Sprite body = new(150, 160, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2 - 10, size.Height / 2 + 14);
        canvas.Scale(1.5f);
        canvas.DrawOval(26, 14, 32, 24, Brush.Down(-8, 38, Color.Hex("#fffbd0"), Color.Hex("#ffb52e")));
        Trace(canvas, "M22 -8 Q32 14 24 37 M40 -4 Q48 14 42 32", Color.Hex("#e08a1c").WithAlpha(.6f), 4);
        canvas.DrawCircle(-12, 0, 25, Brush.Down(-24, 24, Color.Hex("#6a4a8c"), Color.Hex("#2f1c4a")));
        Trace(canvas, "M-22 -22 Q-34 -40 -46 -38 M-8 -25 Q-10 -46 -22 -52", Color.Hex("#4a3068"), 5);
        foreach (var (x, y, r, color) in (ReadOnlySpan<(float, float, float, Color)>)
            [(-47, -38, 5, Theme.GoldTop), (-23, -53, 5, Theme.GoldTop), (-23, -2, 8, Color.White), (-5, -2, 8, Color.White), (-25, -1, 4.5f, Theme.Ink), (-7, -1, 4.5f, Theme.Ink)])
            canvas.DrawCircle(x, y, r, Brush.Fill(color));
        Trace(canvas, "M-20 10 q6 6 12 0", Color.Hex("#ffd9a0"), 3.5f);
    }, overhang: 20);

    /// <summary>A wing, which rotates around the middle of the picture.</summary>
    static readonly Sprite wing = new(56, 220, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.Scale(1.5f);
        canvas.DrawOval(0, -34, 17, 36, Brush.Fill(Color.Hex("#e6f6ff").WithAlpha(.5f)));
        canvas.DrawOval(0, -34, 17, 36, Brush.Line(Color.White.WithAlpha(.7f), 2.5f));
    });

    static readonly Sprite glow = Shine(440, Theme.Candle.WithAlpha(.7f), 0);

    /// <summary>A dot of the trail, visible on dark and on light backgrounds.</summary>
    static readonly Sprite spark = Shine(64, Theme.GoldLow, 9);

    [Cloned] internal FocusPointerDrag _finger = null!;

    static Sprite Shine(float width, Color color, float core) => new(width, width, (canvas, size) =>
    {
        using var shine = SKShader.CreateRadialGradient(new(size.Width / 2, size.Height / 2), size.Width / 2,
            [color, color.WithAlpha(color.A * .42f), color.WithAlpha(color.A * .12f), color.WithAlpha(0)], [0, .32f, .65f, 1], SKShaderTileMode.Clamp);
        canvas.DrawRect(SKRect.Create(size), Brush.Shade(shine));
        if (core > 0) canvas.DrawCircle(size.Width / 2, size.Height / 2, core, Brush.Fill(Color.Hex("#fff9e0")));
    });

    static void Trace(SKCanvas canvas, string way, Color color, float width)
    {
        using var path = SKPath.ParseSvgPathData(way);
        canvas.DrawPath(path, Brush.Line(color, width));
    }

    protected override SKRect Bounds => new(-1200, -1200, 1200, 1200);   // her trail reaches far

    protected override void Draw(Painter painter)
    {
        var time = (float)(Scene.Clock.RealTime % 3600);
        var top = _finger.IsDragging ? 6 : 2;   // above this height she flies below the element; a tap needs more room
        var inwards = new Vector2(Transform.Position.X > 1 ? -1 : 1, Transform.Position.Y > top ? 1 : -1);   // downwards is positive here
        var (near, far) = (new Vector2(92, 84) * inwards, new Vector2(270, 225) * inwards);
        Vector2 place;
        if (_finger.IsDragging)
        {
            // Between the letters. In the middle of the screen she changes sides gradually.
            place = 104 * Vector2.Clamp(new Vector2(1 - Transform.Position.X, Transform.Position.Y - top) * 2, -Vector2.One, Vector2.One);
            var finger = Transform.Parent!.LocalPosition;
            var (corner, first) = (new Vector2(-finger.X, finger.Y), new Vector2(-_finger.Before.X, _finger.Before.Y));
            if (_finger.HasTurned)
            {
                Dots(painter, corner + first, corner, 0);
                Dots(painter, corner, Vector2.Zero, 0);
            }
            else Dots(painter, corner + first, Vector2.Zero, 0);
            painter.Draw(spark, 0, 0, 1.5f);
        }
        else
        {
            var closeness = Closeness(time / TapSeconds % 1);
            place = Vector2.Lerp(far, near, closeness);
            Dots(painter, place * .28f, place * .8f, 22 * inwards.X);
            if (closeness > .9f) painter.Draw(spark, near.X * .4f, near.Y * .4f, 2.4f);
        }
        place.Y += MathF.Sin(time * 4) * 5;
        Firefly(painter, place, time, _finger.IsDragging ? .8f : 1, looksLeft: inwards.X > 0);
    }

    /// <summary>How near she is to the element, from 0 to 1, at a time from 0 to 1 of a tap.</summary>
    static float Closeness(float t) => t switch
    {
        < .32f => Smooth(t / .32f),
        < .42f => 1,
        < .75f => 1 - Smooth((t - .42f) / .33f),
        _ => 0,
    };

    static float Smooth(float t) => t * t * (3 - 2 * t);

    static void Dots(Painter painter, Vector2 from, Vector2 to, float bend)
    {
        var count = (int)(Vector2.Distance(from, to) / DotGap);
        for (var i = 0; i <= count; i++)
        {
            var t = count == 0 ? 1 : i / (float)count;
            var dot = Vector2.Lerp(from, to, t);
            painter.Draw(spark, dot.X + bend * MathF.Sin(t * MathF.PI), dot.Y, .35f + .4f * t);
        }
    }

    /// <summary>Draws a firefly that looks like Wisp.</summary>
    /// <param name="painter">The painter to draw with.</param>
    /// <param name="place">The middle of its body.</param>
    /// <param name="time">The time in seconds, which determines how the wings are spread.</param>
    /// <param name="size">The size relative to Wisp's.</param>
    /// <param name="looksLeft">Whether it looks to the left instead of the right.</param>
    internal static void Firefly(Painter painter, Vector2 place, float time, float size, bool looksLeft)
    {
        var canvas = painter.Canvas;
        canvas.Save();
        canvas.Translate(place.X, place.Y);
        painter.Draw(glow, 0, 0, size);
        if (!looksLeft) canvas.Scale(-1, 1);
        var beat = 5 * MathF.Sin(time * 31);
        painter.Draw(wing, 6 * size, -24 * size, size, 38 + beat);
        painter.Draw(wing, 6 * size, -24 * size, size, -8 - beat);
        painter.Draw(body, 0, 0, size);
        canvas.Restore();
    }
}
