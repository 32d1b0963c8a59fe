/*
 * Tests which words GameState offers as hints and when the hint button disappears. Level builds a
 * single column of tiles and runs one update, after which the hints can be read. Only letters
 * inside the visible window of rows count, and words that are already spelled or listed as
 * unhinted are left out.
 */
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Rules.Runtime;

public class HintTests : GameTest
{
    /// <summary>A level one column wide, with a letter in each row.</summary>
    static GameState Level(string letters, WordDictionary words, WordDictionary? unhinted = null)
    {
        var state = GameState.setupNewGameState(1, letters.Length, null, words, unhinted, null);
        for (var y = 0; y < letters.Length; y++) state.addTile(new(TileObject.TileState.Empty, null, letters[y].ToString(), 0, y), 0, y);
        state.FrameUpdate();
        return state;
    }

    [Fact]
    public void Hints_use_letters_of_the_six_visible_rows_and_are_removed_once_spelled()
    {
        var state = Level("TACXXXSE", WordList.Of("cat", "act", "cats", "sec", "castle", "at"), unhinted: WordList.Of("act"));
        // Rows 0 to 5 hold T, A, C and three X. The word "act" is excluded by the second list, and
        // "cats" and "sec" need the S in row 6.
        Assert.Equal(["at", "cat"], state.GetAvailableHintsInCurrentWindow().Order());

        state.addToPreviouslySpelled("cat", 5);
        Assert.Equal("at", state.GetRandomHintForCurrentWindow());
        state.addToPreviouslySpelled("at", 5);
        Assert.False(state.GetHasHintsForCurrentWindow());
        Assert.Null(state.GetRandomHintForCurrentWindow());

        state.setCounter("level.windowMin", 2);
        // The window now covers rows 2 to 7, C, X, X, X, S and E, which spell only "sec".
        Assert.Equal("sec", state.GetRandomHintForCurrentWindow());
    }

    [Fact]
    public void A_hint_is_repeated_only_after_all_others()
    {
        var state = Level("TACXXX", WordList.Of("cat", "act", "at"));
        var shown = new List<string>();
        for (var i = 0; i < 6; i++)
        {
            shown.Add(state.GetRandomHintForCurrentWindow()!);
            // The state learns that a hint was shown only through this call. With three words, the
            // second round of three repeats the order of the first.
            state.RecordShownHint(shown[^1]);
        }
        Assert.Equal(3, shown.Distinct().Count());
        Assert.Equal(shown[..3], shown[3..]);
    }

    [Theory]
    [InlineData("TAC", true)]
    [InlineData("XXX", false)]
    [InlineData("123", false)]
    public void The_hint_button_is_hidden_if_the_level_begins_without_hints(string letters, bool stays)
    {
        var button = Scene.Create("hint").Add<HintButtonController>();
        GameState.setupNewGameState(0, 0, null, WordList.Of("cat"), null, null);
        Frames(2);
        Assert.True(button.Object.IsActive);   // no words have been searched for yet
        Level(letters, WordList.Of("cat"));
        Frames(2);
        Assert.Equal(stays, button.Object.IsActive);
    }
}
