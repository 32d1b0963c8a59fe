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
    public void Hints_come_from_the_six_rows_in_view_and_go_when_they_are_spelled()
    {
        var state = Level("TACXXXSE", WordList.Of("cat", "act", "cats", "sec", "castle", "at"), unhinted: WordList.Of("act"));
        Assert.Equal(["at", "cat"], state.GetAvailableHintsInCurrentWindow().Order());

        state.addToPreviouslySpelled("cat", 5);
        Assert.Equal("at", state.GetRandomHintForCurrentWindow());
        state.addToPreviouslySpelled("at", 5);
        Assert.False(state.GetHasHintsForCurrentWindow());
        Assert.Null(state.GetRandomHintForCurrentWindow());

        state.setCounter("level.windowMin", 2);
        Assert.Equal("sec", state.GetRandomHintForCurrentWindow());
    }

    [Fact]
    public void A_hint_comes_again_only_after_all_others()
    {
        var state = Level("TACXXX", WordList.Of("cat", "act", "at"));
        var shown = new List<string>();
        for (var i = 0; i < 6; i++)
        {
            shown.Add(state.GetRandomHintForCurrentWindow()!);
            state.NoteShownHint(shown[^1]);
        }
        Assert.Equal(3, shown.Distinct().Count());
        Assert.Equal(shown[..3], shown[3..]);
    }

    [Theory]
    [InlineData("TAC", true)]
    [InlineData("XXX", false)]
    [InlineData("123", false)]
    public void A_level_that_begins_without_hints_has_no_button_for_them(string letters, bool stays)
    {
        var button = Scene.Create("hint").Add<HintButtonController>();
        GameState.setupNewGameState(0, 0, null, WordList.Of("cat"), null, null);
        Frames(2);
        Assert.True(button.Object.IsActive);   // nobody has looked yet
        Level(letters, WordList.Of("cat"));
        Frames(2);
        Assert.Equal(stays, button.Object.IsActive);
    }
}
