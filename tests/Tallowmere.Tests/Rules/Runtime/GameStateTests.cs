/*
 * Tests the board state without running any rules: swapping and rescoring tiles, selecting by
 * drag, and the counters a level begins with. Row builds a board one cell high in which each tile
 * has its own scene object, because swaps move these objects and tiles can be looked up by them.
 * The tests then call GameState directly and compare its tiles, events and text form.
 */
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Rules.Runtime;

public class GameStateTests : GameTest
{
    /// <summary>A board of one row, with a letter in each cell.</summary>
    GameState Row(string letters, Level? level = null)
    {
        var state = GameState.setupNewGameState(letters.Length, 1, level, null, null, null);
        for (var x = 0; x < letters.Length; x++)
            state.addTile(new(TileObject.TileState.Tile, Scene.Create($"{letters[x]}"), $"{letters[x]}", x, 0), x, 0);
        return state;
    }

    [Fact]
    public void Swapping_two_tiles_raises_an_event_for_each_cell()
    {
        var state = Row("AB");
        var (a, b) = (state.GetTile(0, 0), state.GetTile(1, 0));
        b.GetSceneObject()!.Transform.LocalPosition = new(100, 0, 0);
        var changes = new List<string>();
        state.TileChanged += (x, y, previous, placed) => changes.Add($"{x},{y}: {previous!.GetCharacter()} {placed.GetCharacter()}");

        state.SwapTiles(a, b);
        // The cell that the first tile moves to is reported first, with the tile that was there
        // before and the one placed now.
        Assert.Equal(["1,0: B A", "0,0: A B"], changes);
        Assert.Equal((1, 100f, "[TileObject A (1,0)]"), (a.X, a.GetSceneObject()!.Transform.LocalPosition.X, a.ToString()));

        // The stranger claims cell (0,0), which exists, but it is refused because the grid does
        // not hold this very object.
        var stranger = new TileObject(TileObject.TileState.Empty, null, "?", 0, 0);
        Assert.Equal("Tile [TileObject ? (0,0)] not in grid", Assert.Throws<ArgumentException>(() => state.SwapTiles(a, stranger)).Message);
    }

    [Fact]
    public void A_tile_keeps_its_multiplier_when_its_letter_changes()
    {
        var state = Row("K");
        var tile = state.GetTile(0, 0);
        tile.SetMultiplier(2, null);
        // K is worth 5, doubled to 10. After the change to Z, worth 10, the same multiplier gives
        // 20, while the plain score stays 10.
        Assert.Equal(10, tile.GetCalculatedScore());
        state.SetNewCharacterOnTileObject(tile, "Z", null);
        Assert.Equal(20, tile.GetCalculatedScore());
        // Lower-case letters have no score. The failed lookup must leave letter and score
        // untouched, as the next line checks.
        Assert.Throws<KeyNotFoundException>(() => tile.SetNewCharacter("z", null));
        Assert.Equal(("Z", 10), (tile.GetCharacter(), tile.score));

        Assert.Equal(tile, state.GetTile(tile.GetSceneObject()!));
        tile.GetSceneObject()!.DestroyNow();
        Assert.Null(state.GetTile(tile.GetSceneObject()!));
        Assert.Throws<ArgumentException>(() => new TileObject(TileObject.TileState.Tile, tile.GetSceneObject(), "A", 0, 0));
    }

    [Fact]
    public void A_drag_records_the_tiles_it_selects_and_clearing_the_selection_does_not_change_lists_returned_before()
    {
        var state = Row("ABC");
        state.toggleSelected(0, 0);
        state.StartDragOrContinue(wasSelectedAlready: false);
        state.toggleSelected(1, 0);
        state.toggleSelected(2, 0);
        state.toggleSelected(2, 0);
        // A was selected before the drag began and C was toggled twice, so only B remains in the
        // drag's list.
        Assert.Equal([state.GetTile(1, 0)], state.DragSelectedTiles);
        state.StartDragOrContinue(wasSelectedAlready: true);
        // A second call during a drag keeps the mode in which it began, whatever its argument
        // says.
        Assert.True(state.DragState!.Selecting);

        var selected = state.getSelected();
        state.clearSelected();
        Assert.Equal((2, 0, 0), (selected.Count, state.selected.Count, state.DragSelectedTiles.Count));
    }

    [Theory]
    [InlineData(null, 60)]
    [InlineData(30, 30)]
    public void A_timed_level_begins_with_its_maximum_time_unless_it_sets_the_remaining_time(int? remaining, int begins)
    {
        var level = new Level { InitCounters = { ["maxTime"] = 60 } };
        // A value the level sets itself wins over the one copied from maxTime: 30 stays 30 instead
        // of becoming 60.
        if (remaining is { } seconds) level.InitCounters["time_remaining"] = seconds;
        var state = Row("AB", level);
        state.toggleSelected(1, 0);
        Assert.Equal(begins, state.getCounter("time_remaining"));
        Assert.Equal($"Grid:\nA\tB\t\n\n\nSelected:\nB, \n\nCounters:\nmaxTime:\t60\ntime_remaining:\t{begins}\n", state.ToString());
    }
}
