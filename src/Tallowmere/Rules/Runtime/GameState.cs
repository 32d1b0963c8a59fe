using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Numerics;
using System.Text;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Levels;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// The state of the level in play: its tiles, what is selected, the words spelled so far. Outside of a level there is an
/// empty one, which still gives access to the player's counters.
/// </summary>
public partial class GameState
{
    public enum State { NotStarted, Playing, GameOver }

    public delegate void ForEachRowDelegate(TileObject tile);

    static GameState? game;

    readonly TileObject[,] tileGrid;
    readonly Level? level;
    readonly WordDictionary? dictionary;
    readonly WordDictionary? noHints;
    readonly List<(string word, int score)> previouslySpelled = [];
    bool valid;

    public GameState(int sizeX, int sizeY, Level? level, WordDictionary? dictionary, WordDictionary? noHints, ITileset? tsc)
    {
        this.sizeX = sizeX;
        this.sizeY = sizeY;
        this.level = level;
        this.dictionary = dictionary;
        this.noHints = noHints;
        Tileset = tsc;
        tileGrid = new TileObject[sizeX, sizeY];
        for (var x = 0; x < sizeX; x++)
            for (var y = 0; y < sizeY; y++)
                tileGrid[x, y] = new(TileObject.TileState.Empty, null, "", 0, 0);
    }

    /// <summary>Raised when a tile was put into a cell, with the column, the row, the previous tile and the new one.</summary>
    public event Action<int, int, TileObject?, TileObject>? TileChanged;

    public int sizeX { get; }
    public int sizeY { get; }
    public ITileset? Tileset { get; }
    public GameMode CurrentGameMode { get; private set; }
    public State PlayingState { get; internal set; }
    public bool IsPlaying => PlayingState == State.Playing;
    public bool DebugWildcardsHighlighted { get; private set; }

    public Level? GetLevel() => level;

    // ---- The current state ----

    public static GameState GetGameState() => game ??= new(0, 0, null, null, null, null);

    /// <summary>Creates the state of a level with the level's initial counters, and makes it the current state.</summary>
    public static GameState setupNewGameState(int x, int y, Level? level, WordDictionary? dictionary, WordDictionary? noHint, ITileset? tsc)
    {
        var state = new GameState(x, y, level, dictionary, noHint, tsc);
        if (level is not null)
            foreach (var (name, value) in level.InitCounters)
            {
                state.setCounter(name, value);
                if (name == "maxTime" && !level.InitCounters.ContainsKey("time_remaining")) state.setCounter("time_remaining", value);
            }
        return game = state;
    }

    /// <summary>Replaces the current state: by the earlier one when a level could not be built, or in tests by a new, empty one (null).</summary>
    internal static void Reset(GameState? to = null) => game = to;

    // ---- Playing ----

    public void OnPlay()
    {
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnLevelStarted, level?.eTID);
        EnterPhase(GamePhase.InGame);
        level?.TryExecuteStartGrants();
        PlayingState = State.Playing;
    }

    public void OnGameOver()
    {
        PlayingState = State.GameOver;
        EnterPhase(GamePhase.InEndOfGameDialog);
        EndAnyDrag();
    }

    public void OnLeaveGameScreen()
    {
        PlayingState = State.NotStarted;
        EnterPhase(GamePhase.InLevelSelection);
    }

    public void OnShutdown()
    {
        PlayingState = State.NotStarted;
        EndAnyDrag();
    }

    public void FrameUpdate()
    {
        if (hintsDirty && PlayingState != State.GameOver) RebuildHintsForCurrentWindow();
    }

    public void EnterGameMode(GameMode gameMode)
    {
        CurrentGameMode = gameMode;
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnEnterGameMode, gameMode);
    }

    static void EnterPhase(GamePhase phase) => AppManager.singleton.SocialEngine?.SetGamePhase(phase);

    // ---- The grid ----

    public void addTile(TileObject tile, int x, int y)
    {
        TryGetTile(x, y, out var previous);
        tileGrid[x, y] = tile;
        TileChanged?.Invoke(x, y, previous, tile);
    }

    /// <summary>Removes a tile from the board and puts an empty tile in its place. Does nothing if the cell shows no tile.</summary>
    public void removeTile(int x, int y)
    {
        var tile = tileGrid[x, y];
        if (tile.IsLettertile) hintsDirty = true;
        if (tile.GetTileController() is not { } view) return;

        var shown = tile.GetSceneObject()!;
        var filler = new SceneObject("EmptyFiller", shown.Parent);
        if (shown.Parent is null) shown.Scene?.Add(filler);
        filler.Transform.LocalPosition = shown.Transform.LocalPosition;
        tileGrid[x, y] = new(TileObject.TileState.Empty, filler, "-", x, y);
        view.pop();
    }

    public bool TryGetTile(int x, int y, [NotNullWhen(true)] out TileObject? tile)
    {
        var isInside = x >= 0 && y >= 0 && x < sizeX && y < sizeY;
        tile = isInside ? tileGrid[x, y] : null;
        return isInside;
    }

    public TileObject GetTile(int x, int y) => tileGrid[x, y];

    /// <summary>Returns the tile that a scene object shows, or null.</summary>
    public TileObject? GetTile(SceneObject go)
    {
        foreach (var tile in tileGrid)
            if (tile.Equals(go)) return tile;
        Log<GameState>.Info($"No tile found for {go}");
        return null;
    }

    public (int x, int y) getCoordFromTile(TileObject tile)
    {
        for (var x = 0; x < sizeX; x++)
            for (var y = 0; y < sizeY; y++)
                if (ReferenceEquals(tileGrid[x, y], tile)) return (x, y);
        return (-1, -1);
    }

    public void SwapTiles(TileObject a, TileObject b)
    {
        var (ax, ay) = getCoordFromTile(a);
        var (bx, by) = getCoordFromTile(b);
        if (ax == -1) throw new ArgumentException($"Tile {a} not in grid");
        if (bx == -1) throw new ArgumentException($"Tile {b} not in grid");

        var (placeOfA, placeOfB) = (PlaceOf(a), PlaceOf(b));
        a.SetNewGridCoords(bx, by, placeOfB);
        b.SetNewGridCoords(ax, ay, placeOfA);
        addTile(a, bx, by);
        addTile(b, ax, ay);

        static Vector3? PlaceOf(TileObject tile) => tile.GetSceneObject().OrNull()?.Transform.LocalPosition;
    }

    /// <summary>Whether a tile is still in its cell. Rules can hold tiles that were removed from the grid.</summary>
    public bool IsOnGrid(TileObject tile) => TryGetTile(tile.X, tile.Y, out var there) && ReferenceEquals(there, tile);

    public void SetNewCharacterOnTileObject(TileObject to, string newCharacterString, SceneObject? sourceGO)
    {
        if (!IsOnGrid(to)) return;
        if (to.IsLettertile) hintsDirty = true;
        to.SetNewCharacter(newCharacterString, sourceGO);
    }

    /// <summary>
    /// Returns the first tile with a character in a range of rows, or null. Searches the columns from left to right, each
    /// from top to bottom.
    /// </summary>
    /// <param name="character">The exact text of the tile.</param>
    /// <param name="winMin">The first row.</param>
    /// <param name="winMax">The last row; below 0 for the last of the grid.</param>
    /// <param name="used">Tiles to skip.</param>
    public TileObject? FindTile(string character, int winMin, int winMax, List<TileObject>? used = null) => Find(character, winMin, winMax, used, upwards: false);

    /// <summary>Like <see cref="FindTile"/>, but searches each column from bottom to top.</summary>
    public TileObject? FindTileReverse(string character, int winMin, int winMax, List<TileObject>? used = null) => Find(character, winMin, winMax, used, upwards: true);

    TileObject? Find(string character, int winMin, int winMax, List<TileObject>? used, bool upwards)
    {
        var (top, bottom) = (Math.Max(0, winMin), winMax < 0 ? sizeY - 1 : Math.Min(winMax, sizeY - 1));
        for (var x = 0; x < sizeX; x++)
            for (var y = top; y <= bottom; y++)
            {
                var tile = tileGrid[x, upwards ? top + bottom - y : y];
                if (tile.GetCharacter() == character && used?.Contains(tile) != true) return tile;
            }
        return null;
    }

    /// <summary>Calls a delegate for each tile in a range of rows: columns from left to right, each from top to bottom.</summary>
    public void ForEachRow(int winMin, int winMax, ForEachRowDelegate del)
    {
        for (var x = 0; x < sizeX; x++)
            for (var y = Math.Max(0, winMin); y <= winMax && y < sizeY; y++) del(tileGrid[x, y]);
    }

    /// <summary>Like <see cref="ForEachRow"/>, but with each column from bottom to top.</summary>
    public void ForEachRowReverse(int winMin, int winMax, ForEachRowDelegate del)
    {
        for (var x = 0; x < sizeX; x++)
            for (var y = Math.Min(winMax, sizeY - 1); y >= Math.Max(0, winMin); y--) del(tileGrid[x, y]);
    }

    public bool checkTile(TileObject.TileState state, int x, int y) => GetTile(x, y).isState(state);

    public void DebugHighlightWildcards(bool on)
    {
        DebugWildcardsHighlighted = on;
        foreach (var tile in tileGrid) tile.GetTileController()?.ToggleWildcard(on);
    }

    // ---- Selection and drag ----

    /// <summary>The selected tiles, in the order in which they were selected.</summary>
    public List<TileObject> selected { get; private set; } = [];

    /// <summary>The selected tiles that the current drag has selected.</summary>
    public List<TileObject> DragSelectedTiles { get; } = [];

    /// <summary>The drag in progress, or null.</summary>
    public DragState? DragState { get; set; }

    public bool IsDragStateActive => DragState is not null;

    public List<TileObject> getSelected() => selected;

    public bool isSelected(int x, int y) => selected.Contains(GetTile(x, y));

    public void toggleSelected(int x, int y) => toggleSelected(GetTile(x, y));

    public void toggleSelected(TileObject theTile)
    {
        if (selected.Contains(theTile)) RemoveTileFromSelected(theTile);
        else AddTileToSelection(theTile);
    }

    public void AddTileToSelection(TileObject theTile)
    {
        selected.Add(theTile);
        if (IsDragStateActive) DragSelectedTiles.AddUnique(theTile);
    }

    public void RemoveTileFromSelected(TileObject theTile)
    {
        selected.Remove(theTile);
        if (IsDragStateActive) DragSelectedTiles.Remove(theTile);
    }

    /// <summary>Clears the selection. Replaces the list, so that callers can keep using the old one.</summary>
    public void clearSelected()
    {
        selected = [];
        valid = false;
        DragSelectedTiles.Clear();
    }

    public void clearDragSelected() => DragSelectedTiles.Clear();

    /// <summary>Starts a drag unless one is in progress. It deselects tiles if it began on a selected one; otherwise it selects them.</summary>
    public void StartDragOrContinue(bool wasSelectedAlready) =>
        DragState ??= new() { Selecting = !wasSelectedAlready, SelectedBefore = CurrentGameMode == GameMode.@default ? [.. selected] : [], WasValid = valid };

    public void EndAnyDrag()
    {
        DragState = null;
        clearDragSelected();
    }

    public void CleanupDrags() => EndAnyDrag();

    // ---- Words and stars ----

    public bool isWord(ReadOnlySpan<char> word) => dictionary!.isWord(word);

    public bool getValid() => valid;

    public void setValid(string word)
    {
        var events = AppManager.singleton.SystemEventManager;
        events.RaiseEvent(SystemEventType.OnValidWordFormed);
        events.RaiseEvent(SystemEventType.OnValidWordFormedWithData, word);
        valid = true;
    }

    public void setInvalid() => valid = false;

    public void addToPreviouslySpelled(string word, int score)
    {
        previouslySpelled.Add((word, score));
        AppManager.data.countCall(StatsCommon.Game, "word_spelled", score, word, level?.eTID, "", GetGameState().getAllCountersAsJSON());
    }

    public bool wasPreviouslySpelled(ReadOnlySpan<char> word)
    {
        foreach (var spelled in previouslySpelled)
            if (word.SequenceEqual(spelled.word)) return true;
        return false;
    }

    public List<(string word, int score)> getPreviouslySpelledList() => previouslySpelled;

    public int checkAndSetStarThresholds()
    {
        var stars = level?.GetStarCount() ?? 0;
        setCounter("levelStars", stars);
        return stars;
    }

    public int getStars() => getCounter("levelStars");

    /// <summary>Returns the board, the selection and the counters as text for developers.</summary>
    public override string ToString()
    {
        var text = new StringBuilder("Grid:\n");
        for (var y = 0; y < sizeY; y++)
        {
            for (var x = 0; x < sizeX; x++) text.Append(tileGrid[x, y].GetCharacter()).Append('\t');
            text.Append('\n');
        }
        text.Append("\n\nSelected:\n");
        foreach (var tile in selected) text.Append(tile.GetCharacter()).Append(", ");
        text.Append("\n\nCounters:\n");
        foreach (var (name, value) in levelCounters) text.Append(CultureInfo.InvariantCulture, $"{name}:\t{value}\n");
        if (levelCounters.TryGetValue("orb_location", out var orb))
            text.Append(CultureInfo.InvariantCulture, $"\n\nWindow\nOrb at: {orb}\nWindow Min: {getCounter("windowMin")}\nWindow Max: {getCounter("windowMax")}\n");
        return text.ToString();
    }
}
