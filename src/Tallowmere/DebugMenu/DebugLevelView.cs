/*
 * Unlocks levels in the current game event and prints the board being played as text. DrawView
 * draws the unlock entry, then the event's level list, then the grid, with a label in place of
 * whatever is unavailable. UnlockTo changes the progress through DebugManager and an event
 * counter, and then refreshes the level map.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Unlocks levels of the current chapter, and shows the board of the current level.</summary>
public sealed class DebugLevelView : BaseDebugView
{
    string levelIndex = "Enter level that you want to unlock to...";
    Vector2 scrollPos;

    public override void DrawView()
    {
        using var view = Gui.ScrollView(ref scrollPos);
        using (Gui.Horizontal())
        {
            DrawEntry(ref levelIndex);
            if (GuardedButton("Unlock")) UnlockTo(_app.CurrentGameEvent);
        }
        if (_app.CurrentGameEvent is { } current)
        {
            Gui.Label("All levels in current event:");
            DrawText(string.Join('\n', current.levelList ?? []));
        }
        else Gui.Label("Not currently in a game event");

        // Needs a running game whose level manager has a debug grid; if any part of the pattern
        // fails, the label is shown instead.
        if (_app.InGameManager is { Playing: true, LevelManager: LevelManager { DebugTileGrid: { } grid } }) DrawGrid(grid);
        else Gui.Label("No active level");
    }

    /// <summary>Unlocks the levels up to the entered number, which counts from 1.</summary>
    void UnlockTo(GameEvent? current)
    {
        // Without levels, or with text that is no number from 1 up, nothing changes and the entry
        // stays for correction.
        if (current?.levelList is not { Count: > 0 } levels || !int.TryParse(levelIndex, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) || number < 1) return;
        // A number beyond the end means the last level: 12 in an event of 10 levels unlocks to 10.
        number = Math.Min(number, levels.Count);
        DebugManager.Unlock(current, number);
        // The counter counts from 0, so level 10 is stored as 9.
        GameState.GetGameState().setCounter(current.GetEventLevelCounter(), number - 1);
        // The map is refreshed after the counter is set, so that it draws the new state.
        if (_app.UIManager.LevelMenuController is { HasEvent: true } map) map.Refresh();
        levelIndex = "";
    }

    static void DrawGrid(string[,] grid)
    {
        var game = GameState.GetGameState();
        if (GUIUtils.GUILayoutToggleButton("(Toggle Wildcards)", game.DebugWildcardsHighlighted)) game.DebugHighlightWildcards(!game.DebugWildcardsHighlighted);
        Gui.Label("Level grid layout:");
        var text = new StringBuilder();
        // The first index is the row and the second the column, so each row becomes one line of
        // text.
        for (var row = 0; row < grid.GetLength(0); row++)
        {
            for (var column = 0; column < grid.GetLength(1); column++) text.Append(grid[row, column]).Append(' ', 6);
            text.Append('\n');
        }
        DrawText(text.ToString());
    }
}
