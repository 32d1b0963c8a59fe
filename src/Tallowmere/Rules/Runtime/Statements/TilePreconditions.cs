using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

public static class TilePreconditions
{
    public enum Direction { NONE, N, NE, E, SE, S, SW, W, NW }

    public static bool isTile(List<object?> arguments) =>
        arguments.Count > 0 && arguments.TrueForAll(static argument => TileDefinitions.GetTileObject(argument) is not null);

    /// <summary>Whether the selection can go on with this tile: it is new and beside the last one, or the last one itself.</summary>
    public static bool isAdjacentLastSelected(List<object?> arguments)
    {
        if (This(arguments, "isAdjacentLastSelected") is not { } tile) return false;
        var selected = GameState.GetGameState().getSelected();
        if (selected.Count == 0 || ReferenceEquals(tile, selected[^1])) return true;
        return !selected.Contains(tile) && getAdjacencyType(tile.GetGridCoords(), selected[^1].GetGridCoords()) != Direction.NONE;
    }

    /// <summary>Whether this tile goes on in the straight line of the last two.</summary>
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

    /// <summary>In which direction a cell lies from the one before it; NONE when they don't touch. The points of the compass count y upwards.</summary>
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

    /// <summary>The tile that was touched, or null when it has left the grid.</summary>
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
