using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The pictures of items that players can own. Content refers to them by paths such as "Things/Coin".</summary>
public static class Things
{
    const string star = "M0 -50 C7 -50 13 -24 20 -17 C28 -12 50 -14 52 -7 C53 0 32 15 29 24 C27 33 37 52 31 56 C25 60 9 44 0 44 C-9 44 -25 60 -31 56 C-37 52 -27 33 -29 24 C-32 15 -53 0 -52 -7 C-50 -14 -28 -12 -20 -17 C-13 -24 -7 -50 0 -50Z";

    /// <summary>The width of the dark edge around an icon, whose own size is 512.</summary>
    const float IconEdge = 40;

    public static readonly Sprite Coin = Thing(static canvas => DrawCoin(canvas, 50, 46, 100));

    /// <summary>An earned star.</summary>
    public static readonly Sprite Star = Carved("#fff0a0", "#ffb02e", "#c06a14", "#9a4c0c", Color.Hex("#fff8d2").WithAlpha(.75f), light: .3f);

    /// <summary>A star that is not earned yet, of violet stone. It is visible on light and on dark backgrounds.</summary>
    public static readonly Sprite StoneStar = Carved("#a79fce", "#71679f", "#4a4078", "#352c5c", Color.Hex("#d9d2f4").WithAlpha(.4f), light: .1f);

    /// <summary>A star whose points the player has, but which waits for something else. There is room for a picture of that in its middle.</summary>
    public static readonly Sprite WaitingStar = Carved("#4b3478", "#2c1b50", "#ffc24d", "#9a4c0c", Color.Hex("#fff0b8").WithAlpha(.5f), light: .06f);

    public static readonly Sprite Flame = Thing(static canvas => DrawFlame(canvas, 50, 50, 96));

    public static readonly Sprite Gem = Thing(static canvas => DrawGem(canvas, 50, 50, 92, Color.Hex("#5fe0cf")));

    static readonly Dictionary<string, Sprite> all = new()
    {
        ["Coin"] = Coin,
        ["Coins"] = Heap(.68f, (-.2f, .16f), (.22f, .12f), (0, -.12f)),
        ["Hoard"] = Heap(.5f, (-.32f, .2f), (.34f, .2f), (0, .24f), (-.18f, -.06f), (.2f, -.06f), (0, -.3f)),
        ["Gem"] = Gem,
        ["Gems"] = Thing(static canvas =>
        {
            DrawGem(canvas, 26, 64, 56, Color.Hex("#5fe0cf"));
            DrawGem(canvas, 75, 66, 52, Color.Hex("#b48cf0"));
            DrawGem(canvas, 50, 40, 68, Color.Hex("#5fe0cf"));
        }),
        ["Star"] = Star,
        ["Wand"] = Prop("wand", "#d9c2ff", "#8a5fd8"),
        ["Flask"] = Prop("flask", "#b6f5e2", "#3aa597"),
        ["Bag"] = Prop("swap-bag", "#ffc0a8", "#d8645a"),
        ["Bomb"] = Thing(static canvas => DrawBomb(canvas, 50, 50, 94)),
        ["BigBomb"] = Thing(static canvas =>
        {
            At(canvas, 50, 50, 78, static canvas => canvas.Draw("M0 -62 L14 -34 L44 -46 L36 -14 L64 0 L36 14 L46 44 L14 34 L0 62 L-14 34 L-46 46 L-36 14 L-64 0 L-36 -14 L-46 -44 L-14 -34Z", Brush.Fill(Color.Hex("#ffe08a"))));
            DrawBomb(canvas, 51, 50, 72);
        }),
        ["Lightning"] = Prop("lightning", "#fff0a0", "#f0a02e", "#5c2a0a"),
        ["Chest"] = Prop("chest", "#ffd98a", "#c9762c", "#4a1f12"),
        ["ChestOpen"] = Prop("chest-open", "#ffd98a", "#c9762c", "#4a1f12"),
        ["Present"] = Prop("present", "#ffc9a0", "#c9603c", "#4a1a1c"),
        ["Key"] = Prop("key", "#ffe9a0", "#eb9a2e", "#5c2a0a"),
        ["Hourglass"] = Prop("hourglass", "#cfe6ff", "#6a8fd8"),
        ["Lantern"] = Prop("lantern", "#ffe9a0", "#f09a33", "#4a1f12"),
        ["Flame"] = Flame,
    };

    /// <summary>The single-coloured icons that replace the pictures of some items on buttons, by the paths of the pictures.</summary>
    static readonly Dictionary<string, string> signs = new()
    {
        ["Things/Wand"] = "Icons/wand", ["Things/Flask"] = "Icons/flask", ["Things/Bag"] = "Icons/swap-bag", ["Things/Lightning"] = "Icons/lightning",
    };

    /// <summary>Returns the path of an item's single-coloured icon, or the given path if the item has none.</summary>
    public static string? IconOf(string? thing) => signs.GetValueOrDefault(thing ?? "", thing!);

    /// <summary>Returns the path of the picture for an amount of an item: a heap for a large amount, otherwise the given path.</summary>
    public static string? HeapOf(string? thing, int amount) => (thing, amount) switch
    {
        ("Things/Coin", >= 400) => "Things/Hoard",
        ("Things/Coin", >= 100) => "Things/Coins",
        ("Things/Gem", >= 10) => "Things/Gems",
        _ => thing,
    };

    public static void AddPictures()
    {
        foreach (var (name, thing) in all) Content.Add($"Things/{name}", thing);
    }

    /// <summary>Creates an item's picture from an icon, with a vertical gradient, a dark edge and a shadow.</summary>
    /// <param name="edge">The colour of the edge; null for a dark shade of the lower colour.</param>
    public static Sprite Prop(string icon, string top, string low, string? edge = null) => Thing(canvas =>
    {
        if (Content.Outline($"Icons/{icon}") is not { } outline) return;
        var dark = edge is null ? Color.Lerp(Color.Hex(low), Color.Hex("#1a0d2e"), .72f) : Color.Hex(edge);
        canvas.Translate(4, 3);
        canvas.Scale(92 / 512f);
        canvas.Solid(outline, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 12), IconEdge, down: 30);
        canvas.Solid(outline, Brush.Fill(dark), IconEdge, down: 12);
        canvas.Solid(outline, Brush.Fill(dark), IconEdge);
        canvas.DrawPath(outline, Brush.Down(30, 480, Color.Hex(top), Color.Hex(low)));
        canvas.ClipPath(outline, antialias: true);
        canvas.Draw("M-20 -20 H532 V180 C380 250 140 250 -20 180Z", Brush.Fill(Color.White.WithAlpha(.24f)));
    });

    /// <summary>Draws a coin into another sprite, centred at a point.</summary>
    public static void DrawCoin(SKCanvas canvas, float x, float y, float size) => At(canvas, x, y, size, static canvas =>
    {
        canvas.DrawCircle(0, 9, 46, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 5));
        canvas.DrawCircle(0, 5, 46, Brush.Fill(Theme.GoldEdge));
        canvas.DrawCircle(0, 0, 46, Brush.Down(-46, 46, Color.Hex("#ffeb9c"), Color.Hex("#f7a530")));
        canvas.DrawCircle(0, 0, 35, Brush.Down(-36, 36, Color.Hex("#f3a02c"), Color.Hex("#ffd873")));
        canvas.DrawCircle(0, 0, 45, Brush.Line(Color.White.WithAlpha(.4f), 3));
        if (Content.Outline("Icons/flame") is not { } flame) return;
        canvas.Translate(-27, -26);
        canvas.Scale(54 / 512f);
        canvas.DrawPath(flame, Brush.Down(0, 512, Color.Hex("#fff3c0"), Color.Hex("#ffe08a")));
    });

    /// <summary>Draws a flame, centred at a point.</summary>
    static void DrawFlame(SKCanvas canvas, float x, float y, float size) => At(canvas, x, y, size, static canvas =>
    {
        using var flame = SKPath.ParseSvgPathData("M3 -44 C6 -26 31 -12 31 13 C31 32 17 44 0 44 C-17 44 -31 32 -31 13 C-31 0 -24 -8 -17 -15 C-14 -9 -11 -8 -8 -9 C-5 -19 -6 -32 3 -44Z");
        canvas.Solid(flame, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 3), 8, down: 5);
        canvas.Solid(flame, Brush.Fill(Color.Hex("#9a3c12")), 8);
        canvas.DrawPath(flame, Brush.Down(-44, 44, Color.Hex("#ffb545"), Color.Hex("#f2701f")));
        canvas.Draw("M1 -10 C4 0 17 6 17 20 C17 31 9 37 0 37 C-9 37 -17 31 -17 20 C-17 8 -3 4 1 -10Z", Brush.Down(-10, 37, Color.Hex("#fff0a8"), Color.Hex("#ffd35e")));
    });

    /// <summary>Draws a round bomb with a burning fuse, centred at a point.</summary>
    static void DrawBomb(SKCanvas canvas, float x, float y, float size) => At(canvas, x, y, size, static canvas =>
    {
        canvas.Draw("M16 -18 C20 -40 36 -44 42 -34", Brush.Line(Color.Hex("#fff0cf"), 8));
        canvas.Block(SKRect.Create(2, -30, 28, 20), 6, Color.Hex("#3a2654"), Color.Hex("#2a1a40"));
        canvas.DrawCircle(-6, 12, 35, Brush.Down(-24, 46, Color.Hex("#6a4f92"), Color.Hex("#1c1030")));
        canvas.DrawCircle(-6, 12, 34, Brush.Line(Color.Hex("#150c28"), 4));
        canvas.DrawOval(-18, -2, 9, 7, Brush.Fill(Color.White.WithAlpha(.75f)));
        canvas.DrawCircle(38, -34, 13, Brush.Blur(Theme.Candle, 7));
        canvas.Translate(38, -34);
        canvas.Draw("M0 -17 Q3 -3 17 0 Q3 3 0 17 Q-3 3 -17 0 Q-3 -3 0 -17Z", Brush.Fill(Color.Hex("#fffbe0")));
    });

    /// <summary>Draws a gem into another sprite, centred at a point.</summary>
    public static void DrawGem(SKCanvas canvas, float x, float y, float size, Color color) => At(canvas, x, y, size, canvas =>
    {
        canvas.Translate(-50, -50);
        using var setting = SKPath.ParseSvgPathData("M28 14 L72 14 L94 38 L50 90 L6 38Z");
        canvas.Solid(setting, Brush.Fill(Theme.Shadow.WithAlpha(.5f)), edge: 9, down: 6);
        canvas.Solid(setting, Brush.Fill(Color.Lerp(color, Theme.Ink, .7f)), edge: 9);
        foreach (var (facet, light) in new[]
        {
            ("M28 14L50 14L33 38Z", .95f), ("M50 14L72 14L67 38Z", .8f), ("M28 14L33 38L6 38Z", .62f), ("M50 14L67 38L33 38Z", 1f),
            ("M72 14L94 38L67 38Z", .5f), ("M6 38L33 38L50 90Z", .7f), ("M33 38L67 38L50 90Z", .52f), ("M67 38L94 38L50 90Z", .3f),
        })
            canvas.Draw(facet, Brush.Fill(light > .6f ? Color.Lerp(color, Color.White, (light - .6f) * 1.9f) : Color.Lerp(color, Theme.Ink, (.6f - light) * 1.3f)));
    });

    static Sprite Heap(float size, params (float X, float Y)[] coins) => Thing(canvas =>
    {
        foreach (var (x, y) in coins) DrawCoin(canvas, 50 + 100 * x, 50 + 100 * y, 100 * size);
    });

    static Sprite Carved(string top, string low, string rim, string edge, Color shine, float light) => new(112, 112, (canvas, size) =>
    {
        using var shape = SKPath.ParseSvgPathData(star);
        canvas.Scale(size.Width / 112, size.Height / 112);
        canvas.Translate(56, 52);
        Lower(9, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 6));
        Lower(6, Brush.Fill(Color.Hex(edge)));
        Lower(6, Brush.Line(Color.Hex(edge), 9));
        Lower(0, Brush.Line(Color.Hex(rim), 9));
        Lower(0, Brush.Down(-50, 56, Color.Hex(top), Color.Hex(low)));
        canvas.Save();
        canvas.ClipPath(shape, antialias: true);
        canvas.Draw("M-60 -60 H60 V-4 C20 12 -20 12 -60 -4Z", Brush.Fill(Color.White.WithAlpha(light)));
        canvas.Restore();
        canvas.DrawPath(shape, Brush.Line(shine, 2.5f));

        void Lower(float by, SKPaint paint)
        {
            canvas.Save();
            canvas.Translate(0, by);
            canvas.DrawPath(shape, paint);
            canvas.Restore();
        }
    }, overhang: 48);

    static Sprite Thing(Action<SKCanvas> paint) => new(100, 100, (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        paint(canvas);
    }, overhang: 16);

    static void At(SKCanvas canvas, float x, float y, float size, Action<SKCanvas> paint)
    {
        canvas.Save();
        canvas.Translate(x, y);
        canvas.Scale(size / 100);
        paint(canvas);
        canvas.Restore();
    }
}
