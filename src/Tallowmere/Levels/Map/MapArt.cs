using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>
/// What the ground of the map is painted with. Every piece lies around the middle of its cell and reaches into the neighbours. What
/// makes them one picture is the order: all ground, all water, the whole street, the light on it.
/// </summary>
static class MapArt
{
    public const float CellWidth = 200, RowHeight = 110;

    // ---- Ground: patches without edges, so that neighbours melt into each other. They take the tint of their tile. ----

    // A sprite keeps copies in a few colours only: each kind of tile has its own.
    public static readonly Sprite Land = Patch(144), Outskirts = Patch(144), Verge = Patch(144), Yard = Patch(124), WaterLight = Patch(142, .9f, height: .84f), StreetLight = Patch(134);

    static Sprite Patch(float reach, float strength = 1, float height = .68f) => Centered(2 * reach, 2 * reach * height, canvas =>
    {
        var inner = Color.White.WithAlpha(strength);
        using var fading = SKShader.CreateRadialGradient(new(0, 0), reach, [inner, inner, inner.WithAlpha(0)], [0, .64f, 1], SKShaderTileMode.Clamp);
        canvas.Scale(1, height);
        canvas.DrawCircle(0, 0, reach, Brush.Shade(fading));
    });

    /// <summary>Beside the street the ground is paved, too: a few flat stones, and never the same.</summary>
    public static Sprite Flagstones(int seed) => Centered(210, RowHeight, canvas =>
    {
        var random = new Random(seed);
        for (var i = 0; i < 9; i++)
        {
            float x = random.Next(170) - 96, y = random.Next(100) - 52;
            canvas.DrawRoundRect(x, y, 18 + random.Next(16), 10, 5, 5, Brush.Fill(Color.Hex("#fff0d8").WithAlpha(.1f + .1f * random.NextSingle())));
        }
    });

    // ---- Water: laid in layers, so that a lake has one shore ----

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

    /// <summary>A piece of the street: its side, the kerb, the bed and the stones. Each is laid for all tiles before the next.</summary>
    public sealed record StreetPiece(Sprite Side, Sprite Kerb, Sprite Bed, Sprite Stones);

    /// <summary>
    /// A piece comes from the lower neighbour and leaves to the upper one, each at the left (-1) or at the right (1). All of them cross the
    /// border of a cell at the same two places and in the same direction, so that any two fit.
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

    /// <summary>Reaches a little into the neighbours, or a seam would show.</summary>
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

    /// <summary>Rows of stones, and every third row the edge of a low step: the street climbs.</summary>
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

    /// <summary>The round place on which a level button stands.</summary>
    public static readonly Sprite Landing = Centered(CellWidth, RowHeight, static canvas =>
    {
        canvas.DrawOval(0, 18, 100, 62, Brush.Fill(Color.Hex("#2a1838").WithAlpha(.5f)));
        canvas.DrawOval(0, 10, 98, 60, Brush.Fill(Color.Hex("#7a5566")));
        canvas.DrawOval(0, 5, 98, 60, Brush.Fill(Color.Hex("#e2bd98")));
        canvas.DrawOval(0, 5, 84, 49, Brush.Fill(Color.Hex("#b98a78")));
    }, overhang: 26);

    /// <summary>A sprite that is painted from its middle.</summary>
    internal static Sprite Centered(float width, float height, Action<SKCanvas> paint, float overhang = 0) => new(width, height, (canvas, size) =>
    {
        canvas.Translate(size.Width / 2, size.Height / 2);
        paint(canvas);
    }, overhang);
}
