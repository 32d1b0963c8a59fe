/*
 * Draws the pictures of the spellbook with vector commands, without image files. Each sprite names
 * its size and a function that paints it from back to front, so shadows and glows come first and
 * later shapes cover them. Some functions scale a fixed design size to the size they are given,
 * while others work with the given size directly and keep their margins and line widths. Sprites
 * with a soft shadow or glow also pass an overhang, as these run past the bounds.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Spellbook;

/// <summary>The pictures of the spellbook and of its pocket edition.</summary>
static class BookArt
{
    /// <summary>
    /// The leather colours and the edge colour are shared by the open book and the pocket edition,
    /// so a change here affects both.
    /// </summary>
    static readonly Color leather = Color.Hex("#8a4a9c");
    static readonly Color leatherLow = Color.Hex("#3f1f52");
    static readonly Color edge = Color.Hex("#c9a878");
    static readonly Color leaf = Color.Hex("#fff6df");

    public static readonly Sprite Title = new(640, 140, static (canvas, size) =>
    {
        // Scales both axes by the width alone, so the letters keep their proportions. The
        // translation then puts x = 0 in the middle of the 640 units.
        canvas.Scale(size.Width / 640);
        canvas.Translate(320, 0);
        canvas.WaxText("Spellbook", 100, 108, 14);
    }, overhang: 16);

    /// <summary>The wooden table, as wide as the window and brightest around the book.</summary>
    public static readonly Sprite Table = new(1080, 1920, static (canvas, size) =>
    {
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#2a1430")), (1, Color.Hex("#5a2f2c")));
        // The joints between the boards are 230 units apart whatever the height, so a taller table
        // gets more boards, not wider ones. At 1920 there are eight, from 100 to 1710.
        for (var y = 100f; y < size.Height; y += 230)
        {
            canvas.DrawLine(0, y, size.Width, y, Brush.Line(Color.Hex("#170a1a").WithAlpha(.5f), 7));
            // A faint light line just below the dark joint makes the next board's edge look
            // raised.
            canvas.DrawLine(0, y + 6, size.Width, y + 6, Brush.Line(Color.Hex("#ffcf9a").WithAlpha(.07f), 3));
        }
        canvas.Shine(size.Width / 2, size.Height * .42f, 1050, Color.Hex("#ffa04a"), .5f);
    });

    /// <summary>The open book, seen from above.</summary>
    public static readonly Sprite Open = new(1052, 1250, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 1052, size.Height / 1250);
        canvas.Soft(new(0, 10, 1052, 1260), 34, Theme.Shadow.WithAlpha(.85f), 26);
        canvas.Block(new(0, 0, 1052, 1250), 34, leather, leatherLow);
        canvas.Rim(new(10, 10, 1042, 1240), 26, Theme.Rim.WithAlpha(.8f), 4);
        // Stacks four sheets, each 3 units narrower on both sides than the one before: x runs 20,
        // 23, 26, 29 while the width shrinks from 1012 to 994. In alternating colours, the strips
        // left uncovered look like the edges of many pages.
        for (var i = 0; i < 4; i++)
            canvas.DrawRoundRect(20 + i * 3, 16 + i * 2, 1012 - i * 6, 1206 - i * 3, 14, 14, Brush.Fill(i % 2 == 0 ? edge : Color.Hex("#f0dcb2")));

        // The paths below have the spine at x = 540; the shift brings it to 526, the middle of the
        // 1052 units.
        canvas.Translate(-14, -296);
        canvas.Draw("M46 330 C200 300 430 300 540 344 V1504 C430 1464 200 1464 46 1496Z", Brush.Across(46, 540, leaf, Color.Hex("#fbe8c0"), Color.Hex("#c99f6c")));
        // Mirrors the left page at the spine. The gradient is reversed as well, so both pages are
        // darkest where they meet.
        canvas.Draw("M1034 330 C880 300 650 300 540 344 V1504 C650 1464 880 1464 1034 1496Z", Brush.Across(540, 1034, Color.Hex("#c99f6c"), Color.Hex("#fdedc8"), leaf));
        canvas.DrawLine(540, 346, 540, 1502, Brush.Line(Color.Hex("#6b3f22").WithAlpha(.5f), 4));
        // Frames each page's text area, 50 units away from the spine on either side: the left one
        // ends at 490, the right one starts at 590.
        foreach (var x in (ReadOnlySpan<float>)[82, 590]) canvas.Rim(SKRect.Create(x, 372, 408, 1078), 26, Color.Hex("#b98742").WithAlpha(.45f), 4);
    }, overhang: 90);

    /// <summary>The golden border of a page on which all words were found.</summary>
    public static readonly Sprite GoldRim = new(1058, 1256, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Halo(all, 36, Theme.Candle.WithAlpha(.9f), 26);
        canvas.Rim(SKRect.Inflate(all, -8, -8), 30, Theme.GoldLow, 16);
        // A narrow bright line over the wide dark one makes the rim look rounded.
        canvas.Rim(SKRect.Inflate(all, -6, -6), 32, Theme.GoldTop, 5);
    }, overhang: 90);

    /// <summary>The pocket edition: a single page in violet leather.</summary>
    public static readonly Sprite Pocket = new(952, 1180, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 18, size.Width, size.Height), 44, Theme.Shadow.WithAlpha(.85f), 26);
        canvas.Block(all, 44, leather, leatherLow);
        canvas.Rim(SKRect.Inflate(all, -9, -9), 36, Theme.Rim.WithAlpha(.8f), 4);
        canvas.DrawRoundRect(SKRect.Create(30, 34, size.Width - 60, size.Height - 60), 26, 26, Brush.Fill(edge));
        // The page ends 8 units above the edge-coloured shape beneath it, at 1146 against 1154,
        // which shows as the thickness of the paper. PocketFade repeats the lower colour, so
        // change both together or the fade will stand out.
        canvas.Block(SKRect.Create(30, 28, size.Width - 60, size.Height - 62), 26, Color.Hex("#fff8e6"), Color.Hex("#f3e0b8"));
    }, overhang: 100);

    /// <summary>Fades out the lower end of a list that can be scrolled.</summary>
    public static readonly Sprite PocketFade = new(884, 172, static (canvas, size) =>
        canvas.DrawRoundRect(SKRect.Create(size), 26, 26, Brush.Down(0, size.Height * .87f, Color.Hex("#f3e0b8").WithAlpha(0), Color.Hex("#f3e0b8"))));

    public static readonly Sprite Bookmark = new(58, 146, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 58, size.Height / 146);
        // The shadow has the ribbon's notched shape but reaches 6 units lower, past the design
        // height of 146, which the overhang leaves room for.
        canvas.Draw("M0 6 H58 V152 L29 122 L0 152Z", Brush.Blur(Theme.Shadow.WithAlpha(.5f), 6));
        canvas.Draw("M2 0 H56 V146 L29 118 L2 146Z", Brush.Down(0, 66, Color.Hex("#7c2418"), Theme.Ember));
    }, overhang: 20);

    /// <summary>The ring before a word that was not found yet. White, so that it can be tinted.</summary>
    public static readonly Sprite Ring = new(56, 56, static (canvas, size) => canvas.DrawCircle(size.Width / 2, size.Height / 2, size.Width * .44f, Brush.Line(Color.White, 5)));

    /// <summary>The background of a word that was just found.</summary>
    public static readonly Sprite WetInk = new(380, 112, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(all, 30, Theme.Candle.WithAlpha(.8f), 16);
        canvas.Block(all, 30, Color.Hex("#ffe9a3"), Color.Hex("#fdb546"));
    }, overhang: 50);
}
