/*
 * Paints the houses, trees, stalls and other things on the map's tiles and collects them in arrays
 * of Spot. Painters draw in canvas coordinates with the origin at the cell's centre and y growing
 * downwards; the constructor of Spot shifts them into a sprite as large as the given bounds.
 * MapTemplates creates a hidden child for each entry of the arrays and places it by the same
 * bounds. The index of an entry matters: Outskirts picks from Land by number, so Land must be
 * declared first, and the flagstones of Verge are seeded by it.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using static Tallowmere.UI.Pictures.Street;

namespace Tallowmere.Levels.Map;

/// <summary>The objects that can stand on the map's tiles. Each tile shows one, always the same for the same cell.</summary>
static class MapSpots
{
    static readonly Color wall = Color.Hex("#f0cfa4"), leaf = Color.Hex("#3f8a70"), pine = Color.Hex("#3a7a74"), timber = Color.Hex("#5e3324"), iron = Color.Hex("#2b1a3c");

    /// <summary>The objects for tiles of land: houses and trees.</summary>
    public static readonly Spot[] Land =
    [
        House("#c8524c", .88f, Gable.Tall),
        House("#5a62b8", .88f, Gable.Low),
        House("#b8722e", .88f, Gable.Cut),
        House("#3f8f8a", .92f, Gable.Tall),
        new(-100, -120, 90, 50, static canvas =>
        {
            // Drawn from back to front: the fir at y = 30 stands lower on the canvas than the tree
            // at y = 8, so it comes second and covers the tree where they meet.
            canvas.Tree(-46, 8, .95f, leaf);
            canvas.Fir(34, 30, 1.1f, pine);
        }),
        House("#7a4fa8", .9f, Gable.Low),
        new(-100, -116, 106, 50, static canvas =>
        {
            canvas.Bush(-50, 20, 1, leaf, blooms: true);
            canvas.Tree(20, 12, 1.05f, leaf);
            canvas.Bush(60, 34, .9f, pine);
        }),
    ];

    /// <summary>The objects for land beside the map's own columns, which only a wide window shows: houses with gardens between them.</summary>
    public static readonly Spot[] Outskirts =
    [
        Land[4],
        Land[0],
        new(-110, -130, 116, 50, static canvas =>
        {
            canvas.Fir(-56, 12, 1.05f, pine);
            canvas.Tree(10, 30, 1.2f, leaf);
            canvas.Fir(66, 6, .9f, pine);
        }),
        Land[6],
        Land[5],
        new(-86, -50, 46, 42, static canvas => canvas.Bush(-20, 20, 1.2f, leaf, blooms: true)),
        Land[2],
    ];

    /// <summary>The objects for tiles beside the street. They are low, such as workshops, stalls and lamps.</summary>
    public static readonly Spot[] Verge =
    [
        Workshop("#c8524c", "flame"),
        new(-130, -190, 80, 66, LampAndFlowers),
        Workshop("#5a62b8", "candle"),
        new(-96, -126, 96, 50, Stall),
        new(-134, -184, 80, 72, static canvas =>
        {
            Barrels(canvas, 22, 4, .8f);
            canvas.Lamp(-28, 28, .95f);
        }),
        Workshop("#b8722e", "book"),
        new(-70, -100, 80, 50, static canvas =>
        {
            canvas.Tree(-18, 6, .8f, leaf);
            Bench(canvas, 12, 12, .86f);
        }),
        new(-130, -190, 80, 66, LampAndFlowers),
    ];

    /// <summary>The hedge that closes the street, at the upper left corner of its cell.</summary>
    public static readonly Spot Hedge = new(-140, -70, -20, 20, static canvas =>
    {
        canvas.Bush(-96, -6, 1, leaf, blooms: true);
        canvas.Bush(-58, 2, .8f, pine);
    });

    /// <summary>An object on a tile: its sprite, and its bounds relative to the centre of the cell. The smaller the bounds, the faster it is drawn.</summary>
    public sealed record Spot(Sprite Sprite, SKRect Reach)
    {
        /// <summary>
        /// The bounds give both the sprite's size and its place, so a painting that grows needs
        /// larger bounds. The stall's bounds, -96 to 96 and -126 to 50, make a sprite of 192 x 176.
        /// </summary>
        public Spot(float left, float top, float right, float bottom, Action<SKCanvas> paint) : this(new Sprite(right - left, bottom - top, (canvas, _) =>
        {
            // Moves the origin from the sprite's corner to the cell's centre, for the stall by
            // (96, 126), so that painters need not know their bounds.
            canvas.Translate(-left, -top);
            paint(canvas);
        }), new(left, top, right, bottom)) { }
    }

    /// <summary>
    /// A cut gable needs less room above, so its sprite is 206 high instead of 278. The other
    /// gables share the larger bounds.
    /// </summary>
    static Spot House(string roof, float size, Gable gable) => new(-100, gable == Gable.Cut ? -140 : -212, 100, 66, canvas => canvas.Cottage(0, 34, size, Color.Hex(roof), wall, gable));

    /// <summary>A small house with a sign that shows its trade.</summary>
    static Spot Workshop(string roof, string trade) => new(-76, -144, 78, 52, canvas =>
    {
        canvas.Cottage(-4, 30, .62f, Color.Hex(roof), wall, trade == "candle" ? Gable.Low : Gable.Tall);
        canvas.DrawLine(40, -28, 60, -28, Brush.Line(iron, 4));
        // The board's middle is at (54, -11). The outline starts at (44.5, -20.5), and a square of
        // 512 units shrinks to 19, so its middle falls on the same point.
        canvas.Block(SKRect.Create(42, -24, 24, 26), 6, Color.Hex("#fff4d8"), Color.Hex("#e9cd97"));
        // The block ends the shift and scale of From before the bush is drawn, which uses the
        // cell's coordinates again. If there is no outline for the trade, the board stays blank.
        using (canvas.From(44.5f, -20.5f, 19 / 512f))
            if (Content.Outline($"Icons/{trade}") is { } sign) canvas.DrawPath(sign, Brush.Fill(Theme.InkBrown));
        canvas.Bush(44, 34, .46f, leaf, blooms: true);
    });

    /// <summary>
    /// Stands in Verge twice, which makes it more frequent; the two entries still differ in their
    /// flagstones.
    /// </summary>
    static void LampAndFlowers(SKCanvas canvas)
    {
        canvas.Lamp(-24, 22, .95f);
        // From here to the end of the method, coordinates are relative to the flower box and
        // scaled by .8. The lamp is drawn before this because it uses the cell's own.
        using var here = canvas.From(24, 6, .8f);
        canvas.DrawOval(0, 22, 44, 11, Brush.Blur(Theme.Shadow.WithAlpha(.45f), 5));
        canvas.Block(SKRect.Create(-38, -4, 76, 28), 9, Color.Hex("#b8794a"), Color.Hex("#6e3f28"));
        canvas.Bush(-16, 4, .62f, leaf, blooms: true);
        canvas.Bush(18, 4, .62f, leaf, blooms: true);
    }

    /// <summary>
    /// Draws three barrels around (x, y), scaled by size. The shift ends with the method, so the
    /// caller's next drawing is not affected.
    /// </summary>
    static void Barrels(SKCanvas canvas, float x, float y, float size)
    {
        using var here = canvas.From(x, y, size);
        canvas.DrawOval(0, 24, 50, 11, Brush.Blur(Theme.Shadow.WithAlpha(.45f), 5));
        // Ordered from back to front: the barrel with the largest foot comes last and overlaps the
        // two behind it.
        foreach (var (left, foot) in (ReadOnlySpan<(float, float)>)[(-41, 0), (3, 4), (-19, 16)])
        {
            canvas.DrawRoundRect(left, foot - 36, 38, 46, 12, 12, Brush.Across(left, left + 38, Color.Hex("#c98a5a"), Color.Hex("#6b3d2c")));
            // The hoops start one unit before the barrel and are two units wider, so they stand
            // out on both sides.
            canvas.DrawRoundRect(left - 1, foot - 28, 40, 6, 3, 3, Brush.Fill(Theme.Rim));
            canvas.DrawRoundRect(left - 1, foot - 6, 40, 6, 3, 3, Brush.Fill(Theme.Rim));
        }
    }

    static void Stall(SKCanvas canvas)
    {
        canvas.DrawOval(0, 24, 66, 14, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 6));
        canvas.Block(SKRect.Create(-50, -24, 100, 46), 7, Color.Hex("#a9693f"), timber);
        // The candles reach down to y = -22, two units past the counter's upper edge at -24, so no
        // gap shows below them.
        foreach (var (x, wax) in (ReadOnlySpan<(float, string)>)[(-30, "#fff0d0"), (-8, "#d9a0c0"), (14, "#ffd08a"), (34, "#b9a0e8")])
            canvas.DrawRoundRect(x - 6.5f, -42, 13, 20, 2.5f, 2.5f, Brush.Across(x - 6.5f, x + 6.5f, Color.Hex(wax), Color.Lerp(Color.Hex(wax), Color.Hex("#6b3b52"), .45f)));
        // The posts come before the awning, which hides their tops: they start at -92, and the
        // awning hangs from -104.
        canvas.DrawRoundRect(-56, -92, 6, 74, 3, 3, Brush.Fill(timber));
        canvas.DrawRoundRect(50, -92, 6, 74, 3, 3, Brush.Fill(timber));
        // Five flaps of 25 units run from -62 to 63. Each drops 26 units and ends in a curve 12
        // deep, at y = -66. The invariant format keeps the minus signs valid in path data under
        // any culture.
        for (var i = 0; i < 5; i++)
            canvas.Draw(FormattableString.Invariant($"M{-62 + i * 25} -104 h25 v26 q0 12 -12.5 12 t-12.5 -12Z"), Brush.Fill(Color.Hex(i % 2 == 0 ? "#d9584a" : "#fff0d0")));
        // Comes last, so that the candlelight falls on the whole stall.
        canvas.Shine(0, -40, 110, Theme.Candle, .45f);
    }

    static void Bench(SKCanvas canvas, float x, float y, float size)
    {
        using var here = canvas.From(x, y, size);
        canvas.DrawOval(0, 22, 50, 10, Brush.Blur(Theme.Shadow.WithAlpha(.45f), 5));
        canvas.DrawRoundRect(-42, -30, 84, 12, 5, 5, Brush.Fill(Color.Hex("#b8794a")));
        canvas.DrawRoundRect(-42, -12, 84, 12, 5, 5, Brush.Fill(Color.Hex("#d39a63")));
        // The legs start two units above the seat's lower edge, so they join it, and end at y =
        // 22, the middle of the shadow.
        canvas.DrawRoundRect(-36, -2, 9, 24, 3, 3, Brush.Fill(timber));
        canvas.DrawRoundRect(27, -2, 9, 24, 3, 3, Brush.Fill(timber));
    }
}
