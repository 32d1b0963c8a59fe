/*
 * Tests the rules of the daily login rewards without their screen, on a clock that the tests set
 * by hand. The constructor links a loop of three days to the player. Pass moves the clock while
 * the game runs, and Return does so between saving and loading, which matters because an old loop
 * expires only on loading. Collect updates the rewards before claiming them, an order that
 * claiming depends on. Most checks compare the coins received with the sum of the days collected.
 */
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress.LoginReward;

public class LoginRewardTests : GameTest
{
    /// <summary>
    /// Starting at day 20,000 leaves room to set the clock back by 9,000 days and stay above zero.
    /// </summary>
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    readonly Item coin = new() { ModelId = "e_coin" };

    public LoginRewardTests()
    {
        TimeStamp.Clock = clock;
        ModelDatabase.AddModel(coin);
        // The single drop makes the chest predictable: two chests on the third day give 2 * 50 =
        // 100 coins.
        ModelDatabase.AddModel(new ChestItem { ModelId = "e_chest", Drops = [new() { Weight = 1, Items = { ["e_coin"] = 50 } }] });
        // No model has the id "e_gone", so the second day gives just its two coins.
        ModelDatabase.AddModel(new PlayerLoginRewardSettings
        {
            ModelId = "e_login", IntervalDurationSeconds = 86400,
            LoginRewardLoop = [new() { ["e_coin"] = 1 }, new() { ["e_coin"] = 2, ["e_gone"] = 9 }, new() { ["e_chest"] = 2 }],
        });
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = new() { eTID = "e_login" };
        // The player is saved and loaded once so that they take over the table that was linked
        // just now.
        Return(0);
    }

    PlayerLoginRewardSystem Login => Player.LoginReward;

    int Coins => Player.Inventory.GetAmount(coin);

    /// <summary>Saves the player and loads them this many days later, as if the game had been closed.</summary>
    void Return(double days)
    {
        // The blob is made before the clock moves. Whatever Pass still does to the old player is
        // therefore lost when the blob is loaded.
        var blob = App.Context.SerializePlayer(compress: false).Blob!;
        Pass(days);
        App.Context.LoadPlayer(blob).AssertSuccess();
    }

    /// <summary>
    /// A negative number sets the clock back. The frame has to come before UpdateState, or the
    /// player would be updated with the old time.
    /// </summary>
    void Pass(double days)
    {
        clock.Time += TimeSpan.FromDays(days);
        Frames(1);   // the game reads the clock once per frame
        if (App.Context.IsLoaded) Player.UpdateState();
    }

    /// <summary>Updates the rewards, as opening the screen does, and collects them. Returns false if there were none.</summary>
    bool Collect()
    {
        Login.RefreshRewardsLocalSim();
        return Login.TryClaimReward(Login.Rewards!);
    }

    [Fact]
    public void Each_day_brings_the_next_reward_and_after_the_last_comes_the_first()
    {
        var coins = new List<int>();
        for (var day = 0; day < 5; day++)
        {
            Assert.True(Collect());
            // Both have to be false: nothing is left on the same day, and another attempt to
            // collect gives nothing.
            Assert.False(Login.GetHasCollectibleRewards() || Collect());
            Assert.Equal((TimeSpan.FromDays(1), 0), (Login.TimeRemaining, Garbage.Of(Player.UpdateState)));
            coins.Add(Coins);
            // Days alternate between a restart and a game that keeps running, since both have to
            // lead to the next reward.
            if (day % 2 == 0) Return(1);
            else Pass(1);
        }
        // The sums are 1, then + 2, then + 100 from the chests, and then + 1 and + 2 from the
        // second loop.
        Assert.Equal([1, 3, 103, 104, 106], coins);
    }

    [Fact]
    public void A_last_day_without_valid_items_does_not_stop_the_loop()
    {
        Login.Settings!.LoginRewardLoop = [new() { ["e_coin"] = 1 }, new() { ["e_gone"] = 9 }];
        // The loop was replaced after the player had been loaded, so the saved rewards have to be
        // made anew from it.
        Login.RerollSavedRewards();
        var collected = new List<bool>();
        for (var day = 0; day < 4; day++, Pass(1)) collected.Add(Collect());
        // The second day holds just an unknown item and gives nothing, yet the first day of a new
        // loop follows it.
        Assert.Equal([true, false, true, false], collected);
    }

    [Fact]
    public void The_clock_offset_of_a_loaded_player_applies_at_once()
    {
        App.OffsetTime(5, 0, 0, 0);
        Frames(2);
        Assert.True(Collect());
        // The offset of five days is saved with the player, so loading this blob has to bring it
        // back.
        var (blob, remaining) = (App.Context.SerializePlayer(compress: false).Blob!, Login.TimeRemaining);

        App.ResetOffset();
        Frames(1);
        Assert.False(AppManager.NowTimeStamp > TimeStamp.Now);   // now the time without the offset is cached for this frame
        App.Context.LoadPlayer(blob).AssertSuccess();
        // No frame has run since loading. The same remaining time shows that the offset replaced
        // the time cached for this frame.
        Assert.Equal((remaining, false), (Login.TimeRemaining, App.CheckDate()));
    }

    [Fact]
    public void Uncollected_days_can_be_collected_until_the_loop_expires()
    {
        Login.RefreshRewardsLocalSim();
        // After 1.5 days the first two days are earned, index 2 is next, and half a day remains
        // until then. Collecting both gives 1 + 2 = 3 coins.
        Return(1.5);
        Login.RefreshRewardsLocalSim();
        Assert.Equal((2, TimeSpan.FromDays(.5)), (Login.NextEarnedIntervalIndex, Login.TimeRemaining));
        Assert.True(Collect());
        Assert.Equal(3, Coins);

        // That makes 3.1 days in total, which is past the end of the three days. The chests of the
        // third day are lost, and the new loop adds one coin to the three.
        Return(1.6);
        Assert.True(Login.IsExpired is false && Login.NextEarnedIntervalIndex == 0);   // the old loop has expired, and a new one has replaced it
        Assert.True(Collect());
        Assert.Equal(4, Coins);
    }

    [Fact]
    public void A_new_day_can_be_collected_only_after_the_rewards_were_updated()
    {
        Login.RefreshRewardsLocalSim();
        Pass(1.1);
        // The first day could be collected since the update above, but once another day has begun,
        // the claim is refused as a whole until the rewards are updated.
        Assert.False(Login.TryClaimReward(Login.Rewards!));
        Assert.True(Collect());
    }

    [Fact]
    public void The_loop_does_not_expire_while_the_game_is_running()
    {
        for (var day = 0; day < 3; day++)
        {
            Login.RefreshRewardsLocalSim();
            // The clock ends seven days after the start, far beyond the three days of the loop,
            // but without a reload all of them can still be collected: 1 + 2 + 100.
            Pass(day < 2 ? 1 : 5);
        }
        Assert.True(Collect());
        Assert.Equal(103, Coins);
        Assert.True(Collect());   // the next loop starts at once
        Assert.Equal(104, Coins);
    }

    [Fact]
    public void After_a_clock_that_was_ahead_is_corrected_the_next_reward_comes_within_a_day()
    {
        Assert.True(Collect());
        Return(3650);
        Assert.True(Collect());
        // Without a correction, the next reward would be about ten years away after this step.
        Pass(-3650);
        Assert.Equal(TimeSpan.FromDays(1), Login.TimeRemaining);
        // The same jump is repeated with a save and a load on each side, because loading has to
        // correct the time as well.
        Return(3650);
        Return(-3650);
        Assert.Equal(TimeSpan.FromDays(1), Login.TimeRemaining);
        Pass(1);
        Assert.True(Collect());
    }

    [Fact]
    public void A_clock_that_is_behind_for_a_while_costs_no_reward()
    {
        Assert.True(Collect());
        // Now the second day can be collected, and 0.8 days remain until the third.
        Return(1.2);
        Login.RefreshRewardsLocalSim();
        for (var start = 0; start < 2; start++)   // each start begins at the same wrong date, as on a computer whose clock has no battery
        {
            Return(-9000);
            Assert.True(Login.GetHasCollectibleRewards());
            Pass(.1);
            Pass(-.1);
            // The steps of each round add up to zero, so the clock is back where it was, and the
            // 0.8 days have to be unchanged.
            Return(9000);
        }
        Assert.Equal((2, TimeSpan.FromDays(.8)), (Login.NextEarnedIntervalIndex, Login.TimeRemaining));
        Assert.True(Collect());
        Assert.Equal(3, Coins);
    }

    [Fact]
    public void Unknown_items_and_amounts_of_zero_are_skipped()
    {
        // Of the three entries, the first has no registered model and the second has an amount of
        // zero, so just the five coins arrive.
        var day = new LoginDayReward { Items = [new(new Item { ModelId = "e_gone" }, 1), new(coin, 0), new(coin, 5)], CollectStatus = LoginRewardCollectStatus.Collectible };
        Assert.True(Login.TryClaimReward([day]));
        Assert.Equal([new(coin, 5)], Player.Inventory);
    }

    [Fact]
    public void A_saved_day_keeps_items_that_are_missing_from_the_content()
    {
        var day = JsonUtils.DeserializeFromString<LoginDayReward>("""{"items":["e_lantern:2"],"collectStatus":1}""")!;
        Assert.Null(day.Items[0].Item);
        var lantern = new Item { ModelId = "e_lantern" };
        ModelDatabase.AddModel(lantern);
        // The copy is made after the lantern was registered. It finds the item, which shows that
        // the day kept the id and the amount while Item was null.
        Assert.Equal([new(lantern, 2)], JsonUtils.DeepCopy(day)!.Items);
    }

    [Fact]
    public void Without_a_table_of_rewards_nothing_can_be_collected()
    {
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = null;
        App.Context.NewPlayer();
        Login.RefreshRewardsLocalSim();
        // A missing table leads to empty values instead of an exception, and it counts as expired.
        Assert.Equal((null, TimeSpan.Zero, TimeStamp.Zero, true), (Login.Rewards, Login.TimeRemaining, Login.ExpirationTime, Login.IsExpired));
        Assert.False(Login.GetHasCollectibleRewards() || Login.TryClaimReward([]));
        Assert.Empty(Login.GetRewardsForIntervalIndex(0));
    }

    [Fact]
    public void Collecting_a_reward_schedules_a_reminder_of_the_next_one()
    {
        Assert.True(Collect());
        var reminder = Assert.Single(App.NotificationManager.Waiting);
        // The times can be compared exactly because the clock stands still between collecting and
        // this check.
        Assert.Equal((clock.GetLocalNow().DateTime + TimeSpan.FromDays(1), "loginReward"), (reminder.DateTimeVal, reminder.UniqueCategory));
    }
}
