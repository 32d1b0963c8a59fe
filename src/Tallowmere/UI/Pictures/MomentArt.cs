using System.Globalization;
using System.Numerics;
using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The sprites of the short animations in <see cref="Motion.Moment"/>. Each is painted once, when a screen opens, and only scaled after that.</summary>
static class MomentArt
{
    /// <summary>The size in which a spark is painted.</summary>
    public const float SparkSize = 15;

    /// <summary>The scale in which a crumb is painted.</summary>
    public const float CrumbSize = 1.8f;

    /// <summary>The radius in which a puff is painted.</summary>
    public const float PuffReach = 80;

    /// <summary>The radius in which a ball of dust is painted.</summary>
    public const float DustReach = 40;

    /// <summary>
    /// The transparent margin around sprites that are drawn rotated. With it, their edges need no anti-aliasing, which would take most of the time.
    /// </summary>
    const float TransparentMargin = 1;

    const string star = "M0 -13 Q2.4 -2.4 13 0 Q2.4 2.4 0 13 Q-2.4 2.4 -13 0 Q-2.4 -2.4 0 -13Z";
    const float TailLength = 160, TailWidth = 40;

    static readonly Color mintTop = Color.Hex("#e9fff2");
    static readonly Color mintLow = Color.Hex("#7fe0ae");
    static readonly Color mint = Color.Hex("#8ff0b8");
    static readonly Color lagoon = Color.Hex("#8ff0dd");

    public static readonly PrerotatedSprite GoldSpark = Spark(Theme.Candle), LagoonSpark = Spark(lagoon);

    /// <summary>The crumbs of a tile: three shapes in parchment and in gold.</summary>
    public static readonly PrerotatedSprite[] Crumbs =
    [
        .. from shape in new[] { "M-18 -12 L6 -18 L18 -2 L4 16 L-14 10Z", "M-14 -16 L14 -10 L16 12 L-8 16Z", "M-16 -4 L0 -18 L16 -6 L10 14 L-12 14Z" }
           from color in new[] { Theme.Parchment, Color.Hex("#fdd27a") }
           select Crumb(shape, color),
    ];

    public static readonly Sprite Puff = Light(PuffReach, Color.Hex("#f3dccb"));

    /// <summary>A ball of dust that is lit from above.</summary>
    public static readonly Sprite Dust = new(2 * DustReach, 2 * DustReach, static (canvas, size) =>
        canvas.DrawCircle(DustReach, DustReach, DustReach, Brush.Down(0, size.Height, Color.Hex("#f3dccb"), Color.Hex("#b98f78")))) { IsPaintedOnce = true };

    /// <summary>The golden tail behind a flying object.</summary>
    public static readonly Sprite GoldTail = Tail(Theme.Candle);
    public static readonly Sprite MintTail = Tail(mint);
    public static readonly Sprite LagoonTail = Tail(lagoon);

    /// <summary>The light behind the points of a letter.</summary>
    public static readonly Sprite MintLight = Light(80, Color.Hex("#b9ffd9"));

    /// <summary>The light behind a word.</summary>
    public static readonly Sprite WordLight = Light(330, Theme.Candle);

    /// <summary>The light around a flying gem.</summary>
    public static readonly Sprite GemLight = Light(190, lagoon);

    /// <summary>The light around flying points.</summary>
    public static readonly Sprite SumLight = Light(150, Theme.Candle);

    /// <summary>A light that runs along a street of the map.</summary>
    public static readonly Sprite Runner = new(520, 520, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-260, -260, 520, 520, Brush.Glow(0, 0, 260, Theme.Candle));
        canvas.DrawRect(-90, -90, 180, 180, Brush.Glow(0, 0, 90, Color.Hex("#fff6d0")));
        canvas.DrawCircle(0, 0, 17, Brush.Fill(Color.Hex("#fffbe8")));
    }) { IsPaintedOnce = true };

    /// <summary>The glow that a <see cref="Runner"/> leaves behind.</summary>
    public static readonly Sprite Ember = new(240, 240, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-120, -120, 240, 240, Brush.Glow(0, 0, 120, Color.Hex("#ffc860").WithAlpha(.62f)));
        canvas.DrawCircle(0, 0, 11, Brush.Fill(Color.Hex("#fff0b0")));
    }) { IsPaintedOnce = true };

    /// <summary>The light in a cell of the board in which something will land.</summary>
    public static readonly Sprite GroundLight = new(141, 141, static (canvas, size) =>
    {
        canvas.ClipRoundRect(new(SKRect.Create(size), 20), antialias: true);
        canvas.DrawOval(size.Width / 2, size.Height - 22, 84, 70, Brush.Blur(Theme.Candle, 18));
        canvas.DrawOval(size.Width / 2, size.Height - 11, 62, 9, Brush.Fill(Theme.GoldTop));
    }) { IsPaintedOnce = true };

    /// <summary>The streak of light above a falling object.</summary>
    public static readonly Sprite Streak = new(121, 345, static (canvas, size) =>
        canvas.Block(SKRect.Create(size), 20, lagoon.WithAlpha(0), lagoon.WithAlpha(.7f))) { IsPaintedOnce = true };

    /// <summary>The flash of a tile in white light, which also lights the tiles around it.</summary>
    public static readonly Sprite Flash = new(380, 380, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-190, -190, 380, 380, Brush.Glow(0, 0, 190, Color.Hex("#ffdf94")));
        canvas.Block(TileFace, Theme.TileRadius, Color.Hex("#fffbe0").WithAlpha(.78f), Color.Hex("#fffbe0").WithAlpha(.78f));
    }) { IsPaintedOnce = true };

    /// <summary>The dark face that is drawn above a tile to darken it.</summary>
    public static readonly Sprite Shade = Face(Color.Hex("#3a2030"));

    /// <summary>The bright face that is drawn above a tile to light it.</summary>
    public static readonly Sprite Gleam = Face(Color.Hex("#fffbe0"));

    /// <summary>The glint that runs along the letters of a hint.</summary>
    public static readonly Sprite Glint = new(220, 220, static (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.DrawRect(-110, -110, 220, 220, Brush.Glow(0, 0, 110, lagoon));
        canvas.Scale(4.2f);
        const string star = "M0 -10 Q1.6 -1.6 10 0 Q1.6 1.6 0 10 Q-1.6 1.6 -10 0 Q-1.6 -1.6 0 -10Z";
        canvas.Draw(star, Brush.Line(Color.Hex("#2a9c92"), 2));
        canvas.Draw(star, Brush.Fill(Color.White));
    }) { IsPaintedOnce = true };

    /// <summary>The beams of light behind a long word.</summary>
    public static readonly Sprite Rays = new(1240, 1240, static (canvas, size) => canvas.Beam(size.Width / 2, size.Height / 2, size.Width / 2, strength: 1)) { IsPaintedOnce = true, LargestSide = 620 };

    /// <summary>The glow along the edge of a level's tray.</summary>
    public static readonly Sprite TrayRim = new(1024, 1028, static (canvas, size) =>
    {
        var glow = Brush.Blur(Theme.Candle, 12);
        (glow.Style, glow.StrokeWidth) = (SKPaintStyle.Stroke, 26);
        canvas.DrawRoundRect(SKRect.Inflate(SKRect.Create(size), -3, -3), 41, 41, glow);
    }, overhang: 40);

    static readonly List<WaxPicture?> points = [];

    static SKRect TileFace => new(-64.5f, -64.5f, 64.5f, 62.5f);

    /// <summary>Returns the picture of a letter's points. Pictures are cached for each number.</summary>
    public static WaxPicture Points(int amount)
    {
        while (points.Count <= amount) points.Add(null);
        return points[amount] ??= new(amount.ToString(CultureInfo.InvariantCulture), 80, mintTop, mintLow);
    }

    /// <summary>Draws the tail of a flying object, from its earlier to its current position.</summary>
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

    /// <summary>Draws a sprite stretched over an area, using the existing raster instead of painting one for this size.</summary>
    public static void Stretch(Painter painter, Sprite sprite, SKRect area, float opacity)
    {
        var (canvas, size) = (painter.Canvas, sprite.Size);
        canvas.Save();
        canvas.Translate(area.Left, area.Top);
        canvas.Scale(area.Width / size.X, area.Height / size.Y);
        painter.Draw(sprite, size.X / 2, size.Y / 2, 1, 0, opacity);
        canvas.Restore();
    }

    /// <summary>Draws <see cref="TrayRim"/> around an area. The middle is clipped away, because it is empty but would take time.</summary>
    public static void DrawTrayRim(Painter painter, SKRect tray, float opacity)
    {
        if (opacity <= 0) return;
        painter.Canvas.Save();
        painter.Canvas.ClipRect(SKRect.Inflate(tray, -60, -60), SKClipOperation.Difference);
        painter.Draw(TrayRim, tray, opacity);
        painter.Canvas.Restore();
    }

    /// <summary>Paints the sprites of levels in the background, so that the first animation on a screen is not delayed.</summary>
    public static void PaintAhead(SceneObject near)
    {
        foreach (var turning in Crumbs.Append(GoldSpark).Append(LagoonSpark)) turning.PaintAhead(near);
        foreach (var sprite in new[] { Puff, GoldTail, MintTail, LagoonTail, MintLight, WordLight, GemLight, SumLight, Dust, GroundLight, Streak, Flash, Shade, Gleam, Glint, Rays, TrayRim }) sprite.PaintAhead(near);
        for (var amount = 1; amount <= 10; amount++) Points(amount).PaintAhead(near);
    }

    /// <summary>Paints the few sprites that the map needs in the background.</summary>
    public static void PaintMapSprites(SceneObject near)
    {
        GoldSpark.PaintAhead(near);
        Runner.PaintAhead(near);
        Ember.PaintAhead(near);
    }

    /// <summary>Creates a spark: a star with four points, which looks the same after a quarter turn.</summary>
    static PrerotatedSprite Spark(Color color) => new(6 * SparkSize, steps: 4, period: 90, canvas =>
    {
        const float reach = 3 * SparkSize;
        canvas.DrawRect(-reach, -reach, 2 * reach, 2 * reach, Brush.Glow(0, 0, reach, color.WithAlpha(.8f)));
        canvas.Scale(SparkSize / 10);
        canvas.Draw(star, Brush.Line(Color.Lerp(color, Color.Hex("#8a3a08"), .5f), 3.5f));
        canvas.Draw(star, Brush.Fill(Color.Lerp(color, Color.Hex("#fffbe0"), .75f)));
    });

    static PrerotatedSprite Crumb(string shape, Color color) => new(50 * CrumbSize, steps: 12, period: 360, canvas =>
    {
        canvas.Scale(CrumbSize);
        canvas.Draw(shape, Brush.Line(Theme.ParchmentEdge, 6));
        canvas.Draw(shape, Brush.Fill(color));
    });

    static Sprite Face(Color color) => new(129, 127, (canvas, size) => canvas.Block(SKRect.Create(size), Theme.TileRadius, color, color)) { IsPaintedOnce = true };

    static Sprite Light(float reach, Color color) => new(2 * reach, 2 * reach, (canvas, size) =>
        canvas.DrawRect(SKRect.Create(size), Brush.Glow(reach, reach, reach, color))) { IsPaintedOnce = true };

    /// <summary>Creates a tail that is transparent at the left and bright at the right end, where the object is.</summary>
    static Sprite Tail(Color color) => new(TailLength, TailWidth, (canvas, size) =>
    {
        var (length, middle) = (size.Width, size.Height / 2);
        foreach (var (width, light, tone) in new[] { (1f, .35f, color), (.5f, .8f, color), (.22f, 1f, Color.Lerp(color, Color.White, .7f)) })
            canvas.Draw(FormattableString.Invariant($"M0 {middle} L{length - middle} {middle - middle * width} A{middle * width} {middle * width} 0 0 1 {length - middle} {middle + middle * width}Z"),
                Brush.Across(0, length, tone.WithAlpha(0), tone.WithAlpha(light)));
    }, TransparentMargin) { IsPaintedOnce = true };
}

/// <summary>
/// A small picture that is painted in advance for several angles. Rotating a sprite while drawing it takes several times as long, and
/// particles are too fast for anyone to see the steps.
/// </summary>
sealed class PrerotatedSprite
{
    readonly Sprite[] steps;
    readonly float period;

    /// <param name="width">The width and height of the picture.</param>
    /// <param name="steps">The number of angles for which it is painted.</param>
    /// <param name="period">The degrees after which the picture looks the same again.</param>
    /// <param name="paint">Draws the picture, centred at (0, 0).</param>
    public PrerotatedSprite(float width, int steps, float period, Action<SKCanvas> paint)
    {
        this.period = period;
        this.steps = [.. Enumerable.Range(0, steps).Select(step => new Sprite(width, width, (canvas, size) =>
        {
            canvas.Translate(size.Width / 2, size.Height / 2);
            canvas.RotateDegrees(step * period / steps);
            paint(canvas);
        }) { IsPaintedOnce = true })];
    }

    /// <summary>Returns the sprite for an angle in degrees, clockwise.</summary>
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

/// <summary>A short text in large letters that can move and change its size in every frame, because it is painted only once.</summary>
sealed class WaxPicture : IDisposable
{
    const float Foot = 1.05f;     // from the sprite's upper edge to the baseline, in type sizes
    const float Height = 1.45f;   // of the sprite, in type sizes
    const float Edge = .13f;      // the width of the dark edge around the letters, in type sizes

    readonly Sprite sprite;
    readonly float size;

    /// <param name="text">The text.</param>
    /// <param name="size">The largest type size in which the text is shown.</param>
    /// <param name="top">The colour at the top of the letters.</param>
    /// <param name="low">The colour at the bottom of the letters.</param>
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

    /// <summary>The width of the text in its largest size.</summary>
    public float Width { get; }

    public void PaintAhead(SceneObject near) => sprite.PaintAhead(near);

    /// <param name="painter">The painter to draw with.</param>
    /// <param name="x">The horizontal centre of the text.</param>
    /// <param name="foot">The baseline of the text.</param>
    /// <param name="shownSize">The type size in which the text is drawn.</param>
    /// <param name="opacity">From 0 to 1.</param>
    public void Draw(Painter painter, float x, float foot, float shownSize, float opacity = 1)
    {
        var zoom = shownSize / size;
        painter.Draw(sprite, x, foot - (Foot - Height / 2) * size * zoom, zoom, 0, opacity);
    }

    public void Dispose() => sprite.Release();
}
