/*
 * Lets derived tests start a level with their own letters, rules and counters, spell words in it
 * and move time on in small steps. Begin has to come first, since the other helpers use the board
 * and the screen of the running level. Choose taps letters, Spell also submits them, and
 * Milliseconds or Until then run the frames in which the animations play.
 */
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels.Play;

/// <summary>The base of tests that spell words on a board of their own and check the moments of the level, which are its animations.</summary>
public abstract class MomentTest : ReadyGameTest
{
    protected static GameState State => GameState.GetGameState();

    protected GameScreenController Screen => UI.GameScreenController!;

    protected string Score => Read(Screen.ScoreGameModifier!);

    protected MomentLayer Layer => Screen._moments.Layer;

    protected static string Read(GameModifier panel) => panel.CounterTextController!.Object.Get<Text>()!.Content;

    protected void Begin(string rules, params string[] rows) => Begin(rules, rows, ("wordsLeft", 9), ("allTreasures", 3));

    /// <summary>
    /// Rewrites the grid, rules and counters of an existing level before it starts. The first row
    /// sets the width, so a shorter row after it would throw and a longer one would be cut. Counter
    /// names must differ.
    /// </summary>
    protected void Begin(string rules, string[] rows, params (string Name, int Value)[] counters)
    {
        var level = Levelset.GetLevelByName("e_level_102")!;
        level.gridLayout = new string[rows.Length, rows[0].Length];
        for (var row = 0; row < rows.Length; row++)
            for (var column = 0; column < rows[0].Length; column++) level.gridLayout[row, column] = rows[row][column].ToString();
        level.ruleSet = rules;
        level.InitCounters = counters.ToDictionary(static counter => counter.Name, static counter => counter.Value);
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no tutorials
        App.SetupEvent(level.GetEvent()!);
        App.TryStartLevel(level);
        Seconds(1);
    }

    protected List<TileObject> Choose(string word)
    {
        var tiles = new List<TileObject>();
        foreach (var letter in word) tiles.Add(State.FindTile(letter.ToString(), 0, -1, tiles)!);
        foreach (var tile in tiles) App.InGameManager.submitAction("tapLetter", tile.GetSceneObject()!);
        return tiles;
    }

    /// <summary>
    /// Runs a frame between the taps and the submission, and fails at once if letters remain
    /// selected. The returned tiles may lose their scene objects later.
    /// </summary>
    protected List<TileObject> Spell(string word)
    {
        var tiles = Choose(word);
        Frames();
        Screen.SpellWord();
        Assert.Empty(State.selected);
        return tiles;
    }

    protected void Milliseconds(int time) => Frames(time / 20, .02);

    /// <summary>
    /// Gives up after 500 steps of 20 milliseconds, which are ten seconds. The condition is asked
    /// once more at the end, so it must not change anything.
    /// </summary>
    protected void Until(Func<bool> holds)
    {
        for (var i = 0; i < 500 && !holds(); i++) Milliseconds(20);
        Assert.True(holds());
    }
}
