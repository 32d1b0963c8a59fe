/*
 * Draws one night scene at two heights, as two sprites that differ only in where the street lies
 * and how large the houses are. At moves the origin to the middle of the street, then paints from
 * back to front: sky, stars, moon, haze, three rows of roofs, and last the street, which covers
 * the houses' lower ends. The layers share nothing but the canvas, so their order alone decides
 * what hides what. Chance comes from fixed seeds, so a repeated drawing shows the same town.
 */
using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI;

/// <summary>
/// Tallowmere at dusk: crooked roofs, candles in the windows, a moon. It grows from the middle outwards, so that a wider
/// window shows more houses and moves none.
/// </summary>
public static class Town
{
    /// <summary>
    /// Everything is drawn this far to each side of the middle, whatever the canvas width, which
    /// covers widths up to 5200. At a height of 1920 the street lies exactly at the horizon; half
    /// of any difference in height is added above it.
    /// </summary>
    const float HalfWidth = 2600, CanvasHeight = 1920;

    /// <summary>Behind a level and its like: the roofs stand high, and below them lies the night.</summary>
    public static readonly Sprite High = At(horizon: 490);

    /// <summary>Behind a title or a loading screen: the town fills the lower half.</summary>
    public static readonly Sprite Low = At(horizon: 1330, scale: 1.7f);

    /// <param name="horizon">Distance of the street from the top of the canvas.</param>
    /// <param name="scale">Size of the houses.</param>
    static Sprite At(float horizon, float scale = 1) => new(1080, CanvasHeight, (canvas, size) =>
    {
        // From here on (0, 0) is the middle of the street.
        var street = (size.Height - CanvasHeight) / 2 + horizon;
        canvas.Translate(size.Width / 2, street);
        // The canvas edges as seen from the street: with a horizon of 490 and a height of 2320,
        // the street is at 690, so top is -690 and bottom 1630.
        var (top, bottom) = (-street, size.Height - street);
        Sky(canvas, -horizon, top);
        Stars(canvas, -horizon, -160 * scale);
        Moon(canvas, 310, -258 * scale, scale);
        Haze(canvas, -40 * scale, 260 * scale, Color.Hex("#e38a58").WithAlpha(.35f));
        // Nearer rows are larger, darker and stand lower, and their windows shine brighter. The
        // walls also hide the haze's hard lower edge at -40 * scale.
        Roofs(canvas, 5, -50 * scale, .62f * scale, Color.Hex("#6d3c6b"), 0);
        Roofs(canvas, 3, -25 * scale, .85f * scale, Color.Hex("#50295b"), .55f);
        Roofs(canvas, 11, 0, 1.1f * scale, Color.Hex("#2b1840"), .95f);
        Street(canvas, scale, bottom);
    });

    static void Sky(SKCanvas canvas, float above, float top)
    {
        // Only a canvas higher than 1920 has room above the gradient. The band repeats the
        // gradient's first colour, so no seam shows.
        if (top < above) canvas.DrawRect(new(-HalfWidth, top, HalfWidth, above), Brush.Fill(Color.Hex("#1b1238")));
        canvas.Wash(new(-HalfWidth, above, HalfWidth, 40),
            (0, Color.Hex("#1b1238")), (.38f, Color.Hex("#3a2160")), (.74f, Color.Hex("#7d3f6d")), (1, Color.Hex("#d98151")));
    }

    static void Stars(SKCanvas canvas, float above, float below)
    {
        // The order of the draws is part of the picture: one more or one fewer call per star
        // changes the stars that follow.
        var random = new Random(7);
        for (var i = 0; i < 420; i++)
        {
            var (x, height) = ((random.NextSingle() * 2 - 1) * HalfWidth, random.NextSingle());
            var y = above - 200 + (below - above + 200) * height;
            // Stars fade towards the horizon: the factor falls from 1 at the top to .3 at the
            // bottom.
            var bright = (1 - height * .7f) * (.3f + random.NextSingle() * .6f);
            canvas.DrawCircle(x, y, .8f + random.NextSingle() * 1.9f, Brush.Fill(Color.Hex("#fff3d6").WithAlpha(bright)));
        }
    }

    static void Moon(SKCanvas canvas, float x, float y, float scale)
    {
        canvas.DrawCircle(x - 8, y + 6, 150 * scale, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.14f), 60 * scale));
        canvas.DrawCircle(x - 8, y + 6, 62 * scale, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.22f), 22 * scale));
        using var disc = Circle(x, y, 46 * scale);
        // The bite is smaller than the disc and shifted to the upper right, which leaves a
        // crescent open on that side.
        using var bite = Circle(x + 22 * scale, y - 12 * scale, 42 * scale);
        using var crescent = disc.Op(bite, SKPathOp.Difference);
        canvas.DrawPath(crescent, Brush.Down(y - 46 * scale, y + 46 * scale, Color.Hex("#fff8e3"), Color.Hex("#ffe2a8")));

        static SKPath Circle(float x, float y, float radius)
        {
            using var outline = new SKPathBuilder();
            outline.AddCircle(x, y, radius);
            return outline.Detach();
        }
    }

    static void Haze(SKCanvas canvas, float y, float height, Color color) =>
        canvas.DrawRect(new(-HalfWidth, y - height, HalfWidth, y), Brush.Down(y - height, y, color.WithAlpha(0), color));

    static void Roofs(SKCanvas canvas, int seed, float ground, float scale, Color wall, float light)
    {
        foreach (var side in (ReadOnlySpan<int>)[1, -1])
        {
            // Each side has its own sequence, so the number of houses on one cannot change the
            // other. Seed 5 gives 11 for the right and 9 for the left.
            var random = new Random(seed * 2 + side);
            // Here x is the edge of the next house nearest the middle. Both sides start at almost
            // the same place, and the left one begins 1 unit further right, so that the first two
            // houses overlap.
            for (float x = -30 * scale + (side == 1 ? 0 : 1); Math.Abs(x) < HalfWidth;)
            {
                float w = (74 + random.Next(70)) * scale, h = (70 + random.Next(130)) * scale, tip = (44 + random.Next(66)) * scale;
                House(canvas, random, side == 1 ? x : x - w, ground, w, h, tip, scale, wall, light);
                // Neighbours overlap by 1 unit, which keeps the sky from showing between them. The
                // step must stay above zero or the loop would not end.
                x += side * (w - 1);
            }
        }
    }

    static void House(SKCanvas canvas, Random random, float x, float ground, float w, float h, float tip, float scale, Color wall, float light)
    {
        var (eaves, ridge, lean) = (ground - h, ground - h - tip, w * (.35f + random.NextSingle() * .3f));
        using var outline = new SKPathBuilder();
        // The walls reach 300 * scale below the ground, so that no lower edge is seen before
        // Street covers them.
        outline.MoveTo(x, ground + 300 * scale); outline.LineTo(x, eaves); outline.LineTo(x - 6 * scale, eaves + 4 * scale);
        outline.LineTo(x + lean, ridge); outline.LineTo(x + w + 6 * scale, eaves + 4 * scale); outline.LineTo(x + w, eaves);
        outline.LineTo(x + w, ground + 300 * scale); outline.Close();
        // Drawn before the house, whose roof then hides the chimney's lower part. It ends level
        // with the eaves, as .3 and .7 of the tip add up to the whole.
        if (random.Next(2) == 0) canvas.DrawRect(x + w * .74f, ridge + tip * .3f, 13 * scale, tip * .7f, Brush.Fill(wall));
        using var house = outline.Detach();
        canvas.DrawPath(house, Brush.Down(ridge, ground, Color.Lerp(wall, Color.Hex("#8a4a72"), .16f), wall));

        for (var i = 0; i < 3; i++)
        {
            // Both numbers are drawn even for a dark window or a row without light, so light never
            // alters the shapes of the houses.
            var (lit, level) = (random.Next(4) > 0, .62f + .3f * random.NextSingle());
            if (lit && light > 0) Window(canvas, x + w * (.18f + .26f * i), ground - h * level, scale, light);
        }
    }

    static void Window(SKCanvas canvas, float x, float y, float scale, float light)
    {
        var (w, h) = (11 * scale, 16 * scale);
        canvas.DrawCircle(x + w / 2, y + h / 2, 19 * scale, Brush.Blur(Color.Hex("#ffb347").WithAlpha(light * .5f), 10 * scale));
        canvas.DrawRoundRect(x, y, w, h, 4 * scale, 4 * scale, Brush.Down(y, y + h, Color.Hex("#ffe7a6").WithAlpha(light), Color.Hex("#ffc05e").WithAlpha(light)));
        var bar = Brush.Line(Color.Hex("#7a3f2a").WithAlpha(light * .55f), 1.2f * scale);
        canvas.DrawLine(x + w / 2, y + 1, x + w / 2, y + h - 1, bar);
        canvas.DrawLine(x + 1, y + h * .45f, x + w - 1, y + h * .45f, bar);
    }

    /// <summary>The night rises from the street and swallows the feet of the houses.</summary>
    static void Street(SKCanvas canvas, float scale, float bottom)
    {
        var (mist, ground) = (-70 * scale, 70 * scale);
        canvas.DrawRect(new(-HalfWidth, mist, HalfWidth, ground + 1), Brush.Down(mist, ground, Theme.Night.WithAlpha(0), Theme.Night));
        // On a low canvas the bottom can lie above this edge; Math.Max then keeps the rectangle at
        // least 1 unit high.
        canvas.Wash(new(-HalfWidth, ground, HalfWidth, Math.Max(bottom, ground + 1)), (0, Theme.Night), (1, Theme.Ink));
    }
}
