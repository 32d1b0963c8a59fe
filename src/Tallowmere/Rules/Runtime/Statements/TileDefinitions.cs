/*
 * Finds tiles by neighbourhood, direction or character, and reads their position, character, score
 * and settings for rules. GetTileObject turns each tile argument into a tile, and the statements
 * throw if it gives none; a search that finds nothing returns null instead. The four neighbour
 * statements and both directional searches move over the grid with Next, one cell at a time.
 * Neighbours are returned as scene objects, the results of directional searches as tiles.
 */
using System.Text;
using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>Statements that find tiles and read their properties. Tile arguments can also be the tiles' scene objects.</summary>
public static class TileDefinitions
{
    /// <summary>
    /// For a tile at (3, 5), the offsets lead to (3, 4) above and (3, 6) below.
    /// </summary>
    public static object? aboveTile(List<object?> arguments) => AdjacentTile(0, -1, arguments);
    public static object? belowTile(List<object?> arguments) => AdjacentTile(0, 1, arguments);
    public static object? leftOfTile(List<object?> arguments) => AdjacentTile(-1, 0, arguments);
    public static object? rightOfTile(List<object?> arguments) => AdjacentTile(1, 0, arguments);

    public static object TileX(List<object?> arguments) => Required(arguments, "TileX").X;
    public static object TileY(List<object?> arguments) => Required(arguments, "TileY").Y;

    public static object TileXY(List<object?> arguments)
    {
        var (x, y) = Required(arguments, "TileXY").GetGridCoords();
        // An array is a collection, so joinList turns the position (3, 5) into "[3, 5]".
        return new[] { x, y };
    }

    public static object TileCharacter(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "TileCharacter", typeof(object));
        return GetTileObject(arguments[0])?.GetCharacter() ?? throw new ArgumentException("TileCharacter first arg must be tile");
    }

    public static object TileScore(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "TileScore", typeof(object));
        // Only a missing tile leads to the exception; a score of 0 is returned as it is.
        return GetTileObject(arguments[0])?.GetCalculatedScore() ?? throw new ArgumentException("TileScore first arg must be tile");
    }

    public static object? TileSetting(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "TileCounterDelta", typeof(object), typeof(string));
        var tile = GetTileObject(arguments[0]) ?? throw new ArgumentException("TileCounterDelta first arg must be tile");
        // Settings belong to the character, so tiles with the same one share them. The result is
        // null if there is no tileset, no settings for the character or no setting of that name.
        return GameState.GetGameState().Tileset?.TileSettings.GetValueOrDefault(tile.GetCharacter())?.GetValueOrDefault((string)arguments[1]!);
    }

    /// <summary>
    /// From a tile in a direction, returns the last of the consecutive tiles that have the given character; null if the
    /// first has another one.
    /// </summary>
    public static object? LastConsecutiveTile(List<object?> arguments)
    {
        var (start, step, character) = Walk(arguments, "LastConsecutiveCharacter");
        TileObject? last = null;
        // The start tile's own character is not tested. If "A", "A", "B" follow it and "A" is
        // wanted, last moves to the second "A" and the "B" ends the loop.
        for (var next = Next(start, step); next is not null && next.GetCharacter() == character; next = Next(next, step)) last = next;
        return last;
    }

    /// <summary>From a tile in a direction, returns the first tile that belongs to a tile group, or null.</summary>
    public static object? FirstTileOfGroup(List<object?> arguments)
    {
        var (start, step, group) = Walk(arguments, "FirstTileOfGroup");
        // Tiles outside the group are passed over, while LastConsecutiveTile stops at the first
        // mismatch. Without a tileset no tile matches, and the result is null.
        for (var next = Next(start, step); next is not null; next = Next(next, step))
            if (GameState.GetGameState().Tileset?.IsCharacterInTileGroup(next.GetCharacter(), group) == true) return next;
        return null;
    }

    public static object? AnyTileWithCharacter(List<object?> arguments)
    {
        if (arguments.Count != 1) throw new ArgumentException("AnyTileWithCharacter takes a single argument");
        return GameState.GetGameState().FindTile(arguments[0] as string ?? throw new ArgumentException("AnyTileWithCharacter requires string argument"), 0, -1);
    }

    public static object CombineStrings(List<object?> arguments)
    {
        if (arguments.Count < 2) throw new ArgumentException("CombineStrings requires at least two arguments");
        var separator = arguments[0] as string ?? throw new ArgumentException("CombineStrings requires the first argument to be a string");
        var text = new StringBuilder(TQLUtils.Text(arguments[1]));
        // The separator goes before each text from the third argument on: "-", "a", 5 gives "a-5".
        // A null adds no text but keeps its separator, so "-", "a", null, "b" gives "a--b".
        for (var i = 2; i < arguments.Count; i++) text.Append(separator).Append(TQLUtils.Text(arguments[i]));
        return text.ToString();
    }

    /// <summary>Returns the tile itself, or the tile that a scene object shows; null for any other value.</summary>
    public static TileObject? GetTileObject(object? value) => value switch
    {
        SceneObject shown => !shown.Exists() ? null : shown.Get<ITileView>() is { } view ? view.tileObject : GameState.GetGameState().GetTile(shown),
        TileObject tile => tile,
        _ => null,
    };

    static SceneObject? AdjacentTile(int dx, int dy, List<object?> arguments)
    {
        if (arguments.Count != 1) throw new ArgumentException("above takes a single argument");
        var tile = GetTileObject(arguments[0]) ?? throw new ArgumentException(FormattableString.Invariant($"AdjacentTile {dx} {dy} cardinal lookup first param must be tile"));
        // Null if there is no neighbour, or if the tile is no longer on the grid.
        return Next(tile, (dx, dy))?.GetSceneObject();
    }

    /// <summary>
    /// Never returns null, so callers can read the tile's properties directly.
    /// </summary>
    static TileObject Required(List<object?> arguments, string name)
    {
        TQLUtils.ValidateArgs(arguments, name, typeof(object));
        return GetTileObject(arguments[0]) ?? throw new ArgumentException($"{name} requires a tile");
    }

    /// <summary>
    /// Reads the arguments that both directional searches share, in the order direction, wanted
    /// text, start tile.
    /// </summary>
    static (TileObject Start, (int, int) Step, string Wanted) Walk(List<object?> arguments, string name)
    {
        var direction = arguments[0] as string ?? throw new ArgumentException($"{name} first arg must be string");
        var wanted = arguments[1] as string ?? throw new ArgumentException($"{name} second arg must be string");
        var start = GetTileObject(arguments[2]) ?? throw new ArgumentException($"{name} third arg must be tile");
        var step = TileActions.GetDeltaFromDirection(direction);
        // An unknown direction gives (0, 0) and must be refused: Next would return the same tile
        // each time, and the searches could loop forever.
        return step != (0, 0) ? (start, step, wanted) : throw new ArgumentException($"{name}: Unknown direction {direction}");
    }

    /// <summary>Returns the next tile in a direction; null at the edge, and for a tile that was removed from the grid.</summary>
    static TileObject? Next(TileObject tile, (int X, int Y) step)
    {
        var state = GameState.GetGameState();
        var (x, y) = state.getCoordFromTile(tile);
        // A negative column means that the tile is not on the grid. The test must come first, as a
        // step to the right from column -1 would otherwise look up column 0.
        return x >= 0 && state.TryGetTile(x + step.X, y + step.Y, out var next) ? next : null;
    }
}
