using Tallowmere.Board;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests;

/// <summary>Plays a level by taps, one word per turn. Each derived class is a kind of player, with its own speed and choice of words.</summary>
abstract class SpellingBot(Scene scene, WallClock wallClock)
{
    /// <summary>More turns than any level needs. A level that still runs after them is regarded as endless.</summary>
    const int MostTurns = 60;

    readonly Finger finger = new(scene, wallClock);
    readonly HashSet<string> spelled = [];

    static GameState State => GameState.GetGameState();

    protected abstract double SecondsForAWord { get; }

    /// <summary>Whether a level that still runs after the last turn counts as lost, instead of failing the test.</summary>
    protected virtual bool MayGiveUp => false;

    /// <summary>Returns the word to spell next, or null to spell none in this turn.</summary>
    protected abstract WordOnBoard? Choose(List<WordOnBoard> words);

    /// <summary>Returns the words that this player can spell on a board whose words need not lie in a straight line.</summary>
    protected virtual List<WordOnBoard> Find(BoardView board) => board.FindAnywhere();

    /// <summary>Plays the current level to its end.</summary>
    public PlayedLevel Play()
    {
        for (var waited = 0; !State.IsPlaying; waited++)
        {
            Assert.True(waited < 20, "No level has begun.");
            finger.WaitUntil(finger.Time + .5);
        }
        finger.WaitUntil(finger.Time + 1);   // until the screen has faded in
        var played = new PlayedLevel(State.GetLevel()!);
        for (var turn = 0; State.IsPlaying; turn++)
        {
            if (turn == MostTurns)
            {
                Assert.True(MayGiveUp, $"{played.Level.eTID} did not end within {MostTurns} turns of {GetType().Name}. Score {State.getCounter("levelScore")}, words left {State.getCounter("wordsLeft")}.");
                return played;
            }
            var begin = finger.Time;
            if (MaySpell(played.Level) && Choose(FindWords(played.Level)) is { } word) Spell(word);
            finger.WaitUntil(begin + SecondsForAWord);
            played.Update(State);
        }
        return played;
    }

    static bool MaySpell(Level level) => !level.InitCounters.ContainsKey("wordsLeft") || State.getCounter("wordsLeft") > 0;

    List<WordOnBoard> FindWords(Level level)
    {
        var board = new BoardView(scene.Find<GameGridController>()!);
        var words = level.ruleSet == "e_rules_lines" ? board.FindInLines() : Find(board);
        words.RemoveAll(word => spelled.Contains(word.Word));
        return words;
    }

    void Spell(WordOnBoard word)
    {
        spelled.Add(word.Word);
        foreach (var tile in word.Tiles) finger.Tap(tile.GetSceneObject()!);
        finger.Tap(SpellButton);
        Assert.True(State.selected.Count == 0 || !State.IsPlaying, $"{word.Word} did not count.");
    }

    SceneObject SpellButton => scene.FindByTag("GameScreen")!.GetAllBelow<GameActionButtonController>().First(static button => button.actionName == "spellWord").Object;
}

/// <summary>Spells words of average score, and prefers those that let tiles fall.</summary>
sealed class EverydayBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 6;

    protected override WordOnBoard? Choose(List<WordOnBoard> words)
    {
        var useful = words.FindAll(static word => word.Obstacles > 0);
        var sorted = (useful.Count > 0 ? useful : words).OrderBy(static word => word.Score).ThenBy(static word => word.Word, StringComparer.Ordinal).ToList();
        return sorted.ElementAtOrDefault(sorted.Count / 2);
    }
}

/// <summary>Always spells the best word, and quickly.</summary>
sealed class BrilliantBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 4;

    protected override WordOnBoard? Choose(List<WordOnBoard> words) => words.MaxBy(static word => (word.Obstacles, word.Score));
}

/// <summary>Spells only words of three letters, slowly, and always the one with the lowest score.</summary>
sealed class SleepyBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 12;

    protected override WordOnBoard? Choose(List<WordOnBoard> words) =>
        words.FindAll(static word => word.Word.Length == 3).OrderBy(static word => word.Score).ThenBy(static word => word.Word, StringComparer.Ordinal).FirstOrDefault();
}

/// <summary>Notices a few words at a time, by chance, and takes the best of them: the one that lets most tiles fall, then the one with the highest score. Uses no power-ups.</summary>
/// <param name="wordsInSight">The number of words that the player notices before each choice.</param>
/// <param name="isDragging">Whether the player only drags, and so finds only words whose letters touch.</param>
sealed class OrdinaryPlayer(Scene scene, WallClock wallClock, Random chance, int wordsInSight, bool isDragging) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 8;

    protected override bool MayGiveUp => isDragging;

    protected override List<WordOnBoard> Find(BoardView board) => isDragging ? board.FindConnected() : board.FindAnywhere();

    protected override WordOnBoard? Choose(List<WordOnBoard> words)
    {
        var noticed = words.OrderByDescending(word => Math.Pow(chance.NextDouble(), 1 << word.Word.Length));   // each additional letter halves the chance that a word is noticed
        return noticed.DistinctBy(static word => word.Word).Take(wordsInSight).MaxBy(static word => (word.Obstacles, word.Score));
    }
}
