using System.Numerics;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.Board;

/// <summary>
/// The letter grid: turns touches into cells, draws the line through the chosen letters, and scrolls so that a window of
/// seven rows is in view. Row 0 is the top row; it lies at <see cref="yMax"/> in the grid's own space.
/// </summary>
public sealed class GameGridController : UIElement
{
    public const int yMax = 385;
    const int RowsAboveMiddle = 3;
    const float ScrollSeconds = 1, LineFadeSeconds = .1f;

    [Cloned] internal SceneObject? _gridContainer, _lineContainer, _fadingLineContainer;
    [Cloned] internal Color _validColor = new(0, 1, 0), _invalidColor = new(1, 0, 0);

    /// <summary>The left edge of the grid, in units. The columns share the width equally.</summary>
    public int xMin;
    /// <summary>The right edge of the grid, in units.</summary>
    public int xMax;

    /// <summary>The first row in view.</summary>
    public int winMin;
    /// <summary>The last row in view.</summary>
    public int winMax;
    /// <summary>The row that is in the middle of the view before the board scrolls.</summary>
    public int midRow;

    readonly List<IGridControlListener> gridControlListeners = [];
    TilesetController? tilesetController;
    GameState? gs;
    Transform? gridRect;
    Vector2? lastTouch;
    Vector2 pressPlace;   // in the local space of the grid
    /// <summary>The distance between the centres of two neighbouring tiles, in units.</summary>
    int tileSize;
    /// <summary>Half the width of a tile, in units. Tiles overlap a little, so this is more than half the distance.</summary>
    float halfTilesSize;
    float tileTouchRadiusSqr;
    int rowMax, currentRow, lastXIndex, lastYIndex, setupFrame;
    bool wasDown, clearLineOnFingerRelease;
    FocusElement? touched;

    /// <summary>Whether the last position of the finger was on the board.</summary>
    public bool IsTouchInside { get; private set; }

    /// <summary>The greatest distance of the finger from the point at which it came down on the board, in widths of a tile.</summary>
    public float DragLength { get; private set; }

    /// <summary>The layer of the letters, in front of all tiles.</summary>
    public SceneObject? LetterContainer { get; set; }

    protected override bool OnInit() => true;

    // ---- Set-up ----

    public void Setup(GameState gs, TilesetController tilesetController, int tileSize, int padding, int width, int height)
    {
        (this.gs, this.tilesetController) = (gs, tilesetController);
        currentRow = midRow = RowsAboveMiddle;
        (winMin, winMax) = (0, 2 * RowsAboveMiddle);
        (this.tileSize, halfTilesSize) = (tileSize + padding, tileSize * .5f);
        rowMax = Math.Max(0, height - 1);
        (wasDown, lastXIndex, lastYIndex) = (false, -1, -1);
        tileTouchRadiusSqr = halfTilesSize * halfTilesSize * .8f;
        gridControlListeners.Clear();
        setupFrame = Scene.Clock.Frame;

        gridRect = (_gridContainer ?? Object.Parent!).Transform;
        gridRect.Size = new(width * this.tileSize, (midRow * 2 + 2) * this.tileSize);
        LetterContainer = new("LetterContainer", Object);
        LetterContainer.Add<LayoutElement>().IgnoresLayout = true;
        gs.TileChanged += ShowInWindow;
        Unsubscribe();
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnGridSetup, OnGridSetup);
    }

    public void AddGridControlListener(IGridControlListener listener)
    {
        if (!gridControlListeners.Contains(listener)) gridControlListeners.Add(listener);
    }

    /// <summary>Moves the line in front of the tiles, and the letters in front of the line. Called once all tiles have been created.</summary>
    void OnGridSetup(SystemEvent systemEvent)
    {
        Unsubscribe();
        _fadingLineContainer?.Transform.MoveToFront();
        _lineContainer?.Transform.MoveToFront();
        LetterContainer?.Transform.MoveToFront();
    }

    protected override void OnDestroyed() => Unsubscribe();

    void Unsubscribe() => _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnGridSetup, OnGridSetup);

    // ---- Touches ----

    protected override void OnShown()
    {
        if (gs is null || IsBlocked || Scene.Clock.Frame == setupFrame) { OnDragEnd(); return; }   // ignores the press that opened the level

        foreach (var touch in Scene.Input.Touches)
        {
            if (touch.IsPress) OnDragEnd();   // a quick finger was lifted and put down again since the last frame
            Follow(touch.Place);
        }
        if (Scene.Input.IsPointerHeld) Follow(lastTouch ?? Scene.Input.PointerPosition);   // the board may move below it
        else OnDragEnd();
    }

    /// <summary>Handles a movement of the finger in small steps, so that no tile between the old and the new position is skipped.</summary>
    void Follow(Vector2 touch)
    {
        var step = halfTilesSize * .4f * Transform.Scale.X * Camera.Main!.PixelsPerUnit;
        if (wasDown && lastTouch is { } from)
            for (float way = Vector2.Distance(from, touch), done = step; done < way; done += step) Touch(Vector2.Lerp(from, touch, done / way));
        Touch(touch);
        lastTouch = touch;
    }

    bool IsBlocked =>
        gridControlListeners.Count == 0 || !gs!.IsPlaying || Camera.Main is null || Scene.Input.IsCovered
        || UI.GridDisabled || UI.IsLevelCovered || UI.CheckStack(UIStack.Narrative)
        || !_appManager.ScriptableActionManager.GridEnabled && _appManager.ScriptableActionManager.IsScriptActive();

    /// <summary>The only area in which touches count while a tutorial points at a part of the board; null if there is no such limit.</summary>
    static Transform? FocusArea => Focus is { FocusArea.Object: { IsActive: true } area } ? area.Transform : null;

    static FocusProxy? Focus => App.AppManager.singleton.FocusElementManager.FocusProxyElement;

    void Touch(Vector2 screen)
    {
        var camera = Camera.Main!;
        var world = camera.ScreenToWorld(new(screen, -camera.Transform.Position.Z));
        IsTouchInside = IsInside(gridRect!, world);
        var place = Transform.ToLocal(world);
        var local = new Vector2(place.X, place.Y);
        if (wasDown) DragLength = Math.Max(DragLength, Vector2.Distance(pressPlace, local) / tileSize);
        if (!IsTouchInside) return;
        // Rounded down, not towards zero: what lies above or beside the board belongs to no cell.
        var (x, y) = ((int)MathF.Floor((local.X - xMin) / tileSize), (int)MathF.Floor((yMax - local.Y) / tileSize));
        if (!IsShown(x, y) || !GetIsTileVisible(x, y) || FocusArea is { } area && !IsInside(area, ReferencePlace(x, y))) return;

        if (!wasDown)
        {
            (wasDown, touched) = (true, Focus?.Element);
            (pressPlace, DragLength) = (local, 0);
            foreach (var listener in gridControlListeners) listener.OnGridDown(x, y, local.X, local.Y);
        }
        else if (Focus?.Element is { } lit && lit != touched) return;   // ignores a finger that was put down before the tutorial pointed here
        else if ((x, y) == (lastXIndex, lastYIndex) || Vector2.DistanceSquared(local, ReferencePoint(x, y)) > tileTouchRadiusSqr) return;
        else
            foreach (var listener in gridControlListeners) listener.OnGridDragOver(x, y, local.X, local.Y);
        (lastXIndex, lastYIndex) = (x, y);
    }

    /// <summary>Whether a cell shows a tile. Gaps and cells outside the board do not.</summary>
    bool IsShown(int x, int y) => gs!.TryGetTile(x, y, out var tile) && tile.GetSceneObject() is { IsActive: true } shown && shown.Get<ITileView>() is not null;

    public void OnDragEnd()
    {
        lastTouch = null;
        if (!wasDown) return;
        wasDown = false;
        foreach (var listener in gridControlListeners) listener.OnGridDragEnd(lastXIndex, lastYIndex);
        CheckAndClearLine();
    }

    public void OnDragFail() => OnDragEnd();

    /// <summary>The centre of a cell, in the local space of the grid.</summary>
    Vector2 ReferencePoint(int x, int y) => new(xMin + tileSize * x + halfTilesSize, yMax - tileSize * y - halfTilesSize);

    /// <summary>The area of a block of cells, in the local space of the grid.</summary>
    public Rect GetArea(int x, int y, int columns, int rows) => new(xMin + tileSize * x, yMax - tileSize * (y + rows), tileSize * columns, tileSize * rows);

    /// <summary>The centre of a cell, in the world.</summary>
    Vector3 ReferencePlace(int x, int y) => Transform.ToWorldPoint(new(ReferencePoint(x, y), 0));

    static bool IsInside(Transform area, Vector3 world)
    {
        var local = area.ToLocal(world);
        return area.Rect.Contains(new(local.X, local.Y));
    }

    /// <summary>Whether the centre of a cell is in the visible part of the board.</summary>
    public bool GetIsTileVisible(int x, int y) => IsInside(gridRect!, ReferencePlace(x, y));

    // ---- The line through the chosen letters ----

    public void StartNewLine() => ClearLine();

    public void ClearLine()
    {
        if (_lineContainer is null) return;
        for (var i = _lineContainer.Transform.ChildCount - 1; i >= 0; i--) _lineContainer.Transform.Child(i).Object.DestroyNow();
    }

    /// <summary>Clears the line like <see cref="ClearLine"/>, but lets its segments fade out before they are destroyed.</summary>
    public void FadeLine()
    {
        for (var i = (_fadingLineContainer is null ? 0 : _lineContainer?.Transform.ChildCount ?? 0) - 1; i >= 0; i--)
        {
            var segment = _lineContainer!.Transform.Child(i);
            segment.SetParent(_fadingLineContainer!.Transform, keepPlace: false);
            segment.Object.GetBelow<Visual>()?.FadeTo(0, LineFadeSeconds).Ease(Ease.Linear);
            segment.Object.Destroy(afterSeconds: LineFadeSeconds);
        }
        ClearLine();
    }

    /// <summary>Clears the line after the finger was lifted, if <see cref="LineFromTo"/> was called with clearOnFingerRelease.</summary>
    public void CheckAndClearLine()
    {
        if (!clearLineOnFingerRelease) return;
        ClearLine();
        clearLineOnFingerRelease = false;
    }

    /// <summary>Adds a segment between two tiles to the line.</summary>
    public void LineFromTo(SceneObject a, SceneObject b, bool isValid, bool clearOnFingerRelease)
    {
        if (_lineContainer is null || tilesetController?.TryGetPFX("lineFX", out var template) != true) return;
        var segment = template!.Clone(_lineContainer).Transform;
        var way = b.Transform.LocalPosition - a.Transform.LocalPosition;
        segment.LocalAngle = MathF.Atan2(way.Y, way.X) * 180 / MathF.PI;
        segment.LocalPosition = a.Transform.LocalPosition;
        var (length, width) = (way.Length(), segment.Size.Y);
        segment.Size = new(length, length < 1.5f * tileSize ? width : width * .4f);   // thin where it crosses other letters
        if (segment.Object.GetBelow<Visual>() is { } line) line.Tint = isValid ? _validColor : _invalidColor;
        clearLineOnFingerRelease = clearOnFingerRelease;
    }

    // ---- Scrolling ----

    /// <summary>Scrolls until a row is in the middle of the view, or as far as there are rows.</summary>
    public void ScrollToRow(int newHeight)
    {
        if (Scene.Tweens.IsRunning(Transform))
        {
            EngineLog.Warning("grid already moving, completing now");
            Scene.Tweens.Complete(Transform);
        }
        var row = Math.Min(newHeight, rowMax - 2);
        if (newHeight == currentRow || newHeight < midRow || row == currentRow || row < midRow) return;

        // Shows every row that will be in view, also those that an earlier scroll has hidden.
        Show(row - midRow, row + midRow, visible: true);
        var target = Transform.LocalPosition + Vector3.UnitY * ((row - currentRow) * tileSize);
        Transform.MoveLocalTo(target, ScrollSeconds).Ease(Ease.InOutCubic).OnComplete(() => EndScroll(row));
    }

    void EndScroll(int row)
    {
        currentRow = row;
        var before = winMin;
        (winMin, winMax) = (row - RowsAboveMiddle, row + RowsAboveMiddle);
        if (before < winMin && before >= 1) Show(before - 1, winMin - 2, visible: false);
        Show(winMin, winMax, visible: true);   // also tiles that have come from hidden rows meanwhile
        gs!.setCounter("level.windowMin", winMin);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnGridScrolled, this);
    }

    /// <summary>Shows a tile that has moved into view, because it was hidden in its previous row.</summary>
    void ShowInWindow(int x, int y, TileObject? previous, TileObject placed)
    {
        if (y >= winMin && y <= winMax) (placed.GetTileController() as TileController)?.ToggleVisible(true);
    }

    void Show(int firstRow, int lastRow, bool visible) =>
        gs!.ForEachRow(firstRow, lastRow, tile => (tile.GetTileController() as TileController)?.ToggleVisible(visible));
}
