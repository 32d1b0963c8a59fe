using System.Globalization;
using System.Numerics;
using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The small pictures that fly in moments. Each is painted once, when a screen opens, and only scaled after that.</summary>
static class MomentArt
{
    /// <summary>The size of a spark, the scale of a crumb and the reach of a puff and of a grain of dust as they are painted.</summary>
    public const float SparkSize = 15, CrumbSize = 1.8f, PuffReach = 80, DustReach = 40;

    /// <summary>Art with a clear edge can be turned without smoothing its sides, which takes most of the time.</summary>
    const float ClearEdge = 1;

    const string star = "M0 -13 Q2.4 -2.4 13 0 Q2.4 2.4 0 13 Q-2.4 2.4 -13 0 Q-2.4 -2.4 0 -13Z";
    const float TailLength = 160, TailWidth = 40;

    static readonly Color mintTop = Color.Hex("#e9fff2"), mintLow = Color.Hex("#7fe0ae"), mint = Color.Hex("#8ff0b8"), lagoon = Color.Hex("#8ff0dd");

    public static readonly TurningSprite GoldSpark = Spark(Theme.Candle), LagoonSpark = Spark(lagoon);

    /// <summary>Parchment and gold, in three shapes each.</summary>
    public static readonly TurningSprite[] Crumbs =
    [
        .. from shape in new[] { "M-18 -12 L6 -18 L18 -2 L4 16 L-14 10Z", "M-14 -16 L14 -10 L16 12 L-8 16Z", "M-16 -4 L0 -18 L16 -6 L10 14 L-12 14Z" }
           from color in new[] { Theme.Parchment, Color.Hex("#fdd27a") }
           select Crumb(shape, color),
    ];

    public static readonly Sprite Puff = Light(PuffReach, Color.Hex("#f3dccb"));

    /// <summary>A ball of dust, light above.</summary>
    public static readonly Sprite Dust = new(2 * DustReach, 2 * DustReach, static (canvas, size) =>
        canvas.DrawCircle(DustReach, DustReach, DustReach, Brush.Down(0, size.Height, Color.Hex("#f3dccb"), Color.Hex("#b98f78")))) { IsPaintedOnce = true };

    /// <summary>What flies leaves one behind.</summary>
    public static readonly Sprite GoldTail = Tail(Theme.Candle), MintTail = Tail(mint), LagoonTail = Tail(lagoon);

    /// <summary>Light behind the points of a letter, and behind a word.</summary>
    public static readonly Sprite MintLight = Light(80, Color.Hex("#b9ffd9")), WordLight = Light(330, Theme.Candle);

    /// <summary>Light around a gem that flies, and around points.</summary>
    public static readonly Sprite GemLight = Light(190, lagoon), SumLight = Light(150, Theme.Candle);

    /// <summary>A light that runs along a street, and the glow that it leaves on the cobbles.</summary>
    public static readonly Sprite Runner = new(520, 520, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-260, -260, 520, 520, Brush.Glow(0, 0, 260, Theme.Candle));
        canvas.DrawRect(-90, -90, 180, 180, Brush.Glow(0, 0, 90, Color.Hex("#fff6d0")));
        canvas.DrawCircle(0, 0, 17, Brush.Fill(Color.Hex("#fffbe8")));
    }) { IsPaintedOnce = true }, Ember = new(240, 240, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-120, -120, 240, 240, Brush.Glow(0, 0, 120, Color.Hex("#ffc860").WithAlpha(.62f)));
        canvas.DrawCircle(0, 0, 11, Brush.Fill(Color.Hex("#fff0b0")));
    }) { IsPaintedOnce = true };

    /// <summary>Light on the ground of a cell, where something will land.</summary>
    public static readonly Sprite GroundLight = new(141, 141, static (canvas, size) =>
    {
        canvas.ClipRoundRect(new(SKRect.Create(size), 20), antialias: true);
        canvas.DrawOval(size.Width / 2, size.Height - 22, 84, 70, Brush.Blur(Theme.Candle, 18));
        canvas.DrawOval(size.Width / 2, size.Height - 11, 62, 9, Brush.Fill(Theme.GoldTop));
    }) { IsPaintedOnce = true };

    /// <summary>Light above something that falls.</summary>
    public static readonly Sprite Streak = new(121, 345, static (canvas, size) =>
        canvas.Block(SKRect.Create(size), 20, lagoon.WithAlpha(0), lagoon.WithAlpha(.7f))) { IsPaintedOnce = true };

    /// <summary>A tile of usual size in white light, which falls on its neighbours.</summary>
    public static readonly Sprite Flash = new(380, 380, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-190, -190, 380, 380, Brush.Glow(0, 0, 190, Color.Hex("#ffdf94")));
        canvas.Block(TileFace, Theme.TileRadius, Color.Hex("#fffbe0").WithAlpha(.78f), Color.Hex("#fffbe0").WithAlpha(.78f));
    }) { IsPaintedOnce = true };

    /// <summary>The same tile in shadow, and in light that falls on nothing else.</summary>
    public static readonly Sprite Shade = Face(Color.Hex("#3a2030")), Gleam = Face(Color.Hex("#fffbe0"));

    /// <summary>A glint that runs through the letters of a hint.</summary>
    public static readonly Sprite Glint = new(220, 220, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-110, -110, 220, 220, Brush.Glow(0, 0, 110, lagoon));
        canvas.Scale(4.2f);
        const string star = "M0 -10 Q1.6 -1.6 10 0 Q1.6 1.6 0 10 Q-1.6 1.6 -10 0 Q-1.6 -1.6 0 -10Z";
        canvas.Draw(star, Brush.Line(Color.Hex("#2a9c92"), 2));
        canvas.Draw(star, Brush.Fill(Color.White));
    }) { IsPaintedOnce = true };

    /// <summary>Beams behind a long word.</summary>
    public static readonly Sprite Rays = new(1240, 1240, static (canvas, size) => canvas.Beam(size.Width / 2, size.Height / 2, size.Width / 2, strength: 1)) { IsPaintedOnce = true, LargestSide = 620 };

    /// <summary>Light along the edge of a level's tray.</summary>
    public static readonly Sprite TrayRim = new(1024, 1028, static (canvas, size) =>
    {
        var glow = Brush.Blur(Theme.Candle, 12);
        (glow.Style, glow.StrokeWidth) = (SKPaintStyle.Stroke, 26);
        canvas.DrawRoundRect(SKRect.Inflate(SKRect.Create(size), -3, -3), 41, 41, glow);
    }, overhang: 40);

    static readonly List<WaxPicture?> points = [];

    static SKRect TileFace => new(-64.5f, -64.5f, 64.5f, 62.5f);

    /// <summary>The number that hops out of a letter.</summary>
    public static WaxPicture Points(int amount)
    {
        while (points.Count <= amount) points.Add(null);
        return points[amount] ??= new(amount.ToString(CultureInfo.InvariantCulture), 80, mintTop, mintLow);
    }

    /// <summary>Draws a tail from where something was to where it is now.</summary>
    public static void DrawTail(Painter painter, Sprite tail, Vector2 from, Vector2 to, float width, float opacity = 1)
    {
        var way = to - from;
        if (way.LengthSquared() < 1) return;
        var canvas = painter.Canvas;
        canvas.Save();
        canvas.Translate(from.X, from.Y);
        canvas.RotateRadians(MathF.Atan2(way.Y, way.X));
        canvas.Scale(way.Length() / TailLength, width / TailWidth);
        painter.Draw(tail, TailLength / 2, 0, 1, 0, opacity);
        canvas.Restore();
    }

    /// <summary>Stretches a sprite over an area, without painting it anew for its size.</summary>
    public static void Stretch(Painter painter, Sprite sprite, SKRect area, float opacity)
    {
        var (canvas, size) = (painter.Canvas, sprite.Size);
        canvas.Save();
        canvas.Translate(area.Left, area.Top);
        canvas.Scale(area.Width / size.X, area.Height / size.Y);
        painter.Draw(sprite, size.X / 2, size.Y / 2, 1, 0, opacity);
        canvas.Restore();
    }

    /// <summary>Draws the light along the edge of an area, and skips the middle, which is empty but large.</summary>
    public static void DrawTrayRim(Painter painter, SKRect tray, float opacity)
    {
        if (opacity <= 0) return;
        painter.Canvas.Save();
        painter.Canvas.ClipRect(SKRect.Inflate(tray, -60, -60), SKClipOperation.Difference);
        painter.Draw(TrayRim, tray, opacity);
        painter.Canvas.Restore();
    }

    /// <summary>Paints everything beside the running program, so that the first moment on a screen need not wait for it.</summary>
    public static void PaintAhead(SceneObject near)
    {
        foreach (var turning in Crumbs.Append(GoldSpark).Append(LagoonSpark)) turning.PaintAhead(near);
        foreach (var sprite in new[] { Puff, GoldTail, MintTail, LagoonTail, MintLight, WordLight, GemLight, SumLight, Dust, GroundLight, Streak, Flash, Shade, Gleam, Glint, Rays, TrayRim }) sprite.PaintAhead(near);
        for (var amount = 1; amount <= 10; amount++) Points(amount).PaintAhead(near);
    }

    /// <summary>The same for the few that the map needs.</summary>
    public static void PaintForTheMap(SceneObject near)
    {
        GoldSpark.PaintAhead(near);
        Runner.PaintAhead(near);
        Ember.PaintAhead(near);
    }

    /// <summary>A star of four points looks the same after a quarter turn.</summary>
    static TurningSprite Spark(Color color) => new(6 * SparkSize, steps: 4, period: 90, canvas =>
    {
        const float reach = 3 * SparkSize;
        canvas.DrawRect(-reach, -reach, 2 * reach, 2 * reach, Brush.Glow(0, 0, reach, color.WithAlpha(.8f)));
        canvas.Scale(SparkSize / 10);
        canvas.Draw(star, Brush.Line(Color.Lerp(color, Color.Hex("#8a3a08"), .5f), 3.5f));
        canvas.Draw(star, Brush.Fill(Color.Lerp(color, Color.Hex("#fffbe0"), .75f)));
    });

    static TurningSprite Crumb(string shape, Color color) => new(50 * CrumbSize, steps: 12, period: 360, canvas =>
    {
        canvas.Scale(CrumbSize);
        canvas.Draw(shape, Brush.Line(Theme.ParchmentEdge, 6));
        canvas.Draw(shape, Brush.Fill(color));
    });

    static Sprite Face(Color color) => new(129, 127, (canvas, size) => canvas.Block(SKRect.Create(size), Theme.TileRadius, color, color)) { IsPaintedOnce = true };

    static Sprite Light(float reach, Color color) => new(2 * reach, 2 * reach, (canvas, size) =>
        canvas.DrawRect(SKRect.Create(size), Brush.Glow(reach, reach, reach, color))) { IsPaintedOnce = true };

    /// <summary>Faint where something was, bright where it is.</summary>
    static Sprite Tail(Color color) => new(TailLength, TailWidth, (canvas, size) =>
    {
        var (length, middle) = (size.Width, size.Height / 2);
        foreach (var (width, light, tone) in new[] { (1f, .35f, color), (.5f, .8f, color), (.22f, 1f, Color.Lerp(color, Color.White, .7f)) })
            canvas.Draw(FormattableString.Invariant($"M0 {middle} L{length - middle} {middle - middle * width} A{middle * width} {middle * width} 0 0 1 {length - middle} {middle + middle * width}Z"),
                Brush.Across(0, length, tone.WithAlpha(0), tone.WithAlpha(light)));
    }, ClearEdge) { IsPaintedOnce = true };
}

/// <summary>
/// A small picture that is painted in some directions. To turn it while it is drawn would take several times as long, and it flies too fast
/// for anyone to see the steps.
/// </summary>
sealed class TurningSprite
{
    readonly Sprite[] steps;
    readonly float period;

    /// <param name="width">Its width and height.</param>
    /// <param name="steps">In how many directions it is painted.</param>
    /// <param name="period">After so many degrees it looks the same again.</param>
    /// <param name="paint">Draws it around (0, 0).</param>
    public TurningSprite(float width, int steps, float period, Action<SKCanvas> paint)
    {
        this.period = period;
        this.steps = [.. Enumerable.Range(0, steps).Select(step => new Sprite(width, width, (canvas, size) =>
        {
            canvas.Translate(size.Width / 2, size.Height / 2);
            canvas.RotateDegrees(step * period / steps);
            paint(canvas);
        }) { IsPaintedOnce = true })];
    }

    /// <summary>The picture for an angle in degrees, clockwise.</summary>
    public Sprite At(float angle)
    {
        var step = (int)MathF.Round(angle / period * steps.Length) % steps.Length;
        return steps[step < 0 ? step + steps.Length : step];
    }

    public void PaintAhead(SceneObject near)
    {
        foreach (var step in steps) step.PaintAhead(near);
    }
}

/// <summary>A few large letters of candle wax that fly and change their size. They are painted once.</summary>
sealed class WaxPicture : IDisposable
{
    const float Foot = 1.05f, Height = 1.45f, Edge = .13f;

    readonly Sprite sprite;
    readonly float size;

    /// <param name="text">The letters.</param>
    /// <param name="size">The largest type size in which they are shown.</param>
    /// <param name="top">The colour at their upper end.</param>
    /// <param name="low">The colour at their lower end.</param>
    public WaxPicture(string text, float size, Color top, Color low)
    {
        this.size = size;
        using var font = Theme.Serif!.At(size, 800);
        Width = font.MeasureText(text);
        sprite = new(Width, size * Height, (canvas, room) =>
        {
            canvas.Translate(room.Width / 2, 0);
            canvas.WaxText(text, size * Foot, size, size * Edge, top, low);
        }, overhang: size * Edge) { IsPaintedOnce = true };
    }

    /// <summary>Their width in the largest size.</summary>
    public float Width { get; }

    public void PaintAhead(SceneObject near) => sprite.PaintAhead(near);

    /// <param name="painter">What draws.</param>
    /// <param name="x">The middle of the letters.</param>
    /// <param name="foot">The line on which they stand.</param>
    /// <param name="shownSize">The type size.</param>
    /// <param name="opacity">From 0 to 1.</param>
    public void Draw(Painter painter, float x, float foot, float shownSize, float opacity = 1)
    {
        var zoom = shownSize / size;
        painter.Draw(sprite, x, foot - (Foot - Height / 2) * size * zoom, zoom, 0, opacity);
    }

    public void Dispose() => sprite.Release();
}
