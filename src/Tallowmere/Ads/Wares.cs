using SkiaSharp;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Ads;

/// <summary>What the shops of the town sell. Each stands with its foot in the middle of the lower edge.</summary>
static class Wares
{
    const float Side = 260;

    static readonly Color light = Color.Hex("#f6c37a"), crust = Color.Hex("#c97a36"), dark = Color.Hex("#7d3f1e");

    static readonly Dictionary<string, Sprite> all = new()
    {
        ["loaf"] = Baked(static canvas => Loaf(canvas, 0, 0, 1)),
        ["bun"] = Baked(static canvas => Bun(canvas, 0, 0, 1)),
        ["pretzel"] = Baked(Pretzel),
        ["basket"] = Baked(Basket),
        ["candle"] = Thing("candle", "#fff6df", "#e0b06a"),
        ["match"] = Thing("flame", "#ffe08a", "#ef7a20", "#5a1c10"),
        ["lantern"] = Thing("lantern", "#ffe9a0", "#f09a33", "#4a1f12"),
        ["book"] = Thing("book", "#ffd9b0", "#b5533c", "#4a1a1c"),
        ["spellbook"] = Thing("spellbook", "#d9c2ff", "#7a4fc4", "#2a1450"),
        ["scroll"] = Thing("scroll", "#fff6df", "#d8b377", "#5a3a1c"),
        ["ink"] = Thing("potion", "#b9c6ff", "#4a50b8", "#16143c"),
        ["quill"] = Thing("quill", "#ffffff", "#9fc4e8", "#24305c"),
        ["letter"] = Thing("envelope", "#fff8e6", "#e6c48a", "#5a3a1c"),
        ["parcel"] = Thing("present", "#ffc9a0", "#c9603c", "#4a1a1c"),
        ["potion"] = Thing("potion", "#c9f5c0", "#4fa567", "#123a2a"),
        ["flask"] = Thing("flask", "#ffc6e0", "#b8478c", "#3c1038"),
        ["crystal ball"] = Thing("crystal-ball", "#e2d6ff", "#8a6ad8", "#2a1650"),
        ["cauldron"] = Thing("cauldron", "#8f82b8", "#352a56", "#120a24"),
        ["broom"] = Thing("broom", "#ffd98a", "#b5743a", "#4a2410"),
        ["key"] = Thing("key", "#ffe9a0", "#eb9a2e", "#5c2a0a"),
        ["hourglass"] = Thing("hourglass", "#cfe6ff", "#6a8fd8", "#1c2450"),
    };

    public static Sprite Find(string? name) => all.GetValueOrDefault(name ?? "", Sprite.Missing);

    // ---- The baker's ----

    static void Loaf(SKCanvas canvas, float x, float y, float scale, float turn = 0) => At(canvas, x, y, scale, turn, static canvas =>
    {
        const string shape = "M-70 0 C-84 -22 -70 -54 -40 -58 C-16 -64 16 -64 40 -58 C70 -54 84 -22 70 0 C64 10 -64 10 -70 0Z";
        canvas.Draw(shape, Brush.Line(dark, 7));
        canvas.Draw(shape, Brush.Down(-62, 6, light, crust));
        canvas.Draw("M-48 -18 Q-40 -40 -22 -48 M-12 -18 Q-4 -40 14 -48 M24 -18 Q32 -40 50 -48", Brush.Line(Color.Hex("#ffe6b8"), 9));
    });

    static void Bun(SKCanvas canvas, float x, float y, float scale) => At(canvas, x, y, scale, 0, static canvas =>
    {
        const string shape = "M-48 0 C-60 -30 -34 -62 0 -62 C34 -62 60 -30 48 0 C40 9 -40 9 -48 0Z";
        canvas.Draw(shape, Brush.Line(dark, 7));
        canvas.Draw(shape, Brush.Down(-62, 6, light, crust));
        canvas.Draw("M-22 -34 L22 -14 M22 -34 L-22 -14", Brush.Line(Color.Hex("#ffeecb"), 8));
    });

    static void Pretzel(SKCanvas canvas)
    {
        const string knot = "M-14 -4 C-60 -6 -66 -66 -30 -72 C0 -76 18 -34 34 -8 M14 -4 C60 -6 66 -66 30 -72 C0 -76 -18 -34 -34 -8";
        canvas.Draw(knot, Brush.Line(dark, 25));
        canvas.Draw(knot, Brush.Line(crust, 18));
        canvas.Draw(knot, Brush.Line(light.WithAlpha(.6f), 6));
    }

    static void Basket(SKCanvas canvas)
    {
        const string shape = "M-118 -58 H118 L96 8 C94 16 -94 16 -96 8Z", staves = "M-96 -50 L-80 6 M-72 -50 L-60 6 M-48 -50 L-40 6 M-24 -50 L-20 6 M0 -50 V6 M24 -50 L20 6 M48 -50 L40 6 M72 -50 L60 6 M96 -50 L80 6";
        Bun(canvas, -62, -66, .74f);
        Bun(canvas, 62, -66, .74f);
        Loaf(canvas, 0, -74, .92f, -8);
        Bun(canvas, -34, -48, .78f);
        Bun(canvas, 36, -48, .78f);
        canvas.Draw(shape, Brush.Line(Color.Hex("#5e3324"), 7));
        canvas.Draw(shape, Brush.Down(-58, 12, Color.Hex("#d39a63"), Color.Hex("#8a5436")));
        canvas.Draw(staves, Brush.Line(Color.Hex("#5e3324").WithAlpha(.45f), 5));
        canvas.Block(new(-124, -68, 124, -48), 10, Color.Hex("#e8b884"), Color.Hex("#a9693f"));
    }

    static Sprite Baked(Action<SKCanvas> paint) => new(Side, Side, (canvas, size) =>
    {
        canvas.Scale(size.Width / Side);
        canvas.Translate(Side / 2, Side - 14);
        paint(canvas);
    });

    static void At(SKCanvas canvas, float x, float y, float scale, float turn, Action<SKCanvas> paint)
    {
        canvas.Save();
        canvas.Translate(x, y);
        canvas.RotateDegrees(turn);
        canvas.Scale(scale);
        paint(canvas);
        canvas.Restore();
    }

    // ---- Everybody else's ----

    /// <summary>An icon in colour, with a dark edge, a shadow, and light from above.</summary>
    static Sprite Thing(string icon, string top, string low, string edge = "#5a2f16") => new(Side, Side, (canvas, size) =>
    {
        if (Content.Outline($"Icons/{icon}") is not { } outline) return;
        canvas.Scale(size.Width / Side);
        canvas.Translate(Side / 2 - 75, Side - 152);
        canvas.Scale(150 / 512f);
        Things.DrawProp(canvas, outline, Color.Hex(top), Color.Hex(low), Color.Hex(edge), depth: 14);
    });
}
