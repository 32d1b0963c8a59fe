using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>The sprites that all screens share. They are drawn by code, so that they are sharp in every size.</summary>
public static class Art
{
    /// <summary>The height of a tile's edge, which is visible below its face.</summary>
    public const float TileDepth = 8;

    // ---- Tiles ----

    /// <summary>A letter tile of parchment.</summary>
    public static readonly Sprite Tile = LetterTile(Theme.Parchment, Theme.ParchmentLow, Theme.ParchmentEdge);

    /// <summary>A selected tile, with a golden glow.</summary>
    public static readonly Sprite LitTile = LetterTile(Color.Hex("#ffe9a3"), Color.Hex("#fdb546"), Color.Hex("#b45f16"), Theme.Candle.WithAlpha(.78f));

    /// <summary>A tile with a special item on it.</summary>
    public static readonly Sprite CharmTile = LetterTile(Color.Hex("#bfeee2"), Color.Hex("#5fb3ab"), Color.Hex("#2b5d63"));

    /// <summary>A gem in shades of white, to be tinted with the colour of its item.</summary>
    public static readonly Sprite Gem = new(100, 100, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        Facet(.95f, 28, 14, 50, 14, 33, 38);
        Facet(.8f, 50, 14, 72, 14, 67, 38);
        Facet(.62f, 28, 14, 33, 38, 6, 38);
        Facet(1, 50, 14, 67, 38, 33, 38);
        Facet(.55f, 72, 14, 94, 38, 67, 38);
        Facet(.75f, 6, 38, 33, 38, 50, 90);
        Facet(.6f, 33, 38, 67, 38, 50, 90);
        Facet(.4f, 67, 38, 94, 38, 50, 90);

        void Facet(float light, float ax, float ay, float bx, float by, float cx, float cy)
        {
            using var facet = Shape((ax, ay), (bx, by), (cx, cy));
            canvas.DrawPath(facet, Brush.Fill(Color.White.WithAlpha(light)));
        }
    });

    /// <summary>Creates a letter tile in these colours, with a glow around it unless that is null.</summary>
    public static Sprite LetterTile(Color top, Color low, Color edge, Color? glow = null) => new(129, 137, (canvas, size) =>
    {
        var (w, h) = (size.Width, size.Height - TileDepth);
        const float r = Theme.TileRadius;
        if (glow is { } light) canvas.Soft(new(-4, -2, w + 4, h + 6), r + 4, light, 15);
        canvas.Soft(new(0, 11, w, h + 11), r, Theme.Shadow.WithAlpha(.66f), 5);
        canvas.Block(new(0, TileDepth, w, h + TileDepth), r, edge, edge);
        canvas.Block(new(0, 0, w, h), r, top, low);
        canvas.Rim(new(3, 3, w - 3, h - 3), r - 3, Color.White.WithAlpha(.47f), 3);
    }, overhang: glow is null ? 26 : 46);

    /// <summary>The walnut tray in which the tiles lie.</summary>
    public static readonly Sprite Tray = new(1024, 1013, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(Moved(all, 6), 44, Theme.Shadow.WithAlpha(.75f), 16);
        canvas.Block(all, 44, Color.Hex("#6a3f2c"), Color.Hex("#3f2219"));
        canvas.Rim(Inner(all, 2), 42, Color.Hex("#c98d5a").WithAlpha(.35f), 2);
        canvas.Block(Inner(all, 14), 34, Color.Hex("#2a1526"), Color.Hex("#3a2030"));
    }, overhang: 56);

    /// <summary>A shadow at the tray's upper edge, into which tiles disappear when the board scrolls.</summary>
    public static readonly Sprite TrayShade = new(1000, 14, (canvas, size) =>
    {
        var dark = Color.Hex("#2a1526");
        canvas.DrawRect(SKRect.Create(size), Brush.Down(size.Height * .8f, size.Height, dark, dark.WithAlpha(0)));
    });

    // ---- Panels ----

    /// <summary>A panel of dark glass with a thin golden rim, for elements that lie directly on the background.</summary>
    public static readonly Sprite Plaque = Glass(52);

    public static Sprite Glass(float radius) => new(254, 88, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = Math.Min(radius, Math.Min(size.Width, size.Height) / 2);
        canvas.Soft(Moved(all, 6), r, Theme.Shadow.WithAlpha(.6f), 8);
        canvas.Block(all, r, Theme.GlassTop, Theme.GlassLow);
        canvas.Rim(Inner(all, 2), r - 2, Theme.Rim.WithAlpha(.75f), 3);
    }, overhang: 32);

    /// <summary>A sheet of parchment for dialogs.</summary>
    public static readonly Sprite Sheet = Paper(Theme.PanelRadius);

    /// <summary>A small sheet of parchment, for tooltips.</summary>
    public static readonly Sprite Note = Paper(36);

    /// <summary>The caret at the lower edge of a <see cref="Note"/>, which points down at the explained object.</summary>
    public static readonly Sprite NoteTip = new(68, 45, (canvas, size) =>
    {
        using var outline = new SKPathBuilder();
        outline.MoveTo(0, 0); outline.LineTo(size.Width, 0); outline.LineTo(size.Width / 2, size.Height); outline.Close();
        using var path = outline.Detach();
        canvas.Save();
        canvas.Translate(0, 7);
        canvas.DrawPath(path, Brush.Fill(Color.Hex("#8a5f34")));
        canvas.Restore();
        canvas.DrawPath(path, Brush.Fill(Color.Hex("#f0dcb2")));
    }, overhang: 8);

    static Sprite Paper(float r) => new(900, 1100, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(Moved(all, 18), r, Theme.Shadow.WithAlpha(.75f), 22);
        canvas.Block(Moved(all, 9), r, Theme.ParchmentEdge, Color.Hex("#8a5f34"));
        canvas.Block(all, r, Color.Hex("#fff8e6"), Color.Hex("#f0dcb2"));
        canvas.Rim(Inner(all, 4), r - 4, Color.White.WithAlpha(.6f), 4);
        canvas.Rim(Inner(all, 20), r - 18, Color.Hex("#c79a5b").WithAlpha(.55f), 2.5f);
    }, overhang: 80);

    /// <summary>A dark area with soft edges, which keeps text in front of it readable on any screen.</summary>
    public static readonly Sprite SoftNight = new(600, 130, (canvas, size) =>
    {
        var all = Inner(SKRect.Create(size), 30);
        canvas.Soft(all, all.Height / 2, Theme.Ink.WithAlpha(.92f), 14);
    }, overhang: 30);

    /// <summary>The length of the ribbon's pointed ends, as a share of its height.</summary>
    public const float RibbonPoint = .45f;

    /// <summary>A ribbon of parchment with pointed ends, for the word being spelled and for titles.</summary>
    public static readonly Sprite Ribbon = new(940, 112, (canvas, size) =>
    {
        var (w, h) = (size.Width, size.Height);
        var point = h * RibbonPoint;
        using var path = Shape((point, 0), (w - point, 0), (w, h / 2), (w - point, h), (point, h), (0, h / 2));
        canvas.Save();
        canvas.Translate(0, 8);
        canvas.DrawPath(path, Brush.Blur(Theme.Shadow.WithAlpha(.66f), 9));
        canvas.Restore();
        canvas.DrawPath(path, Brush.Down(0, h, Color.Hex("#fff4d8"), Color.Hex("#e9cd97")));
        canvas.DrawPath(path, Brush.Line(Color.Hex("#b98742"), 4));
    }, overhang: 34);

    /// <summary>A title band of violet cloth with folded ends, which lies over the upper edge of a sheet.</summary>
    public static readonly Sprite Banner = Cloth(Color.Hex("#9a73de"), Color.Hex("#5a37a4"));

    public static Sprite Cloth(Color top, Color low) => new(620, 104, (canvas, size) =>
    {
        var (w, h) = (size.Width, size.Height);
        var dark = Color.Lerp(low, Color.Hex("#1a0d2e"), .45f);
        foreach (var (end, side) in new[] { (0f, -1), (w, 1) })
        {
            using var tail = Shape((end - side * 34, 26), (end + side * 58, 26), (end + side * 30, 26 + h / 2), (end + side * 58, 26 + h), (end - side * 34, 26 + h));
            canvas.DrawPath(tail, Brush.Down(0, h + 26, Color.Lerp(top, dark, .6f), dark));
            using var fold = Shape((end - side * 34, h), (end, h), (end - side * 34, h + 26));
            canvas.DrawPath(fold, Brush.Fill(Color.Lerp(dark, Theme.Ink, .4f)));
        }
        var cloth = SKRect.Create(size);
        canvas.Soft(Moved(cloth, 8), 16, Theme.Shadow.WithAlpha(.6f), 9);
        canvas.Block(cloth, 16, top, low);
        canvas.Rim(Inner(cloth, 9), 9, Color.Hex("#ffd98a").WithAlpha(.75f), 3);
    }, overhang: 70);

    // ---- Buttons ----

    /// <summary>The main button of a screen.</summary>
    public static readonly Sprite GoldButton = Button(Theme.GoldTop, Theme.GoldLow, Theme.GoldEdge, Theme.Candle.WithAlpha(.5f));
    public static readonly Sprite SageButton = Button(Color.Hex("#8fdcb0"), Color.Hex("#3f9a74"), Color.Hex("#1d5c47"));
    public static readonly Sprite VioletButton = Button(Color.Hex("#a98be8"), Color.Hex("#6544b3"), Color.Hex("#3a2470"));
    public static readonly Sprite EmberButton = Button(Theme.EmberTop, Color.Hex("#cf5038"), Color.Hex("#7c2418"));
    public static readonly Sprite DimButton = Button(Theme.Dim, Theme.DimLow, Color.Hex("#241a35"));

    /// <summary>The button for the alternative to the main button.</summary>
    public static readonly Sprite PaperButton = Button(Color.Hex("#fffaea"), Color.Hex("#ecd6a6"), Theme.ParchmentEdge);

    /// <summary>Creates a thick button in these colours. The lowest tenth of its height is the edge below its face.</summary>
    public static Sprite Button(Color top, Color low, Color edge, Color? glow = null) => new(372, 146, (canvas, size) =>
    {
        var depth = size.Height * ButtonDepth;
        var face = new SKRect(0, 0, size.Width, size.Height - depth);
        var r = Math.Min(Theme.ButtonRadius, face.Height / 2);
        canvas.Soft(Moved(face, depth + 6), r, Theme.Shadow.WithAlpha(.5f), 8);
        if (glow is { } light) canvas.Soft(Moved(face, depth), r, light, 18);
        canvas.Block(Moved(face, depth), r, edge, edge);
        canvas.Block(face, r, top, low);
        canvas.Rim(new(6, 5, face.Right - 6, face.Bottom - 6), r - 5, Color.White.WithAlpha(.5f), 4);

        using var inside = new SKRoundRect(new(8, 7, face.Right - 8, face.Bottom - 8), r - 7);
        canvas.Save();
        canvas.ClipRoundRect(inside, antialias: true);
        canvas.Block(new(0, face.Height * -.1f, face.Right, face.Height * .42f), r, Color.White.WithAlpha(.16f), Color.White.WithAlpha(.16f));
        canvas.Restore();
    }, overhang: 66);

    /// <summary>The height of the edge below a button's face, as a share of the button's height.</summary>
    public const float ButtonDepth = .1f;

    /// <summary>Creates a round button of coloured glass, for power-ups and small actions.</summary>
    public static Sprite Round(Color top, Color low) => new(152, 158, (canvas, size) =>
    {
        var r = size.Width / 2;
        canvas.DrawCircle(r, r * 1.18f, r, Brush.Blur(Theme.Shadow.WithAlpha(.7f), 9));
        canvas.DrawCircle(r, r * 1.08f, r, Brush.Fill(Color.Lerp(low, Color.Hex("#1d1030"), .65f)));
        canvas.DrawCircle(r, r, r, Brush.Down(0, 2 * r, top, low));
        canvas.DrawCircle(r, r, r * .92f, Brush.Line(Color.White.WithAlpha(.3f), Math.Max(2.5f, r * .05f)));

        using var inside = new SKRoundRect(SKRect.Create(r * .12f, r * .12f, r * 1.76f, r * 1.76f), r * .88f);
        canvas.Save();
        canvas.ClipRoundRect(inside, antialias: true);
        canvas.DrawOval(r, r * .38f, r * 1.1f, r * .62f, Brush.Fill(Color.White.WithAlpha(.13f)));
        canvas.Restore();
    }, overhang: 42);

    /// <summary>The face of back buttons.</summary>
    public static readonly Sprite DuskRound = Round(Color.Hex("#7d5cb8"), Color.Hex("#41286e"));

    /// <summary>The pale disc behind a medal on a sheet's upper edge.</summary>
    public static readonly Sprite MedalSeat = new(192, 192, (canvas, size) => canvas.DrawCircle(size.Width / 2, size.Height / 2, size.Width / 2, Brush.Fill(Color.Hex("#f7e8c6"))));

    /// <summary>The cross on close buttons.</summary>
    public static readonly Sprite Cross = new(88, 88, (canvas, size) =>
    {
        var (middle, reach) = (size.Width / 2, size.Width * .17f);
        var line = Brush.Line(Color.Hex("#fff3ea"), size.Width * .12f);
        canvas.DrawLine(middle - reach, middle - reach, middle + reach, middle + reach, line);
        canvas.DrawLine(middle - reach, middle + reach, middle + reach, middle - reach, line);
    });

    // ---- Input controls ----

    /// <summary>The background of text fields, dropdowns and checkboxes: a sunken strip of paper.</summary>
    public static readonly Sprite Field = new(620, 104, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = Math.Min(Theme.FieldRadius, size.Height / 2);
        canvas.Block(Moved(all, 3), r, Color.White.WithAlpha(.5f), Color.White.WithAlpha(.5f));
        canvas.Block(all, r, Color.Hex("#f2dfb4"), Color.Hex("#fdf2d4"));
        canvas.Hollow(all, r, Color.Hex("#6b4320").WithAlpha(.6f), 6, down: 5);
        canvas.Rim(Inner(all, 1.5f), r - 1.5f, Color.Hex("#a97c4a").WithAlpha(.8f), 3);
    }, overhang: 6);

    /// <summary>The glow around a text field that has the focus.</summary>
    public static readonly Sprite FieldLight = new(620, 104, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = Math.Min(Theme.FieldRadius, size.Height / 2);
        canvas.Halo(all, r, Theme.Candle.WithAlpha(.75f), 12);
        canvas.Rim(Inner(all, 2), r - 2, Theme.GoldLow, 5);
    }, overhang: 40);

    /// <summary>The groove of a switch, or of a row of tabs.</summary>
    public static readonly Sprite SwitchGroove = new(136, 76, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = size.Height / 2;
        canvas.Block(Moved(all, 3), r, Color.White.WithAlpha(.22f), Color.White.WithAlpha(.22f));
        canvas.Block(all, r, Color.Hex("#3a2552"), Color.Hex("#54396f"));
        canvas.Hollow(all, r, Theme.Shadow.WithAlpha(.8f), 7, down: 6);
        canvas.Rim(Inner(all, 1.5f), r - 1.5f, Theme.Rim.WithAlpha(.55f), 3);
    }, overhang: 6);

    /// <summary>The golden fill of a switch that is on.</summary>
    public static readonly Sprite SwitchLight = new(136, 76, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = size.Height / 2;
        canvas.Halo(all, r, Theme.Candle.WithAlpha(.55f), 11);
        canvas.Block(all, r, Theme.GoldLow, Theme.GoldTop);
        canvas.Hollow(all, r, Theme.GoldEdge.WithAlpha(.7f), 6, down: 4);
        canvas.Rim(Inner(all, 1.5f), r - 1.5f, Theme.GoldEdge.WithAlpha(.7f), 3);
    }, overhang: 40);

    /// <summary>The sliding knob of a switch.</summary>
    public static readonly Sprite Knob = new(62, 62, (canvas, size) =>
    {
        var r = size.Width / 2;
        canvas.DrawCircle(r, r + 6, r, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 5));
        canvas.DrawCircle(r, r + 3, r, Brush.Fill(Theme.ParchmentEdge));
        canvas.DrawCircle(r, r, r, Brush.Down(0, 2 * r, Theme.Parchment, Theme.ParchmentLow));
        canvas.DrawCircle(r, r, r - 3, Brush.Line(Color.White.WithAlpha(.7f), 3));
    }, overhang: 20);

    /// <summary>The background of the selected tab.</summary>
    public static readonly Sprite Tab = new(260, 76, (canvas, size) =>
    {
        var face = new SKRect(0, 0, size.Width, size.Height - 5);
        var r = face.Height / 2;
        canvas.Soft(Moved(face, 8), r, Theme.Shadow.WithAlpha(.55f), 6);
        canvas.Block(Moved(face, 5), r, Theme.GoldEdge, Theme.GoldEdge);
        canvas.Block(face, r, Theme.GoldTop, Theme.GoldLow);
        canvas.Rim(Inner(face, 3), r - 3, Color.White.WithAlpha(.5f), 3);
    }, overhang: 24);

    /// <summary>The tick of a checkbox.</summary>
    public static readonly Sprite Tick = new(76, 76, (canvas, size) =>
    {
        var (w, h) = (size.Width, size.Height);
        using var hook = new SKPathBuilder();
        hook.MoveTo(w * .22f, h * .5f); hook.LineTo(w * .44f, h * .72f); hook.LineTo(w * .86f, h * .14f);
        using var path = hook.Detach();
        canvas.DrawPath(path, Brush.Line(Theme.Parchment, h * .25f));
        canvas.DrawPath(path, Brush.Line(Theme.SageLow, h * .16f));
    }, overhang: 12);

    /// <summary>A small sheet that lies on top of others, such as the list of an open dropdown.</summary>
    public static readonly Sprite Leaf = new(620, 400, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        const float r = Theme.FieldRadius;
        canvas.Soft(Moved(all, 12), r, Theme.Shadow.WithAlpha(.7f), 16);
        canvas.Block(Moved(all, 5), r, Theme.ParchmentEdge, Theme.ParchmentEdge);
        canvas.Block(all, r, Color.Hex("#fff8e6"), Color.Hex("#f3e2bc"));
        canvas.Rim(Inner(all, 2), r - 2, Color.White.WithAlpha(.7f), 3);
    }, overhang: 56);

    /// <summary>The sunken background of a list. <see cref="HollowEdge"/> is drawn above the list's rows, as the shadow of its edge.</summary>
    public static readonly Sprite Hollow = new(800, 1000, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Block(Moved(all, 3), Theme.FieldRadius, Color.White.WithAlpha(.5f), Color.White.WithAlpha(.5f));
        canvas.Block(all, Theme.FieldRadius, Color.Hex("#d9b987"), Color.Hex("#d3b07c"));
    }, overhang: 6);

    public static readonly Sprite HollowEdge = new(800, 1000, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Hollow(all, Theme.FieldRadius, Color.Hex("#4b2a12").WithAlpha(.7f), 10, down: 8);
        canvas.Rim(Inner(all, 1.5f), Theme.FieldRadius - 1.5f, Color.Hex("#8f6336"), 3);
    }, overhang: 6);

    /// <summary>A strip of paper in a list.</summary>
    public static readonly Sprite Strip = new(770, 128, (canvas, size) =>
    {
        var face = new SKRect(0, 0, size.Width, size.Height - 5);
        const float r = 22;
        canvas.Soft(Moved(face, 9), r, Color.Hex("#4b2a12").WithAlpha(.45f), 5);
        canvas.Block(Moved(face, 5), r, Theme.ParchmentEdge, Theme.ParchmentEdge);
        canvas.Block(face, r, Theme.Parchment, Color.Hex("#f5e4bd"));
        canvas.Rim(Inner(face, 2), r - 2, Color.White.WithAlpha(.6f), 3);
    }, overhang: 24);

    /// <summary>The background of the selected option of a dropdown.</summary>
    public static readonly Sprite Option = new(580, 88, (canvas, size) =>
    {
        var all = SKRect.Inflate(SKRect.Create(size), 0, -4);
        canvas.Block(all, 20, Color.Hex("#ffdf92"), Color.Hex("#fbc765"));
        canvas.Rim(Inner(all, 1.5f), 18.5f, Theme.GoldLow.WithAlpha(.6f), 3);
    });

    /// <summary>The groove of a scroll bar, and its handle.</summary>
    public static readonly Sprite BarGroove = new(14, 400, (canvas, size) =>
        canvas.Block(SKRect.Create(size), Math.Min(size.Width, size.Height) / 2, Theme.InkBrown.WithAlpha(.2f), Theme.InkBrown.WithAlpha(.2f)));

    public static readonly Sprite BarHandle = new(14, 120, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = Math.Min(size.Width, size.Height) / 2;
        canvas.Block(all, r, Theme.GoldLow, Color.Hex("#c9741c"));
        canvas.Rim(Inner(all, 1), r - 1, Theme.GoldEdge.WithAlpha(.6f), 2);
    });

    // ---- Small things ----

    /// <summary>The arrow of back buttons. It is white, to be tinted.</summary>
    public static readonly Sprite Back = new(60, 60, (canvas, size) =>
    {
        var (w, h) = (size.Width, size.Height);
        using var hook = new SKPathBuilder();
        hook.MoveTo(w * .66f, h * .12f); hook.LineTo(w * .24f, h / 2); hook.LineTo(w * .66f, h * .88f);
        using var path = hook.Detach();
        canvas.DrawPath(path, Brush.Line(Color.White, h * .2f));
    }, overhang: 4);

    /// <summary>A soft round light. It is white, to be tinted.</summary>
    public static readonly Sprite Glow = new(200, 200, (canvas, size) =>
        canvas.DrawRect(SKRect.Create(size), Brush.Glow(size.Width / 2, size.Height / 2, size.Width / 2, Color.White))) { LargestSide = 256 };

    /// <summary>A glowing spark, as of a fire or a firefly.</summary>
    public static readonly Sprite Spark = new(60, 60, static (canvas, size) =>
    {
        var r = size.Width / 2;
        using var light = SKShader.CreateRadialGradient(new(r, r), r,
            [Theme.Candle.WithAlpha(.6f), Theme.Candle.WithAlpha(.25f), Theme.Candle.WithAlpha(.07f), Theme.Candle.WithAlpha(0)], [0, .32f, .65f, 1], SKShaderTileMode.Clamp);
        canvas.DrawRect(SKRect.Create(size), Brush.Shade(light));
        canvas.DrawCircle(r, r, r * .12f, Brush.Fill(Color.Hex("#fff4cf")));
    });

    /// <summary>The groove of a progress bar, and its fill.</summary>
    public static readonly Sprite Groove = new(538, 28, (canvas, size) => canvas.Block(SKRect.Create(size), size.Height / 2, Theme.Well, Theme.Well));

    public static readonly Sprite GrooveFill = new(538, 28, (canvas, size) =>
    {
        canvas.Block(SKRect.Create(size), size.Height / 2, Theme.GoldTop, Color.Hex("#f09a33"));
        canvas.Block(new(6, 4, size.Width - 6, 4 + size.Height * .28f), size.Height * .14f, Color.Hex("#fffbe6").WithAlpha(.5f), Color.Hex("#fffbe6").WithAlpha(.5f));
    });

    /// <summary>The green background of a short label, such as the points of a word.</summary>
    public static readonly Sprite Pill = new(148, 68, (canvas, size) => canvas.Block(SKRect.Create(size), size.Height / 2, Theme.Sage, Theme.SageLow));

    /// <summary>The background of a small number: a pale disc.</summary>
    public static readonly Sprite Badge = new(54, 54, (canvas, size) => canvas.Block(SKRect.Create(size), size.Height / 2, Color.Hex("#fff6df"), Theme.Cream));

    internal static SKPath Shape(params ReadOnlySpan<(float X, float Y)> corners)
    {
        using var outline = new SKPathBuilder();
        outline.MoveTo(corners[0].X, corners[0].Y);
        foreach (var (x, y) in corners[1..]) outline.LineTo(x, y);
        outline.Close();
        return outline.Detach();
    }

    static SKRect Moved(SKRect area, float down) { area.Offset(0, down); return area; }

    static SKRect Inner(SKRect area, float by) { area.Inflate(-by, -by); return area; }
}
