/*
 * Builds chapter maps with NodeMapGenerator and checks the finished grid: where the street runs,
 * where the levels lie, how high the map is and how its cells reflect won levels. Map attaches the
 * generator and its noise, runs the test's own settings and only then calls SetupGenerator, so
 * anything that shapes the land has to be set in that callback. Grid and Nodes read the result.
 * Progress tests either win levels before building the map, or win them later and ask the same
 * generator again.
 */
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Vessel;
using static Tallowmere.Levels.Map.NodeMapGenerator;
using static Tallowmere.Tests.TestChapter;

namespace Tallowmere.Tests.Levels;

/// <summary>Tests the layout of a chapter's map, and how it shows the player's progress.</summary>
public class NodeMapLayoutTests : GameTest
{
    // ---- The land ----

    [Fact]
    public void The_same_seed_always_places_the_levels_at_the_same_cells()
    {
        // The rows rise by two or three from one level to the next. The numbers are a recorded
        // result for seed 7, so a change in how the generator uses its seed can move them and
        // thereby the levels of existing chapters.
        var nodes = Nodes(Map(Chapter(12, seed: 7)));
        Assert.Equal([2, 5, 7, 9, 11, 14, 17, 20, 22, 25, 27, 30], nodes.Select(static node => node.Y));
        Assert.Equal([3, 4, 3, 3, 2, 2, 2, 2, 2, 3, 2, 1], nodes.Select(static node => node.X));
        Assert.Equal(Enumerable.Range(1, 12), nodes.Select(static node => node.NodeNumber));
    }

    [Theory]
    [InlineData(0), InlineData(1), InlineData(-99), InlineData(int.MaxValue)]
    public void The_street_climbs_without_a_gap_and_has_a_verge_on_both_sides(int seed)
    {
        var map = Map(Chapter(80, seed));
        var grid = Grid(map);
        Assert.Equal(map.sizeY, grid.GetLength(1));
        int? before = null;
        // The first and last rows are left out; the checks below hold for the rows between them.
        for (var y = 1; y < map.sizeY - 1; y++)
        {
            // Single throws if a row has no path cell or more than one, so this line also proves
            // that the street has no gap and no fork.
            var street = Enumerable.Range(0, map.sizeX).Single(x => GetIsPath(grid[x, y].TileState));
            // Keeping one column free on either side also keeps the two verge lookups below inside
            // the grid.
            Assert.InRange(street, 1, map.sizeX - 2);
            Assert.Equal((NodeTileState.VERGE, NodeTileState.VERGE), (grid[street - 1, y].TileState, grid[street + 1, y].TileState));
            // From x = 3 in odd row 5, the street may go to 3 or 4 in row 6, which is half a cell
            // to the left or right. From 3 in row 6 it may go to 3 or 2 in row 7, for the same
            // reason.
            if (before is { } last) Assert.Contains(street - last, y % 2 == 0 ? new[] { 0, 1 } : [0, -1]);   // odd rows lie half a cell further right
            before = street;
        }
        Assert.Equal(80, Nodes(map).Count);
    }

    /// <summary>
    /// Two levels at three rows each would need only 3 + 2 * 3 + 3 = 12 rows, yet the map has 40,
    /// so short chapters do not shrink it.
    /// </summary>
    [Theory]
    [InlineData(2, 2, 3, 40)]
    [InlineData(80, 3, 3, 246)]   // 3 + 80 * 3 rows to the levels, and 3 more
    public void A_map_is_as_high_as_its_street_needs(int levels, int least, int most, int rows) =>
        Assert.Equal(rows, Map(Chapter(levels), map => (map.pathSizeMin, map.pathSizeMax) = (least, most)).sizeY);

    [Fact]
    public void Land_and_water_are_the_same_on_every_machine()
    {
        var noise = new SceneObject("Noise").Add<PerlinNoise>(static n => (n.lengthX, n.lengthY, n.maxDepth, n.oct) = (6, 40, 10, 4));
        var terrain = noise.GeneratePerlinNoiseNodemap(7);
        // Pins column 2 of the terrain over all 40 rows for seed 7.
        Assert.Equal("~....~~~..~.....~....~~..~~...~.....~~~.", string.Concat(Enumerable.Range(0, 40).Select(y => terrain[2, y] == NodeTileState.WATER ? '~' : '.')));

        noise.maxDepth = 5;   // only the summits are land
        Assert.InRange(noise.GeneratePerlinNoiseNodemap(7).Cast<NodeTileState>().Count(static state => state == NodeTileState.LAND), 1, 2);
        // maxDepth is still 5 here, so it is oct = 0 alone that removes the last water.
        noise.oct = 0;
        Assert.DoesNotContain(NodeTileState.WATER, noise.GeneratePerlinNoiseNodemap(7).Cast<NodeTileState>());
    }

    // ---- The player's progress ----

    [Fact]
    public void The_map_is_lit_up_to_the_last_won_level_and_fades_to_dark_in_the_rows_after_it()
    {
        var chapter = Chapter(12);
        Win(chapter, 2);
        var map = Map(chapter);
        var grid = Grid(map);
        var won = Nodes(map)[1];
        // Column 0 is read from the row before the won level up to three rows after it: full light
        // is 3, then 2, 1 and 0.
        Assert.Equal([3, 3, 2, 1, 0], Enumerable.Range(won.Y - 1, 5).Select(y => grid[0, y].ColorIndex));
        // Light is not uniform within a row: the won level and column 0 have 3, while the cell to
        // the right of the level is still 0.
        Assert.Equal((3, 0), (won.ColorIndex, grid[won.X + 1, won.Y].ColorIndex));

        Win(chapter, 12);
        map.SetupNodeMapData();
        // The grid was fetched before the second win, so this passes only if SetupNodeMapData
        // updates that same array.
        Assert.All(grid.Cast<NodeData>(), static cell => Assert.Equal(3, cell.ColorIndex));
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(4, 5)]
    [InlineData(11, 12)]
    [InlineData(12, null)]
    public void The_next_level_glows_and_the_levels_after_it_are_locked(int won, int? next)
    {
        var chapter = Chapter(12);
        Win(chapter, won);
        var nodes = Nodes(Map(chapter));
        // With 4 levels won, only level 5 glows, while levels 1 to 5 pass their checks. With all
        // 12 won, next is null: nothing glows and all 12 pass.
        Assert.Equal(next is { } level ? [level] : [], nodes.Where(static node => node.ShouldButtonGlow).Select(static node => node.NodeNumber));
        Assert.Equal(Enumerable.Range(1, next ?? 12), nodes.Where(static node => node.CurrentLevelPassedChecks).Select(static node => node.NodeNumber));
    }

    [Fact]
    public void A_level_without_a_record_stays_locked()
    {
        var chapter = Chapter(3);
        // No level is registered under this name. The missing record locks only its own node;
        // level 3 still opens, because two levels count as won.
        chapter.levelList![1] = "lost";
        Win(chapter, 2);
        Assert.Equal([true, false, true], Nodes(Map(chapter)).Select(static node => node.CurrentLevelPassedChecks));
    }

    [Fact]
    public void Each_progress_threshold_is_reported_once()
    {
        var chapter = Chapter(12);
        var map = Map(chapter, static map => map.ProgressionThresholds = [0, 4, 8]);
        Assert.Equal((false, 0), (map.CalculateNodeMapThreshold(), map.GetThresholdIndex()));
        Win(chapter, 9);
        // Nine wins pass the thresholds 4 and 8 in one step, which gives a single report and index
        // 2. The tuple is evaluated from left to right, so the second call is the one that finds
        // nothing new. Progress is 9 / 12 = .75.
        Assert.Equal((true, false, 2, .75f), (map.CalculateNodeMapThreshold(), map.CalculateNodeMapThreshold(), map.GetThresholdIndex(), map.CalculateNodeMapProgress()));
    }

    // ---- Helpers ----

    NodeMapGenerator Map(GameEvent chapter, Action<NodeMapGenerator>? setUp = null)
    {
        var map = Scene.Create("Map").Add<NodeMapGenerator>(map => map.PerlinNoise = map.Object.Add<PerlinNoise>());
        setUp?.Invoke(map);
        map.SetupGenerator(chapter, App);
        return map;
    }

    static NodeData[,] Grid(NodeMapGenerator map) => map.Grid!;

    /// <summary>
    /// Cast walks the grid one x after another, not along the street, so the nodes have to be
    /// sorted by number.
    /// </summary>
    static List<NodeData> Nodes(NodeMapGenerator map) => [.. Grid(map).Cast<NodeData>().Where(static cell => cell.NodeNumber > 0).OrderBy(static cell => cell.NodeNumber)];
}
