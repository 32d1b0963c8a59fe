using Quarro.Core.QLogger;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Tallowmere.Util.Pools;
using Vessel;

namespace Tallowmere.Levels.Map;

// The layout of the map. It is generated from the chapter's seed, so that a map always looks the same. Only its brightness depends on
// the player's progress: the town lights up as levels are won.
public partial class NodeMapGenerator
{
    public enum NodeTileState
    {
        PATH = 0,
        PATHNODE = 1,   // with a level on it
        VERGE = 2,
        LAND = 3,
        WATER = 4,
    }

    // The values of NodeData.ColorIndex, the brightness of a cell.
    const int Dark = 0;
    const int Dim = 1;
    const int Bright = 2;
    const int Reached = 3;   // the cells up to the last level that was won

    /// <summary>A cell of the map.</summary>
    public sealed class NodeData(int x, int y, NodeTileState state)
    {
        public NodeTileState TileState = state;
        public readonly int X = x, Y = y;

        /// <summary>The number of the level on this cell, counted from 1; 0 if there is none.</summary>
        public int NodeNumber;

        /// <summary>The brightness, from 0 (dark) to 3 (reached).</summary>
        public int ColorIndex;

        public Level? CurrentLevel, NextLevel;
        public bool CurrentLevelPassedChecks, NextLevelPassedChecks;
        public bool ShouldButtonGlow;

        /// <summary>The object that shows the cell; null while the cell's row is out of view.</summary>
        public SceneObject? Tile;
        /// <summary>The pool from which <see cref="Tile"/> was rented; null while there is none.</summary>
        public IObjectPool<SceneObject>? SourcePool;

        /// <summary>The button of the cell's level; null while that is not shown.</summary>
        public LevelButtonController? Button;

        public override string ToString() => FormattableString.Invariant($"[Tile({X},{Y}): {TileState} {Tile?.Name ?? "Empty"}]");
    }

    public static bool GetIsPath(NodeTileState state) => state < NodeTileState.VERGE;

    /// <summary>The numbers of won levels, in ascending order, that <see cref="CalculateNodeMapThreshold"/> reports when they are reached.</summary>
    public int[] ProgressionThresholds = [];

    /// <summary>The average number of rows from one level to the next. The actual number is random: this one, or one more or less.</summary>
    public int pathSize = 2;
    /// <summary>The smallest number of rows from one level to the next, whatever <see cref="pathSize"/> is.</summary>
    public int pathSizeMin = 2;
    /// <summary>The greatest number of rows from one level to the next, whatever <see cref="pathSize"/> is.</summary>
    public int pathSizeMax = 3;

    /// <summary>The number of rows before the first level.</summary>
    public int initialPathSize = 3;

    public int sizeX = 6, sizeYMin = 40, sizeY;

    /// <summary>The cells by [column, row]; row 0 is the lowest.</summary>
    internal NodeData[,]? Grid { get; private set; }

    /// <summary>The number of rows of street before each level, and after the last one.</summary>
    int[] rowsBetween = [];

    GameEvent? currentEvent;
    int seed;

    /// <summary>The map's random numbers, which determine its layout and the tints of its tiles.</summary>
    internal DeterministicXStackRandom RNG { get; private set; } = new(0);

    /// <summary>The row of the level at which the player is. The map scrolls there.</summary>
    int currentRow;
    /// <summary>The number of that level, counted from 1; 0 if there is none.</summary>
    int currentRowLevel;
    /// <summary>The stars that the player has won in that level.</summary>
    int currentRowStars;

    int lastThreshold;

    int LevelCount => currentEvent?.levelList?.Count ?? 0;

    int LevelsWon => currentEvent is { } shown ? GameState.GetGameState().getCounter(shown.GetEventLevelCounter()) : 0;

    // ---- Terrain and street ----

    /// <summary>Chooses at random how many rows the street takes to each level. The height of the map follows from that.</summary>
    public void BuildPathSizes()
    {
        rowsBetween = new int[LevelCount + 1];
        rowsBetween[0] = initialPathSize;
        for (var i = 1; i < rowsBetween.Length; i++) rowsBetween[i] = Math.Min(Math.Max(RNG.Range(pathSize - 1, pathSize + 2), pathSizeMin), pathSizeMax);
        sizeY = Math.Max(rowsBetween.Sum() + 3, sizeYMin);
    }

    public NodeData[,] InstantiateGridState() => layoutSmartGrid();

    /// <summary>Generates the terrain, then the street on it, row by row, with the levels.</summary>
    public NodeData[,] layoutSmartGrid()
    {
        var cells = LayLand();
        var column = RNG.Range(1, sizeX - 1);
        cells[column, sizeY - 1].TileState = NodeTileState.PATH;
        var (steps, level) = (1, 0);
        for (var row = 1; row < sizeY - 1; row++)
        {
            // Odd rows are shifted right by half a cell. So the next row's neighbours of column x are x and x + 1 for an odd row, and x - 1 and x for an even one.
            var turns = RNG.Range(0, 2);
            if (row % 2 == 0 && turns == 1 && column < sizeX - 2) column++;
            else if (row % 2 == 1 && turns == 0 && column > 1) column--;
            try { Pave(row); }
            catch (IndexOutOfRangeException)
            {
                Log<NodeMapGenerator>.Error("Caught exception trying to use values ({0}, {1})", column, row);
                throw;
            }
        }
        return cells;

        void Pave(int row)
        {
            if (column != 0) cells[column - 1, row].TileState = NodeTileState.VERGE;
            cells[column, row].TileState = NodeTileState.PATH;
            if (++steps == rowsBetween[level] && level < LevelCount)
            {
                cells[column, row].TileState = NodeTileState.PATHNODE;
                cells[column, row].NodeNumber = ++level;
                steps = 0;
            }
            if (column != sizeX - 1) cells[column + 1, row].TileState = NodeTileState.VERGE;
        }
    }

    NodeData[,] LayLand()
    {
        var noise = PerlinNoise!;
        (noise.lengthX, noise.lengthY) = (sizeX, sizeY);
        var terrain = noise.GeneratePerlinNoiseNodemap(seed);
        var cells = new NodeData[sizeX, sizeY];
        for (var x = 0; x < sizeX; x++)
            for (var y = 0; y < sizeY; y++) cells[x, y] = new(x, y, terrain[x, y]);
        return cells;
    }

    // ---- The player's progress ----

    /// <summary>Updates the cells to the player's progress: which levels are unlocked, which one is next, and how bright each cell is.</summary>
    public void SetupNodeMapData()
    {
        EnsureContainers();
        (currentRow, currentRowLevel, currentRowStars) = (0, 0, 0);
        SpreadLight(LevelsWon);
        var (level, hasGlow) = (1, false);
        foreach (var cell in InOrder())
            if (cell.TileState == NodeTileState.PATHNODE) SetupLevel(cell, level++, ref hasGlow);
    }

    /// <summary>Sets the brightness of every cell to what it is when <paramref name="won"/> levels are won.</summary>
    void SpreadLight(int won)
    {
        var (level, transition) = (1, -1);
        foreach (var cell in InOrder())
        {
            (cell.ColorIndex, transition) = GetColorData(cell.Y, level, won, LevelCount, transition);
            if (cell.TileState == NodeTileState.PATHNODE) level++;
        }
    }

    /// <summary>All cells, row by row.</summary>
    IEnumerable<NodeData> InOrder()
    {
        for (var y = 0; y < sizeY; y++)
            for (var x = 0; x < sizeX; x++) yield return Grid![x, y];
    }

    void SetupLevel(NodeData cell, int number, ref bool hasGlow)
    {
        cell.CurrentLevel = FindLevel(number);
        cell.NextLevel = number < LevelCount ? FindLevel(number + 1) : null;
        cell.CurrentLevelPassedChecks = IsUnlocked(cell.CurrentLevel);
        cell.NextLevelPassedChecks = cell.CurrentLevelPassedChecks && IsUnlocked(cell.NextLevel);
        cell.ShouldButtonGlow = false;
        if (!cell.CurrentLevelPassedChecks || cell.NextLevelPassedChecks) return;

        // The player is at the level before a locked one. The chapter's last level counts only if there is no such level, or if it has fewer stars.
        var (isBeforeLock, stars) = (cell.NextLevel is not null, cell.CurrentLevel!.GetBestStars());
        if (isBeforeLock || currentRow == 0 || stars < currentRowStars) (currentRow, currentRowLevel, currentRowStars) = (cell.Y, number, stars);
        cell.ShouldButtonGlow = isBeforeLock || number == LevelCount && stars == 0 && !hasGlow;
        hasGlow |= cell.ShouldButtonGlow;
    }

    Level? FindLevel(int number) => Levelset.GetLevelByName(currentEvent!.GetLevelAtIndex(number - 1));

    /// <summary>Whether a level is unlocked; false if it is missing (null).</summary>
    bool IsUnlocked(Level? level) => level is not null && currentEvent!.passChecks(level);

    /// <summary>
    /// Returns the brightness of a cell, and the first row that is not reached yet. Cells up to the last level that was won are the brightest, the next
    /// two rows are darker, and all others are dark.
    /// </summary>
    /// <param name="row">The cell's row.</param>
    /// <param name="level">The next level on the way, counted from 1.</param>
    /// <param name="threshold">How many levels were won.</param>
    /// <param name="lastLevel">How many levels there are.</param>
    /// <param name="transitionRow">The row that was returned for the previous cell; -1 for the first one.</param>
    public static (int Band, int TransitionRow) GetColorData(int row, int level, int threshold, int lastLevel, int transitionRow)
    {
        if (level != 0 && level <= threshold || threshold == lastLevel) return (Reached, row + 1);
        return (row == transitionRow ? Bright : row == transitionRow + 1 ? Dim : Dark, transitionRow);
    }

    // ---- Milestones ----

    /// <summary>The share of the chapter's levels that were won, from 0 to 1.</summary>
    public float CalculateNodeMapProgress() => (float)LevelsWon / LevelCount;

    /// <summary>
    /// Returns whether another of the <see cref="ProgressionThresholds"/> has been reached since the last call. The first one is the start, and never
    /// counts.
    /// </summary>
    public bool CalculateNodeMapThreshold()
    {
        var won = LevelsWon;
        for (var i = ProgressionThresholds.Length - 1; i > 0; i--)
        {
            if (won < ProgressionThresholds[i] || ProgressionThresholds[i] <= lastThreshold) continue;
            lastThreshold = ProgressionThresholds[i];
            return true;
        }
        return false;
    }

    public int GetThresholdIndex() => Array.IndexOf(ProgressionThresholds, lastThreshold);

    /// <summary>Stores a layout in the preferences, column by column.</summary>
    public void SaveGridLayout(NodeTileState[,] layout) =>
        Preferences.Current.SetString(currentEvent!.eTID + "_grid_layout", string.Join(',', layout.Cast<NodeTileState>()));
}
