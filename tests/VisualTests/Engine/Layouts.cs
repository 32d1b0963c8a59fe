/*
 * Shows three kinds of layout on one screen: a row that grows with its content, a column that
 * shares out its height, and a centred grid. Build creates the children with placeholder sizes of
 * zero where a layout is to set them. The steps then change content, visibility, child count and
 * cell size without placing anything by hand, so the layouts themselves have to respond.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Layouts: rows, columns and grids that place and resize their children.</summary>
public sealed class Layouts : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    protected override void Build()
    {
        Heading("Layouts");

        // A row that is as wide as its children.
        var purse = Screen.Box("Purse", 0, 740, 0, 96).Show(Art.Plaque);
        // The purse starts with width 0 and gets its width from the padding, the icon of 60, the
        // spacing of 14 and the number.
        purse.Add<HorizontalLayout>(l => (l.Padding, l.Spacing, l.FitsWidth, l.SizesChildren) = (new(28, 34, 0, 0), new(14, 0), true, true));
        purse.Icon("coins", 0, 0, 60, Theme.Gold).Add<LayoutElement>(e => (e.Width, e.Height) = (60, 60));
        // Without wrapping, the number asks for the width of its whole line, so the longer number
        // in the first step widens the purse.
        var sum = purse.Box("Sum", 0, 0, 0, 60).ShowText("7", Theme.Body, Theme.Cream);
        (sum.SmallestSize, sum.Wraps) = (0, false);

        // A column in which one row fills the remaining height.
        var page = Screen.Box("Page", 0, 340, 940, 600).Show(Art.Sheet);
        var column = page.Fill("Column", 46);
        column.Add<VerticalLayout>(l => (l.Spacing, l.FillsAcross) = (new(0, 16), true));
        SceneObject? hint = null;
        // The column is 600 - 2 × 46 = 508 high. Three rows of 90 and two gaps of 16 leave 206,
        // which go to the row with stretch 1, making it 296 high.
        foreach (var (text, height, stretch) in new[] { ("as high as it is", 90f, 0f), ("takes what is left", 90, 1), ("can be hidden", 90, 0) })
        {
            var strip = column.Box(text, 0, 0, 0, height).Show(Art.Field);
            strip.Fill("Word").ShowText(text, Theme.Label, Theme.InkBrown);
            strip.Add<LayoutElement>().Stretch = stretch;
            // After the loop this is the last strip, the one that a step hides.
            hint = strip;
        }
        var seal = column.Box("Seal", -10, -10, 110, 110).At(1, 1).Show(Art.Round(Theme.Ember, Theme.EmberLow));
        seal.Icon("star", 0, 3, 62, Theme.GoldTop);
        // Without this the column would treat the seal as a fourth row and move it from its
        // corner.
        seal.Add<LayoutElement>().IgnoresLayout = true;

        // Tiles in a grid.
        var tray = Screen.Box("Tray", 0, -400, 940, 620).Show(Art.Tray);
        // The grid is 940 - 2 × 36 = 868 wide. Six cells of 129 with gaps of 10 take 824, and a
        // seventh would not fit.
        var grid = tray.Fill("Grid", 36).Add<GridLayout>(g => (g.CellSize, g.Spacing, g.Alignment) = (new(129, 137), new(10, 8), Alignment.Center));
        // Adds to the tiles already there: 11 at first, 18 after the second call.
        void Lay(string letters)
        {
            foreach (var letter in letters)
            {
                var tile = grid.Object.Box(letter.ToString(), 0, 0, 0, 0).Show(Art.Tile);
                // Raises the lower edge of the letter's box by 8, so the letter sits a little
                // above the tile's middle.
                tile.Fill("Letter").ShowText(letter.ToString(), 86, Theme.InkBrown, Theme.Serif).Transform.OffsetMin = new(0, 8);
            }
        }
        Lay("LANTERNSAND");

        Step("a longer number", () => sum.Content = "1,240,007");
        Step("hide a row", () => hint!.SetActive(false));
        Step("more tiles", () => Lay("OWLSTOO"));
        // Nine cells of 86 with eight gaps of 10 take 854 of the 868 units, so the 18 tiles fill
        // two rows.
        Step("more and smaller columns", () => (grid.Columns, grid.CellSize) = (9, new(86, 92)));
    }
}
