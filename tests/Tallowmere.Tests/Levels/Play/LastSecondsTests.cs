/*
 * Plays levels of the game up to the moment when no words are left, and checks how long they go on
 * from there. Each test starts a level, changes the shared game state directly instead of spelling
 * words, lets time pass with Seconds, and then reads the counters and the shown panel. The bomb is
 * unlocked before the level starts, but words, tiles and the inventory are changed only after it
 * has run for a second.
 */
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels.Play;

/// <summary>Tests the seconds after the last word, in which players can still use bombs, and tiles can land.</summary>
public sealed class LastSecondsTests : ReadyGameTest
{
    static GameState State => GameState.GetGameState();

    [Theory]
    [InlineData("e_level_205")]
    [InlineData("e_level_203")]
    public void After_the_last_word_a_countdown_runs_and_each_bomb_restarts_it(string id)
    {
        var engine = App.InGameManager;
        var level = Levelset.GetLevelByName(id)!;
        State.setCounter("system.unlock_e_item_bomb", 1);
        App.SetupEvent(level.GetEvent()!);
        App.TryStartLevel(level);
        Seconds(1);
        var panel = Scene.Find<LastSeconds>()!;
        Assert.False(panel._seconds.IsActive);
        Assert.True(IsSpellButtonEnabled());
        // With a bomb in the inventory the level waits six seconds for its use. Without one it
        // would end between 1.5 and 3.5 seconds after the last word, as the next test shows.
        State.setCounter("player.inventory.e_item_bomb", 1);
        State.setCounter("level.wordsLeft", 0);
        Seconds(.5);
        Assert.Equal((true, false, "6"), (panel._seconds.IsActive, panel._words.IsActive, panel._number.Object.Get<Text>()!.Content));
        Assert.Equal(["e_item_bomb"], Scene.FindByTag("GameScreen")!.GetAllBelow<PowerupActionButtonController>()
            .Where(button => Scene.Tweens.IsRunning(button._activeView!.Transform)).Select(static button => button.PowerUp!.ModelId));
        Assert.False(IsSpellButtonEnabled());   // no word counts any more
        Seconds(4.5);
        // Five seconds have passed since the last word, .5 and 4.5, so one or two of the six are
        // left.
        Assert.InRange(State.getCounter("secondsLeft"), 1, 2);

        var letter = Enumerable.Range(0, State.sizeX).Select(static x => State.GetTile(x, 0)).First(static tile => char.IsLetter(tile.GetCharacter()[0]));
        engine.executeAction(engine.CurrentRules!.getRuleByName("blastLetter")!, letter, checkPreconditionOnly: false);
        Seconds(1.5);
        // This is 6.5 seconds after the last word, when the first countdown would be over. That
        // the level still plays shows that the bomb has restarted it.
        Assert.Equal((0, true), (State.getCounter("player.inventory.e_item_bomb"), engine.Playing));
        Seconds(2);   // there is no other bomb to wait for
        Assert.Equal((GameState.State.GameOver, 0), (State.PlayingState, State.getCounter("level.won")));

        // Pretends that one tile spells a valid word, reads whether the button reacts to it, and
        // then takes back both the word and the tray, so that the check can be repeated without
        // leaving a selection behind.
        bool IsSpellButtonEnabled()
        {
            var screen = App.UIManager.GameScreenController!;
            State.setValid("candle");
            screen.RenderSelectedTileTray([State.GetTile(0, 0)]);
            var isLit = screen._spell.Interactable;
            State.setValid("");
            screen.RenderSelectedTileTray([]);
            return isLit;
        }
    }

    /// <summary>
    /// The two times enclose the end of the level: it still plays at the first and is over at the
    /// second. With five gaps both are later than with none, since the wait begins again when the
    /// tile has landed.
    /// </summary>
    [Theory]
    [InlineData("e_level_107", "1", 0, 1.5, 3.5)]
    [InlineData("e_level_105", "$", 0, 1.5, 3.5)]
    [InlineData("e_level_107", "1", 5, 3.8, 6.5)]
    [InlineData("e_level_105", "$", 4, 3.3, 6)]
    public void Without_a_bomb_a_lost_level_ends_two_seconds_after_the_last_word_or_fall(string id, string falling, int gaps, double playing, double over)
    {
        var level = Levelset.GetLevelByName(id)!;
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no tutorials
        App.SetupEvent(level.GetEvent()!);
        App.TryStartLevel(level);
        Seconds(1);
        var tile = State.FindTile(falling, 0, -1)!;
        var (x, y) = (tile.X, tile.Y);
        // Y grows downwards, so this clears the tiles below the falling one. With y = 0 and five
        // gaps it empties rows 1 to 5, and the tile has to land in row 5.
        for (var i = 1; i <= gaps; i++) State.removeTile(x, y + i);
        State.setCounter("level.wordsLeft", 0);
        Seconds(playing);
        Assert.True(App.InGameManager.Playing);
        Seconds(over - playing);
        Assert.Equal((GameState.State.GameOver, 0), (State.PlayingState, State.getCounter("level.won")));
        Assert.Equal(falling, State.GetTile(x, y + gaps).GetCharacter());
    }

    [Theory]
    [InlineData("e_level_107")]
    [InlineData("e_level_105")]
    public void Unused_words_count_also_if_no_letters_are_left_when_the_last_tile_falls(string id)
    {
        var level = Levelset.GetLevelByName(id)!;
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no tutorials
        App.SetupEvent(level.GetEvent()!);
        App.TryStartLevel(level);
        Seconds(1);
        // Remembered now, because the counter is already 0 when the points for these words are
        // checked.
        var words = State.getCounter("wordsLeft");
        for (var x = 0; x < State.sizeX; x++)
            for (var y = 0; y < State.sizeY; y++)
                if (State.GetTile(x, y).IsLettertile) State.removeTile(x, y);
        Seconds(1);
        Assert.Equal(0, State.getCounter("wordsLeft"));   // none can be spelled
        Seconds(8);
        Assert.Equal((1, 0), (State.getCounter("level.won"), State.getCounter("wordsLeft")));
        // Each unused word brings at least ten points, so 12 words would need a score of 120 or
        // more. The upper end only completes the range.
        Assert.InRange(State.getCounter("levelScore"), 10 * words, int.MaxValue);
        Assert.Equal(3, level.GetStarCount());
    }
}
