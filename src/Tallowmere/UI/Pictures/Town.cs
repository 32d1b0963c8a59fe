using SkiaSharp;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>
/// The backgrounds of the game: the town of Tallowmere in the evening. Houses are generated from the middle outwards, so that a wider
/// window shows more houses without moving the others.
/// </summary>
public static class Town
{
    /// <summary>Half of the width in which the town is drawn. In a wider picture, it is drawn as wide as the picture.</summary>
    const float HalfWidth = 2600;

    const float CanvasHeight = 1920;

    /// <summary>The colours of the town in one chapter.</summary>
    /// <param name="Sky">Four colours of the sky, from its top to the roofs.</param>
    /// <param name="Haze">The haze between the houses.</param>
    /// <param name="Far">The houses in the farthest row.</param>
    /// <param name="Middle">The houses in the middle row.</param>
    /// <param name="Close">The houses in the closest row.</param>
    /// <param name="Lit">The light of the sky on the upper parts of the walls.</param>
    /// <param name="Mist">The mist between the rows of houses at both sides of a wide window.</param>
    /// <param name="Night">The ground below the houses.</param>
    /// <param name="Ink">The ground at the lower edge of the picture.</param>
    sealed record Palette(Color[] Sky, Color Haze, Color Far, Color Middle, Color Close, Color Lit, Color Mist, Color Night, Color Ink)
    {
        /// <summary>
        /// Draws the chapter's landmark in front of the houses; null for none. The last argument is the scale, which is 1 behind a level in a window of
        /// 9:16.
        /// </summary>
        public Action<SKCanvas, Palette, float>? Landmark { get; init; }
    }

    static readonly Palette lane = new(Shades("#1b1238", "#3a2160", "#7d3f6d", "#d98151"), Color.Hex("#e38a58").WithAlpha(.35f),
        Color.Hex("#6d3c6b"), Color.Hex("#50295b"), Color.Hex("#2b1840"), Color.Hex("#8a4a72"), Color.Hex("#6b4288"), Theme.Night, Theme.Ink);

    static readonly Palette lagoon = new(Shades("#0d1836", "#163a63", "#2f6f8a", "#8fc7b4"), Color.Hex("#a9e0c4").WithAlpha(.3f),
        Color.Hex("#2f647e"), Color.Hex("#20486a"), Color.Hex("#122a48"), Color.Hex("#4f93a0"), Color.Hex("#2f6f88"), Color.Hex("#10243f"), Color.Hex("#0a1428")) { Landmark = Masts };

    static readonly Palette observatory = new(Shades("#0b0826", "#221a52", "#5a3f8c", "#c77fae"), Color.Hex("#e09ac0").WithAlpha(.3f),
        Color.Hex("#5f4590"), Color.Hex("#403072"), Color.Hex("#211a4a"), Color.Hex("#7f62ac"), Color.Hex("#5a4a9c"), Color.Hex("#191440"), Color.Hex("#0e0b28")) { Landmark = Observatory };

    /// <summary>The background of levels: the roofs are in the upper part, and the rest is dark. A wide window shows closer houses at both sides.</summary>
    public static readonly Sprite High = Behind(lane);

    static readonly Dictionary<string, Sprite> chapters = new() { ["Chapters/Lagoon"] = Behind(lagoon), ["Chapters/Observatory"] = Behind(observatory) };

    /// <summary>Returns the background of levels in the colours of a chapter, by the path of the chapter's picture; <see cref="High"/> for any other path.</summary>
    public static Sprite Of(string? chapter) => chapters.GetValueOrDefault(chapter ?? "", High);

    /// <summary>A darker <see cref="High"/> without the moon, for screens that would cover half of it.</summary>
    public static readonly Sprite Late = Behind(lane, isLate: true);

    /// <summary>The background of characters: large houses. Its lower part is meant to be covered.</summary>
    public static readonly Sprite Near = Evening(_ => new(Horizon: 700, Scale: 1.4f, lane));

    /// <summary>Creates a background of levels. In a window that is taller than 9:16, the houses are larger and keep their distance from the lower edge.</summary>
    static Sprite Behind(Palette hour, bool isLate = false) => Evening(size =>
    {
        var tall = TallWindow.ShareOf(size.Height);
        return new(490 + (size.Height - CanvasHeight) / 2 - TallWindow.Foot * tall, 1 + .3f * tall, hour);
    }, isLate);

    static Sprite Evening(Func<SKSize, Dusk> place, bool isLate = false) => new(1080, CanvasHeight, (canvas, size) =>
    {
        var dusk = place(size);
        dusk.Draw(canvas, size, hasMoon: !isLate, isLit: true);
        if (size.Width > 1100) NearRoofs(canvas, dusk.Palette, size.Width / 2, dusk.StreetIn(size), size.Height - dusk.StreetIn(size));
        if (isLate) canvas.DrawRect(SKRect.Create(size), Brush.Fill(Color.Hex("#0c0618").WithAlpha(.45f)));
    });

    /// <summary>Lamplighters' Lane with all lamps lit.</summary>
    public static readonly Sprite Lane = OnTheLane(isLit: true);

    /// <summary>Lamplighters' Lane with only the closest lamp lit.</summary>
    public static readonly Sprite DarkLane = OnTheLane(isLit: false);

    static Sprite OnTheLane(bool isLit) => new(1080, CanvasHeight, (canvas, size) =>
    {
        var dusk = new Dusk(Horizon: 1010, Scale: 1.75f, lane);
        dusk = dusk with { Horizon = dusk.Horizon + (size.Height - CanvasHeight) / 2 };
        dusk.Draw(canvas, size, hasMoon: true, isLit: isLit);
        canvas.Translate(size.Width / 2, dusk.StreetIn(size));
        LampPost(canvas, -330, -640, 2.1f, isLit);
        LampPost(canvas, 24, -560, 1.6f, isLit);
        LampPost(canvas, 452, -700, 3, isLit: true);
    });

    /// <param name="canvas">The canvas to draw on.</param>
    /// <param name="x">The position, from the middle of the street.</param>
    /// <param name="top">The position of the lantern's lower end.</param>
    /// <param name="size">The size of the lantern.</param>
    /// <param name="isLit">Whether the lamp is lit.</param>
    static void LampPost(SKCanvas canvas, float x, float top, float size, bool isLit)
    {
        var foot = top + 100 * size;
        canvas.DrawRect(x - 4 * size, foot - 12 * size, 8 * size, 1400, Brush.Across(x - 4 * size, x + 4 * size, Color.Hex("#5d4473"), Color.Hex("#21132f")));
        canvas.Lamp(x, foot, size, isLit);
    }

    /// <summary>The inside of the observatory: the slit of the dome is open, and the telescope points at a comet.</summary>
    public static readonly Sprite UnderTheDome = new(1080, CanvasHeight, static (canvas, size) =>
    {
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#1a1440")), (.6f, Color.Hex("#3a2f6e")), (1, Color.Hex("#2a2052")));
        canvas.Translate(size.Width / 2, 0);
        var (foot, half) = (size.Height - 560, size.Width / 2 + 60);

        // The ribs of the dome meet above the slit.
        for (var rib = 1; rib < 14; rib++)
            foreach (var side in (int[])[-1, 1])
                canvas.Draw(FormattableString.Invariant($"M{side * rib * 60} -40 C{side * (150 + rib * 130)} 240 {side * (240 + rib * 170)} {foot * .6f} {side * (270 + rib * 190)} {size.Height}"), Brush.Line(Color.Hex("#8f86d0").WithAlpha(.2f), 9));

        using var slit = SKPath.ParseSvgPathData(FormattableString.Invariant($"M-300 -60 C-380 300 -420 {foot * .6f} -430 {foot} L430 {foot} C420 {foot * .6f} 380 300 300 -60Z"));
        canvas.DrawPath(slit, Brush.Line(Color.Hex("#ffd98a").WithAlpha(.5f), 34));
        canvas.DrawPath(slit, Brush.Line(Color.Hex("#6a4a7c"), 26));
        canvas.Save();
        canvas.ClipPath(slit, antialias: true);
        canvas.Wash(new(-half, -60, half, foot), (0, observatory.Sky[0]), (.45f, observatory.Sky[1]), (.8f, observatory.Sky[2]), (1, observatory.Sky[3]));
        var random = new Random(12);
        for (var i = 0; i < 170; i++)
            canvas.DrawCircle((random.NextSingle() - .5f) * 860, random.NextSingle() * foot * .9f, 1.2f + random.NextSingle() * 3, Brush.Fill(Color.Hex("#fff3d6").WithAlpha(.3f + random.NextSingle() * .6f)));
        using var light = SKShader.CreateLinearGradient(new(-250, 236), new(60, 92), [Color.Hex("#ffe9c4").WithAlpha(.8f), Color.Hex("#ffe9c4").WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.Draw("M-258 226 L62 74 L74 104 L-242 250Z", Brush.Shade(light));
        canvas.Shine(-250, 238, 120, Color.Hex("#fff0d0"), .9f);
        canvas.DrawCircle(-250, 238, 16, Brush.Fill(Color.Hex("#fffbea")));
        canvas.Restore();

        Telescope(canvas);
    });

    static void Telescope(SKCanvas canvas)
    {
        using var here = canvas.From(330, 330, 1);
        canvas.RotateDegrees(24);
        Color light = Color.Hex("#ffe2a0"), gold = Color.Hex("#d18f45"), dark = Color.Hex("#5a3040");
        canvas.DrawRoundRect(-250, -62, 270, 124, 16, 16, Brush.Down(-62, 62, light, dark));
        canvas.DrawRoundRect(-274, -74, 46, 148, 16, 16, Brush.Down(-74, 74, Color.White, gold));
        canvas.DrawRoundRect(0, -46, 220, 92, 14, 14, Brush.Down(-46, 46, gold, Color.Hex("#3c2038")));
        canvas.DrawRoundRect(-10, -70, 36, 140, 14, 14, Brush.Down(-70, 70, light, gold));
        canvas.DrawRoundRect(-180, -62, 12, 124, 4, 4, Brush.Fill(dark.WithAlpha(.4f)));
    }

    /// <summary>The town as seen through a round window.</summary>
    public static readonly Sprite Outside = ThroughAWindow(lane);

    /// <summary>The lagoon as seen through a round window.</summary>
    public static readonly Sprite OutsideTheLagoon = ThroughAWindow(lagoon);

    static Sprite ThroughAWindow(Palette hour) => new(352, 352, (canvas, size) =>
    {
        using var round = new SKRoundRect(SKRect.Create(size), size.Width / 2);
        canvas.ClipRoundRect(round, antialias: true);
        canvas.Scale(size.Width / 352 * .72f);
        canvas.Translate(-572, 0);
        new Dusk(Horizon: 330, Scale: .9f, hour).Draw(canvas, new(1080, CanvasHeight), hasMoon: true, isLit: true);
    });

    static readonly Dusk low = new(Horizon: 1400, Scale: 1.75f, lane);

    /// <summary>
    /// The background of the start screen: the town fills the lower half. Its windows are dark, and are lit one by one at the positions in
    /// <see cref="Windows"/>.
    /// </summary>
    public static readonly Sprite Low = new(1080, CanvasHeight, static (canvas, size) => low.Draw(canvas, size, hasMoon: false, isLit: false));

    /// <summary>
    /// The visible windows of <see cref="Low"/> from left to right: the centre from the middle of the canvas (y upwards), the width, and the brightness.
    /// </summary>
    public static IEnumerable<(float X, float Y, float Width, float Light)> Windows =>
        from pane in low.SeenPanes()
        orderby pane.X
        select (pane.X + pane.Width / 2, CanvasHeight / 2 - low.Horizon - pane.Y - pane.Height / 2, pane.Width, pane.Light);

    /// <summary>A lit window.</summary>
    public static readonly Sprite Window = new(20, 29, static (canvas, size) => new Pane(0, 0, size.Width, 1).Draw(canvas), overhang: 84);

    // ---- The far town ----

    /// <param name="Horizon">The distance of the street from the top of the canvas.</param>
    /// <param name="Scale">The scale of the houses.</param>
    /// <param name="Palette">The colours.</param>
    sealed record Dusk(float Horizon, float Scale, Palette Palette)
    {
        /// <summary>Returns the three rows of houses, the farthest first. The farthest has no lit windows.</summary>
        IEnumerable<(Color Wall, IEnumerable<House> Houses)> Rows(float half) =>
        [
            (Palette.Far, Row(5, half, -50 * Scale, .62f * Scale, 0)),
            (Palette.Middle, Row(3, half, -25 * Scale, .85f * Scale, .55f)),
            (Palette.Close, Row(11, half, 0, 1.1f * Scale, .95f)),
        ];

        public float StreetIn(SKSize picture) => (picture.Height - CanvasHeight) / 2 + Horizon;

        public void Draw(SKCanvas canvas, SKSize size, bool hasMoon, bool isLit)
        {
            // From here on (0, 0) is the middle of the street.
            var (street, half) = (StreetIn(size), Math.Max(HalfWidth, size.Width / 2));
            canvas.Save();
            canvas.Translate(size.Width / 2, street);
            Sky(canvas, Palette, half, -street);
            Stars(canvas, half, -street, -160 * Scale);
            if (hasMoon) Moon(canvas, 310, -258 * Scale, Scale);
            Haze(canvas, half, -40 * Scale, 260 * Scale, Palette.Haze);
            foreach (var (wall, houses) in Rows(half))
                foreach (var house in houses)
                    if (house.IsWithin(size.Width / 2)) house.Draw(canvas, wall, Palette.Lit, isLit);
            Palette.Landmark?.Invoke(canvas, Palette, Scale);
            Street(canvas, Palette, half, Scale, size.Height - street);
            canvas.Restore();
        }

        /// <summary>Returns the lit windows that no closer house covers.</summary>
        public List<Pane> SeenPanes()
        {
            var panes = new List<Pane>();
            foreach (var (_, houses) in Rows(HalfWidth))
                foreach (var house in houses)
                {
                    panes.RemoveAll(house.Hides);
                    panes.AddRange(house.Panes);
                }
            return panes;
        }
    }

    static IEnumerable<House> Row(int seed, float half, float ground, float scale, float light)
    {
        foreach (var side in (int[])[1, -1])
        {
            var random = new Random(seed * 2 + side);
            for (float x = -30 * scale + (side == 1 ? 0 : 1); Math.Abs(x) < half;)
            {
                float w = (74 + random.Next(70)) * scale, h = (70 + random.Next(130)) * scale, tip = (44 + random.Next(66)) * scale;
                yield return House.Build(random, side == 1 ? x : x - w, ground, w, h, tip, scale, light);
                x += side * (w - 1);
            }
        }
    }

    sealed record House(float X, float Ground, float Width, float Height, float Tip, float Lean, float Scale, bool HasChimney, List<Pane> Panes)
    {
        float Eaves => Ground - Height;
        float Ridge => Eaves - Tip;

        public static House Build(Random random, float x, float ground, float w, float h, float tip, float scale, float light)
        {
            var (lean, hasChimney, panes) = (w * (.35f + random.NextSingle() * .3f), random.Next(2) == 0, new List<Pane>(3));
            for (var i = 0; i < 3; i++)
            {
                var (isLit, level) = (random.Next(4) > 0, .62f + .3f * random.NextSingle());
                if (isLit && light > 0) panes.Add(new(x + w * (.18f + .26f * i), ground - h * level, 11 * scale, light));
            }
            return new(x, ground, w, h, tip, lean, scale, hasChimney, panes);
        }

        public bool IsWithin(float half) => X < half + 60 && X + Width > -half - 60;

        /// <summary>Whether the house covers a window. The slope of the roof is taken into account.</summary>
        public bool Hides(Pane pane) => pane.X + pane.Width > X && pane.X < X + Width && pane.Y + pane.Height > Eaves - Tip * RoofAt(pane.X + pane.Width / 2);

        float RoofAt(float x) => Math.Clamp(x < X + Lean ? (x - X) / Lean : (X + Width - x) / (Width - Lean), 0, 1);

        public void Draw(SKCanvas canvas, Color wall, Color sky, bool isLit)
        {
            using var outline = new SKPathBuilder();
            outline.MoveTo(X, Ground + 300 * Scale); outline.LineTo(X, Eaves); outline.LineTo(X - 6 * Scale, Eaves + 4 * Scale);
            outline.LineTo(X + Lean, Ridge); outline.LineTo(X + Width + 6 * Scale, Eaves + 4 * Scale); outline.LineTo(X + Width, Eaves);
            outline.LineTo(X + Width, Ground + 300 * Scale); outline.Close();
            if (HasChimney) canvas.DrawRect(X + Width * .74f, Ridge + Tip * .3f, 13 * Scale, Tip * .7f, Brush.Fill(wall));
            using var house = outline.Detach();
            canvas.DrawPath(house, Brush.Down(Ridge, Ground, Color.Lerp(wall, sky, .16f), wall));
            if (!isLit) return;
            foreach (var pane in Panes) pane.Draw(canvas);
        }
    }

    readonly record struct Pane(float X, float Y, float Width, float Light)
    {
        public float Height => Width * 16 / 11;

        public void Draw(SKCanvas canvas)
        {
            canvas.DrawCircle(X + Width / 2, Y + Height / 2, Width * 1.7f, Brush.Blur(Color.Hex("#ffb347").WithAlpha(Light * .5f), Width * .9f));
            canvas.DrawRoundRect(X, Y, Width, Height, Width * .36f, Width * .36f, Brush.Down(Y, Y + Height, Color.Hex("#ffe7a6").WithAlpha(Light), Color.Hex("#ffb850").WithAlpha(Light)));
            var bar = Brush.Line(Color.Hex("#7a3f2a").WithAlpha(Light * .6f), Width * .1f);
            canvas.DrawLine(X + Width / 2, Y + 1, X + Width / 2, Y + Height - 1, bar);
            canvas.DrawLine(X + 1, Y + Height * .48f, X + Width - 1, Y + Height * .48f, bar);
        }
    }

    // ---- Sky and ground ----

    static Color[] Shades(params string[] colors) => [.. colors.Select(static color => Color.Hex(color))];

    static void Sky(SKCanvas canvas, Palette hour, float half, float top) =>
        canvas.Wash(new(-half, top, half, 40), (0, hour.Sky[0]), (.38f, hour.Sky[1]), (.74f, hour.Sky[2]), (1, hour.Sky[3]));

    /// <summary>Draws the stars. In a picture that is wider than <see cref="HalfWidth"/> on each side, they repeat.</summary>
    static void Stars(SKCanvas canvas, float half, float above, float below)
    {
        var random = new Random(7);
        var repeats = (int)MathF.Ceiling((half - HalfWidth) / (2 * HalfWidth));
        for (var i = 0; i < 420; i++)
        {
            var (x, height) = ((random.NextSingle() * 2 - 1) * HalfWidth, random.NextSingle());
            var y = above - 200 + (below - above + 200) * height;
            var bright = (1 - height * .7f) * (.3f + random.NextSingle() * .6f);
            var radius = .8f + random.NextSingle() * 1.9f;
            for (var at = -repeats; at <= repeats; at++)
                canvas.DrawCircle(x + at * 2 * HalfWidth, y, radius, Brush.Fill(Color.Hex("#fff3d6").WithAlpha(bright)));
        }
    }

    internal static void Moon(SKCanvas canvas, float x, float y, float scale)
    {
        canvas.DrawCircle(x - 8, y + 6, 150 * scale, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.14f), 60 * scale));
        canvas.DrawCircle(x - 8, y + 6, 62 * scale, Brush.Blur(Color.Hex("#ffe9b8").WithAlpha(.22f), 22 * scale));
        using var disc = Circle(x, y, 46 * scale);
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

    static void Haze(SKCanvas canvas, float half, float y, float height, Color color) =>
        canvas.DrawRect(new(-half, y - height, half, y), Brush.Down(y - height, y, color.WithAlpha(0), color));

    /// <summary>Draws the mist that covers the base of the houses, and the dark ground below it.</summary>
    static void Street(SKCanvas canvas, Palette hour, float half, float scale, float bottom)
    {
        var (mist, ground) = (-70 * scale, 70 * scale);
        canvas.DrawRect(new(-half, mist, half, ground + 1), Brush.Down(mist, ground, hour.Night.WithAlpha(0), hour.Night));
        canvas.Wash(new(-half, ground, half, Math.Max(bottom, ground + 1)), (0, hour.Night), (1, hour.Ink));
    }

    // ---- Landmarks ----

    /// <summary>Draws the masts of boats in front of the houses, each with a lantern.</summary>
    static void Masts(SKCanvas canvas, Palette hour, float scale)
    {
        foreach (var (x, height, lean) in new[] { (-318f, 262f, 4f), (-236f, 300, -5), (-20, 236, 4), (170, 280, -4), (452, 290, -5), (-820, 300, 5), (-1180, 260, -6), (850, 280, 6), (1240, 310, -5) })
        {
            using var here = canvas.From(x * scale, 0, scale);
            canvas.RotateDegrees(lean);
            var wood = Color.Lerp(hour.Middle, hour.Close, .6f);
            canvas.DrawLine(0, 0, 0, -height, Brush.Line(wood, 7));
            canvas.DrawLine(-44, -height * .78f, 44, -height * .84f, Brush.Line(wood, 5));
            canvas.DrawLine(0, -height, 62, -120, Brush.Line(wood.WithAlpha(.7f), 2));
            canvas.DrawLine(0, -height, -62, -120, Brush.Line(wood.WithAlpha(.7f), 2));
            canvas.Shine(0, -height - 8, 54, Theme.Candle, .75f);
            canvas.DrawRoundRect(-6, -height - 17, 12, 18, 5, 5, Brush.Fill(Color.Hex("#ffe7a6")));
        }
    }

    /// <summary>Draws the observatory on its hill.</summary>
    static void Observatory(SKCanvas canvas, Palette hour, float scale)
    {
        using var here = canvas.From(-176 * scale, -26 * scale, scale * 1.16f);
        Color stone = Color.Lerp(hour.Far, Color.White, .22f), copper = Color.Lerp(Color.Hex("#5f9a9c"), hour.Middle, .45f);
        canvas.Draw("M-92 60 L-86 -92 H86 L92 60Z", Brush.Across(-92, 92, stone, hour.Close));
        canvas.Draw("M-98 -88 H98 V-106 H-98Z", Brush.Across(-98, 98, Color.Lerp(stone, Color.White, .3f), hour.Middle));
        canvas.Draw("M-92 -104 C-92 -234 92 -234 92 -104Z", Brush.Across(-92, 92, Color.Lerp(copper, Color.White, .2f), Color.Lerp(copper, hour.Close, .75f)));
        canvas.Draw("M-58 -104 C-62 -162 -44 -190 -18 -201 L14 -201 C-10 -178 -18 -152 -14 -104Z", Brush.Down(-201, -104, Color.Hex("#fff0b4"), Color.Hex("#ffb048")));
        canvas.Draw("M-34 -122 L-104 -216 L-78 -234 L-10 -140Z", Brush.Across(-104, -10, Color.Hex("#ffd98a"), Color.Hex("#8a4a2c")));
        canvas.Draw("M-112 -212 L-74 -240 L-68 -230 L-105 -203Z", Brush.Fill(Color.Hex("#fff0c4")));
        canvas.Shine(-34, -152, 100, Theme.Candle, .4f);
        foreach (var x in (float[])[-54, 0, 42]) new Pane(x, -68, 13, .95f).Draw(canvas);
    }

    // ---- The near town, in wide windows ----

    /// <summary>Draws four rows of closer houses at both sides, the closest at the lower edge. They fade out towards the middle, where the board is.</summary>
    static void NearRoofs(SKCanvas canvas, Palette hour, float half, float street, float bottom)
    {
        const int rows = 4;
        const float inner = 540, outer = 880;
        canvas.Save();
        canvas.Translate(half, street);
        canvas.SaveLayer(null);
        for (var row = 1; row <= rows; row++)
        {
            var (scale, ground, depth) = (1.15f + row * .38f, row * bottom / rows, bottom / rows);
            var wall = Color.Lerp(Color.Lerp(hour.Middle, hour.Close, .5f), Color.Lerp(hour.Close, hour.Ink, .4f), row / (float)rows);
            foreach (var side in (int[])[-1, 1])
            {
                var random = new Random(row * 31 + side);
                for (var x = 500f + random.Next(60); x < half + 100;)
                {
                    float w = (96 + random.Next(70)) * scale, h = (70 + random.Next(60)) * scale;
                    House.Build(random, side > 0 ? x : -x - w, ground, w, h, (60 + random.Next(50)) * scale, scale, .95f).Draw(canvas, wall, hour.Lit, isLit: true);
                    x += w * 1.04f;
                }
            }
            var mist = hour.Mist;   // between the rows, so that the closer roofs are clearly visible
            canvas.DrawRect(new(-half, ground - depth * .75f, half, ground + depth), Brush.Down(ground - depth * .75f, ground + depth * .2f, mist.WithAlpha(0), mist.WithAlpha(.4f)));
        }

        using var shade = SKShader.CreateLinearGradient(new(-outer, 0), new(outer, 0),
            [SKColors.White, SKColors.Transparent, SKColors.Transparent, SKColors.White], [0, .5f - inner / outer / 2, .5f + inner / outer / 2, 1], SKShaderTileMode.Clamp);
        var fade = Brush.Shade(shade);
        fade.BlendMode = SKBlendMode.DstIn;
        canvas.DrawRect(new(-half, -300, half, bottom + 300), fade);
        canvas.Restore();
        canvas.Restore();
    }
}
