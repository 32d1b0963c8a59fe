/*
 * Draws a level screen from single pictures and texts at fixed places, without running the game.
 * Build lays out the bar, the ribbon, the board and the helpers, then adds two steps that light up
 * a word and let it go. Board fills the tile table and creates the path; Ribbon creates the
 * spelled text and the gain. Light and Dim change these shared objects, so both methods have to
 * run before the steps do. Coordinates start at the centre, with y pointing up.
 */
using System.Globalization;
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Look;

/// <summary>A model picture of a level, which sets the style for all screens.</summary>
public sealed class LevelLook : VisualScene
{
    /// <summary>
    /// Distance between the centres of neighbouring tiles. Tiles are 129 wide, which leaves a gap
    /// of 10.
    /// </summary>
    const float Pitch = 139;
    /// <summary>
    /// Read as rows[y][x] with the top row first. A question mark stands for a charm tile, which
    /// has no letter.
    /// </summary>
    static readonly string[] rows = ["SPELBOK", "HLANTIM", "OWMOEAR", "CATRNGE", "RIDSTL?", "YNGOWPA", "FEMBERD"];
    /// <summary>
    /// Cells in the order they are spelled: L, A, N, T, E, R, N. Each touches the one before, if
    /// only at a corner, so the path has no jumps.
    /// </summary>
    static readonly (int X, int Y)[] word = [(1, 1), (2, 1), (3, 1), (4, 1), (4, 2), (3, 3), (4, 3)];
    /// <summary>
    /// Turns each set of letters into one entry per letter. A letter on the board that is in no set
    /// would make the lookup in Board throw.
    /// </summary>
    static readonly Dictionary<char, int> points = new[] { ("EAIONRTLSU", 1), ("DG", 2), ("BCMP", 3), ("FHVWY", 4), ("K", 5) }
        .SelectMany(set => set.Item1.Select(letter => (letter, set.Item2))).ToDictionary();

    readonly Dictionary<(int, int), Picture> tiles = [];
    Line path = null!;
    Text spelled = null!;
    SceneObject gain = null!;

    protected override void Build()
    {
        Bar();
        Ribbon();
        Board();
        Helpers();

        Step("spell a word", () => { foreach (var at in word) Light(at); });
        Step("let it go", () => { foreach (var at in word) Dim(at); });
    }

    void Bar()
    {
        // The inner call runs first, so the plaque exists before the arrow picture is placed on it
        // as its child.
        Picture(Art.Back, 0, 0, 60, 60, Picture(Art.Plaque, -452, 864, 104, 104).Object).Tint = Color.Hex("#ffe2a6");
        Picture(Art.Plaque, -75, 864, 590, 88);
        Picture(Art.Groove, -75, 864, 538, 28);
        Picture(Art.GrooveFill, -170, 864, 348, 28);
        foreach (var (x, won) in new[] { (-164f, true), (-10f, true), (176f, false) })
        {
            Picture(Art.Glow, x, 864, 130, 130).Tint = (won ? Theme.Candle : Theme.Shadow).WithAlpha(.8f);
            // The dark star is larger and 4 units lower than the one drawn after it, so it shows
            // as a rim that is thicker below.
            Icon("star", Screen, x, 862, 74, won ? Color.Hex("#8a4a12") : Color.Hex("#120922"));
            Icon("star", Screen, x, 866, 60, won ? Color.Hex("#ffd976") : Color.Hex("#6a5287"));
        }
        Picture(Art.Plaque, 377, 864, 254, 88);
        Icon("coins", Screen, 298, 864, 62, Theme.Gold);
        Text("1,240", 406, 864, 160, 60, 42).Weight = 800;
    }

    void Ribbon()
    {
        Picture(Art.Ribbon, 0, 452, 940, 112);
        spelled = Heading("", -60, 452, 76);
        spelled.Tint = Theme.InkBrown;
        gain = Picture(Art.Pill, 304, 452, 148, 68).Object;
        Text("+24", 0, 2, 148, 68, 44, gain).Weight = 800;
        // The gain stays hidden until the first letter is lit. Its text is fixed and not summed
        // from the points.
        gain.SetActive(false);
    }

    void Board()
    {
        // Sorted by depth, the path lies between the tiles and their letters, although these belong to their tiles.
        var board = Picture(Art.Tray, 0, -130, 1024, 1013).Object;
        board.Add<DepthSorted>();
        for (var y = 0; y < 7; y++)
            for (var x = 0; x < 7; x++)
            {
                var charm = rows[y][x] == '?';
                // Column 3 and row 3 are the middle of the board. The top left tile, for example,
                // gets x = -3 * 139 = -417 and y = 3 * 139 - 4 = 413.
                var tile = tiles[(x, y)] = Picture(charm ? Art.CharmTile : Art.Tile, (x - 3) * Pitch, (3 - y) * Pitch - 4, 129, 137, board);
                // Depths add up from parent to child: tiles lie at -1, the path at -2 and letters
                // at -1 - 2 = -3. Changing one of them can hide the path or cover the letters.
                tile.Transform.LocalPosition += new Vector3(0, 0, -1);
                // Skips the letter and the points, since the question mark has no entry in the
                // points table.
                if (charm) { Icon("key", tile.Object, 0, 2, 84, Color.Hex("#173f45")).Transform.LocalPosition += new Vector3(0, 0, -2); continue; }
                Letter(rows[y][x].ToString(), -4, 5, 86, Theme.Serif, Theme.InkBrown, tile.Object);
                Letter(points[rows[y][x]].ToString(CultureInfo.InvariantCulture), 42, -37, 27, Theme.Sans, Theme.FaintBrown, tile.Object);
            }
        // The box has no size and sits at the board's centre, so the path's points can use the
        // same grid coordinates as the tiles.
        path = Box("Path", 0, 0, 0, 0, board).Add<Line>(l => (l.Width, l.Tint) = (34, Color.Hex("#fff6cf").WithAlpha(.6f)));
        path.Transform.LocalPosition = new(0, 0, -2);
    }

    void Letter(string letter, float x, float y, float size, Font? font, Color color, SceneObject tile)
    {
        var text = Text(letter, x, y, 129, 129, size, tile);
        (text.Font, text.Weight, text.Tint) = (font, 800, color);
        text.Transform.LocalPosition += new Vector3(0, 0, -2);
    }

    void Helpers()
    {
        foreach (var (x, icon, stock, top, low) in new[]
            { (-390f, "wand", "3", Theme.Violet, Theme.VioletLow), (-195f, "flask", "2", Theme.Lagoon, Theme.LagoonLow), (0f, "swap-bag", "0", Theme.Dim, Theme.DimLow) })
        {
            var helper = Picture(Art.Round(top, low), x, -760, 152, 158).Object;
            Icon(icon, helper, 0, 4, 88, Theme.Cream.WithAlpha(stock == "0" ? .5f : 1));
            var badge = Picture(Art.Badge, 54, -54, 54, 54, helper).Object;
            var number = Text(stock, 0, 1, 54, 54, 34, badge);
            (number.Weight, number.Tint) = (800, Theme.InkBrown);
        }
        var button = Picture(Art.GoldButton, 314, -759, 372, 146).Object;
        var spell = Text("Spell", 0, 8, 340, 120, 66, button);
        (spell.Font, spell.Weight, spell.Tint) = (Theme.Serif, 800, Theme.LitBrown);
    }

    /// <summary>
    /// Moves the tile up by 5, which Dim takes back. Call the two in pairs for each cell, or the
    /// tile drifts.
    /// </summary>
    void Light((int X, int Y) at)
    {
        var tile = tiles[at];
        tile.Sprite = Art.LitTile;
        tile.Transform.MoveToFront();
        tile.Transform.AnchoredPosition += new Vector2(0, 5);
        // Size tells the two texts of a tile apart: the letter has 86, its points 27.
        foreach (var text in tile.Object.GetAllBelow<Text>()) text.Tint = text.Size > 50 ? Theme.LitBrown : Color.Hex("#8a4512");
        path.Add(new((at.X - 3) * Pitch, (3 - at.Y) * Pitch));
        spelled.Content += rows[at.Y][at.X];
        gain.SetActive(true);
    }

    /// <summary>
    /// Undoes Light for one tile, but clears the path, the word and the gain as a whole. The first
    /// call already empties them, and further calls change nothing there.
    /// </summary>
    void Dim((int X, int Y) at)
    {
        var tile = tiles[at];
        tile.Sprite = Art.Tile;
        tile.Transform.AnchoredPosition -= new Vector2(0, 5);
        foreach (var text in tile.Object.GetAllBelow<Text>()) text.Tint = text.Size > 50 ? Theme.InkBrown : Theme.FaintBrown;
        path.Clear();
        spelled.Content = "";
        gain.SetActive(false);
    }

    Picture Icon(string name, SceneObject parent, float x, float y, float size, Color tint)
    {
        var icon = Picture(Sprite.At("Icons/" + name), x, y, size, size, parent);
        icon.Tint = tint;
        return icon;
    }
}
