/*
 * Lays six numbered, overlapping tiles alternately under two parents, so that sorting has to work
 * across both. The first step adds the sorting component to their common ancestor, and the second
 * mirrors the depths while that component stays in place.
 */
using System.Globalization;
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;

namespace VisualTests.Engine;

/// <summary>Sorting by depth: among all descendants of an object with <see cref="DepthSorted"/>, the nearest is on top, whatever its parent.</summary>
public sealed class DepthSorting : VisualScene
{
    protected override void Build()
    {
        Heading("Depth", 760);
        var table = Picture(Art.Tray, 0, -130, 1024, 1013).Object;
        var left = Box("Left hand", -60, 60, 0, 0, table);
        var right = Box("Right hand", 60, -60, 0, 0, table);
        for (var i = 0; i < 6; i++)
        {
            // Even tiles go to the left hand and odd ones to the right, whose offsets add to their
            // own: the first ends up at x -310, the second at -90.
            var tile = Picture(i % 2 == 0 ? Art.Tile : Art.LitTile, -250 + i * 100, i % 2 * 40, 258, 274, i % 2 == 0 ? left : right);
            var number = Text((i + 1).ToString(CultureInfo.InvariantCulture), -70, 70, 100, 100, 70, tile.Object);
            (number.Tint, number.Font) = (Theme.InkBrown, Theme.Serif);
            // Depths run from 0 for tile 1 to -50 for tile 6, a different one for each tile.
            tile.Transform.LocalPosition += new Vector3(0, 0, -i * 10);
        }

        Step("sort by depth", () => table.Add<DepthSorted>());
        Step("reverse the depths", () =>
        {
            // The table has a picture too and is skipped. Only z changes sign, so -50 becomes 50
            // and tile 1 stays at 0.
            foreach (var tile in table.GetAllBelow<Picture>())
                if (tile.Object != table) tile.Transform.LocalPosition *= new Vector3(1, 1, -1);
        });
    }
}
