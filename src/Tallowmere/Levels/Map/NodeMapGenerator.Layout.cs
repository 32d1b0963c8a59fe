using Quarro.Core.QLogger;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Tallowmere.Util.Pools;
using Vessel;

namespace Tallowmere.Levels.Map;

// What lies where. All of it follows from the chapter's seed, so that its map always looks the same; only how far the light has come
// is the player's.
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

    /// <summary>How light a cell is.</summary>
    const int Asleep = 0, Stirring = 1, Waking = 2, Reached = 3;

    /// <summary>A cell of the map.</summary>
    public sealed class NodeData(int x, int y, NodeTileState state)
    {
        public NodeTileState TileState = state;
        public readonly int X = x, Y = y;

        /// <summary>Which level it carries, counted from 1.</summary>
        public int NodeNumber;

        /// <summary>How light it is, from 0 to 3.</summary>
        public int ColorIndex;

        public Level? CurrentLevel, NextLevel;
        public bool CurrentLevelPassedChecks, NextLevelPassedChecks;
        public bool ShouldButtonGlow;

        /// <summary>What shows it while its row is in sight, and where that came from.</summary>
        public SceneObject? Tile;
        public IObjectPool<SceneObject>? SourcePool;

        /// <summary>The button of its level, while it is shown.</summary>
        public LevelButtonController? Button;

        public override string ToString() => FormattableString.Invariant($"[Tile({X},{Y}): {TileState} {Tile?.Name ?? "Empty"}]");
    }

    public static bool GetIsPath(NodeTileState state) => state < NodeTileState.VERGE;

    /// <summary>Numbers of won levels at which something may happen.</summary>
    public int[] ProgressionThresholds = [];

    /// <summary>How many rows the street takes from one level to the next: about as many as <see cref="pathSize"/>, within the bounds.</summary>
    public int pathSizeMin = 2, pathSizeMax = 3, pathSize = 2;

    /// <summary>The same before the first level.</summary>
    public int initialPathSize = 3;

    public int sizeX = 6, sizeYMin = 40, sizeY;

    /// <summary>The cells by [column, row]; row 0 is the lowest.</summary>
    internal NodeData[,]? Grid { get; private set; }

    int[] stretches = [];
    GameEvent? currentEvent;
    int seed;

    /// <summary>The map's own chance, which also picks the tints of its tiles.</summary>
    internal DeterministicXStackRandom RNG { get; private set; } = new(0);

    /// <summary>Where the player is: the row that is scrolled to, the number of its level, and the stars that were won there.</summary>
    int currentRow, currentRowLevel, currentRowStars;

    int lastThreshold;

    int LevelCount => currentEvent?.levelList?.Count ?? 0;

    int LevelsWon => currentEvent is { } shown ? GameState.GetGameState().getCounter(shown.GetEventLevelCounter()) : 0;

    // ---- The land ----

    /// <summary>Draws how many rows the street takes to each level.</summary>
    public void BuildPathSizes()
    {
        stretches = new int[LevelCount + 1];
        stretches[0] = initialPathSize;
        for (var i = 1; i < stretches.Length; i++) stretches[i] = Math.Min(Math.Max(RNG.Range(pathSize - 1, pathSize + 2), pathSizeMin), pathSizeMax);
        sizeY = Math.Max(stretches.Sum() + 3, sizeYMin);
    }

    public NodeData[,] InstantiateGridState() => layoutSmartGrid();

    /// <summary>Lets the street climb through the land, a row at a time.</summary>
    public NodeData[,] layoutSmartGrid()
    {
        var cells = LayLand();
        var column = RNG.Range(1, sizeX - 1);
        cells[column, sizeY - 1].TileState = NodeTileState.PATH;
        var (steps, level) = (1, 0);
        for (var row = 1; row < sizeY - 1; row++)
        {
            // Odd rows lie half a cell further right, so that from there only the cells below and to the left are neighbours.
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
            if (++steps == stretches[level] && level < LevelCount)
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

    // ---- The player on it ----

    /// <summary>Sees which levels are unlocked, which one comes next, and how far the light has come.</summary>
    public void SetupNodeMapData()
    {
        EnsureContainers();
        (currentRow, currentRowLevel, currentRowStars) = (0, 0, 0);
        SpreadLight(LevelsWon);
        var (level, hasGlow) = (1, false);
        foreach (var cell in InOrder())
            if (cell.TileState == NodeTileState.PATHNODE) SetupLevel(cell, level++, ref hasGlow);
    }

    /// <summary>Lets every cell know how light it is when so many levels were won.</summary>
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

        // Here the player stands: before a lock, or, unless there is one on the way, at the end.
        var (isBeforeLock, stars) = (cell.NextLevel is not null, cell.CurrentLevel!.GetBestStars());
        if (isBeforeLock || currentRow == 0 || stars < currentRowStars) (currentRow, currentRowLevel, currentRowStars) = (cell.Y, number, stars);
        cell.ShouldButtonGlow = isBeforeLock || number == LevelCount && stars == 0 && !hasGlow;
        hasGlow |= cell.ShouldButtonGlow;
    }

    Level? FindLevel(int number) => Levelset.GetLevelByName(currentEvent!.GetLevelAtIndex(number - 1));

    /// <summary>A level that is missing stays locked.</summary>
    bool IsUnlocked(Level? level) => level is not null && currentEvent!.passChecks(level);

    /// <summary>How light a cell is: all up to the last level that was won, and of the two rows after it a little.</summary>
    /// <param name="row">The cell's row.</param>
    /// <param name="level">The next level on the way, counted from 1.</param>
    /// <param name="threshold">How many levels were won.</param>
    /// <param name="lastLevel">How many there are.</param>
    /// <param name="transitionRow">The first row that is not reached, as far as is known.</param>
    public static (int Band, int TransitionRow) GetColorData(int row, int level, int threshold, int lastLevel, int transitionRow)
    {
        if (level != 0 && level <= threshold || threshold == lastLevel) return (Reached, row + 1);
        return (row == transitionRow ? Waking : row == transitionRow + 1 ? Stirring : Asleep, transitionRow);
    }

    // ---- Progress ----

    /// <summary>The share of the levels that were won.</summary>
    public float CalculateNodeMapProgress() => (float)LevelsWon / LevelCount;

    /// <summary>Whether one more of the thresholds was reached. The first one is where everybody begins.</summary>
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

    /// <summary>Keeps a layout in the preferences, a column after the other.</summary>
    public void SaveGridLayout(NodeTileState[,] layout) =>
        Preferences.Current.SetString(currentEvent!.eTID + "_grid_layout", string.Join(',', layout.Cast<NodeTileState>()));
}
