/*
 * Starts real levels and adds up what their hidden words are worth on the opening board, to prove
 * that finding them all reaches the score for the most stars. WorthOf looks up each word in the
 * tiles of the current GameState, so the level must have started before it is called.
 */
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

/// <summary>Tests the words that level designers have hidden in levels whose words lie in straight lines.</summary>
public sealed class HiddenWordsTests : ReadyGameTest
{
    [Theory]
    [InlineData("e_level_202", "OYSTER ANCHOR ISLAND SHELL WATER CRAB PIER SANDY WAVE SEA")]
    [InlineData("e_level_206", "LOBSTER SALMON HERON OTTER SWAN TROUT DUCK GULL SEAL SQUID")]
    [InlineData("e_level_211", "SPONGE BUCKET PUDDLE BOOTS TOWEL COAT SOAP CLOAK CAP")]
    [InlineData("e_level_303", "COMET METEOR ROCKET SATURN EARTH VENUS MOON SUN MARS SKY")]
    [InlineData("e_level_308", "SCORPION ARCHER DRAGON TWINS BEAR CRAB FISH GOAT LION SWAN")]
    public void All_hidden_words_together_earn_three_stars(string id, string words)
    {
        var level = Levelset.GetLevelByName(id)!;
        App.SetupEvent(level.GetEvent()!);
        App.TryStartLevel(level);
        Seconds(1);
        // No word is played, so the board stays the same and a tile shared by two words counts for
        // both.
        Assert.InRange(words.Split(' ').Sum(WorthOf), level.GetPointsForMaxStars(), int.MaxValue);
    }

    /// <summary>Returns the score of a word on the board. Fails if it does not lie in a straight line.</summary>
    static int WorthOf(string word)
    {
        var state = GameState.GetGameState();
        for (var x = 0; x < state.sizeX; x++)
            for (var y = 0; y < state.sizeY; y++)
                for (var direction = 0; direction < 9; direction++)
                {
                    // Splits 0 to 8 into steps of -1 to 1: 5 gives (1, 0), and 4 gives (0, 0),
                    // which is no direction and is rejected below.
                    var (dx, dy) = (direction % 3 - 1, direction / 3 - 1);
                    // A null marks a letter that does not match or a place off the board, so a
                    // line without nulls spells the word.
                    var tiles = word.Select((letter, i) => state.TryGetTile(x + i * dx, y + i * dy, out var tile) && tile.GetCharacter() == letter.ToString() ? tile : null).ToList();
                    if ((dx, dy) != (0, 0) && !tiles.Contains(null)) return tiles.Sum(static tile => tile!.GetCalculatedScore());
                }
        // Fail throws; the return after it only satisfies the language.
        Assert.Fail($"{word} is not on the board.");
        return 0;
    }
}
