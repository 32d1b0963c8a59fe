/*
 * Applies the hint, score and letter bag power-ups to the rows that Window derives from a counter.
 * The score and letter bag effects check their arguments with SourceAndCount, let PickLetters draw
 * weighted letters and find tiles, and pass it a callback that changes one tile. They note each
 * change in a dictionary, which CountUse reports once the board is changed. A hint instead looks
 * up a tile for each letter of a given word, and shows nothing unless it finds them all.
 */
using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>The effects of power-ups on the visible rows. Rules remove the used item from the inventory themselves.</summary>
public static class PowerupActions
{
    /// <summary>
    /// With level.windowMin at 4, Window is (4, 10).
    /// </summary>
    const int WinMaxOffset = 6;

    /// <summary>The letters that the letter bag replaces, weighted: "a", "e", "i" and "o" are chosen less often.</summary>
    static readonly WeightedList<WeightedItem<string>> replaceSource = Letters(static letter => "aeio".Contains(letter) ? 1 : 3);

    /// <summary>The first and the last visible row.</summary>
    public static (int Min, int Max) Window
    {
        get
        {
            var first = GameState.GetGameState().getCounter("level.windowMin");
            return (first, first + WinMaxOffset);
        }
    }

    /// <summary>Highlights the letters of a hint one after the other.</summary>
    public static void showHint(List<object?> arguments)
    {
        // The source is optional here: without a scene object as first argument it is null, and
        // the hint still runs.
        var source = arguments.Count > 0 ? arguments[0] as SceneObject : null;
        var state = GameState.GetGameState();
        if (!state.GetHasHintsForCurrentWindow() || state.GetRandomHintForCurrentWindow() is not { Length: > 0 } hint) return;
        var word = hint.ToUpperInvariant();
        Log<GameState>.Info($"Hint: {word}");

        var (min, max) = Window;
        var tiles = new List<TileObject>();
        foreach (var letter in word)
        {
            // The tiles found so far go into the search because a word can repeat a letter. A
            // missing letter ends the method before the hint is recorded, shown or counted.
            if (state.FindTile(letter.ToString(), min, max, tiles) is not { } tile) return;
            tiles.Add(tile);
        }
        state.RecordShownHint(hint);
        // Chains the letters: the first sparkles from the source, each later one from the tile
        // before it.
        for (var i = 0; i < tiles.Count; i++)
            tiles[i].GetTileController()?.sparkle(i, i == 0 ? source : tiles[i - 1].GetSceneObject());
        AppManager.data.countCall(StatsCommon.Game, "hint_used", state.getCounter("level.levelScore"),
            word, state.GetLevel()?.eTID, state.getCounter("level.time_remaining").ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Doubles or triples the score of some random letters.</summary>
    public static void ApplyScorePowerup(List<object?> arguments)
    {
        var (source, count) = SourceAndCount(arguments, "ApplyScorePowerup");
        // A vowel weighs 2 and a consonant 1, so vowels hold 10 of the 31 parts in the first draw.
        var letters = Letters(static letter => "aeiou".Contains(letter) ? 2 : 1);
        // The weights 3 and 1 make doubling come up about three times in four.
        var multipliers = new WeightedList<WeightedItem<float>> { Weighted(2f, 3), Weighted(3f, 1) };
        var changes = new Dictionary<string, object[]>();
        var used = PickLetters(letters, count, (tile, random) =>
        {
            // False tells PickLetters that nothing changed, so the tile does not use up one of the
            // count.
            if (tile.HasScoreMultiplier) return false;
            var multiplier = multipliers.GetRand(random)!.Value;
            tile.SetMultiplier(multiplier, source);
            changes[tile.GetCharacter()] = [tile.X, tile.Y, multiplier];
            return true;
        });
        CountUse("score_multiplier_used", used, changes, "failed to stat track score mutiplier: ");
    }

    /// <summary>Exchanges some letters, mostly consonants, for others, mostly vowels.</summary>
    public static void ApplyLetterBagPowerup(List<object?> arguments)
    {
        var (source, count) = SourceAndCount(arguments, "ApplyLetterBagPowerup");
        // Five vowels at 10 and 21 consonants at 1 give vowels 50 of 71 parts, about 70 percent.
        var replacements = Letters(static letter => "aeiou".Contains(letter) ? 10 : 1);
        var changes = new Dictionary<string, object[]>();
        // PickLetters removes letters from the list it gets, so it works on a new list; otherwise
        // the static replaceSource would shrink with use.
        var used = PickLetters(new(replaceSource), count, (tile, random) =>
        {
            var letter = replacements.GetRand(random)!.Value!.ToUpperInvariant();
            // Must come before the replacement, because the key is the character that the tile had
            // until now.
            changes[tile.GetCharacter()] = [tile.X, tile.Y, letter];
            GameState.GetGameState().SetNewCharacterOnTileObject(tile, letter, source);
            return true;
        });
        if (used > 0) AppManager.singleton.AudioManager.PlaySFX("e_sfx_letterbag");
        CountUse("letter_bag_used", used, changes, "failed to stat track letter bag: ");
    }

    /// <summary>
    /// Draws random letters and applies a change to a tile of each, until enough tiles are changed or the visible rows
    /// have none of the letters left. Returns the number of tiles that it tried.
    /// </summary>
    static int PickLetters(WeightedList<WeightedItem<string>> letters, int count, Func<TileObject, QRandom, bool> change)
    {
        var random = new QRandom((long)TimeStamp.Now.TotalSeconds);
        var (min, max) = Window;
        var used = new List<TileObject>();
        // Each pass either adds a tile to the used ones or drops a letter, so the loop also ends
        // when too few tiles fit.
        for (var changed = 0; changed < count && letters.Count > 0;)
        {
            var letter = letters.GetRand(random)!.Value!;
            if (GameState.GetGameState().FindTileReverse(letter.ToUpperInvariant(), min, max, used) is not { } tile)
            {
                // Without this, a letter that has no tile left could be drawn again and again.
                letters.Remove(item => item.Value == letter);
                continue;
            }
            used.Add(tile);
            if (change(tile, random)) changed++;
        }
        return used.Count;
    }

    static (SceneObject Source, int Count) SourceAndCount(List<object?> arguments, string name)
    {
        TQLUtils.ValidateArgs(arguments, name, typeof(SceneObject), typeof(object));
        var count = TQLUtils.GetInt(arguments[1], 0);
        // Callers can rely on a count of at least 1; zero and negative numbers throw.
        return count >= 1 ? ((SceneObject)arguments[0]!, count) : throw new ArgumentException($"{name} second param must be greater than 0");
    }

    static void CountUse(string subFamily, int used, Dictionary<string, object[]> changes, string errorText)
    {
        var state = GameState.GetGameState();
        var timeLeft = state.getCounter("level.time_remaining").ToString(CultureInfo.InvariantCulture);
        // The tiles are already changed at this point, so a failure to count is only logged and
        // does not fail the effect.
        try { AppManager.data.countCall(StatsCommon.Game, subFamily, used, "", state.GetLevel()?.eTID ?? "", timeLeft, JsonUtils.SerializeAsString(changes)); }
        catch (Exception failure) { Log<GameState>.Error(errorText + failure.Message); }
    }

    static WeightedList<WeightedItem<string>> Letters(Func<char, int> weight)
    {
        var letters = new WeightedList<WeightedItem<string>>();
        // Weight functions get lower-case letters, so they must compare with lower case.
        for (var letter = 'a'; letter <= 'z'; letter++) letters.Add(Weighted(letter.ToString(), weight(letter)));
        return letters;
    }

    static WeightedItem<T> Weighted<T>(T value, int weight) => new() { Value = value, Weight = weight };
}
