/*
 * Carries out the effects that judge, score and record the selected word, end the game, or write
 * logs and counts. Validate, Invalidate, Score and CollectWord get their tiles through
 * Selection.Only, which throws before anything has changed unless the sole argument is a tile
 * list. Words and scores leave out tiles that are not letter tiles. The class holds no state:
 * results go to GameState and to the services of AppManager.
 */
using Tallowmere.App;
using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

public static class GameStateActions
{
    public static void Validate(List<object?> arguments)
    {
        var tiles = Selection.Only(arguments, "validate takes only one argument that must be 'selected'");
        // Special tiles are marked too, whereas Invalidate marks only letter tiles.
        foreach (var tile in tiles) tile.setValid();
        GameState.GetGameState().setValid(Selection.Word(tiles, onlyLetters: true));
    }

    public static void Invalidate(List<object?> arguments)
    {
        foreach (var tile in Selection.Only(arguments, "invalidate takes only one argument that must be 'selected'"))
            if (tile.IsLettertile) tile.setInvalid();
        GameState.GetGameState().setInvalid();
    }

    /// <summary>Adds the score of the selected letters to the level's score, and records the word as spelled if it is in the word list.</summary>
    public static void Score(List<object?> arguments)
    {
        var tiles = Selection.Only(arguments, "score takes only one argument that must be 'selected'");
        var (total, word) = (Selection.Score(tiles), Selection.Word(tiles, onlyLetters: true).ToLowerInvariant());
        var state = GameState.GetGameState();
        // Raised before the star thresholds are checked, so that the check runs with the new total
        // in place.
        state.incrementCounter("levelScore", total);
        state.checkAndSetStarThresholds();
        // Only this record depends on the word list; the total is added and counted for other
        // words too.
        if (state.isWord(word)) state.addToPreviouslySpelled(word, total);

        var eventId = state.GetLevel()?.eventETID;
        AppManager.data.countCall("realTime", "score", TQLUtils.Text(total), eventId);
        AppManager.data.countCall("realTime", "word", word, eventId);
    }

    /// <summary>Counts the letters for the day, and registers the word in the player's spellbook.</summary>
    public static void CollectWord(List<object?> arguments)
    {
        var tiles = Selection.Only(arguments, "CollectWord takes only one argument that must be 'selected'");
        var state = GameState.GetGameState();
        // Counts per tile, so two tiles with "E" raise day.letter_used_E by 2.
        foreach (var tile in tiles)
            if (tile.IsLettertile) state.incrementCounter($"day.letter_used_{tile.GetCharacter().ToUpperInvariant()}", 1);

        AppManager.singleton.WordCollectionManager.RegisterWord(new()
        {
            Word = Selection.Word(tiles, onlyLetters: true),
            Level = state.GetLevel()?.eTID,
            Time = AppManager.singleton.InGameManager.GetTimer(),
            Score = Selection.Score(tiles),
        });
    }

    public static void Log(List<object?> arguments)
    {
        // Null needs its own case, as Text would turn it into an empty line.
        foreach (var argument in arguments) EngineLog.Info(argument is null ? "Null" : TQLUtils.Text(argument));
    }

    public static void GameOver(List<object?> arguments)
    {
        if (arguments.Count != 1) throw new ArgumentException("gameOver takes a single parameter which must be a GameState");
        AppManager.singleton.InGameManager.GameOver();
    }

    public static void TrackCount(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "TrackCount", typeof(object), typeof(object));
        var (family, subFamily) = (Argument(0), Argument(1));
        // ValidateArgs rejects null but lets an empty string pass, so emptiness is tested here.
        if (family.Length == 0) throw new ArgumentException("TrackCount requires a valid counter value");
        if (subFamily.Length == 0) throw new ArgumentException("TrackCount requires a valid kingdom value");
        var value = arguments.Count > 2 ? TQLUtils.GetInt(arguments[2], 0) : 0;
        AppManager.data.countCall(family, subFamily, value, Argument(3), Argument(4), Argument(5), Argument(6));

        // Makes trailing arguments optional: with four given, Argument(3) reads the last one and
        // Argument(4) returns an empty text.
        string Argument(int index) => index < arguments.Count ? TQLUtils.Text(arguments[index]) : "";
    }
}
