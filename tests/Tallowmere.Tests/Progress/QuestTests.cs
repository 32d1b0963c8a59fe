/*
 * Checks without a screen how the quests of a day are drawn, progress with counters, pay their
 * rewards and end with the day. The constructor gives the other quest sets requirements that fail,
 * so each test controls the candidates through set.Quests. A new list counts from the next draw,
 * which a test forces with refresh: true or App.NewDay. After moving the clock a test has to run
 * NextFrame before it asks about the date.
 */
using Quarro.Core.Tests;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress;

public sealed class QuestTests : GameTest
{
    /// <summary>
    /// Asks for an amount of 1 of nothing in particular, which does not hold. It stands in both
    /// lists, so neither of them lets the set or quest through.
    /// </summary>
    static readonly RequirementSetData never = new() { Unlock = [new() { CheckAmount = 1 }], Active = [new() { CheckAmount = 1 }] };

    readonly WallClock clock = new() { Time = TimeSpan.FromDays(100) + TimeSpan.FromHours(12) };
    readonly QuestSetData set = new() { ModelId = "e_set", QuestsPerDay = 3 };

    public QuestTests()
    {
        TimeStamp.Clock = clock;
        ModelDatabase.AddModel(new Item { ModelId = "e_coin" });
        ModelDatabase.AddModel(set);
        ModelDatabase.AddModel(new QuestSetData { ModelId = "e_never", Requirements = never });
        ModelDatabase.GetModel<QuestSetData>("e_quests")!.Requirements = never;   // excludes the set that the base class has added
        // Five candidates for three places, so that the draws of different days can differ.
        set.Quests = [.. Enumerable.Range(0, 5).Select(static i => Quest($"day.counter_{i}"))];
    }

    PlayerQuestSystem Quests => Player.Quests;

    /// <summary>
    /// Without amounts the target is 20. The single target and the single reward leave nothing to
    /// chance once the quest is drawn.
    /// </summary>
    static QuestConfig Quest(string counter, float weight = 1, params int[] amounts) => new()
    {
        Counter = counter, Weight = weight, LocKey = "{numTargets} {target}", Targets = [new() { Weight = 1, Amounts = amounts is [] ? [20] : amounts }],
        Rewards = [new() { Weight = 1, Reward = new() { Data = "e_coin", Amount = 5 } }],
    };

    void NextFrame() => Frames(1);   // the clock is read once a frame

    [Fact]
    public void Each_day_has_random_quests_without_repetitions()
    {
        var seen = new HashSet<string>();
        for (var day = 0; day < 30; day++)
        {
            Quests.UpdateQuests(refresh: false);
            Assert.Equal(3, Quests.Quests.Select(static quest => quest.Target.Subject).Distinct().Count());
            seen.UnionWith(Quests.Quests.Select(static quest => quest.Target.Subject!));
            // A whole day crosses one reset, so the next update draws again although it is called
            // with refresh: false.
            clock.Time += TimeSpan.FromDays(1);
            NextFrame();
        }
        // With equal weights a counter misses a day with a chance of 2/5. If the days are
        // independent, it misses all 30 with about 1 in 10^12, so this does not fail by bad luck.
        Assert.Equal(5, seen.Count);
    }

    [Fact]
    public void If_too_few_quests_are_possible_the_day_has_fewer()
    {
        // Three candidates for three places, but one has no weight and one gets a requirement that
        // fails, so only "day.a" is left.
        set.Quests = [Quest("day.a"), Quest("day.b", weight: 0), Quest("day.c")];
        set.Quests[2].Requirements = never;
        Quests.UpdateQuests(refresh: true);
        Assert.Equal("day.a", Assert.Single(Quests.Quests).Target.Subject);
    }

    [Theory]
    [InlineData(null)]
    [InlineData("dya.words")]
    public void A_quest_with_an_invalid_counter_never_progresses_and_does_no_harm(string? counter)
    {
        set.Quests = [Quest(counter!), Quest("day.a")];
        App.NewDay();
        GameState.GetGameState().setCounter("day.a", 20);
        // The update returns the quests that have moved. The one with the invalid counter must
        // neither be among them nor stop the other.
        Assert.Equal("day.a", Assert.Single(Quests.UpdateQuests(refresh: false)).Target.Subject);
    }

    [Theory]
    [InlineData(11, false)]       // still the same day
    [InlineData(13, true)]
    [InlineData(-13, false)]        // the clock was set back to before the day began
    [InlineData(-24 * 365, false)]
    public void The_day_ends_at_its_reset_time_and_not_when_the_clock_is_set_back(int hours, bool isOver)
    {
        App.NewDay();
        Player.SetDayCounter("words", 7);
        clock.Time += TimeSpan.FromHours(hours);
        NextFrame();
        // Asked before the update, because the update itself begins the new day: after it the
        // counter of the day is 0 and the date is no longer over.
        Assert.Equal(isOver, App.CheckDate());
        Quests.UpdateQuests(refresh: false);
        Assert.Equal((isOver ? 0 : 7, false), (Player.GetDayCounter("words"), App.CheckDate()));
    }

    [Fact]
    public void A_day_that_began_while_the_clock_was_ahead_ends_at_the_next_reset_unless_the_clock_returns()
    {
        App.NewDay();
        Player.SetDayCounter("words", 7);
        // The steps add up: 9000 days back, forward to the start, back again, then one day on.
        // Neither the jump back nor the return ends the day, but the next reset on the earlier
        // clock does.
        foreach (var (days, isOver) in new[] { (-9000, false), (9000, false), (-9000, false), (1, true) })
        {
            clock.Time += TimeSpan.FromDays(days);
            NextFrame();
            Assert.Equal(isOver, App.CheckDate());
        }
    }

    [Fact]
    public void A_completed_quest_stays_completed_until_its_reward_is_collected()
    {
        set.Quests = [Quest("day.a")];
        Quests.UpdateQuests(refresh: true);
        var quest = Quests.Quests[0];
        GameState.GetGameState().setCounter("day.a", 5);
        Assert.Same(quest, Assert.Single(Quests.UpdateQuests(refresh: false)));
        Assert.Equal((.25f, "5 / 20", false), (quest.Progress, quest.ProgressText, Quests.CheckForUncollectedRewards()));

        // 25 of 20 completes the quest. The update in between records that, so the fall to 1 must
        // not undo it.
        GameState.GetGameState().setCounter("day.a", 25);
        Quests.UpdateQuests(refresh: false);
        GameState.GetGameState().setCounter("day.a", 1);
        Quests.UpdateQuests(refresh: false);
        Assert.True(Quests.CheckForUncollectedRewards());

        // The state has to survive saving, too: the copy read from JSON must equal the quest,
        // still completed, with the same refresh time.
        var saved = JsonUtils.DeserializeFromString<PlayerQuestSystem>(JsonUtils.SerializeAsString(Quests))!;
        Assert.Equal((quest, QuestState.QuestCompleted, Quests.RefreshTime), (saved.Quests[0], saved.Quests[0].QuestState, saved.RefreshTime));

        quest.ExecuteRewards();
        Assert.Equal((5, QuestState.QuestRewardsCollected), (Player.Inventory.GetAmount("e_coin"), quest.QuestState));
    }

    [Fact]
    public void The_target_of_a_quest_is_inserted_into_its_counter_and_its_text()
    {
        var config = Quest("day.letter_used_{0}", 1, 3);
        config.Targets![0].Target = "Q";
        var quest = new Quest();
        quest.Setup(config);
        using var log = new CapturedLog();
        // The target "Q" replaces {0} in the counter, and the text gets the amount and the target.
        Assert.Equal(("day.letter_used_Q", "3 Q"), (quest.Target.Subject, quest.LocalizeQuestString()));
        Assert.Empty(log.Messages);   // a letter is not reported as a missing item

        // Max is exclusive, so only 3, 4 and 5 can come. With equal chances, 60 draws miss one of
        // them less than once in 10 billion runs.
        config.Targets = [new() { Weight = 1, Min = 3, Max = 6 }];
        Assert.Equal([3, 4, 5], Enumerable.Range(0, 60).Select(_ => { quest.Setup(config); return quest.Target.Amount; }).Distinct().Order());
    }

    [Fact]
    public void Updating_unchanged_quests_allocates_no_memory()
    {
        // The first update draws the quests and may allocate. Only the repeated one, which finds
        // nothing new, is measured.
        Quests.UpdateQuests(refresh: true);
        Assert.Equal(0, Garbage.Of(() => Quests.UpdateQuests(refresh: false)));
    }
}
