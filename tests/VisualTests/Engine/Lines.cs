/*
 * Draws three lines over a tray and changes their points step by step: a wide faint glow, a
 * narrower gold path above it, and a dot. Path and glow receive the same points, so each change to
 * one must be made to the other.
 */
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Engine;

/// <summary>Lines with round joins: the path of a word, drawn by the finger.</summary>
public sealed class Lines : VisualScene
{
    protected override void Build()
    {
        Heading("Lines", 760);
        Picture(Art.Tray, 0, -130, 1024, 1013);
        var glow = Path(70, Theme.Candle.WithAlpha(.35f));
        var path = Path(34, Theme.Gold);
        var dots = Path(50, Theme.Ember);

        Step("one point is a dot", () => dots.Set(new Vector2(-390, 300)));
        Step("draw on", () =>
        {
            Vector2[] way = [new(-390, 300), new(-140, 300), new(0, 160), new(140, 300), new(390, 300), new(390, 0), new(120, -120), new(390, -390), new(0, -250), new(-390, -390)];
            path.Set(way);
            glow.Set(way);
        });
        Step("move its end", () =>
        {
            // Index 9 is the last of the ten points, so only the final segment turns, from (-390,
            // -390) to (-390, 0).
            path.Move(9, new(-390, 0));
            glow.Move(9, new(-390, 0));
        });
        Step("clear it", glow.Clear);
    }

    /// <summary>
    /// The box shares the tray's centre, so points count from there. Its size of 0 does not limit
    /// the line.
    /// </summary>
    Line Path(float width, Color color) => Box("Path", 0, -130, 0, 0).Add<Line>(l => (l.Width, l.Tint) = (width, color));
}
