/*
 * Checks how a level is read from JSON and what it works out from the counters of the game: stars,
 * experience, rewards and grants, besides the items on its board. A test reads or builds a level,
 * sets counters and then asks the level again. The counters field holds the state that level
 * methods without such an argument use too. Which stars and rewards were paid is kept in counters
 * named after the id of the level, and these stop a later payment.
 */
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

public class LevelTests : GameTest
{
    readonly GameState counters = GameState.GetGameState();

    static Level Read(string json) => JsonUtils.DeserializeFromString<Level>(json)!;

    [Fact]
    public void A_level_whose_JSON_sets_nothing_has_usable_defaults()
    {
        var level = Read("""{"eTID":"L12","starThresholds":null}""");
        Assert.Equal((0, true, "dictionary_nohint"), (level.tickFrequency, level.LeaderboardEnabled, level.NoHintsDictionary));
        Assert.Empty(level.Stars);
        Assert.Empty(level.InitCounters);
        Assert.Null(level.StartGrants);
        // With no stars to earn, all of them count as earned.
        Assert.True(level.GetAreAllStarsEarned(counters));
        Assert.Equal(0, level.GetPointsForMaxStars());
    }

    [Fact]
    public void A_level_is_read_with_its_board_and_entities()
    {
        var level = Read("""
            {"gridLayout":[["A","*"],["B","C"],["D","1"]],"AdsIneligible":true,"initialCounters":{"maxTime":60,"system.unlock_e_bomb":1},
             "entities":[{"name":"orb","prefab":"Prefabs/Orb","settings":{"speed":2,"path":[1,2]}},{"name":"plain"}],
             "requirements":{"cost":[{"requirementType":"Item","checkSubject":"e_coin","checkAmount":3}]},
             "startGrants":[{"type":"CounterSet","data":"system.x","amount":4}]}
            """);
        Assert.Equal((3, 2, "D"), (level.gridLayout!.GetLength(0), level.gridLayout.GetLength(1), level.gridLayout[2, 0]));
        Assert.True(level.AdsIneligible);
        Assert.True(level.HasItemUnlock());
        // An entity without settings gives an empty object rather than null, so callers can parse
        // both in the same way.
        Assert.Equal(["""{"speed":2,"path":[1,2]}""", "{}"], level.Entities.Select(static entity => entity.SettingsString()));
        Assert.Equal(3, level.Requirements!.Cost!.Single().CheckAmount);
        Assert.Equal(GrantType.CounterSet, level.StartGrants!.Single().Type);
    }

    [Theory]
    [InlineData("level.levelScore", "system.star_level_levelScore_500_L12", "system.reward_level_levelScore500_L12")]
    [InlineData("levelScore", "system.star_levelScore_500_L12", "system.reward_levelScore500_L12")]
    public void The_names_of_star_and_reward_counters_contain_the_id_of_the_level(string counter, string star, string reward)
    {
        var level = new Level { eTID = "L12" };
        // The dot in level.levelScore becomes an underscore. The star name has an underscore
        // before the 500 and the reward name has none. Payments are looked up under these exact
        // names, so a changed form would lose them.
        Assert.Equal(star, level.GetSystemStarThresholdKey(counter, 500));
        Assert.Equal(reward, level.GetSystemRewardThresholdKey(counter, 500));
    }

    [Fact]
    public void Each_star_is_earned_independently_and_pays_its_experience_once()
    {
        var level = Read("""
            {"eTID":"stars","starThresholds":[{"counter":"score","threshold":10,"xpEarned":1},
             {"counter":"words","threshold":5,"xpEarned":2},{"counter":"score","threshold":20,"xpEarned":4}]}
            """);
        // A score of 20 reaches the first and third star although the second is missing, which
        // gives 1 + 4 = 5 experience.
        counters.setCounter("score", 20);
        Assert.Equal(2, level.GetStarCount());
        Assert.Equal(5, level.GetEarnedExperience(counters));
        // Marks the star at 10 as paid, which leaves the 4 of the third star.
        counters.setCounter(level.GetSystemStarThresholdKey("score", 10), 1);
        Assert.Equal(4, level.GetEarnedExperience(counters));
        Assert.Equal((7, 20), (level.GetXPForMaxStars(), level.GetPointsForMaxStars()));
        // Stars are numbered from 1, so 0 and 4 lie outside and give 0.
        Assert.Equal([0, 10, 5, 20, 0], Enumerable.Range(0, 5).Select(level.GetPointsForStarThreshold));

        Assert.False(level.GetAreAllStarsEarned(counters));
        // The stored number of stars decides, not the current counters: 3 is enough although the
        // words counter was not set.
        counters.setCounter(level.GetSystemStarsKey(), 3);
        Assert.True(level.GetAreAllStarsEarned(counters));
    }

    [Fact]
    public void The_rewards_of_all_reached_thresholds_are_summed_except_those_paid_their_maximum_number_of_times()
    {
        var level = Read("""
            {"eTID":"rewards","rewardThresholds":[{"counter":"points","threshold":10,"maxOccurrences":2,"rewards":{"coin":1}},
             {"counter":"points","threshold":20,"rewards":{"coin":5,"gem":1}},{"counter":"points","threshold":0}]}
            """);
        // The result is null and not an empty dictionary: the threshold of 0 has no rewards and
        // the others aren't reached.
        Assert.Null(level.GetThresholdRewards(counters));
        counters.setCounter("points", 20);
        Assert.Equal(new() { ["coin"] = 6, ["gem"] = 1 }, level.GetThresholdRewards(counters));
        // A count of 2 equals maxOccurrences, so the first threshold drops out and 6 - 1 = 5 coins
        // remain.
        counters.setCounter(level.GetSystemRewardThresholdKey("points", 10), 2);
        Assert.Equal(5, level.GetThresholdRewards(counters)!["coin"]);
    }

    [Fact]
    public void Items_on_the_board_are_summed_except_hidden_ones()
    {
        Item coin = new() { ModelId = "e_coin" }, gem = new() { ModelId = "e_gem" };
        ModelDatabase.AddModel(coin);
        ModelDatabase.AddModel(gem);
        Ruleset.AddRuleset("drops", Ruleset.Read("""{"rules":[],"tileSettings":{"tileset":"Tiles"}}"""));
        var level = Read("""{"ruleSet":"drops","gridLayout":[["A","1","*"],["2","1","3"],["4","1","1"]]}""");
        // The tileset doesn't exist yet, so no tile has settings and the list is empty.
        Assert.Empty(level.GetCollectableDrops());
        var settings = Scene.Create("Tiles").Add<PlainTileset>().TileSettings;
        settings["1"] = new() { ["itemId"] = "e_coin", ["value"] = 2L };
        settings["2"] = new() { ["itemId"] = "e_gem", ["value"] = 1L, ["skipLevelInfo"] = false };
        settings["3"] = new() { ["itemId"] = "e_coin", ["value"] = 100L, ["skipLevelInfo"] = true };
        settings["4"] = new() { ["itemId"] = "e_gone", ["value"] = 5L };
        // Tile 1 lies on the board four times with 2 coins, so 4 × 2 = 8. Tile 3 is hidden by
        // skipLevelInfo, tile 4 names an item without a model, and A and * have no settings.
        Assert.Equal([new(coin, 8), new(gem, 1)], level.GetCollectableDrops());
    }

    // ---- Grants ----

    /// <summary>Records the grants to pay instead of paying them.</summary>
    class GrantRecorder : GrantManager
    {
        public readonly List<string> Paid = [];

        /// <summary>
        /// Reads null as no grants. Since nothing is really paid, the limit to one payment has to
        /// come from the level and its event.
        /// </summary>
        public override void Execute(IList<GrantData>? grants, IList<GrantResult>? results, bool toDoobers, bool clearResults, bool doGrant, bool isIAP) =>
            Paid.AddRange(grants?.Select(grant => grant.Data!) ?? []);
    }

    [Fact]
    public void One_time_grants_are_paid_once()
    {
        var level = new Level
        {
            eTID = "grants", eventETID = "event",
            StartGrantsAlways = [new() { Data = "always" }], StartGrants = [new() { Data = "once" }],
            EndGrants = [new() { Data = "won" }],
        };
        var recorder = Scene.Create("app").Add<GrantRecorder>();
        App.GrantManager = recorder;
        // The level finds these end grants through its eventETID.
        GameEventManager.AddEvent("event", new() { eTID = "event", levelList = ["first", "grants"], endGrants = [new() { Data = "event" }] });
        for (var i = 0; i < 2; i++)
        {
            level.TryExecuteStartGrants();
            level.TryExecuteEndGrants();
            level.TryExecuteEventEndGrants();
        }
        // The first round pays all four, with the repeated start grant ahead of the one-time one.
        // The second round adds just the repeated one.
        Assert.Equal(["always", "once", "won", "event", "always"], recorder.Paid);
        Assert.True(level.CheckStartGrantsExecuted());
    }
}
