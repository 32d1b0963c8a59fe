using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels;

/// <summary>Creates the tiles of a level on the grid and in the game state.</summary>
/// <param name="grid">The grid on which the tiles lie.</param>
/// <param name="state">The state of the level, as large as the grid.</param>
/// <param name="tileset">Has the templates of the tiles.</param>
/// <param name="settings">The ruleset's settings for tiles, such as the actions for a tap and a drag.</param>
/// <param name="size">The width and height of a tile, in units.</param>
/// <param name="spacing">The gap between two tiles, in units.</param>
sealed class TilePlacer(GameGridController grid, GameState state, TilesetController tileset, TileSettings settings, int size, int spacing)
{
    readonly string? tap = ActionOf(settings, "tap"), drag = ActionOf(settings, "drag");

    static string? ActionOf(TileSettings settings, string touch) => settings.TryGetTileAction(touch, out var action) ? action.ActionName : null;

    /// <summary>Creates the tile of a cell.</summary>
    /// <param name="character">The name of a tile in the tileset; "*" for a random letter.</param>
    /// <param name="column">The column of the cell, from the left.</param>
    /// <param name="row">The row of the cell, from the top.</param>
    public void Place(string character, int column, int row)
    {
        var isWildcard = character == "*";
        if (isWildcard) character = tileset.GetRandomSupportedNonSpecialCharacter();
        if (tileset.GetObjectByTile(character) is not { } template)
        {
            var gap = new SceneObject(character, grid.Object);
            gap.Transform.LocalPosition = MiddleOf(column, row);
            state.addTile(new(TileObject.TileState.Empty, gap, character, column, row), column, row);
            return;
        }
        var shown = template.CloneDetached();
        shown.Transform.SetParent(grid.Transform, keepPlace: false);
        shown.Transform.LocalPosition = MiddleOf(column, row);
        shown.Transform.LocalScale = Vector3.One;
        var tile = new TileObject(TileObject.TileState.Tile, shown, character, column, row);
        state.addTile(tile, column, row);
        if (shown.Get<TileController>() is { } view) SetUp(view, tile, isWildcard);
        shown.Transform.Size = new(size);
    }

    Vector3 MiddleOf(int column, int row)
    {
        var half = (size + spacing) * .5f;
        return new(grid.xMin + half * (2 * column + 1), GameGridController.yMax - half * (2 * row + 1), 0);
    }

    void SetUp(TileController view, TileObject tile, bool isWildcard)
    {
        view.Setup(tileset, state);
        view.SetWildcard(isWildcard);
        view.addTileObject(tile);
        view.Fit(size);
        if (view.IsLetter)
        {
            view.actionName = tap ?? view.actionName;
            view.dragActionName = drag ?? view.dragActionName;
            view.ReparentLetter(grid.LetterContainer!.Transform);
        }
        if (grid.winMax < tile.Y) view.ToggleVisible(false);
    }
}
