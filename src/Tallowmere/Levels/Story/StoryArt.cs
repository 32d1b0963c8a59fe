/*
 * Holds sprites that the other story classes place: StoryCast puts the lamp beside the
 * lamplighter, and StoryPlaces sets the flask and book on the witch's shelf.
 */
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>Pictures that only stories use.</summary>
static class StoryArt
{
    public static readonly Sprite Flask = Things.Prop("flask", "#b6f5e2", "#3aa597"), Book = Things.Prop("book", "#ffe0c0", "#c0603f");

    /// <summary>The lamp that Ottilie carries about, on its pole.</summary>
    public static readonly Sprite Lamp = new(70, 960, static (canvas, size) =>
    {
        var (middle, wood, iron) = (size.Width / 2, Color.Hex("#b8794a"), Color.Hex("#2b1a3c"));
        // The pole runs from 120 to the lower edge, and comes first so that the lantern is painted
        // over it.
        canvas.DrawRoundRect(middle - 9, 120, 18, size.Height - 120, 8, 8, Brush.Across(middle - 9, middle + 9, wood, Color.Hex("#5e3324")));
        // Moves the origin before scaling, so that 270 stays unscaled. The roof's tip at -156 then
        // lands at 270 - 156 * 1.72, about 1.7 below the upper edge.
        canvas.Translate(middle, 270);
        canvas.Scale(1.72f);
        canvas.DrawRoundRect(-4, -100, 8, 100, 3, 3, Brush.Across(-4, 4, Color.Hex("#5d4473"), Color.Hex("#21132f")));
        canvas.DrawRoundRect(-11, -8, 22, 9, 4, 4, Brush.Fill(iron));
        canvas.Draw("M-15 -104 L-11 -136 L11 -136 L15 -104Z", Brush.Down(-136, -104, Color.Hex("#fff1b0"), Color.Hex("#ffb03e")));
        canvas.Draw("M-18 -134 L0 -156 L18 -134Z", Brush.Fill(iron));
        canvas.DrawRoundRect(-17, -106, 34, 7, 3, 3, Brush.Fill(iron));
        canvas.DrawLine(0, -134, 0, -106, Brush.Line(iron.WithAlpha(.5f), 2.5f));
    }, overhang: 4);
}
