/*
 * Paints the three chapter pictures in code and registers them under the content paths by which
 * they are found. Each picture is a sprite made by View, which maps the requested size onto a
 * fixed drawing area and then runs that picture's own painting steps. The steps go from back to
 * front, starting with the sky and ending with the sparks, so their order decides what covers
 * what. The helpers pass nothing to each other but the canvas, and their random numbers come from
 * fixed seeds, so a repaint gives the same stars, cobbles and ripples.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Chapters;

/// <summary>The pictures of the chapters. Content refers to them by path, such as "Chapters/Lane".</summary>
static class ChapterArt
{
    /// <summary>
    /// ChapterTemplates repeats these two numbers as PictureWidth and PictureHeight, so change them
    /// together. A frame with this ratio shows just the 800 by 940 area; View derives its vertical
    /// scale from the ratio.
    /// </summary>
    const float Width = 764, Height = 930;

    /// <summary>
    /// Reaches 40 units past the 800 by 940 drawing area on every side, so that no bare strip shows
    /// at the border. The hills, ground and water likewise run from x -40 to 840 and down to 990.
    /// Sky moves the top further up when the picture is higher.
    /// </summary>
    static readonly SKRect all = new(-40, -40, 840, 980);

    /// <summary>Lamplighters' Lane, when the sun has just gone.</summary>
    public static readonly Sprite Lane = View(static canvas =>
    {
        var (low, leaf) = (Color.Hex("#e0825a"), Color.Hex("#3f7a6c"));
        Color red = Color.Hex("#c8524c"), blue = Color.Hex("#5a62b8"), ochre = Color.Hex("#b8722e");
        Sky(canvas, Color.Hex("#24164e"), low, seed: 1);
        Moon(canvas, 600, 190, 53);
        Hills(canvas, low, leaf);
        // The sine of the index, in radians, staggers the row: x runs from 20 to 780 while y stays
        // between 476 and 524. Mixing the leaf colour .3 of the way to the low sky colour makes
        // these firs look distant; the near plants take the plain leaf colour.
        for (var i = 0; i < 9; i++) canvas.Fir(20 + i * 95, 500 - MathF.Sin(i) * 24, .75f, Color.Lerp(leaf, low, .3f));
        canvas.Cottage(250, 526, .7f, Color.Lerp(red, low, .25f), far);
        canvas.Cottage(400, 504, .55f, Color.Lerp(blue, low, .25f), far, Street.Gable.Cut);
        canvas.Cottage(545, 514, .72f, Color.Lerp(ochre, low, .25f), far, Street.Gable.Tall);

        // Hides the lower part of the hills, and has to come before the lane and the cobbles that
        // lie on it.
        Ground(canvas, leaf);
        // The lane is 40 units wide at y 526, just above the crest of the ground, and 460 wide at
        // y 990, below the visible edge. The widening gives the depth, and Cobbles follows the
        // same bends, so a change of this path needs a change there.
        canvas.Draw("M380 526 C470 590 250 650 330 750 C390 820 290 890 220 990 L680 990 C660 850 570 790 505 745 C425 680 560 610 420 526Z", Brush.Down(526, 950, Color.Hex("#d9a27c"), Color.Hex("#7d5468")));
        Cobbles(canvas, seed: 51);
        canvas.Lamp(306, 650, .9f);
        canvas.Lamp(532, 684, 1);
        canvas.Cottage(118, 750, 1.55f, red, Color.Hex("#f0cfa4"), Street.Gable.Tall);
        canvas.Cottage(696, 770, 1.6f, blue, Color.Hex("#e8c0a0"));
        canvas.Tree(262, 800, 1.2f, leaf);
        canvas.Bush(570, 830, 1.3f, leaf, blooms: true);
        canvas.Lamp(190, 930, 1.8f);
        canvas.Bush(80, 930, 2.1f, leaf, blooms: true);
        canvas.Bush(716, 936, 2.3f, leaf);
        Sparks(canvas, 4, 480, 16);
    });

    /// <summary>The lagoon by night, with lit boats and houses on the shore.</summary>
    public static readonly Sprite Lagoon = View(static canvas =>
    {
        var (low, leaf) = (Color.Hex("#4f8f9a"), Color.Hex("#2f6f78"));
        Color teal = Color.Hex("#3f8f8a"), plum = Color.Hex("#7a4fa8"), slate = Color.Hex("#3f6f9a");
        Sky(canvas, Color.Hex("#0f2448"), low, seed: 9);
        Moon(canvas, 250, 170, 60);
        Hills(canvas, low, leaf);
        for (var i = 0; i < 7; i++) canvas.Fir(30 + i * 128, 506 - MathF.Sin(i * 2) * 20, .7f, Color.Lerp(leaf, low, .3f));
        canvas.Cottage(130, 528, .62f, Color.Lerp(plum, low, .25f), far);
        canvas.Cottage(560, 524, .7f, Color.Lerp(slate, low, .25f), far, Street.Gable.Tall);
        canvas.Cottage(690, 532, .6f, Color.Lerp(teal, low, .25f), far, Street.Gable.Cut);

        // Painted over the hills but before the boats and the pier, which stand in it. Its upper
        // edge is at about y 534 in the middle, a little below the positions of the far cottages.
        Water(canvas);
        Boat(canvas, 300, 640, .75f);
        Pier(canvas);
        canvas.Cottage(664, 716, 1.5f, plum, Color.Hex("#d8c0b4"), Street.Gable.Tall);
        Boat(canvas, 196, 800, 1.35f);
        canvas.Lamp(470, 706, 1);
        canvas.Lamp(520, 846, 1.5f);
        canvas.Bush(740, 946, 2.3f, leaf, blooms: true);
        Reeds(canvas, 60, 950, leaf);
        Sparks(canvas, 12, 560, 18);
    });

    /// <summary>The observatory on its hill, in the small hours.</summary>
    public static readonly Sprite Observatory = View(static canvas =>
    {
        var (low, leaf) = (Color.Hex("#9a5f9e"), Color.Hex("#4a4a86"));
        Sky(canvas, Color.Hex("#0e0a2c"), low, seed: 5, stars: 130);
        Comet(canvas);
        Hills(canvas, low, leaf);
        for (var i = 0; i < 9; i++) canvas.Fir(10 + i * 98, 520 - MathF.Sin(i * 1.7f) * 22, .8f, Color.Lerp(leaf, low, .3f));
        // Takes the place of Ground in this picture: a steep hill whose top, near y 520, carries
        // the dome.
        canvas.Draw("M-40 800 C120 760 210 560 330 520 C390 500 450 500 510 522 C640 570 700 740 840 780 V990 H-40Z", Brush.Down(500, 930, Color.Lerp(leaf, low, .15f), Color.Lerp(leaf, Theme.Ink, .55f)));
        // The path begins at y 540, between x 400 and 440. The tower painted next stands at (420,
        // 556) and covers that end, so the path seems to start at its door.
        canvas.Draw("M400 540 C480 590 330 630 400 690 C500 760 300 800 330 990 L560 990 C520 840 600 770 500 690 C430 630 520 590 440 540Z", Brush.Down(540, 950, Color.Hex("#c9a3c4"), Color.Hex("#5d4474")));
        Dome(canvas, 420, 556);
        canvas.Lamp(316, 650, .8f);
        canvas.Lamp(560, 720, 1.05f);
        canvas.Fir(170, 790, 1.7f, leaf);
        canvas.Fir(250, 820, 1.2f, leaf);
        canvas.Cottage(690, 850, 1.35f, Color.Hex("#8a4f9e"), Color.Hex("#d9bcc4"), Street.Gable.Cut);
        canvas.Lamp(250, 940, 1.7f);
        canvas.Bush(90, 944, 2.3f, Color.Hex("#5a4f96"), blooms: true);
        Sparks(canvas, 21, 560, 16);
    });

    /// <summary>
    /// The last colour handed to the distant cottages of all three pictures. Static fields are set
    /// in the order of the text and this one follows the sprites, so the painting steps must not
    /// run while the sprites are being constructed, or they would read the default colour.
    /// </summary>
    static readonly Color far = Color.Hex("#c9a08a");

    /// <summary>
    /// Each path has to stay equal to the one that content uses, since the string is the only link
    /// between them.
    /// </summary>
    public static void AddPictures()
    {
        Content.Add("Chapters/Lane", Lane);
        Content.Add("Chapters/Lagoon", Lagoon);
        Content.Add("Chapters/Observatory", Observatory);
    }

    /// <summary>Creates a sprite that is painted in an area 800 units wide and 940 high. A higher picture shows more of the sky.</summary>
    static Sprite View(Action<SKCanvas> paint) => new(Width, Height, (canvas, size) =>
    {
        // The clip comes first, while the canvas still has the sprite's own units. Sky later reads
        // the clip bounds to learn how far up it must paint.
        canvas.ClipRect(SKRect.Create(size));
        // The width alone sets the scale, so a higher picture is not stretched. At 764 by 930,
        // across is .955 and down is about .989, which fits 800 by 940 exactly. The two differ
        // because the drawing area and the sprite have slightly different proportions.
        float across = size.Width / 800, down = across * (Height / 940) / (Width / 800);
        canvas.Scale(across, down);
        // Keeps y 940 at the lower edge, whatever the height. At 764 by 930 the shift is 0; at 764
        // by 1320 it is about 394, so the visible area starts near y -394 and the extra room is
        // all sky. The shift is in drawing units, so it has to follow the scaling.
        canvas.Translate(0, size.Height / down - 940);
        paint(canvas);
    });

    // ---- Shared parts ----

    static void Sky(SKCanvas canvas, Color top, Color low, int seed, int stars = 44)
    {
        // The clip bounds are in drawing units here, because View has already scaled and moved the
        // canvas. At normal height the top stays at -40; in a higher picture the smaller clip
        // value wins and the sky reaches up to it.
        var above = Math.Min(all.Top, canvas.LocalClipBounds.Top);
        canvas.Wash(all with { Top = above }, (0, top), (.5f, low), (1, Color.Lerp(low, Theme.Ink, .5f)));
        // A star takes four numbers in a fixed order: x, height, radius and opacity. A change in
        // that order or number rearranges the whole sky. Heights are a share of the way from y 340
        // up to the top, so in a higher picture the same stars spread out and none are added.
        var random = new Random(seed);
        for (var i = 0; i < stars; i++)
            canvas.DrawCircle(random.Next(800), 340 - random.NextSingle() * (340 - above), 1.5f + random.NextSingle() * 2.5f, Brush.Fill(Color.White.WithAlpha(.3f + random.NextSingle() * .5f)));
    }

    /// <summary>
    /// Paints two blurred halos and then a crescent over them. The halos are moved 8 left and 6
    /// down, towards the side that stays lit.
    /// </summary>
    static void Moon(SKCanvas canvas, float x, float y, float radius)
    {
        canvas.DrawCircle(x - 8, y + 6, radius * 3.2f, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.14f), radius * 1.3f));
        canvas.DrawCircle(x - 8, y + 6, radius * 1.35f, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.22f), radius * .5f));
        using var disc = Disc(x, y, radius);
        // The second circle is a little smaller and lies up and to the right, so cutting it out
        // leaves the lit part at the lower left. For radius 53 it lies 25.4 right and 13.8 up with
        // radius 48.2, and the crescent is about 34 thick at its widest. As the shape is really
        // cut, the halo and the sky stay visible in the gap.
        using var bite = Disc(x + radius * .48f, y - radius * .26f, radius * .91f);
        using var crescent = disc.Op(bite, SKPathOp.Difference);
        canvas.DrawPath(crescent, Brush.Down(y - radius, y + radius, Color.Hex("#fff8e3"), Color.Hex("#ffe2a8")));

        static SKPath Disc(float x, float y, float radius)
        {
            // Detach hands the finished path to the caller, who has to dispose it, while the
            // builder is disposed here.
            using var outline = new SKPathBuilder();
            outline.AddCircle(x, y, radius);
            return outline.Detach();
        }
    }

    static void Hills(SKCanvas canvas, Color sky, Color leaf) =>
        canvas.Draw("M-40 470 C140 380 260 440 400 410 C560 370 660 440 840 385 V990 H-40Z", Brush.Down(360, 620, Color.Lerp(sky, leaf, .45f), Color.Lerp(leaf, Theme.Ink, .3f)));

    /// <summary>
    /// The curve rises from y 600 at the sides to 532.5 in the middle, not to the 510 of its
    /// control points.
    /// </summary>
    static void Ground(SKCanvas canvas, Color leaf) =>
        canvas.Draw("M-40 600 C200 510 600 510 840 600 V990 H-40Z", Brush.Down(520, 940, leaf, Color.Lerp(leaf, Theme.Ink, .5f)));

    static void Cobbles(SKCanvas canvas, int seed)
    {
        var random = new Random(seed);
        for (var i = 0; i < 54; i++)
        {
            // One number stands for nearness and drives position, spread and size together, which
            // gives the perspective. For .5, the centre is 400 + sin(3.5) * 34, about 388, the
            // stone lies up to 60 to either side, y is 745 and the radii are 19 and 8.5. Squaring
            // it in the spread keeps the far end narrow.
            var near = random.NextSingle();
            var x = 400 + MathF.Sin(near * 5 + 1) * 34 + (random.NextSingle() - .5f) * (40 + 320 * near * near);
            canvas.DrawOval(x, 550 + near * 390, 8 + 22 * near, 4 + 9 * near, Brush.Fill(Color.Hex("#fff0d0").WithAlpha(.16f)));
        }
    }

    /// <summary>
    /// Scatters glowing dots between x 40 and 760, from the given y to 400 below it. Called last in
    /// each picture, so that the light lies over everything else.
    /// </summary>
    static void Sparks(SKCanvas canvas, int seed, float from, int count)
    {
        var random = new Random(seed);
        for (var i = 0; i < count; i++)
        {
            var (x, y, size) = (40 + random.NextSingle() * 720, from + random.NextSingle() * 400, 1.5f + random.NextSingle() * 6);
            canvas.Shine(x, y, size * 5, Theme.Candle, .6f);
            canvas.DrawCircle(x, y, size * .6f, Brush.Fill(Color.Hex("#fff4cf").WithAlpha(.5f + random.NextSingle() * .5f)));
        }
    }

    // ---- The lagoon ----

    static void Water(SKCanvas canvas)
    {
        canvas.Draw("M-40 548 C200 530 600 530 840 548 V990 H-40Z", Brush.Down(530, 940, Color.Hex("#6fb3b4"), Color.Hex("#123a58")));
        var random = new Random(3);
        for (var i = 0; i < 90; i++)
        {
            // As with the cobbles, one number sets depth: nearer ripples lie lower, and are longer
            // and thicker.
            var near = random.NextSingle();
            var isMoonlight = i % 2 == 0;   // it lies below the moon
            // Even strokes gather around x 236, up to 30 to either side far away and 115 close by;
            // odd ones spread over the full width. The 236 goes with the moon at x 250 in Lagoon
            // and has to move with it. Both branches take one random number, so the later ones do
            // not depend on the choice.
            var x = isMoonlight ? 236 + (random.NextSingle() - .5f) * (60 + 170 * near) : random.NextSingle() * 800;
            var half = (10 + 34 * near) * (.5f + random.NextSingle());
            canvas.DrawLine(x - half, 560 + near * 380, x + half, 560 + near * 380, Brush.Line((isMoonlight ? Color.Hex("#fff0c4") : Color.White).WithAlpha(isMoonlight ? .34f : .13f), 2 + 4 * near));
        }
    }

    static void Pier(SKCanvas canvas)
    {
        // The posts come before the deck, which covers their upper ends: the post at (566, 722)
        // runs from y 710 to 770, and the deck's edge there is at 730. The f suffixes in the first
        // entry make the whole array one of floats.
        foreach (var (x, y, height) in new[] { (566f, 722f, 60f), (640, 724, 60), (720, 726, 60), (452, 720, 40), (420, 900, 90), (590, 890, 90) })
            canvas.DrawRoundRect(x - 7, y - 12, 14, height, 5, 5, Brush.Across(x - 7, x + 7, Color.Hex("#8a6650"), Color.Hex("#3c2636")));
        canvas.Draw("M420 690 L840 690 L840 730 L560 730 C560 800 590 850 640 990 L400 990 C430 880 450 800 420 690Z", Brush.Down(690, 960, Color.Hex("#b98a66"), Color.Hex("#6a4650")));
        for (var i = 0; i < 11; i++)
        {
            // The gaps between boards grow towards the viewer, from 16.9 after the first to 33.1
            // before the last, while the half width grows from 62 to 117 and the middle drifts
            // right with the deck.
            var (y, half) = (736 + i * (16 + i * .9f), 62 + i * 5.5f);
            canvas.DrawLine(500 + i * 2 - half, y, 500 + i * 2 + half, y, Brush.Line(Color.Hex("#3c2030").WithAlpha(.35f), 4));
        }
    }

    static void Boat(SKCanvas canvas, float x, float y, float size)
    {
        // The numbers below are relative to the boat's own origin, so one drawing serves the far
        // and the near boat. Disposing at the end of the method ends this placement.
        using var here = canvas.From(x, y, size);
        canvas.DrawOval(0, 16, 92, 12, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 6));
        canvas.Shine(0, 40, 110, Theme.Candle, .35f);
        canvas.Draw("M-84 -16 C-50 -4 50 -4 84 -16 C76 10 52 22 0 22 C-52 22 -76 10 -84 -16Z", Brush.Down(-16, 22, Color.Hex("#c2774c"), Color.Hex("#5c2c34")));
        // Repeats the upper curve of the hull as a light rim; change both together.
        canvas.Draw("M-84 -16 C-50 -4 50 -4 84 -16", Brush.Line(Color.Hex("#f0b98a"), 4));
        canvas.DrawLine(34, -8, 34, -92, Brush.Line(Color.Hex("#4a2a30"), 6));
        canvas.DrawLine(34, -90, 8, -84, Brush.Line(Color.Hex("#4a2a30"), 5));
        canvas.DrawLine(8, -84, 8, -74, Brush.Line(Color.Hex("#4a2a30"), 2.5f));
        // The lantern is centred on x 8, where the line from the arm ends, and the glow below has
        // the same centre, (8, -58).
        canvas.Block(new(-5, -74, 21, -42), 9, Color.Hex("#fff1b0"), Color.Hex("#ffb03e"));
        canvas.Shine(8, -58, 100, Theme.Candle, .8f);
    }

    static void Reeds(SKCanvas canvas, float x, float y, Color leaf)
    {
        for (var i = 0; i < 11; i++)
        {
            // Remainders vary the stems without random numbers. For i = 3 and x 60, y 950, the
            // foot is at 41, the lean is 14 and the height is 110 + 111 % 80 = 141, so the tip is
            // at (55, 809).
            var (foot, lean, height) = (x - 70 + i * 17, (i % 5 - 2) * 14, 110 + i * 37 % 80);
            // Path data needs a point as the decimal sign. With the current culture a decimal
            // comma would split one number into two, hence the invariant format.
            canvas.Draw(FormattableString.Invariant($"M{foot} {y} Q{foot} {y - height * .6f} {foot + lean} {y - height}"), Brush.Line(Color.Lerp(leaf, i % 2 == 0 ? Theme.Ink : Color.White, .25f), 7));
            // Every third stem, beginning with the first, gets a thick brown head that continues a
            // little further in the direction of the lean.
            if (i % 3 == 0) canvas.DrawLine(foot + lean, y - height, foot + lean * 1.2f, y - height - 34, Brush.Line(Color.Hex("#8a5a44"), 13));
        }
    }

    // ---- The observatory ----

    static void Comet(SKCanvas canvas)
    {
        var tail = Color.Hex("#ffe9c4");
        // The gradient runs along the tail and ends in the same colour with no opacity, so only
        // the strength fades. The shader is disposed when the method ends, so it has to be drawn
        // with before that.
        using var light = SKShader.CreateLinearGradient(new(196, 214), new(470, 96), [tail.WithAlpha(.75f), tail.WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.Draw("M188 204 L470 84 L480 108 L202 226Z", Brush.Shade(light));
        canvas.Shine(196, 214, 80, Color.Hex("#fff0d0"), .9f);
        canvas.DrawCircle(196, 214, 11, Brush.Fill(Color.Hex("#fffbea")));
    }

    static void Dome(SKCanvas canvas, float x, float y)
    {
        using var here = canvas.From(x, y, 1.15f);
        Color stone = Color.Hex("#e3c6c8"), copper = Color.Hex("#5f9a9c");
        canvas.DrawOval(0, 0, 130, 20, Brush.Blur(Theme.Shadow.WithAlpha(.55f), 9));
        // The tower's parts overlap so that no gap shows: the wall reaches y -118, the band covers
        // -114 to -134 and the dome starts at -132.
        canvas.Draw("M-92 0 L-86 -118 H86 L92 0Z", Brush.Across(-92, 92, stone, Color.Lerp(stone, Theme.Ink, .55f)));
        canvas.Draw("M-98 -114 H98 V-134 H-98Z", Brush.Across(-98, 98, Color.Hex("#f2dcd4"), Color.Hex("#7c5a78")));

        // The telescope looks out of the slit, at the comet.
        canvas.Draw("M-92 -132 C-92 -262 92 -262 92 -132Z", Brush.Across(-92, 92, Color.Lerp(copper, Color.White, .3f), Color.Lerp(copper, Theme.Ink, .6f)));
        // The slit ends at y -229 because the dome's curve peaks at -229.5, well below its control
        // points at -262. The telescope is painted after the slit so that it seems to stick out of
        // it.
        canvas.Draw("M-58 -132 C-62 -190 -44 -218 -18 -229 L14 -229 C-10 -206 -18 -180 -14 -132Z", Brush.Down(-229, -132, Color.Hex("#fff0b4"), Color.Hex("#ffb048")));
        canvas.Draw("M-34 -150 L-104 -244 L-78 -262 L-10 -168Z", Brush.Across(-104, -10, Color.Hex("#ffd98a"), Color.Hex("#8a4a2c")));
        canvas.Draw("M-112 -240 L-74 -268 L-68 -258 L-105 -231Z", Brush.Fill(Color.Hex("#fff0c4")));
        canvas.Shine(-34, -180, 130, Theme.Candle, .55f);
        // The ribs stand 24 apart at the foot and only 6 apart at the top, which makes the right
        // side of the dome look round.
        for (var rib = 0; rib < 3; rib++)
            canvas.Draw(FormattableString.Invariant($"M{26 + rib * 24} -132 C{24 + rib * 22} -180 {18 + rib * 14} -210 {14 + rib * 6} -228"), Brush.Line(Theme.Ink.WithAlpha(.22f), 3));

        canvas.Window(new(-62, -86, -36, -50));
        canvas.Window(new(36, -86, 62, -50));
        canvas.Block(new(-19, -62, 19, 0), 17, Color.Hex("#a2643a"), Color.Hex("#5e3020"));
        canvas.DrawCircle(10, -28, 3.4f, Brush.Fill(Theme.Gold));
    }
}
