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

// What of the map is seen. Only the rows in sight have tiles, which come from pools and go back there.
public sealed partial class NodeMapGenerator
{
    const int None = -1;

    /// <summary>Things are higher than their rows: so many more than are in sight have tiles at each end.</summary>
    const int RowsBeyond = 2;

    static readonly Vector3 outOfTheWay = new(-1000);

    // ---- What it is made of ----

    public ScrollView? ScrollRect;

    /// <summary>What scrolls.</summary>
    public SceneObject? Content;

    public SceneObject? GrassTile, VergeTile, PathTile, WaterTile;

    /// <summary>For the land beside the map's own columns, which only a wide window shows.</summary>
    public SceneObject? OutskirtsTile;

    /// <summary>Where the tiles lie. The first cell's middle is at the initial place from the middle of the frame's lower edge.</summary>
    public float tileOffsetX = MapArt.CellWidth, tileOffsetY = 10, rowHeight = 100, initialX = -550, initialY = 40;

    /// <summary>How much further right odd rows lie.</summary>
    public float diagonalOffset = MapArt.CellWidth / 2;

    IObjectPool<SceneObject>? grassPool, vergePool, pathPool, waterPool, outskirtsPool;
    bool initialized;

    Transform? frame, decoratorHolder;
    readonly List<DecoratorInfo> decorators = [];

    readonly List<LevelButtonController> levelButtons = [];
    int lastLowerIndex = None, lastUpperIndex = None;

    /// <summary>Something that is to be hung before all tiles.</summary>
    readonly record struct DecoratorInfo(Transform Decorator, Transform Origin, Vector3 Offset, NodeData TileData, bool SendToBack);

    float RowDistance => rowHeight + tileOffsetY;

    /// <summary>The rows that have tiles just now.</summary>
    public (int Lower, int Upper) ShownRows => (lastLowerIndex, lastUpperIndex);

    // ---- Life ----

    protected override void OnCreated() => Initialize();

    /// <summary>Makes the pools.</summary>
    public void Initialize()
    {
        if (initialized) return;
        initialized = true;
        (grassPool, vergePool, pathPool, waterPool, outskirtsPool) = (PoolOf(GrassTile), PoolOf(VergeTile), PoolOf(PathTile), PoolOf(WaterTile), PoolOf(OutskirtsTile));

        static IObjectPool<SceneObject> PoolOf(SceneObject? template) => new ResizingObjectPool<SceneObject>(() => template!.CloneDetached(), static tile =>
        {
            tile.Transform.LocalPosition = outOfTheWay;
            tile.SetActive(false);
        });
    }

    protected override void OnEnabled()
    {
        StartRoutine(HangDecoratorsEachFrame());
        RefreshScrollPosition();
    }

    /// <summary>A window that changes its shape scrolls nothing, but shows other cells.</summary>
    protected override void OnUpdate()
    {
        if (Grid is null || ScrollRect is null || !FitContent()) return;
        ScrollRect.Rebuild();
        UpdateGrid();
    }

    // ---- The sheet on which the tiles lie ----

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

    /// <summary>The content is as high as the map, and fills the window at least. Tells whether the window has changed.</summary>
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

    // ---- The town beside the map's own columns ----

    NodeData[,]? outskirts;
    int columnsBeyond;
    Vector2 lastWindow;

    /// <summary>Lakes go on there, and everything else is land.</summary>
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
        ForgetWindow();

        NodeData Mirror(int x, int mirrored, int y) => new(x, y, Grid![mirrored, y].TileState == NodeTileState.WATER ? NodeTileState.WATER : NodeTileState.LAND);
    }

    NodeData CellAt(int column, int row)
    {
        if (column >= 0 && column < sizeX) return Grid![column, row];
        var cell = outskirts![column < 0 ? -1 - column : columnsBeyond + column - sizeX, row];
        cell.ColorIndex = LightOf(Grid![column < 0 ? 0 : sizeX - 1, row]);
        return cell;
    }

    /// <summary>Paints what can stand on the map beside the running program, before it is seen.</summary>
    /// <param name="near">Something that is seen as large as the map will be.</param>
    internal void PaintAhead(SceneObject near)
    {
        foreach (var tile in new[] { GrassTile, VergeTile, PathTile, WaterTile, OutskirtsTile })
            if (tile is not null) Picture.PaintAhead(tile, near);
    }

    /// <summary>Whether the light on the water stands still. Behind a popup nobody looks at it, and what rests need not be drawn in every frame.</summary>
    internal bool WaterRests
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            foreach (var ripple in Content!.GetAllBelow<AnimationStartpointController>()) ripple.Object.Get<Animator>()!.Enabled = !value;
        }
    }

    // ---- Which rows are shown ----

    public void OnValueChanged(Vector2 position) => UpdateGrid();

    public void ForceNodeMapRefresh()
    {
        ForgetWindow();
        UpdateGrid();
    }

    void ForgetWindow() => (lastLowerIndex, lastUpperIndex) = (None, None);

    /// <summary>Gives tiles to the rows that have come into sight, and takes them from those that have left it.</summary>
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

    /// <summary>No cell is darker than the one behind it: beside the last level that was won there would be a dark spot.</summary>
    int LightOf(NodeData cell) => cell.X >= 0 && cell.X < sizeX && cell.Y < sizeY - 1 ? Math.Max(cell.ColorIndex, Grid![cell.X, cell.Y + 1].ColorIndex) : cell.ColorIndex;

    /// <summary>Shows the light of another time, when only so many levels were won.</summary>
    public void ShowLight(int won)
    {
        SpreadLight(won);
        ShowLightUpTo(sizeY);
        SpreadLight(LevelsWon);
    }

    /// <summary>Shows the present light on the lower rows.</summary>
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

    /// <summary>The kinds of the neighbours in the row before and in the next one. Beyond the map there is only land.</summary>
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

    /// <summary>Takes all tiles back.</summary>
    void CleanUp()
    {
        if (Grid is null) return;
        decorators.Clear();
        for (var row = 0; row < sizeY; row++) HideRow(row);
        (outskirts, columnsBeyond, lastWindow) = (null, 0, default);
        ForgetWindow();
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

    /// <summary>The cell of a level, counted from 1.</summary>
    public NodeData? FindNode(int number)
    {
        if (number > 0 && Grid is not null)
            foreach (var cell in InOrder())
                if (cell.NodeNumber == number) return cell;
        return null;
    }

    /// <summary>The row in which the street ends.</summary>
    public int LastRow => sizeY - 1;

    /// <summary>The places of the street's cells from one row to a later one, seen from the middle of the content's lower edge.</summary>
    public List<Vector3> WayBetween(int from, int to)
    {
        var way = new List<Vector3>();
        foreach (var cell in InOrder())
            if (GetIsPath(cell.TileState) && cell.Y >= from && cell.Y <= to) way.Add(PlaceOf(cell) with { Z = 0 });
        return way;
    }

    /// <summary>Follows what the player earns and buys.</summary>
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

    // ---- What hangs before the tiles ----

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

    /// <summary>Waits until the tiles lie where they belong.</summary>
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

    // ---- Where the player is ----

    /// <summary>Scrolls to the level that comes next, which then lies in the lower third.</summary>
    public void RefreshScrollPosition()
    {
        if (Grid is not null && ScrollRect is not null) StartRoutine(ScrollAtEndOfFrame(currentRowLevel > 1 ? PositionOf(currentRow) : 0));
    }

    /// <summary>How far the view has to be scrolled, from 0 to 1.</summary>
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
        UpdateGrid();   // the view is silent when it was there already
    }
}
