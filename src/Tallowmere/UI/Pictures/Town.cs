using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>
/// Tallowmere at dusk: crooked roofs, candles in the windows, a moon. It grows from the middle outwards, so that a wider
/// window shows more houses and moves none.
/// </summary>
public static class Town
{
    const float HalfWidth = 2600, CanvasHeight = 1920;

    /// <summary>Behind a level and its like: the roofs stand high, and below them lies the night. At both sides of it the town comes nearer.</summary>
    public static readonly Sprite High = Evening(new(Horizon: 490, Scale: 1));

    /// <summary>The same when the moon has set, for what would cover half of it.</summary>
    public static readonly Sprite Late = Evening(new(Horizon: 490, Scale: 1), isLate: true);

    /// <summary>Close behind somebody: the houses are large, and what lies below them is hidden.</summary>
    public static readonly Sprite Near = Evening(new(Horizon: 700, Scale: 1.4f));

    static Sprite Evening(Dusk dusk, bool isLate = false) => new(1080, CanvasHeight, (canvas, size) =>
    {
        dusk.Draw(canvas, size, hasMoon: !isLate, isLit: true);
        if (size.Width > 1100) NearRoofs(canvas, size.Width / 2, dusk.StreetIn(size), size.Height - dusk.StreetIn(size));
        if (isLate) canvas.DrawRect(SKRect.Create(size), Brush.Fill(Color.Hex("#0c0618").WithAlpha(.45f)));
    });

    /// <summary>As much of it as one sees through a round window.</summary>
    public static readonly Sprite Outside = new(352, 352, static (canvas, size) =>
    {
        using var round = new SKRoundRect(SKRect.Create(size), size.Width / 2);
        canvas.ClipRoundRect(round, antialias: true);
        canvas.Scale(size.Width / 352 * .72f);
        canvas.Translate(-572, 0);
        new Dusk(Horizon: 330, Scale: .9f).Draw(canvas, new(1080, CanvasHeight), hasMoon: true, isLit: true);
    });

    static readonly Dusk low = new(Horizon: 1400, Scale: 1.75f);

    /// <summary>Behind a title or a loading screen: the town fills the lower half. Its windows are dark: <see cref="Windows"/>.</summary>
    public static readonly Sprite Low = new(1080, CanvasHeight, static (canvas, size) => low.Draw(canvas, size, hasMoon: false, isLit: false));

    /// <summary>The windows of <see cref="Low"/> from left to right, by their places from the middle of the canvas, y upwards, and their widths.</summary>
    public static IEnumerable<(float X, float Y, float Width, float Light)> Windows =>
        from pane in low.SeenPanes()
        orderby pane.X
        select (pane.X + pane.Width / 2, CanvasHeight / 2 - low.Horizon - pane.Y - pane.Height / 2, pane.Width, pane.Light);

    /// <summary>A window with light in it.</summary>
    public static readonly Sprite Window = new(20, 29, static (canvas, size) => new Pane(0, 0, size.Width, 1).Draw(canvas), overhang: 84);

    // ---- The far town ----

    /// <param name="Horizon">Distance of the street from the top of the canvas.</param>
    /// <param name="Scale">Size of the houses.</param>
    sealed record Dusk(float Horizon, float Scale)
    {
        /// <summary>Three rows, the farthest first. In the farthest nobody can make out a light.</summary>
        IEnumerable<(Color Wall, IEnumerable<House> Houses)> Rows =>
        [
            (Color.Hex("#6d3c6b"), Row(5, -50 * Scale, .62f * Scale, 0)),
            (Color.Hex("#50295b"), Row(3, -25 * Scale, .85f * Scale, .55f)),
            (Color.Hex("#2b1840"), Row(11, 0, 1.1f * Scale, .95f)),
        ];

        public float StreetIn(SKSize picture) => (picture.Height - CanvasHeight) / 2 + Horizon;

        public void Draw(SKCanvas canvas, SKSize size, bool hasMoon, bool isLit)
        {
            // From here on (0, 0) is the middle of the street.
            var street = StreetIn(size);
            canvas.Save();
            canvas.Translate(size.Width / 2, street);
            Sky(canvas, -Horizon, -street);
            Stars(canvas, -Horizon, -160 * Scale);
            if (hasMoon) Moon(canvas, 310, -258 * Scale, Scale);
            Haze(canvas, -40 * Scale, 260 * Scale, Color.Hex("#e38a58").WithAlpha(.35f));
            foreach (var (wall, houses) in Rows)
                foreach (var house in houses)
                    if (house.IsWithin(size.Width / 2)) house.Draw(canvas, wall, isLit);
            Street(canvas, Scale, size.Height - street);
            canvas.Restore();
        }

        /// <summary>Those before which no nearer house stands.</summary>
        public List<Pane> SeenPanes()
        {
            var panes = new List<Pane>();
            foreach (var (_, houses) in Rows)
                foreach (var house in houses)
                {
                    panes.RemoveAll(house.Hides);
                    panes.AddRange(house.Panes);
                }
            return panes;
        }
    }

    static IEnumerable<House> Row(int seed, float ground, float scale, float light)
    {
        foreach (var side in (int[])[1, -1])
        {
            var random = new Random(seed * 2 + side);
            for (float x = -30 * scale + (side == 1 ? 0 : 1); Math.Abs(x) < HalfWidth;)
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

        /// <summary>Whether the house stands before a window; its roof counts only as far up as it is wide.</summary>
        public bool Hides(Pane pane) => pane.X + pane.Width > X && pane.X < X + Width && pane.Y + pane.Height > Eaves - Tip * RoofAt(pane.X + pane.Width / 2);

        float RoofAt(float x) => Math.Clamp(x < X + Lean ? (x - X) / Lean : (X + Width - x) / (Width - Lean), 0, 1);

        public void Draw(SKCanvas canvas, Color wall, bool isLit)
        {
            using var outline = new SKPathBuilder();
            outline.MoveTo(X, Ground + 300 * Scale); outline.LineTo(X, Eaves); outline.LineTo(X - 6 * Scale, Eaves + 4 * Scale);
            outline.LineTo(X + Lean, Ridge); outline.LineTo(X + Width + 6 * Scale, Eaves + 4 * Scale); outline.LineTo(X + Width, Eaves);
            outline.LineTo(X + Width, Ground + 300 * Scale); outline.Close();
            if (HasChimney) canvas.DrawRect(X + Width * .74f, Ridge + Tip * .3f, 13 * Scale, Tip * .7f, Brush.Fill(wall));
            using var house = outline.Detach();
            canvas.DrawPath(house, Brush.Down(Ridge, Ground, Color.Lerp(wall, Color.Hex("#8a4a72"), .16f), wall));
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

    // ---- Around it ----

    static void Sky(SKCanvas canvas, float above, float top)
    {
        if (top < above) canvas.DrawRect(new(-HalfWidth, top, HalfWidth, above), Brush.Fill(Color.Hex("#1b1238")));
        canvas.Wash(new(-HalfWidth, above, HalfWidth, 40),
            (0, Color.Hex("#1b1238")), (.38f, Color.Hex("#3a2160")), (.74f, Color.Hex("#7d3f6d")), (1, Color.Hex("#d98151")));
    }

    static void Stars(SKCanvas canvas, float above, float below)
    {
        var random = new Random(7);
        for (var i = 0; i < 420; i++)
        {
            var (x, height) = ((random.NextSingle() * 2 - 1) * HalfWidth, random.NextSingle());
            var y = above - 200 + (below - above + 200) * height;
            var bright = (1 - height * .7f) * (.3f + random.NextSingle() * .6f);
            canvas.DrawCircle(x, y, .8f + random.NextSingle() * 1.9f, Brush.Fill(Color.Hex("#fff3d6").WithAlpha(bright)));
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

    static void Haze(SKCanvas canvas, float y, float height, Color color) =>
        canvas.DrawRect(new(-HalfWidth, y - height, HalfWidth, y), Brush.Down(y - height, y, color.WithAlpha(0), color));

    /// <summary>The night rises from the street and swallows the feet of the houses.</summary>
    static void Street(SKCanvas canvas, float scale, float bottom)
    {
        var (mist, ground) = (-70 * scale, 70 * scale);
        canvas.DrawRect(new(-HalfWidth, mist, HalfWidth, ground + 1), Brush.Down(mist, ground, Theme.Night.WithAlpha(0), Theme.Night));
        canvas.Wash(new(-HalfWidth, ground, HalfWidth, Math.Max(bottom, ground + 1)), (0, Theme.Night), (1, Theme.Ink));
    }

    // ---- The near town, in wide windows ----

    /// <summary>Four rows at both sides, the nearest at the lower edge. They fade towards the middle, which belongs to the board.</summary>
    static void NearRoofs(SKCanvas canvas, float half, float street, float bottom)
    {
        const int rows = 4;
        const float inner = 540, outer = 880;
        canvas.Save();
        canvas.Translate(half, street);
        canvas.SaveLayer(null);
        for (var row = 1; row <= rows; row++)
        {
            var (scale, ground, depth) = (1.15f + row * .38f, row * bottom / rows, bottom / rows);
            var wall = Color.Lerp(Color.Hex("#3d2660"), Color.Hex("#23143a"), row / (float)rows);
            foreach (var side in (int[])[-1, 1])
            {
                var random = new Random(row * 31 + side);
                for (var x = 500f + random.Next(60); x < half + 100;)
                {
                    float w = (96 + random.Next(70)) * scale, h = (70 + random.Next(60)) * scale;
                    House.Build(random, side > 0 ? x : -x - w, ground, w, h, (60 + random.Next(50)) * scale, scale, .95f).Draw(canvas, wall, isLit: true);
                    x += w * 1.04f;
                }
            }
            var mist = Color.Hex("#6b4288");   // between one row and the next, so that the nearer roofs stand out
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
