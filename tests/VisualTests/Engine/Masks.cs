/*
 * Puts a large town picture and a glow inside a masked window, then moves, turns and rounds the
 * window and finally switches the mask off to reveal what it hid.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;

namespace VisualTests.Engine;

/// <summary>Masks: objects are visible only inside a window, even if it is rotated or round.</summary>
public sealed class Masks : VisualScene
{
    protected override void Build()
    {
        Heading("Masks", 760);
        Picture(Art.Sheet, 0, 0, 900, 900);
        var window = Box("Window", 0, 0, 780, 780);
        var mask = window.Add<Mask>(m => m.Radius = 60);
        var town = Picture(Town.High, 0, -600, 2000, 1920, window);
        var moon = Picture(Art.Glow, 300, 300, 500, 500, window);
        moon.Tint = Theme.Candle.WithAlpha(.4f);

        // The picture reaches 1000 units to each side and the window 390, so after the shift it
        // still spans the window's width.
        Step("move the picture", () => town.Transform.AnchoredPosition = new(220, -600));
        Step("turn the window", () => window.Transform.LocalAngle = 12);
        // A radius of 390 is half the window's side of 780, which makes the square a circle.
        Step("a round window", () => (window.Transform.LocalAngle, mask.Radius) = (0, 390));
        Step("no mask", () => mask.Enabled = false);
    }
}
