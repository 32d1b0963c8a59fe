using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Widgets;

/// <summary>Creates small labels that lie on other elements: badges, chips and seals. Positions are those of <see cref="Build"/>.</summary>
public static class Marks
{
    static readonly Sprite badge = BadgeOf(Color.Hex("#ff9a76"), Color.Hex("#cf4630"));

    static readonly Sprite stock = new(54, 54, static (canvas, size) =>
    {
        var r = size.Width / 2;
        canvas.DrawCircle(r, r + 4, r, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 4));
        canvas.DrawCircle(r, r, r, Brush.Down(0, 2 * r, Color.Hex("#fffaf0"), Color.Hex("#f6e2b8")));
    }, overhang: 16);

    /// <summary>The usual background of a <see cref="Chip"/>: a pill of dark glass.</summary>
    public static readonly Sprite ChipGlass = ChipOf(Color.Hex("#3a2456"), Color.Hex("#281740"));

    /// <summary>A green disc with a tick, for things that are done or collected.</summary>
    public static readonly Sprite Seal = new(100, 100, static (canvas, size) =>
    {
        canvas.Scale(size.Width / 100, size.Height / 100);
        canvas.DrawCircle(50, 54, 50, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 5));
        canvas.DrawCircle(50, 50, 50, Brush.Down(0, 100, Color.Hex("#8fdcb0"), Theme.SageLow));
        canvas.DrawCircle(50, 50, 43, Brush.Line(Color.White.WithAlpha(.5f), 4.5f));
        canvas.Draw("M30 52 L45 67 L72 34", Brush.Line(Color.White, 13));
    }, overhang: 20);

    /// <summary>Creates the background of a badge: a small disc with a pale rim.</summary>
    public static Sprite BadgeOf(Color top, Color low) => new(54, 54, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var r = size.Height / 2;
        canvas.Soft(SKRect.Create(0, 5, size.Width, size.Height), r, Theme.Shadow.WithAlpha(.6f), 5);
        canvas.Block(all, r, top, low);
        canvas.Rim(SKRect.Inflate(all, -2, -2), r - 2, Color.Hex("#fff0d8"), 4);
    }, overhang: 20);

    public static Sprite ChipOf(Color top, Color low) => new(240, 56, (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Block(all, size.Height / 2, top, low);
        canvas.Rim(SKRect.Inflate(all, -1.5f, -1.5f), size.Height / 2 - 1.5f, Color.White.WithAlpha(.16f), 3);
    });

    /// <summary>Adds a badge: a number on a red disc that asks for attention.</summary>
    public static Text Badge(this SceneObject parent, string name, float x, float y, float height = 54)
    {
        var mark = parent.Box(name, x, y, height, height).Show(badge);
        return mark.Fill("Number", height * .12f).ShowText("", height * .6f, Color.White);
    }

    /// <summary>Adds a number on a disc of paper, for an amount in stock.</summary>
    public static Text Stock(this SceneObject parent, string name, float x, float y, float height = 54)
    {
        var mark = parent.Box(name, x, y, height, height).Show(stock);
        return mark.Fill("Number", height * .08f).ShowText("", height * .62f, Theme.InkBrown);
    }

    /// <summary>Adds a few words on a pill-shaped background, with an optional icon before them.</summary>
    public static Text Chip(this SceneObject parent, string name, string words, float x, float y, float width, string? icon = null, Sprite? face = null, Color? ink = null, float height = 56)
    {
        var chip = parent.Box(name, x, y, width, height).Show(face ?? ChipGlass);
        var color = ink ?? Theme.Cream;
        if (icon is not null) chip.Icon(icon, height * .72f, 0, height * .62f, color).At(0, .5f);
        var text = chip.Fill("Words");
        (text.Transform.OffsetMin, text.Transform.OffsetMax) = (new(icon is null ? height * .4f : height * 1.12f, 0), new(-height * .4f, 0));
        return text.ShowText(words, height * .55f, color);
    }

    /// <summary>Adds a chip with an hourglass, for the time left.</summary>
    public static Text Countdown(this SceneObject parent, string name, float x, float y, float width = 240) => parent.Chip(name, "", x, y, width, "hourglass");
}
