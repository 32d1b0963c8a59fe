/*
 * Draws a still game board without steps: a tray with 49 lettered tiles in seven rows, and the
 * plaque, ribbon and buttons around it.
 */
using Tallowmere.UI;
using Vessel.Drawing;

namespace VisualTests.Engine;

public sealed class TownScene : VisualScene
{
    protected override void Build()
    {
        Picture(Art.Plaque, 0, 864, 590, 88);
        Picture(Art.Ribbon, 0, 452, 940, 112);
        Picture(Art.Tray, 0, -130, 1024, 1013);
        for (var i = 0; i < 49; i++)
        {
            // The remainder gives the column and the quotient the row: tile 34 is in column 6, row
            // 4, at (417, -266).
            var tile = Picture(i == 8 ? Art.LitTile : i == 34 ? Art.CharmTile : Art.Tile, (i % 7 - 3) * 139, 290 - i / 7 * 139, 129, 137);
            // Letters start again at A after 26 tiles.
            var letter = Text(((char)('A' + i % 26)).ToString(), -4, 6, 129, 129, 86, tile.Object);
            (letter.Font, letter.Weight, letter.Tint) = (Theme.Serif, 800, Theme.InkBrown);
        }
        Picture(Art.GoldButton, 314, -766, 372, 146);
        Heading("Spell", 314, -760, 66).Tint = Theme.LitBrown;
        Picture(Art.Round(Theme.Violet, Theme.VioletLow), -390, -760, 152, 158);
    }
}
