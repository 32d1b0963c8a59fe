/*
 * Paints the parts of the house as separate sprites: the night, the house itself, and the frames,
 * panes, shutters and door that are laid over it. Windows and door share their helpers: Around
 * makes the frames and Pane the glass, and both take their outline from ClipTo, so that the shapes
 * fit each other. The dark, lit and bright panes have equal sizes and can replace one another in
 * place.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.LoginReward;

/// <summary>The pictures for the daily rewards: a house with a window for each day.</summary>
static class HouseArt
{
    /// <summary>
    /// The shutters depend on these sizes: two of 98 side by side are 196 wide, just under a pane's
    /// 200.
    /// </summary>
    public const float PaneWidth = 200, PaneHeight = 226, DoorWidth = 272, DoorHeight = 318;

    /// <summary>
    /// Each radius is below half the width. The door keeps a flat piece of 272 - 2 * 124 = 24 at
    /// the top.
    /// </summary>
    const float PaneRadius = 58, DoorRadius = 124;

    /// <summary>
    /// Static fields are initialised from top to bottom, so these stand before the sprites whose
    /// drawings read them.
    /// </summary>
    static readonly Color plaster = Color.Hex("#fff0d0"), plasterLow = Color.Hex("#c99a6a");

    /// <summary>The darkness around the house, which increases towards the street. As wide as the window.</summary>
    public static readonly Sprite Night = new(1080, 1920, static (canvas, size) =>
    {
        // The four numbers are edges, not a size: the wash starts at y = 300 and ends at the
        // bottom of the picture.
        canvas.Wash(new(0, 300, size.Width, size.Height), (0, Theme.Ink.WithAlpha(0)), (.8f, Theme.Ink.WithAlpha(.72f)), (1, Theme.Ink.WithAlpha(.85f)));
        // Starts at 1640, where the wall of the house ends.
        canvas.Wash(new(0, 1640, size.Width, size.Height), (0, Theme.Night.WithAlpha(.2f)), (.2f, Theme.Night), (1, Theme.Ink));
    });

    /// <summary>The house without its windows. The title is painted on the roof.</summary>
    public static readonly Sprite House = new(1080, 1920, static (canvas, size) =>
    {
        // Everything below is in units of 1080 by 1920, whatever the size of the canvas.
        canvas.Scale(size.Width / 1080, size.Height / 1920);
        // Drawn before the wall, which covers the upper half of this shadow.
        canvas.DrawOval(540, 1640, 520, 46, Brush.Blur(Theme.Shadow.WithAlpha(.8f), 20));
        canvas.Draw("M110 540 H970 L950 1640 H130Z", Brush.Across(110, 970, Color.Hex("#c98a6a"), Color.Hex("#a8667a"), Color.Hex("#5e3a6a")));
        for (var i = 0; i < 40; i++)
        {
            // The index is the seed, so each brick keeps its place whenever the picture is drawn.
            // The order of the Next calls matters too. Bricks reach at most x = 939 and y = 1619,
            // which is inside the wall.
            var random = new Random(i);
            canvas.DrawRoundRect(150 + random.Next(740), 620 + random.Next(980), 50, 20, 8, 8, Brush.Fill(random.Next(2) == 0 ? Color.White.WithAlpha(.06f) : Theme.Ink.WithAlpha(.08f)));
        }
        // The chimney comes first, so that the roof overlaps its foot.
        Chimney(canvas);
        Roof(canvas);
        canvas.Save();
        // WaxText gets no x, so the origin is moved to the middle of the house.
        canvas.Translate(540, 0);
        canvas.WaxText("Seven warm", 432, 86, 15);
        canvas.WaxText("windows", 520, 86, 15);
        canvas.Restore();
        foreach (var x in (ReadOnlySpan<float>)[250, 830]) canvas.Lamp(x, 1650, 2.1f);
        canvas.Bush(130, 1660, 2, blooms: true);
        canvas.Bush(954, 1660, 2.1f, blooms: true);
    });

    static void Chimney(SKCanvas canvas)
    {
        canvas.DrawRoundRect(170, 286, 84, 190, 8, 8, Brush.Across(170, 254, Color.Hex("#9a5a5a"), Color.Hex("#4a2a4a")));
        canvas.DrawRoundRect(158, 276, 108, 26, 8, 8, Brush.Fill(Color.Hex("#6a3a52")));
        // The puffs rise to the right, growing and fading: radius 16, 24, 32 and opacity .28, .21,
        // .14.
        for (var i = 0; i < 3; i++) canvas.DrawCircle(212 + i * 14, 240 - i * 34, 16 + i * 8, Brush.Blur(Theme.FaintCream.WithAlpha(.28f - i * .07f), 12));
    }

    static void Roof(SKCanvas canvas)
    {
        // One path serves as shadow, surface, clip and outline, so their edges agree.
        using var roof = SKPath.ParseSvgPathData("M30 596 C160 500 330 324 500 214 C530 198 560 198 586 216 C760 341 920 500 1050 596 C800 636 280 636 30 596Z");
        canvas.Save();
        // Only the shadow is shifted down; Restore brings the origin back before the roof is
        // drawn.
        canvas.Translate(0, 22);
        canvas.DrawPath(roof, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 12));
        canvas.Restore();
        canvas.DrawPath(roof, Brush.Down(210, 620, Color.Hex("#8a68c8"), Color.Hex("#43297a")));
        canvas.Save();
        canvas.ClipPath(roof, antialias: true);
        // Odd rows shift by 38, half a tile. Starting at -1 fills the gap that this would leave on
        // the left.
        for (var row = 0; row < 8; row++)
            for (var i = -1; i < 16; i++)
                canvas.Draw(FormattableString.Invariant($"M{i * 76 + row % 2 * 38} {240 + row * 50} q38 44 76 0"), Brush.Line(Theme.Ink.WithAlpha(.26f), 6));
        // Ends the clip, which would otherwise cut off the outer half of the outline.
        canvas.Restore();
        canvas.DrawPath(roof, Brush.Line(Color.Hex("#ffcf9a").WithAlpha(.5f), 5));
    }

    // ---- Windows and the door ----

    public static readonly Sprite Frame = Around(PaneWidth, PaneHeight, PaneRadius, 14);
    /// <summary>
    /// 312 by 338: the margin of 20 is added on both sides and at the top, but not at the bottom.
    /// </summary>
    public static readonly Sprite DoorFrame = Around(DoorWidth, DoorHeight, DoorRadius, 20, isDoor: true);

    public static readonly Sprite Dark = Pane(PaneWidth, PaneHeight, PaneRadius, Color.Hex("#33204e"), Color.Hex("#533a74"));
    public static readonly Sprite DarkDoor = Pane(DoorWidth, DoorHeight, DoorRadius, Color.Hex("#33204e"), Color.Hex("#533a74"), isDoor: true);

    public static readonly Sprite Lit = Pane(PaneWidth, PaneHeight, PaneRadius, Color.Hex("#fff0a8"), Color.Hex("#ffab3a"));
    public static readonly Sprite LitDoor = Pane(DoorWidth, DoorHeight, DoorRadius, Color.Hex("#fff0a8"), Color.Hex("#ffab3a"), isDoor: true);

    /// <summary>
    /// The same colours as the lit panes, with rays added.
    /// </summary>
    public static readonly Sprite Bright = Pane(PaneWidth, PaneHeight, PaneRadius, Color.Hex("#fff0a8"), Color.Hex("#ffab3a"), hasRays: true);
    public static readonly Sprite BrightDoor = Pane(DoorWidth, DoorHeight, DoorRadius, Color.Hex("#fff0a8"), Color.Hex("#ffab3a"), hasRays: true, isDoor: true);

    /// <summary>The light that a lit window throws on the wall.</summary>
    public static readonly Sprite Glow = new(PaneWidth, PaneHeight, static (canvas, size) => canvas.Soft(SKRect.Create(size), 60, Theme.Candle, 34), overhang: 110);

    /// <summary>
    /// 10 units wider on each side than the window frame, which is 228 wide.
    /// </summary>
    public static readonly Sprite Sill = new(248, 20, static (canvas, size) => canvas.Block(SKRect.Create(size), 8, plaster, Color.Hex("#b98a5c")));

    /// <summary>A closed shutter, seen from the front.</summary>
    public static readonly Sprite Shutter = new(98, 218, static (canvas, size) =>
    {
        Leaf(canvas, size, Color.Hex("#6fb8a8"), Color.Hex("#2c6a70"));
        // The slats lie at y = 92 to 188, below the heart, which ends at 68.
        for (var i = 0; i < 5; i++) canvas.DrawLine(14, 92 + i * 24, size.Width - 14, 92 + i * 24, Brush.Line(Theme.Ink.WithAlpha(.25f), 5));
        Heart(canvas, size.Width / 2, 50, 36, Color.Hex("#ffd98a").WithAlpha(.85f));
    });

    /// <summary>An open shutter at the side of the window, seen from its edge.</summary>
    public static readonly Sprite Folded = new(24, 218, static (canvas, size) => Leaf(canvas, size, Color.Hex("#6fb8a8"), Color.Hex("#2c6a70")));

    public static readonly Sprite Door = new(DoorWidth, DoorHeight, static (canvas, size) =>
    {
        canvas.Save();
        // Keeps the square corners of the fill and the end of the middle line inside the arch.
        ClipTo(canvas, size, DoorRadius, isDoor: true);
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, Color.Hex("#c0663a"), Color.Hex("#6a2e24")));
        canvas.DrawLine(size.Width / 2, 2, size.Width / 2, size.Height, Brush.Line(Theme.Ink.WithAlpha(.35f), 5));
        // The radius is half the height of 130, which makes both ends round.
        canvas.Block(SKRect.Create(26, 30, 220, 130), 65, Color.Hex("#ffe9a0"), Color.Hex("#ffab3a"));
        Heart(canvas, size.Width / 2, 98, 90, Color.Hex("#c0663a"));
        foreach (var side in (ReadOnlySpan<int>)[-26, 26]) canvas.DrawCircle(size.Width / 2 + side, 242, 10, Brush.Fill(Theme.Gold));
        canvas.Restore();
    });

    static void Leaf(SKCanvas canvas, SKSize size, Color top, Color low)
    {
        var all = SKRect.Create(size);
        // A radius may not exceed half the width: the folded shutter, 24 wide, gets 12 and the
        // closed one 20.
        var radius = Math.Min(20, size.Width / 2);
        canvas.Block(all, radius, top, low);
        canvas.Rim(SKRect.Inflate(all, -5, -5), Math.Max(4, radius - 5), Color.White.WithAlpha(.25f), 3);
    }

    static void Heart(SKCanvas canvas, float x, float y, float size, Color color)
    {
        // Without the outline no heart is drawn, and the rest of the picture is unaffected.
        if (Content.Outline("Icons/heart") is not { } heart) return;
        canvas.Save();
        // Moves to the upper left corner of the heart's square, so that x and y are its centre.
        canvas.Translate(x - size / 2, y - size / 2);
        canvas.Scale(size / 512);
        canvas.DrawPath(heart, Brush.Fill(color));
        canvas.Restore();
    }

    /// <summary>Clips the canvas to the shape of a window, or to that of the door, which is only rounded at the top.</summary>
    static void ClipTo(SKCanvas canvas, SKSize size, float radius, bool isDoor)
    {
        // Cuts off the part of the door's outline that extends below the picture. The clip stays
        // on the canvas, so a caller that wants to draw outside it later must save and restore.
        canvas.ClipRect(SKRect.Create(size), antialias: true);
        // The door's outline is 2 * 124 taller than the door, which moves its lower round corners
        // out of sight and leaves the bottom straight.
        using var outline = new SKRoundRect(new(0, 0, size.Width, size.Height + (isDoor ? 2 * radius : 0)), radius);
        canvas.ClipRoundRect(outline, antialias: true);
    }

    static Sprite Around(float width, float height, float radius, float margin, bool isDoor = false) => new(width + 2 * margin, height + (isDoor ? 1 : 2) * margin, (canvas, size) =>
    {
        // Adding the margin to the radius keeps the frame equally wide around the curves.
        ClipTo(canvas, size, radius + margin, isDoor);
        // Fills the middle too, so the pane has to lie in front of the frame.
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, plaster, plasterLow));
    });

    static Sprite Pane(float width, float height, float radius, Color top, Color low, bool hasRays = false, bool isDoor = false) => new(width, height, (canvas, size) =>
    {
        canvas.Save();
        ClipTo(canvas, size, radius, isDoor);
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, top, low));
        if (hasRays)
        {
            // The rays start from a point slightly above the middle.
            canvas.Translate(size.Width / 2, size.Height * .44f);
            // Twelve steps of 30 degrees make a full turn. Each wedge is about 16 degrees wide,
            // which leaves gaps of about 14, and is long enough to pass the edges, where the clip
            // ends it.
            for (var i = 0; i < 12; i++)
            {
                canvas.Draw("M0 0 L-36 -260 L36 -260 Z", Brush.Fill(Color.White.WithAlpha(.42f)));
                canvas.RotateDegrees(30);
            }
        }
        // Undoes the clip together with the shift and the turns of the rays.
        canvas.Restore();
    });
}
