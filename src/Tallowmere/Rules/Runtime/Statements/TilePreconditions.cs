using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

public static class TilePreconditions
{
    public enum Direction { NONE, N, NE, E, SE, S, SW, W, NW }

    public static bool isTile(List<object?> arguments) =>
        arguments.Count > 0 && arguments.TrueForAll(static argument => TileDefinitions.GetTileObject(argument) is not null);

    /// <summary>Whether a word can continue with this tile: it is the last selected tile or an unselected neighbour of it, or nothing is selected.</summary>
    public static bool isAdjacentLastSelected(List<object?> arguments)
    {
        if (This(arguments, "isAdjacentLastSelected") is not { } tile) return false;
        var selected = GameState.GetGameState().getSelected();
        if (selected.Count == 0 || ReferenceEquals(tile, selected[^1])) return true;
        return !selected.Contains(tile) && getAdjacencyType(tile.GetGridCoords(), selected[^1].GetGridCoords()) != Direction.NONE;
    }

    /// <summary>Whether this tile continues the straight line of the last two selected tiles.</summary>
    public static bool isLinearSelected(List<object?> arguments)
    {
        if (This(arguments, "isLinearSelected") is not { } tile) return false;
        var selected = GameState.GetGameState().getSelected();
        if (selected.Count == 0 || ReferenceEquals(tile, selected[^1])) return true;
        var step = getAdjacencyType(tile.GetGridCoords(), selected[^1].GetGridCoords());
        return step != Direction.NONE
            && (selected.Count == 1 || step == getAdjacencyType(selected[^1].GetGridCoords(), selected[^2].GetGridCoords()));
    }

    public static bool IsTileCharacter(List<object?> arguments) =>
        TileAndText(arguments, "IsTileCharacter", out var tile, out var character) && tile!.GetCharacter() == character;

    public static bool IsTileGroup(List<object?> arguments) =>
        TileAndText(arguments, "IsTileGroup", out var tile, out var group)
        && tile!.GetCharacter() is { Length: > 0 } character
        && GameState.GetGameState().Tileset?.IsCharacterInTileGroup(character, group) == true;

    /// <summary>
    /// Returns the direction from a cell to its neighbour, or NONE if they do not touch. North means a higher row number,
    /// which is lower on the screen.
    /// </summary>
    public static Direction getAdjacencyType((int x, int y) recent, (int x, int y) prior) => (recent.x - prior.x, recent.y - prior.y) switch
    {
        (0, 1) => Direction.N,
        (1, 1) => Direction.NE,
        (1, 0) => Direction.E,
        (1, -1) => Direction.SE,
        (0, -1) => Direction.S,
        (-1, -1) => Direction.SW,
        (-1, 0) => Direction.W,
        (-1, 1) => Direction.NW,
        _ => Direction.NONE,
    };

    /// <summary>Returns the tile of the argument "this", or null if it was removed from the grid.</summary>
    static TileObject? This(List<object?> arguments, string name)
    {
        if (arguments.Count != 1) throw new ArgumentException($"{name} takes one argument which must be 'this'");
        return ((SceneObject?)arguments[0]).OrNull()?.Get<ITileView>()?.tileObject is { } tile && GameState.GetGameState().IsOnGrid(tile) ? tile : null;
    }

    static bool TileAndText(List<object?> arguments, string name, out TileObject? tile, out string text)
    {
        if (arguments.Count < 2) throw new ArgumentException($"{name} requires two params");
        text = "";
        if ((tile = TileDefinitions.GetTileObject(arguments[0])) is null) return false;
        text = arguments[1] as string ?? throw new ArgumentException($"{name} requires second param to be string");
        return true;
    }
}
