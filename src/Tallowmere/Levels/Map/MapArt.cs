using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>
/// The sprites of the map's ground. Each is centred on its cell and overlaps the neighbouring cells. They join up because they are drawn in layers: all
/// ground, all water, the whole street, then the light on it.
/// </summary>
static class MapArt
{
    public const float CellWidth = 200, RowHeight = 110;

    // ---- Ground: patches that fade out towards their edges, so that neighbours blend. Each is tinted by its tile. ----

    // Each kind of tile has its own sprite, even where two look the same, because a sprite caches only a few tinted copies.
    public static readonly Sprite Land = Patch(144);
    public static readonly Sprite Outskirts = Patch(144);
    public static readonly Sprite Verge = Patch(144);
    public static readonly Sprite Yard = Patch(124);
    public static readonly Sprite WaterLight = Patch(142, .9f, height: .84f);
    public static readonly Sprite StreetLight = Patch(134);

    static Sprite Patch(float reach, float strength = 1, float height = .68f) => Centered(2 * reach, 2 * reach * height, canvas =>
    {
        var inner = Color.White.WithAlpha(strength);
        using var fading = SKShader.CreateRadialGradient(new(0, 0), reach, [inner, inner, inner.WithAlpha(0)], [0, .64f, 1], SKShaderTileMode.Clamp);
        canvas.Scale(1, height);
        canvas.DrawCircle(0, 0, reach, Brush.Shade(fading));
    });

    /// <summary>Flat paving stones for the ground beside the street. Each seed gives a different arrangement.</summary>
    public static Sprite Flagstones(int seed) => Centered(210, RowHeight, canvas =>
    {
        var random = new Random(seed);
        for (var i = 0; i < 9; i++)
        {
            float x = random.Next(170) - 96, y = random.Next(100) - 52;
            canvas.DrawRoundRect(x, y, 18 + random.Next(16), 10, 5, 5, Brush.Fill(Color.Hex("#fff0d8").WithAlpha(.1f + .1f * random.NextSingle())));
        }
    });

    // ---- Water: drawn in layers, so that neighbouring tiles form one lake with one shore ----

    public static readonly Sprite Bank = Pool(0, Color.Hex("#2b2450").WithAlpha(.6f)), Shallows = Pool(8, Color.Hex("#8fb0b4")), Deep = Pool(20, Color.Hex("#35699c"));

    static Sprite Pool(float inset, Color color) => new(280 - 2 * inset, 272 - 2 * inset, (canvas, size) =>
        canvas.DrawRoundRect(SKRect.Create(size), 100 - inset, 100 - inset, Brush.Fill(color)));

    public static Sprite Ripples(int seed) => Centered(150, 90, canvas =>
    {
        var random = new Random(seed);
        for (var i = 0; i < 2; i++)
            canvas.Draw(FormattableString.Invariant($"M{random.Next(70) - 70} {i * 40 - 30 + random.Next(16)} q14 -7 28 0 t28 0"), Brush.Line(Color.White.WithAlpha(.3f), 4));
    });

    // ---- The street ----

    /// <summary>The sprites of one piece of the street, from bottom to top. Each of the four is drawn for all tiles before the next one.</summary>
    public sealed record StreetPiece(Sprite Side, Sprite Kerb, Sprite Bed, Sprite Stones);

    /// <summary>
    /// Creates the piece of the street that joins a lower and an upper neighbour, each at the left (-1) or at the right (1). All pieces cross the border
    /// of a cell at the same two points and in the same direction, so that any two fit.
    /// </summary>
    public static StreetPiece Street(int lower, int upper)
    {
        const float side = CellWidth / 4, up = RowHeight / 2, leanX = 39, leanY = 46;
        var way = FormattableString.Invariant($"M{lower * side} {up} C{lower * (side - leanX)} {up - leanY} {upper * (side - leanX)} {leanY - up} {upper * side} {-up}");
        return new(
            OnStreet(canvas =>
            {
                Strip(canvas, way, 9, 110, Color.Hex("#4a3350"));
                Strip(canvas, way, 2, 104, Color.Hex("#7a5566"));
            }),
            OnStreet(canvas => Strip(canvas, way, -4, 102, Color.Hex("#e2bd98"))),
            OnStreet(canvas => Strip(canvas, way, 0, 86, Color.Hex("#9a6c66"))),
            OnStreet(canvas => Cobbles(canvas, way)));
    }

    static Sprite OnStreet(Action<SKCanvas> paint) => Centered(196, 210, paint);

    /// <summary>Draws a stripe along the street, and again slightly larger: it overlaps the neighbouring pieces, so that no seam shows.</summary>
    static void Strip(SKCanvas canvas, string way, float y, float width, Color color)
    {
        canvas.Save();
        canvas.Translate(0, y);
        foreach (var reach in (ReadOnlySpan<float>)[1, 1.04f])
        {
            canvas.Scale(reach);
            var paint = Brush.Line(color, width);
            paint.StrokeCap = SKStrokeCap.Butt;
            canvas.Draw(way, paint);
        }
        canvas.Restore();
    }

    /// <summary>Draws rows of stones across the street. Every third row is the edge of a low step.</summary>
    static void Cobbles(SKCanvas canvas, string way)
    {
        const int rows = 9;
        using var path = SKPath.ParseSvgPathData(way);
        using var measure = new SKPathMeasure(path);
        for (var row = 0; row < rows; row++)
        {
            if (!measure.GetPositionAndTangent(measure.Length * (row + .5f) / rows, out var place, out var along)) continue;
            canvas.Save();
            canvas.Translate(place.X, place.Y);
            canvas.RotateRadians(MathF.Atan2(along.Y, along.X) + MathF.PI / 2);
            if (row % 3 == 2) StepEdge(canvas);
            else CobbleRow(canvas, row);
            canvas.Restore();
        }
    }

    static void CobbleRow(SKCanvas canvas, int row)
    {
        var random = new Random(row);
        for (var left = -41f; left < 38;)
        {
            var width = Math.Min(14 + random.Next(8), 41 - left);
            canvas.DrawRoundRect(left, -6, width - 2.5f, 11.5f, 4.5f, 4.5f, Brush.Fill(Color.Lerp(Color.Hex("#cfa48a"), Color.Hex("#e9c7a4"), random.NextSingle())));
            left += width;
        }
    }

    static void StepEdge(SKCanvas canvas)
    {
        canvas.DrawRoundRect(-42, -1, 84, 9, 3, 3, Brush.Fill(Color.Hex("#6f4a58")));
        canvas.DrawRoundRect(-42, -7, 84, 10, 4, 4, Brush.Fill(Color.Hex("#f6dcb8")));
    }

    /// <summary>The round platform under a level's button.</summary>
    public static readonly Sprite Landing = Centered(CellWidth, RowHeight, static canvas =>
    {
        canvas.DrawOval(0, 18, 100, 62, Brush.Fill(Color.Hex("#2a1838").WithAlpha(.5f)));
        canvas.DrawOval(0, 10, 98, 60, Brush.Fill(Color.Hex("#7a5566")));
        canvas.DrawOval(0, 5, 98, 60, Brush.Fill(Color.Hex("#e2bd98")));
        canvas.DrawOval(0, 5, 84, 49, Brush.Fill(Color.Hex("#b98a78")));
    }, overhang: 26);

    /// <summary>Creates a sprite whose origin is in its centre.</summary>
    internal static Sprite Centered(float width, float height, Action<SKCanvas> paint, float overhang = 0) => new(width, height, (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        paint(canvas);
    }, overhang);
}
