using System.Collections;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Util.Pools;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.Levels.Map;

// The visible part of the map. Only rows in or near the view have tiles, which are rented from pools.
public sealed partial class NodeMapGenerator
{
    const int None = -1;

    /// <summary>How many rows beyond each end of the view have tiles, too: houses and trees are higher than their row.</summary>
    const int RowsBeyond = 2;

    static readonly Vector3 offScreen = new(-1000);

    // ---- Parts ----

    public ScrollView? ScrollRect;

    /// <summary>The scrolled content.</summary>
    public SceneObject? Content;

    public SceneObject? GrassTile, VergeTile, PathTile, WaterTile;

    /// <summary>The template for land beside the map's own columns, which is visible only in a wide window.</summary>
    public SceneObject? OutskirtsTile;

    /// <summary>The distance between two columns, in units.</summary>
    public float tileOffsetX = MapArt.CellWidth;
    /// <summary>The gap between two rows, in units.</summary>
    public float tileOffsetY = 10;
    /// <summary>The height of a row, in units.</summary>
    public float rowHeight = 100;

    /// <summary>The horizontal position of the first cell's centre, in units from the centre of the frame.</summary>
    public float initialX = -550;
    /// <summary>The vertical position of the first cell's centre, in units from the lower edge of the frame.</summary>
    public float initialY = 40;

    /// <summary>How far odd rows are shifted to the right.</summary>
    public float diagonalOffset = MapArt.CellWidth / 2;

    IObjectPool<SceneObject>? grassPool, vergePool, pathPool, waterPool, outskirtsPool;
    bool initialized;

    Transform? frame, decoratorHolder;
    readonly List<DecoratorInfo> decorators = [];

    readonly List<LevelButtonController> levelButtons = [];
    int lastLowerIndex = None, lastUpperIndex = None;

    /// <summary>A decoration that is to be moved from its tile (<paramref name="Origin"/>) into the layer in front of all tiles.</summary>
    readonly record struct DecoratorInfo(Transform Decorator, Transform Origin, Vector3 Offset, NodeData TileData, bool SendToBack);

    float RowDistance => rowHeight + tileOffsetY;

    /// <summary>The first and the last row that have tiles now; both -1 before any have.</summary>
    public (int Lower, int Upper) ShownRows => (lastLowerIndex, lastUpperIndex);

    // ---- Lifecycle ----

    protected override void OnCreated() => Initialize();

    /// <summary>Creates the pools of tiles, once.</summary>
    public void Initialize()
    {
        if (initialized) return;
        initialized = true;
        grassPool = PoolOf(GrassTile);
        vergePool = PoolOf(VergeTile);
        pathPool = PoolOf(PathTile);
        waterPool = PoolOf(WaterTile);
        outskirtsPool = PoolOf(OutskirtsTile);

        static IObjectPool<SceneObject> PoolOf(SceneObject? template) => new ResizingObjectPool<SceneObject>(() => template!.CloneDetached(), static tile =>
        {
            tile.Transform.LocalPosition = offScreen;
            tile.SetActive(false);
        });
    }

    protected override void OnEnabled()
    {
        StartRoutine(HangDecoratorsEachFrame());
        RefreshScrollPosition();
    }

    /// <summary>Adapts the map to a resized window. That raises no scroll event, but makes other cells visible.</summary>
    protected override void OnUpdate()
    {
        if (Grid is null || ScrollRect is null || !FitContent()) return;
        ScrollRect.Rebuild();
        UpdateGrid();
    }

    // ---- The containers of the tiles ----

    void EnsureContainers()
    {
        if (Content is null) return;
        decoratorHolder ??= Hang("DecoratorHolder", static holder => holder.Add<LayoutElement>(static e => e.IgnoresLayout = true), z: -50);
        frame ??= Hang("scrollHelper", static _ => { }, z: 0);
        frame.Size = new(tileOffsetX * sizeX, RowDistance * sizeY);
        FitContent();

        Transform Hang(string name, Action<SceneObject> setUp, float z)
        {
            var sheet = new SceneObject(name, Content);
            setUp(sheet);
            var place = sheet.Transform;
            (place.AnchorMin, place.AnchorMax, place.Pivot) = (new(.5f, 0), new(.5f, 0), new(.5f, 0));
            place.LocalPosition = place.LocalPosition with { Z = z };
            return place;
        }
    }

    /// <summary>
    /// Resizes the content to the height of the map, or of the viewport if that is higher. Returns whether the viewport has changed since the last call.
    /// </summary>
    bool FitContent()
    {
        var window = ScrollRect!.Viewport.Size;
        if (window == lastWindow) return false;
        lastWindow = window;
        Content!.Transform.Size = new(window.X, Math.Max(frame!.Size.Y, window.Y));
        var columns = Math.Max((int)MathF.Ceiling((window.X - Canvas.Size.X) / 2 / tileOffsetX), 0);
        if (columns != columnsBeyond || outskirts is null) LayOutskirts(columns);
        return true;
    }

    // ---- The cells beside the map's own columns ----

    NodeData[,]? outskirts;
    int columnsBeyond;
    Vector2 lastWindow;

    /// <summary>Generates the cells beside the map's own columns as its mirror image, in which water stays water and everything else becomes land.</summary>
    void LayOutskirts(int columns)
    {
        foreach (var cell in outskirts ?? new NodeData[0, 0]) ReturnTile(cell);
        columnsBeyond = columns;
        outskirts = new NodeData[2 * columns, sizeY];
        for (var i = 0; i < columns; i++)
            for (var y = 0; y < sizeY; y++)
            {
                outskirts[i, y] = Mirror(-1 - i, i % sizeX, y);
                outskirts[columns + i, y] = Mirror(sizeX + i, sizeX - 1 - i % sizeX, y);
            }
        ResetShownRows();

        NodeData Mirror(int x, int mirrored, int y) => new(x, y, Grid![mirrored, y].TileState == NodeTileState.WATER ? NodeTileState.WATER : NodeTileState.LAND);
    }

    NodeData CellAt(int column, int row)
    {
        if (column >= 0 && column < sizeX) return Grid![column, row];
        var cell = outskirts![column < 0 ? -1 - column : columnsBeyond + column - sizeX, row];
        cell.ColorIndex = LightOf(Grid![column < 0 ? 0 : sizeX - 1, row]);
        return cell;
    }

    /// <summary>Paints the pictures of all tiles on other threads, before the map is shown.</summary>
    /// <param name="near">A visible object with the scale that the map will have.</param>
    internal void PaintAhead(SceneObject near)
    {
        foreach (var tile in new[] { GrassTile, VergeTile, PathTile, WaterTile, OutskirtsTile })
            if (tile is not null) Picture.PaintAhead(tile, near);
    }

    /// <summary>Whether the animation of the water is paused. It is behind popups, so that the map need not be redrawn in every frame.</summary>
    internal bool IsWaterPaused
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            foreach (var ripple in Content!.GetAllBelow<AnimationStartpointController>()) ripple.Object.Get<Animator>()!.Enabled = !value;
        }
    }

    // ---- Visible rows ----

    public void OnValueChanged(Vector2 position) => UpdateGrid();

    public void ForceNodeMapRefresh()
    {
        ResetShownRows();
        UpdateGrid();
    }

    void ResetShownRows() => (lastLowerIndex, lastUpperIndex) = (None, None);

    /// <summary>Rents tiles for rows that have scrolled into view, and returns those of rows that have left it.</summary>
    public void UpdateGrid()
    {
        if (Grid is null || frame is null || ScrollRect is null) return;
        var view = ScrollRect.Viewport;
        var (bottom, height) = (frame.ToLocal(view.ToWorldPoint(new(view.Rect.Min, 0))).Y, frame.Size.Y);
        var beyond = RowsBeyond * RowDistance;
        ShowRows(RowAt((bottom - beyond) / height), RowAt((bottom + view.Size.Y + beyond) / height));
    }

    int RowAt(float share) => (int)MathF.Round((sizeY - 1) * Math.Clamp(share, 0, 1));

    void ShowRows(int lower, int upper)
    {
        var (oldLower, oldUpper) = (lastLowerIndex, lastUpperIndex);
        (lastLowerIndex, lastUpperIndex) = (lower, upper);
        if (oldLower == None)
        {
            for (var row = 0; row < sizeY; row++)
                if (row < lower || row > upper) HideRow(row);
                else ShowRow(row, again: true);
            return;
        }
        for (var row = oldLower; row <= oldUpper; row++)
            if (row < lower || row > upper) HideRow(row);
        for (var row = Math.Min(oldLower - 1, upper); row >= lower; row--) ShowRow(row);
        for (var row = Math.Max(oldUpper + 1, lower); row <= upper; row++) ShowRow(row);
    }

    void ShowRow(int row, bool again = false)
    {
        for (var column = -columnsBeyond; column < sizeX + columnsBeyond; column++)
        {
            var cell = CellAt(column, row);
            if (cell.Tile is null) RentNewNode(cell);
            else if (again) SetupNode(cell);
        }
    }

    void HideRow(int row)
    {
        for (var column = -columnsBeyond; column < sizeX + columnsBeyond; column++) ReturnTile(CellAt(column, row));
    }

    // ---- Tiles ----

    IObjectPool<SceneObject> PoolFor(NodeTileState state) => state switch
    {
        NodeTileState.PATH or NodeTileState.PATHNODE => pathPool!,
        NodeTileState.VERGE => vergePool!,
        NodeTileState.WATER => waterPool!,
        _ => grassPool!,
    };

    void RentNewNode(NodeData cell)
    {
        cell.SourcePool = cell.TileState == NodeTileState.LAND && (cell.X < 0 || cell.X >= sizeX) ? outskirtsPool! : PoolFor(cell.TileState);
        var tile = cell.Tile = cell.SourcePool.Rent();
        tile.Transform.SetParent(frame, keepPlace: false);
        tile.Transform.LocalPosition = PlaceOf(cell);
        tile.SetActive(true);
        SetupNode(cell);
    }

    Vector3 PlaceOf(NodeData cell) =>
        new(initialX + tileOffsetX * cell.X + (cell.Y % 2 == 1 ? diagonalOffset : 0), initialY + RowDistance * cell.Y, cell.Y);

    void SetupNode(NodeData cell)
    {
        var (path, grass) = (cell.Tile!.Get<NodeMapPathController>(), cell.Tile.Get<NodeMapGrassController>());
        NodeMapBaseNodeController? view = GetIsPath(cell.TileState) ? path : grass;
        if (view is null) return;
        (view.NodeMapGenerator, view.ColorIndex) = (this, LightOf(cell));
        view.Setup(cell.Y + (long)cell.X * sizeX, currentEvent!);
        if (view == grass)
        {
            HangDecorators(cell, grass);
            path?.ToggleNode(false);
            return;
        }

        var (upperLeft, upperRight, lowerLeft, lowerRight) = GetAdjacentTiles(cell);
        path!.SetPathDirection(upperLeft, upperRight, lowerLeft, lowerRight);
        path.ToggleNode(cell.TileState == NodeTileState.PATHNODE);
        if (cell.TileState != NodeTileState.PATHNODE) return;
        try { SetupButton(cell, path); }
        catch (Exception failure)
        {
            Log<NodeMapGenerator>.Error("Caught error at node {0} {1}", cell.NodeNumber, failure);
            throw;
        }
    }

    /// <summary>
    /// The brightness of a cell, which is at least that of the cell in the next row: else there would be a dark spot beside the last level that was won.
    /// </summary>
    int LightOf(NodeData cell) => cell.X >= 0 && cell.X < sizeX && cell.Y < sizeY - 1 ? Math.Max(cell.ColorIndex, Grid![cell.X, cell.Y + 1].ColorIndex) : cell.ColorIndex;

    /// <summary>Tints the tiles as they were when only <paramref name="won"/> levels were won. <see cref="ShowLightUpTo"/> restores the present tints.</summary>
    public void ShowLight(int won)
    {
        SpreadLight(won);
        ShowLightUpTo(sizeY);
        SpreadLight(LevelsWon);
    }

    /// <summary>Tints the tiles of all rows up to <paramref name="row"/> by the player's present progress.</summary>
    public void ShowLightUpTo(int row)
    {
        for (var y = Math.Max(lastLowerIndex, 0); y <= Math.Min(lastUpperIndex, row); y++)
            for (var column = -columnsBeyond; column < sizeX + columnsBeyond; column++)
            {
                var cell = CellAt(column, y);
                if (cell.Tile?.Get<NodeMapBaseNodeController>() is not { } view || view.ColorIndex == LightOf(cell)) continue;
                view.ColorIndex = LightOf(cell);
                view.Refresh();
            }
    }

    /// <summary>The states of the four neighbours: "Upper" ones are in the previous row, "Lower" ones in the next. Everything outside the map is land.</summary>
    (NodeTileState UpperLeft, NodeTileState UpperRight, NodeTileState LowerLeft, NodeTileState LowerRight) GetAdjacentTiles(NodeData cell)
    {
        var left = cell.Y % 2 == 1 ? cell.X : cell.X - 1;
        return (Kind(left, cell.Y - 1), Kind(left + 1, cell.Y - 1), Kind(left, cell.Y + 1), Kind(left + 1, cell.Y + 1));

        NodeTileState Kind(int x, int y) => x < 0 || x >= sizeX || y < 0 || y >= sizeY ? NodeTileState.LAND : Grid![x, y].TileState;
    }

    void ReturnTile(NodeData cell)
    {
        if (cell.Tile is not { } tile) return;
        if (cell.Button is { } button)
        {
            levelButtons.Remove(button);
            button.Release();
            cell.Button = null;
        }
        if (cell.SourcePool is { } pool) pool.Return(tile);
        else tile.Destroy();
        (cell.Tile, cell.SourcePool) = (null, null);
    }

    /// <summary>Returns all tiles to their pools.</summary>
    void CleanUp()
    {
        if (Grid is null) return;
        decorators.Clear();
        for (var row = 0; row < sizeY; row++) HideRow(row);
        (outskirts, columnsBeyond, lastWindow) = (null, 0, default);
        ResetShownRows();
    }

    // ---- Levels ----

    void SetupButton(NodeData cell, NodeMapPathController path)
    {
        path.SetNumber(cell.NodeNumber);
        var button = cell.Button = path.Node!.GetBelow<LevelButtonController>()!;
        button.Transform.LocalPosition = button.Transform.LocalPosition with { Z = -sizeY };
        var isLocked = !cell.CurrentLevelPassedChecks;
        if (cell.CurrentLevel is { } level)
        {
            button.SetupFromLevel(level, currentEvent!.eTID!, isLocked, app);
            if (!levelButtons.Contains(button)) levelButtons.Add(button);
        }
        button.RefreshState(isLocked);
        button.ToggleGlow(cell.ShouldButtonGlow);
    }

    /// <summary>Returns the cell of a level, whose number counts from 1, or null if there is none.</summary>
    public NodeData? FindNode(int number)
    {
        if (number > 0 && Grid is not null)
            foreach (var cell in InOrder())
                if (cell.NodeNumber == number) return cell;
        return null;
    }

    /// <summary>The row in which the street ends.</summary>
    public int LastRow => sizeY - 1;

    /// <summary>Returns the positions of the street's cells in a range of rows, from the first to the last, relative to the bottom centre of the content.</summary>
    public List<Vector3> GetStreetCells(int from, int to)
    {
        var way = new List<Vector3>();
        foreach (var cell in InOrder())
            if (GetIsPath(cell.TileState) && cell.Y >= from && cell.Y <= to) way.Add(PlaceOf(cell) with { Z = 0 });
        return way;
    }

    /// <summary>Updates the level buttons whenever a counter of the player changes.</summary>
    public void Subscribe()
    {
        Unsubscribe();
        app.SystemEventManager.Subscribe(SystemEventType.OnCounterSet, RefreshNodes);
    }

    public void Unsubscribe() => app.SystemEventManager.Unsubscribe(SystemEventType.OnCounterSet, RefreshNodes);

    void RefreshNodes(SystemEvent systemEvent)
    {
        foreach (var button in levelButtons) button.RefreshState();
    }

    // ---- Decorations in front of the tiles ----

    void HangDecorators(NodeData cell, NodeMapGrassController view)
    {
        foreach (var always in view.ActiveHotspots) AddDecoratorToReparent(cell, view, always);
        if (view.RandomHotspot is { } chosen) AddDecoratorToReparent(cell, view, chosen);
    }

    void AddDecoratorToReparent(NodeData cell, NodeMapGrassController view, SceneObject thing)
    {
        if (thing.Get<NodeMapReparentRef>() is { } mark)
            decorators.Add(new(mark.Transform, view.Transform, view.GetHotspotOffset(thing), cell, thing.Get<Particles>() is not null));
    }

    /// <summary>Moves new decorations in front of the tiles at the end of each frame, when the tiles have their final positions.</summary>
    IEnumerator HangDecoratorsEachFrame()
    {
        while (true)
        {
            yield return Wait.EndOfFrame;
            for (var i = decorators.Count - 1; i >= 0; i--)
            {
                var (thing, tile, offset, cell, isBehind) = decorators[i];
                thing.SetParent(decoratorHolder);
                thing.Position = tile.Position + offset;
                thing.LocalPosition = thing.LocalPosition with { Z = (isBehind ? sizeY : cell.Y) - 2000 };
            }
            decorators.Clear();
        }
    }

    // ---- Scroll position ----

    /// <summary>Scrolls so that the player's next level is in the lower third of the view.</summary>
    public void RefreshScrollPosition()
    {
        if (Grid is not null && ScrollRect is not null) StartRoutine(ScrollAtEndOfFrame(currentRowLevel > 1 ? PositionOf(currentRow) : 0));
    }

    /// <summary>The scroll position, from 0 to 1, that shows a row in the lower third of the view.</summary>
    float PositionOf(int row)
    {
        var (view, height) = (ScrollRect!.Viewport.Size.Y, frame!.Size.Y);
        var hidden = height - view;
        return hidden <= 0 ? 0 : Math.Clamp((height * row / sizeY - view * .3f) / hidden, 0, 1);
    }

    IEnumerator ScrollAtEndOfFrame(float position)
    {
        yield return Wait.EndOfFrame;
        ScrollRect!.Position = position;
        UpdateGrid();   // the view raises no event if the position has not changed
    }
}
