using Tallowmere.Board;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>Plays a level by touches, a word a turn. What kind of player it is shows in how long it thinks, and which word it takes.</summary>
abstract class SpellingBot(Scene scene, WallClock wallClock)
{
    /// <summary>More than any level grants. Whoever is not done by then has found a level that does not end.</summary>
    const int MostTurns = 60;

    readonly Finger finger = new(scene, wallClock);
    readonly HashSet<string> spelled = [];

    static GameState State => GameState.GetGameState();

    protected abstract double SecondsForAWord { get; }

    /// <summary>Whether the player may leave a level in which there is no word to its liking any more. It is lost then.</summary>
    protected virtual bool MayGiveUp => false;

    /// <summary>Takes one of the words that the board allows; null when none is to its liking.</summary>
    protected abstract LaidWord? Choose(List<LaidWord> words);

    /// <summary>The words that the letters allow, on boards where words need not be straight.</summary>
    protected virtual List<LaidWord> Find(BoardView board) => board.FindAnywhere();

    /// <summary>Plays the level that has been opened to its end.</summary>
    public PlayedLevel Play()
    {
        for (var waited = 0; !State.IsPlaying; waited++)
        {
            Assert.True(waited < 20, "No level has begun.");
            finger.RestUntil(finger.Time + .5);
        }
        finger.RestUntil(finger.Time + 1);   // the screen is still coming in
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
            finger.RestUntil(begin + SecondsForAWord);
            played.WriteDown(State);
        }
        return played;
    }

    static bool MaySpell(Level level) => !level.InitCounters.ContainsKey("wordsLeft") || State.getCounter("wordsLeft") > 0;

    List<LaidWord> FindWords(Level level)
    {
        var board = new BoardView(scene.Find<GameGridController>()!);
        var words = level.ruleSet == "e_rules_lines" ? board.FindInLines() : Find(board);
        words.RemoveAll(word => spelled.Contains(word.Word));
        return words;
    }

    void Spell(LaidWord word)
    {
        spelled.Add(word.Word);
        foreach (var tile in word.Tiles) finger.Tap(tile.GetSceneObject()!);
        finger.Tap(SpellButton);
        Assert.True(State.selected.Count == 0 || !State.IsPlaying, $"{word.Word} did not count.");
    }

    SceneObject SpellButton => scene.FindByTag("GameScreen")!.GetAllBelow<GameActionButtonController>().First(static button => button.actionName == "spellWord").Object;
}

/// <summary>Finds an ordinary word, and sees what it has to free.</summary>
sealed class EverydayBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 6;

    protected override LaidWord? Choose(List<LaidWord> words)
    {
        var useful = words.FindAll(static word => word.Obstacles > 0);
        var sorted = (useful.Count > 0 ? useful : words).OrderBy(static word => word.Worth).ThenBy(static word => word.Word, StringComparer.Ordinal).ToList();
        return sorted.ElementAtOrDefault(sorted.Count / 2);
    }
}

/// <summary>Always finds the best word, and quickly.</summary>
sealed class BrilliantBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 4;

    protected override LaidWord? Choose(List<LaidWord> words) => words.MaxBy(static word => (word.Obstacles, word.Worth));
}

/// <summary>Thinks for long, finds but the shortest words, and does not care what they are good for.</summary>
sealed class SleepyBot(Scene scene, WallClock wallClock) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 12;

    protected override LaidWord? Choose(List<LaidWord> words) =>
        words.FindAll(static word => word.Word.Length == 3).OrderBy(static word => word.Worth).ThenBy(static word => word.Word, StringComparer.Ordinal).FirstOrDefault();
}

/// <summary>Notices a few words at a time, by chance, and takes the best of them: the one that frees most, then the one that is worth most. Uses no power-ups.</summary>
/// <param name="wordsInSight">The number of words that the player notices before each choice.</param>
/// <param name="isDragging">Whether the player only drags, and so finds only words whose letters touch.</param>
sealed class OrdinaryPlayer(Scene scene, WallClock wallClock, Random chance, int wordsInSight, bool isDragging) : SpellingBot(scene, wallClock)
{
    protected override double SecondsForAWord => 8;

    protected override bool MayGiveUp => isDragging;

    protected override List<LaidWord> Find(BoardView board) => isDragging ? board.FindConnected() : board.FindAnywhere();

    protected override LaidWord? Choose(List<LaidWord> words)
    {
        var noticed = words.OrderByDescending(word => Math.Pow(chance.NextDouble(), 1 << word.Word.Length));   // a letter more halves the chance
        return noticed.DistinctBy(static word => word.Word).Take(wordsInSight).MaxBy(static word => (word.Obstacles, word.Worth));
    }
}
