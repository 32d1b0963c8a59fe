using Quarro.Core.QLogger;
using Tallowmere.App;
using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

public static class TileActions
{
    /// <summary>Removes tiles from the board: either a whole selection, which is then cleared, or single tiles.</summary>
    public static void remove(List<object?> arguments)
    {
        var screen = AppManager.singleton.InGameManager.Screen;
        var state = GameState.GetGameState();
        if (arguments is [List<TileObject> tiles, ..])
        {
            foreach (var tile in tiles) Remove(tile);
            screen?.Shake();
            state.clearSelected();
            return;
        }
        try
        {
            foreach (var argument in arguments)
            {
                if (TileDefinitions.GetTileObject(argument) is not { } tile) continue;
                Remove(tile);
                screen?.Shake();
            }
        }
        catch (Exception failure) { Log<GameState>.Warn<Exception>("remove ended early: {0}", failure); }

        void Remove(TileObject tile)
        {
            if (state.getCoordFromTile(tile) is (>= 0, _) cell) state.removeTile(cell.x, cell.y);
        }
    }

    /// <summary>Selects tiles, or deselects those that are selected; the same for their neighbours in the given directions.</summary>
    public static void toggleSelected(List<object?> arguments)
    {
        var state = GameState.GetGameState();
        var directions = arguments.Skip(1).OfType<string>().Select(static word => GetDeltaFromDirection(word.Replace("'", ""))).ToArray();
        var tiles = arguments[0] is List<TileObject> list
            ? [.. list]   // a copy, because the loop changes the selection
            : arguments.Select(argument => argument is SceneObject shown ? state.GetTile(shown) : argument as TileObject).OfType<TileObject>().ToArray();
        foreach (var tile in tiles)
        {
            if (!state.IsOnGrid(tile))
            {
                state.RemoveTileFromSelected(tile);   // a removed tile can only be deselected
                continue;
            }
            ToggleSelectedTileObject(tile, state);
            foreach (var (dx, dy) in directions)
                if ((dx, dy) != (0, 0) && state.TryGetTile(tile.X + dx, tile.Y + dy, out var neighbour)) ToggleSelectedTileObject(neighbour, state);
        }
    }

    public static void SwapTiles(List<object?> arguments)
    {
        if (arguments.Count < 2) throw new ArgumentException("SwapTiles requires two arguments");
        if (TileDefinitions.GetTileObject(arguments[0]) is not { } a || TileDefinitions.GetTileObject(arguments[1]) is not { } b)
            throw new ArgumentException("SwapTiles requires two tile arguments");
        GameState.GetGameState().SwapTiles(a, b);
    }

    /// <summary>Returns the column and row offset of a direction, (0, 0) if it is unknown. Rows count downwards.</summary>
    public static (int dx, int dy) GetDeltaFromDirection(string direction) => direction switch
    {
        "up" => (0, -1),
        "down" => (0, 1),
        "left" => (-1, 0),
        "right" => (1, 0),
        "topLeft" => (-1, -1),
        "topRight" => (1, -1),
        "bottomLeft" => (-1, 1),
        "bottomRight" => (1, 1),
        _ => (0, 0),
    };

    static void ToggleSelectedTileObject(TileObject tile, GameState state)
    {
        state.toggleSelected(tile);
        tile.GetSceneObject().OrNull()?.Send("toggleSelected");
    }
}
