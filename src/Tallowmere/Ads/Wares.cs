/*
 * Holds the goods as lists of small drawing steps and turns each list into a sprite that
 * ShopAdView gets by name through Find. A Layer is a function that draws on a canvas; Form, Patch,
 * Line, Light and Burning create simple ones, and Put and Together combine them into larger ones.
 * The table of layers is built first, then the sprites from it, and the steps run only when a
 * sprite is drawn. That delay lets one item contain another by name.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Ads;

/// <summary>
/// The goods of the town's shops, drawn in layers from back to front. The lowest point of each item is in the middle of the picture's lower
/// edge. Items for shelves are up to 140 units wide; items for the counter can fill the picture.
/// </summary>
static class Wares
{
    /// <summary>
    /// The side of the square, in units, in which each item is designed. The sprites scale from it,
    /// so changing it moves and resizes all items within their pictures.
    /// </summary>
    const float Side = 260;

    /// <summary>
    /// These dark colors serve mostly as the edges of forms. Some also go under a lighter, thinner
    /// line to give it an edge, as in the pretzel and the lantern's handle.
    /// </summary>
    const string Brown = "#7d3f1e";
    const string Brass = "#5a3010";
    const string Kraft = "#6b3a20";
    const string Night = "#1c1a44";
    const string Leather = "#3a1a22";
    const string Glass = "#1d2f38";
    const string Iron = "#150c28";

    /// <summary>
    /// The names are case-sensitive keys for both Find and Put, and a name entered twice silently
    /// keeps the later entry. Coordinates start at the middle of an item's base, and y is negative
    /// upward. Order matters within a list: the basket draws its bread first, so that its body and
    /// then its rim cover the lower parts. Circles are written as arcs that end .1 beside their
    /// start, because an arc that ends where it starts draws nothing.
    /// </summary>
    static readonly Dictionary<string, Layer[]> layers = new()
    {
        // ---- Bakery ----
        ["loaf"] =
        [
            Form("M-70 0 C-84 -22 -70 -54 -40 -58 C-16 -64 16 -64 40 -58 C70 -54 84 -22 70 0 C64 10 -64 10 -70 0Z", "#f6c37a", "#c97a36", Brown),
            Line("M-48 -18 Q-40 -40 -22 -48 M-12 -18 Q-4 -40 14 -48 M24 -18 Q32 -40 50 -48", "#ffe6b8", 9),
        ],
        ["bun"] =
        [
            Form("M-48 0 C-60 -30 -34 -62 0 -62 C34 -62 60 -30 48 0 C40 9 -40 9 -48 0Z", "#f6c37a", "#c97a36", Brown),
            Line("M-22 -34 L22 -14 M22 -34 L-22 -14", "#ffeecb", 8),
        ],
        ["pretzel"] = [Line(Knot, Brown, 25), Line(Knot, "#c97a36", 18), Line(Knot, "#e0a45e", 6)],
        ["basket"] =
        [
            Put("bun", -62, -66, .74f), Put("bun", 62, -66, .74f), Put("loaf", 0, -74, .92f, -8), Put("bun", -34, -48, .78f), Put("bun", 36, -48, .78f),
            Form("M-118 -58 H118 L96 8 C94 16 -94 16 -96 8Z", "#d39a63", "#8a5436", "#5e3324"),
            Line("M-96 -50 L-80 6 M-72 -50 L-60 6 M-48 -50 L-40 6 M-24 -50 L-20 6 M0 -50 V6 M24 -50 L20 6 M48 -50 L40 6 M72 -50 L60 6 M96 -50 L80 6", "#764529", 5),
            Form("M-118 -68 H118 Q124 -68 124 -58 Q124 -48 118 -48 H-118 Q-124 -48 -124 -58 Q-124 -68 -118 -68Z", "#e8b884", "#a9693f", "#5e3324"),
        ],

        // ---- Candlemaker ----
        ["candle"] = [Burning(0, 0, 34, 84)],
        ["tall candle"] = [Burning(0, 0, 32, 118)],
        ["stub"] = [Form("M-44 -14 H44 C40 2 -40 2 -44 -14Z", "#ffd98a", "#a9661f", Brass), Burning(0, -10, 46, 36)],
        ["candles"] =
        [
            Burning(-48, 0, 50, 126), Burning(48, 0, 50, 96), Burning(0, 8, 54, 172),
            Form("M-76 -62 H76 V-34 H-76Z", "#f08a6a", "#b93f2b", "#5c1a18"),
            Form("M0 -48 C-20 -84 -66 -76 -58 -52 C-54 -36 -20 -38 0 -48 C20 -84 66 -76 58 -52 C54 -36 20 -38 0 -48Z", "#ffb08c", "#cf5038", "#5c1a18"),
            Form("M-13 -60 H13 V-36 H-13Z", "#ffc4a4", "#d8604a", "#5c1a18"),
        ],

        // ---- Lamplighters ----
        ["lantern"] =
        [
            Line("M-16 -98 a16 16 0 0 1 32 0", Brass, 11), Line("M-16 -98 a16 16 0 0 1 32 0", "#f3b64e", 6),
            Form("M-27 -74 H27 L22 -10 H-22Z", "#fff6c4", "#ffb545", Brass),
            Patch("M0 -16 C-17 -20 -12 -42 1 -62 C12 -44 17 -20 0 -16Z", "#ff9a2e", "#ffdf70"),
            Line("M-13 -74 L-10 -10 M13 -74 L10 -10", "#b8742a", 4),
            Form("M-36 -72 L-12 -96 H12 L36 -72Z", "#ffd98a", "#c07c2c", Brass),
            Form("M-30 -12 H30 L34 0 H-34Z", "#ffd98a", "#a9661f", Brass),
        ],
        ["great lantern"] = [Light(0, -76, 120), Put("lantern", 0, 0, 1.95f)],
        ["oil"] = [Bottle("#ffe08a", "#d88a24", Brass)],

        // ---- Night post and errand boy ----
        ["letter"] =
        [
            Form("M-48 -64 H48 V0 H-48Z", "#fffaf0", "#ecd3a2", Kraft), Line("M-44 -60 L0 -24 L44 -60", "#b98a55", 5),
            Patch("M0 -42 a13 13 0 1 0 .1 0Z", "#ef7a5c", "#b93f2b"),
        ],
        ["parcel"] =
        [
            Form("M-46 -66 H46 V0 H-46Z", "#efc08a", "#b97b48", Kraft), Line("M0 -64 V-2 M-44 -34 H44", "#fff0d0", 7),
            Line("M0 -66 C-10 -88 -32 -82 -24 -70 C-20 -64 -8 -64 0 -66 C10 -88 32 -82 24 -70 C20 -64 8 -64 0 -66", "#fff0d0", 6),
        ],
        ["night post"] =
        [
            Put("letter", -44, -66, 1.15f, -12), Put("letter", 44, -66, 1.15f, 11), Put("letter", -4, -80, 1.2f, -3),
            Form("M-104 -86 H104 C112 -40 104 2 92 8 H-92 C-104 2 -112 -40 -104 -86Z", "#a9744c", "#64382a", "#32181a"),
            Form("M-108 -92 H108 C110 -46 50 -36 0 -36 C-50 -36 -110 -46 -108 -92Z", "#c48a5a", "#7e4a32", "#32181a"),
            Form("M0 -54 C14 -54 18 -42 18 -34 C18 -22 10 -16 0 -16 C-10 -16 -18 -22 -18 -34 C-18 -42 -14 -54 0 -54Z", "#ffe9a0", "#e0932e", "#32181a"),
        ],
        ["errands"] = [Put("parcel", 0, 0, 1.5f), Put("parcel", -12, -100, 1.15f, -7), Put("parcel", 10, -178, .74f, 9)],
        ["boots"] =
        [
            Form("M-44 -78 H-12 V-30 C-2 -26 6 -18 6 0 H-46Z", "#c9744c", "#8a3f2e", Leather), Line("M-42 -64 H-14", "#ffd9b0", 6),
            Form("M2 -74 H34 V-28 C44 -24 52 -16 52 2 H0Z", "#d9845a", "#96482f", Leather), Line("M4 -60 H32", "#ffd9b0", 6),
        ],

        // ---- Ink maker ----
        ["ink"] = [Bottle("#a9b8ff", "#4a50b8", Night)],
        ["red ink"] = [Bottle("#ffb0b8", "#b8405c", "#3c1028")],
        ["green ink"] = [Bottle("#b6f0d0", "#2f8f70", "#0f3830")],
        ["quill"] =
        [
            Form("M6 -116 C-2 -160 30 -216 96 -240 C106 -186 84 -136 30 -112Z", "#ffffff", "#9fc4e8", Night),
            Line("M2 -84 C8 -130 40 -188 86 -230", "#6f96c4", 5), Put(Pot("#a9b8ff", "#4a50b8", Night), 0, 0, 1.7f),
        ],

        // ---- Bookbinder ----
        ["books"] =
        [
            Form("M-62 -84 H-36 V0 H-62Z", "#f0a07a", "#b5533c", Leather), Form("M-36 -96 H-12 V0 H-36Z", "#8fd0b8", "#2f7f68", Leather),
            Form("M-12 -76 H18 V0 H-12Z", "#f6cf7a", "#c0802c", Leather), Form("M22 0 L40 -86 L62 -80 L46 2Z", "#b8a0ec", "#6544b3", Leather),
            Line("M-56 -66 H-42 M-56 -16 H-42 M-30 -78 H-18 M-30 -20 H-18 M-6 -60 H12 M-6 -16 H12", "#fff0cf", 5),
        ],
        ["scroll"] =
        [
            Form("M-50 -36 H50 C62 -36 62 0 50 0 H-50 C-62 0 -62 -36 -50 -36Z", "#fff6df", "#d8b377", Kraft), Line("M46 -26 C38 -26 38 -10 46 -10", "#b98a55", 5),
            Form("M-12 -38 H8 V2 H-12Z", "#f08a6a", "#b93f2b", "#5c1a18"),
        ],
        ["last pages"] = [Tome(0, 0, 1, "#f0a07a", "#a8452f"), Tome(-8, -50, .9f, "#8fd0b8", "#2f7f68"), Tome(10, -95, .78f, "#b8a0ec", "#6544b3"), Put("stub", 0, -134)],

        // ---- Witch ----
        ["potion"] = [Flask("M-11 -92 V-68 C-52 -56 -56 -6 -22 0 H22 C56 -6 52 -56 11 -68 V-92Z", "M-41 -38 H41 C42 -16 32 -6 20 -4 H-20 C-32 -6 -42 -16 -41 -38Z", "#a8f0a0", "#3f9a5c")],
        ["tonic"] = [Flask("M-11 -96 V-66 L-42 -12 C-46 -2 -40 0 -34 0 H34 C40 0 46 -2 42 -12 L11 -66 V-96Z", "M-26 -36 H26 L38 -12 C40 -5 36 -4 32 -4 H-32 C-36 -4 -40 -5 -38 -12Z", "#ffb6dc", "#b8478c")],
        ["crystal ball"] =
        [
            Form("M-34 -16 H34 L42 0 H-42Z", "#ffd98a", "#a9661f", Brass), Form("M0 -98 a43 43 0 1 0 .1 0Z", "#efe6ff", "#7a58cc", Night),
            Line("M-24 -66 C-20 -78 -12 -84 -2 -86", "#ffffff", 7), Patch("M8 -66 l4 11 l11 4 l-11 4 l-4 11 l-4 -11 l-11 -4 l11 -4Z", "#fffbe0", "#ffe08a"),
        ],
        ["cauldron"] =
        [
            Line("M-62 -10 L-72 10 M62 -10 L72 10", Iron, 20),
            Form("M-92 -112 C-124 -56 -88 6 0 6 C88 6 124 -56 92 -112Z", "#7d6cae", "#2c2048", Iron), Line("M-84 -66 C-82 -42 -70 -26 -54 -16", "#a898d8", 9),
            Form("M-92 -142 C-112 -142 -112 -108 -92 -108 H92 C112 -108 112 -142 92 -142Z", "#9a88c8", "#4a3a70", Iron),
            Form("M-82 -136 C-70 -152 -44 -146 -30 -154 C-8 -166 10 -150 30 -154 C50 -158 74 -150 82 -136 C70 -122 -70 -122 -82 -136Z", "#c8ffa8", "#5fb95c", "#1c4a30"),
            Patch("M-34 -184 a11 11 0 1 0 .1 0Z", "#dcffc0", "#7fd070"), Patch("M22 -206 a8 8 0 1 0 .1 0Z", "#dcffc0", "#7fd070"), Patch("M44 -178 a6 6 0 1 0 .1 0Z", "#dcffc0", "#7fd070"),
        ],
    };

    /// <summary>
    /// This field must stay below the table of layers, because static fields are initialized in the
    /// order of the text and this one reads the other.
    /// </summary>
    static readonly Dictionary<string, Sprite> all = layers.ToDictionary(static ware => ware.Key, static ware => new Sprite(Side, Side, (canvas, size) =>
    {
        canvas.Scale(size.Width / Side);
        // The origin moves to (130, 246), 14 units above the lower edge, which leaves room for
        // parts that reach below zero, such as the cauldron's legs, which end at y = 10.
        canvas.Translate(Side / 2, Side - 14);
        Together(ware.Value)(canvas, 7);
    }, overhang: 64));

    /// <summary>
    /// The second half mirrors the first, with each x negated. The pretzel draws this way three
    /// times, and the widths 25 and 18 leave 3.5 of brown on each side, as much as a form shows of
    /// its edge of 7.
    /// </summary>
    const string Knot = "M-14 -4 C-60 -6 -66 -66 -30 -72 C0 -76 18 -34 34 -8 M14 -4 C60 -6 66 -66 30 -72 C0 -76 -18 -34 -34 -8";

    /// <summary>
    /// A dictionary does not accept null as a key, so null is replaced before the lookup. A name
    /// that the table lacks gives Sprite.Missing instead of an exception, so an ad with an unknown
    /// product can still be shown.
    /// </summary>
    public static Sprite Find(string? name) => all.GetValueOrDefault(name ?? "", Sprite.Missing);

    // ---- Layers ----

    /// <param name="canvas">Where to draw.</param>
    /// <param name="edge">The width of the dark edges of forms, which is the same for items of any size.</param>
    delegate void Layer(SKCanvas canvas, float edge);

    /// <summary>A shape with a vertical gradient and a dark edge.</summary>
    static Layer Form(string outline, string top, string low, string dark) => (canvas, edge) =>
    {
        // The edge is drawn first and is centered on the outline, so the fill then covers its
        // inner half: of an edge of 7, 3.5 remain visible outside the shape.
        canvas.Draw(outline, Brush.Line(Color.Hex(dark), edge));
        Patch(outline, top, low)(canvas, edge);
    };

    static Layer Patch(string outline, string top, string low) => (canvas, _) =>
    {
        // Skia returns null for an outline that it can't parse, so a typing error in a path shows
        // up as an exception when the item is drawn, not when the table is built.
        using var shape = SKPath.ParseSvgPathData(outline);
        // The gradient runs over the bounds of the path, which include the control points of
        // curves. For the loaf that is from -64 to 10, a little more than the visible shape, so
        // its end colors are not quite reached.
        canvas.DrawPath(shape, Brush.Down(shape.Bounds.Top, shape.Bounds.Bottom, Color.Hex(top), Color.Hex(low)));
    };

    /// <summary>
    /// The width ignores the edge and so scales with the item: the bun's lines of 8 are 6.24 wide
    /// in a basket at scale .78, while its dark edge stays at 7.
    /// </summary>
    static Layer Line(string way, string color, float width) => (canvas, _) => canvas.Draw(way, Brush.Line(Color.Hex(color), width));

    /// <summary>
    /// The circle is smaller than the given radius because the blur spreads it outward: for 120, a
    /// circle of 72 is blurred by 36.
    /// </summary>
    static Layer Light(float x, float y, float radius) => (canvas, _) => canvas.DrawCircle(x, y, radius * .6f, Brush.Blur(Theme.Candle.WithAlpha(.55f), radius * .3f));

    static Layer Burning(float x, float y, float width, float height) => (canvas, _) => Candles.DrawLit(canvas, x, y, width, height);

    /// <summary>Draws another item as a part of this one. The position is that of the middle of its lower edge.</summary>
    static Layer Put(string name, float x, float y, float scale = 1, float turn = 0) => Put((canvas, edge) => Together(layers[name])(canvas, edge), x, y, scale, turn);

    /// <summary>
    /// The part is scaled and turned around the middle of its base and then moved, so x and y are
    /// not affected by the scale. Dividing the edge by the scale cancels the scaling: a parcel at
    /// 1.5 gets 7 / 1.5 = 4.67, which appears as 7 again. This also holds for nested parts, since
    /// each level divides by its own scale. The scale must not be zero.
    /// </summary>
    static Layer Put(Layer thing, float x, float y, float scale, float turn = 0) => (canvas, edge) =>
    {
        canvas.Save();
        canvas.Translate(x, y);
        canvas.RotateDegrees(turn);
        canvas.Scale(scale);
        thing(canvas, edge / scale);
        // Without this, the next layer of the same item would inherit the position, turn and scale
        // of this part.
        canvas.Restore();
    };

    /// <summary>
    /// Makes one layer of several, drawn in the given order with the same edge, so that Put can
    /// move a whole group at once.
    /// </summary>
    static Layer Together(params Layer[] parts) => (canvas, edge) =>
    {
        foreach (var part in parts) part(canvas, edge);
    };

    // ---- Forms that several items use ----

    static Layer Bottle(string top, string low, string dark) => Together(Form("M-13 -58 H13 V-78 H-13Z", "#e8b884", "#a9693f", dark), Pot(top, low, dark));

    /// <summary>
    /// The pot has no cork. Bottle draws one before it, so that the neck covers the cork's lower
    /// end, while the quill uses the open pot and hides the feather's lower end behind its neck.
    /// The neck gets the top color twice and is therefore plain.
    /// </summary>
    static Layer Pot(string top, string low, string dark) => Together(
        Form("M-36 0 C-42 -4 -40 -42 -30 -50 H30 C40 -42 42 -4 36 0Z", top, low, dark),
        Form("M-20 -50 H20 V-60 H-20Z", top, top, dark),
        Patch("M-20 -34 H20 V-12 H-20Z", "#fff6df", "#ecd3a2"),
        Line("M-30 -34 V-14", "#ffffff", 4));

    /// <summary>
    /// Both outlines use the same coordinates, and the content must lie within the glass, because
    /// nothing clips it. The glass must reach above -90 to cover the lower end of the cork, as it
    /// does with -92 in the potion and -96 in the tonic.
    /// </summary>
    static Layer Flask(string glass, string content, string top, string low) => Together(
        Form("M-10 -90 H10 V-110 H-10Z", "#e8b884", "#a9693f", Glass),
        Form(glass, "#f2fbff", "#b8d4e0", Glass),
        Patch(content, top, low),
        Line("M-6 -22 a4 4 0 1 0 .1 0 M10 -14 a3 3 0 1 0 .1 0", "#ffffff", 3));

    /// <summary>A thick book that lies on its back, its pages to the right.</summary>
    static Layer Tome(float x, float y, float scale, string top, string low) => Put(Together(
        Form("M-84 -42 H96 V-8 H-84Z", "#fffaf0", "#dcbf90", Leather),
        Line("M-60 -30 H92 M-60 -20 H92", "#c9a673", 3),
        Form("M-84 -50 H104 V-40 H-84 C-94 -38 -94 -12 -84 -10 H104 V0 H-84 C-112 -2 -112 -48 -84 -50Z", top, low, Leather)), x, y, scale);
}
