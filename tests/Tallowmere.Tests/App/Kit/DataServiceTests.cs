/*
 * Tests what DataService reports, using SentCounts, which keeps a line of text for each report in
 * the order of sending. Counts pass through the list in the settings, changes of balances do not,
 * and the returned value tells whether something was sent.
 */
using Quarro.Core.Tests;
using Quarro.Metrics.Analytics;
using Quarro.SocialEngine.Core;
using Tallowmere.App.Kit;

namespace Tallowmere.Tests.App.Kit;

public class DataServiceTests
{
    readonly SentCounts service = new();
    readonly DataService data;

    public DataServiceTests() => data = service.Data;

    [Fact]
    public void All_counts_are_sent_until_the_settings_list_some()
    {
        Assert.True(data.countCall(StatsCommon.UI, "open", "a", "b"));
        Assert.True(data.countCall(StatsCommon.Game, "word_spelled", 7));
        // An entry is the category and the name joined by a dot. Once settings exist, what they do
        // not list is held back.
        data.addSettings(new() { transmit = ["game.word_spelled"] });
        Assert.True(data.countCall("game", "word_spelled", 1));
        // The comparison is case-sensitive, so "Game" is refused where "game" passes.
        Assert.False(data.countCall("game", "player_action_succeeded") || data.countCall("Game", "word_spelled"));
        // A count without a number is sent as 1, and the two refused calls leave no line.
        Assert.Equal(["ui 1 open,a,b", "game 7 word_spelled", "game 1 word_spelled"], service.Sent);
    }

    [Fact]
    public void Real_time_counters_are_listed_in_the_log()
    {
        using var log = new CapturedLog();
        data.addSettings(new() { realTime = ["a", "b"] });
        Assert.Equal(["Realtime Counter - a", "Realtime Counter - b"], log.Messages);
    }

    [Fact]
    public void Changes_of_balances_are_sent_regardless_of_the_settings()
    {
        data.addSettings(new());
        Assert.True(data.econCall("gem", "shop", null, "coins", null, "bonus", GameEconomy.MixedSpend, -3, 4, -1));
        Assert.Equal(["gem shop//coins/@bonus MixedSpend -3 4 -1"], service.Sent);
        // Four parts are joined by slashes and a missing one stays empty, hence the double slash.
        // The feature follows after an @, which is left out with it.
        Assert.Equal("shop//coins/", DataService.GetCategoryAndFeaturePath("shop", null, "coins", null, null));
    }

    [Fact]
    public void Without_an_analytics_package_nothing_is_reported()
    {
        // Covers both a missing engine and an engine that has no analytics package.
        foreach (var silent in new DataService[] { new(null), new(new SocialEngine(null)) })
        {
            Assert.False(silent.IsAvailable || silent.countCall("game", "x")
                || silent.econCall("gem", "a", "b", "c", "d", null, GameEconomy.Free, 1, 1));
        }
    }
}
