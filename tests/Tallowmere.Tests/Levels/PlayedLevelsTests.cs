/*
 * Lets bots play levels from start to end and judges the difficulty by how they fare. Play runs
 * one level with one bot through Playthrough and prints a line about it; PlayEveryday keeps the
 * results of the middle bot, which both tests need. The first test compares three bots on one
 * level, and the second compares the efforts of the middle bot along a chapter.
 */
using Tallowmere.Levels;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>Plays every level by taps with three bots of different skill, and prints their results. These show whether a level is too hard or too easy.</summary>
[Collection(nameof(GameCollection))]
public sealed class PlayedLevelsTests(ITestOutputHelper output) : IDisposable
{
    /// <summary>The number of levels at the beginning of a chapter that even the weakest bot has to win.</summary>
    const int GentleLevels = 2;

    /// <summary>
    /// Static, because the test framework creates a new instance for each case. The tests of a
    /// class do not run at the same time, so no lock is needed.
    /// </summary>
    static readonly Dictionary<string, PlayedLevel> everydayPlays = [];

    /// <summary>
    /// Puts the system clock back after each case, so that no clock of a play stays in this static
    /// property for other tests.
    /// </summary>
    public void Dispose() => TimeStamp.Clock = TimeProvider.System;

    public static TheoryData<string> Chapters => new(Content.Ids("Events"));

    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void Common_words_win_a_level_the_best_words_earn_three_stars_and_a_few_short_words_lose(string id)
    {
        var everyday = PlayEveryday(id);
        Assert.True(everyday.IsWon && everyday is { Stars: > 0, Score: > 0 }, "Everyday words did not win.");
        var best = Play(id, static (scene, clock) => new BrilliantBot(scene, clock));
        Assert.True(best is { IsWon: true, Stars: 3 }, $"The best words did not bring three stars, but {best.Stars}.");
        var isWonByFew = Play(id, static (scene, clock) => new SleepyBot(scene, clock)).IsWon;
        // Places count from 0, so levels 0 and 1 have to be won by a few short words and level 2
        // is the first that has to be lost.
        if (PlaceInChapter(everyday.Level) < GentleLevels) Assert.True(isWonByFew, $"A few short words lost. The first {GentleLevels} levels of a chapter have to be won by them.");
        else Assert.False(isWonByFew, "A few short words won. The level is too easy for its place in the chapter.");
    }

    [Theory, MemberData(nameof(Chapters))]
    public void A_chapter_becomes_harder_and_never_has_two_hard_levels_in_a_row(string id)
    {
        var efforts = Content.Entity("Events", id).SelectTokens("components.event.levels[*].eTID").Select(level => PlayEveryday((string)level!).Effort).ToList();
        output.WriteLine(string.Join(' ', efforts.Select(static effort => $"{effort:P0}")));
        // Thirteen levels are split into 4, 4 and 5. Index 3 gives 11 / 13 = 0, index 4 gives 14 /
        // 13 = 1 and index 8 gives 26 / 13 = 2. Groups keep the order in which they first occur.
        var thirds = efforts.Index().GroupBy(effort => (effort.Index * 3 + 2) / efforts.Count, static effort => effort.Item)   // of 13 levels, the last third has 5
            .Select(static third => third.Average()).ToList();
        // Compares the averages with their sorted order, so two equal thirds pass.
        Assert.True(thirds.SequenceEqual(thirds.Order()), $"Each third of a chapter has to take more effort than the one before. They take {string.Join(", ", thirds.Select(static effort => $"{effort:P0}"))}.");
        // A level that was neither won nor safe keeps an effort of 1 and so counts as hard.
        for (var i = 1; i < efforts.Count; i++) Assert.False(efforts[i - 1] > .7 && efforts[i] > .7, $"Levels {i} and {i + 1} are both hard.");
    }

    /// <summary>
    /// Plays a level only when no result is stored yet, so its line is printed by whichever test
    /// asks first.
    /// </summary>
    PlayedLevel PlayEveryday(string id) =>
        everydayPlays.TryGetValue(id, out var known) ? known : everydayPlays[id] = Play(id, static (scene, clock) => new EverydayBot(scene, clock));

    PlayedLevel Play(string id, Func<Scene, WallClock, SpellingBot> choose)
    {
        var (player, played) = Playthrough.Play(id, choose);
        output.WriteLine($"{id} {player.GetType().Name,-12} {(played.IsWon ? "won " : "lost")} {played.Stars} stars {played.Score,4} points {played.Effort,5:P0} of the words or seconds used");
        return played;
    }

    /// <summary>
    /// Finds the zero-based place of the level in the list of its chapter, in the order of the
    /// content.
    /// </summary>
    static int PlaceInChapter(Level level) =>
        Content.Entity("Events", level.eventETID!).SelectTokens("components.event.levels[*].eTID").Select(static id => (string)id!).ToList().IndexOf(level.eTID!);
}
