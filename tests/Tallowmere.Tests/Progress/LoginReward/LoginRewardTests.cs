using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress.LoginReward;

public class LoginRewardTests : GameTest
{
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    readonly Item coin = new() { ModelId = "e_coin" };

    public LoginRewardTests()
    {
        TimeStamp.Clock = clock;
        ModelDatabase.AddModel(coin);
        ModelDatabase.AddModel(new ChestItem { ModelId = "e_chest", Drops = [new() { Weight = 1, Items = { ["e_coin"] = 50 } }] });
        ModelDatabase.AddModel(new PlayerLoginRewardSettings
        {
            ModelId = "e_login", IntervalDurationSeconds = 86400,
            LoginRewardLoop = [new() { ["e_coin"] = 1 }, new() { ["e_coin"] = 2, ["e_gone"] = 9 }, new() { ["e_chest"] = 2 }],
        });
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = new() { eTID = "e_login" };
        Return(0);
    }

    PlayerLoginRewardSystem Login => Player.LoginReward;

    int Coins => Player.Inventory.GetAmount(coin);

    /// <summary>The player closes the game and is back after so many days.</summary>
    void Return(double days)
    {
        var blob = App.Context.SerializePlayer(compress: false).Blob!;
        Pass(days);
        App.Context.LoadPlayer(blob).AssertSuccess();
    }

    void Pass(double days)
    {
        clock.Time += TimeSpan.FromDays(days);
        Frames(1);   // the game's clock stands still within a frame
        if (App.Context.IsLoaded) Player.UpdateState();
    }

    /// <summary>Opens the screen and collects whatever is there.</summary>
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
            Assert.False(Login.GetHasCollectibleRewards() || Collect());
            Assert.Equal((TimeSpan.FromDays(1), 0), (Login.TimeRemaining, Garbage.Of(Player.UpdateState)));
            coins.Add(Coins);
            if (day % 2 == 0) Return(1);
            else Pass(1);
        }
        Assert.Equal([1, 3, 103, 104, 106], coins);
    }

    [Fact]
    public void After_a_last_day_that_gives_nothing_comes_the_first()
    {
        Login.Settings!.LoginRewardLoop = [new() { ["e_coin"] = 1 }, new() { ["e_gone"] = 9 }];
        Login.RerollSavedRewards();
        var collected = new List<bool>();
        for (var day = 0; day < 4; day++, Pass(1)) collected.Add(Collect());
        Assert.Equal([true, false, true, false], collected);
    }

    [Fact]
    public void A_clock_that_was_moved_is_the_players_from_the_first_moment()
    {
        App.OffsetTime(5, 0, 0, 0);
        Frames(2);
        Assert.True(Collect());
        var (blob, remaining) = (App.Context.SerializePlayer(compress: false).Blob!, Login.TimeRemaining);

        App.ResetOffset();
        Frames(1);
        Assert.False(AppManager.NowTimeStamp > TimeStamp.Now);   // somebody has read the clock already
        App.Context.LoadPlayer(blob).AssertSuccess();
        Assert.Equal((remaining, false), (Login.TimeRemaining, App.CheckDate()));
    }

    [Fact]
    public void Days_that_were_not_collected_wait_until_the_loop_has_expired()
    {
        Login.RefreshRewardsLocalSim();
        Return(1.5);
        Login.RefreshRewardsLocalSim();
        Assert.Equal((2, TimeSpan.FromDays(.5)), (Login.NextEarnedIntervalIndex, Login.TimeRemaining));
        Assert.True(Collect());
        Assert.Equal(3, Coins);

        Return(1.6);
        Assert.True(Login.IsExpired is false && Login.NextEarnedIntervalIndex == 0);   // it had, and there is a new one
        Assert.True(Collect());
        Assert.Equal(4, Coins);
    }

    [Fact]
    public void A_day_that_is_not_counted_yet_is_counted_first()
    {
        Login.RefreshRewardsLocalSim();
        Pass(1.1);
        Assert.False(Login.TryClaimReward(Login.Rewards!));
        Assert.True(Collect());
    }

    [Fact]
    public void The_last_day_waits_as_long_as_the_game_runs()
    {
        for (var day = 0; day < 3; day++)
        {
            Login.RefreshRewardsLocalSim();
            Pass(day < 2 ? 1 : 5);
        }
        Assert.True(Collect());
        Assert.Equal(103, Coins);
        Assert.True(Collect());   // the next loop lost no time
        Assert.Equal(104, Coins);
    }

    [Fact]
    public void A_clock_that_was_ahead_holds_nothing_up()
    {
        Assert.True(Collect());
        Return(3650);
        Assert.True(Collect());
        Pass(-3650);
        Assert.Equal(TimeSpan.FromDays(1), Login.TimeRemaining);
        Return(3650);
        Return(-3650);
        Assert.Equal(TimeSpan.FromDays(1), Login.TimeRemaining);
        Pass(1);
        Assert.True(Collect());
    }

    [Fact]
    public void A_clock_that_was_behind_for_a_moment_takes_no_reward()
    {
        Assert.True(Collect());
        Return(1.2);
        Login.RefreshRewardsLocalSim();
        for (var start = 0; start < 2; start++)   // each start begins at the same date, as with an empty battery
        {
            Return(-9000);
            Assert.True(Login.GetHasCollectibleRewards());
            Pass(.1);
            Pass(-.1);
            Return(9000);
        }
        Assert.Equal((2, TimeSpan.FromDays(.8)), (Login.NextEarnedIntervalIndex, Login.TimeRemaining));
        Assert.True(Collect());
        Assert.Equal(3, Coins);
    }

    [Fact]
    public void What_cannot_be_given_is_passed_over()
    {
        var day = new LoginDayReward { Items = [new(new Item { ModelId = "e_gone" }, 1), new(coin, 0), new(coin, 5)], CollectStatus = LoginRewardCollectStatus.Collectible };
        Assert.True(Login.TryClaimReward([day]));
        Assert.Equal([new(coin, 5)], Player.Inventory);
    }

    [Fact]
    public void A_day_remembers_items_that_the_content_lacks_for_a_while()
    {
        var day = JsonUtils.DeserializeFromString<LoginDayReward>("""{"items":["e_lantern:2"],"collectStatus":1}""")!;
        Assert.Null(day.Items[0].Item);
        var lantern = new Item { ModelId = "e_lantern" };
        ModelDatabase.AddModel(lantern);
        Assert.Equal([new(lantern, 2)], JsonUtils.DeepCopy(day)!.Items);
    }

    [Fact]
    public void Without_rewards_nothing_happens()
    {
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = null;
        App.Context.NewPlayer();
        Login.RefreshRewardsLocalSim();
        Assert.Equal((null, TimeSpan.Zero, TimeStamp.Zero, true), (Login.Rewards, Login.TimeRemaining, Login.ExpirationTime, Login.IsExpired));
        Assert.False(Login.GetHasCollectibleRewards() || Login.TryClaimReward([]));
        Assert.Empty(Login.GetRewardsForIntervalIndex(0));
    }

    [Fact]
    public void The_player_is_reminded_of_the_next_day()
    {
        Assert.True(Collect());
        var reminder = Assert.Single(App.NotificationManager.Waiting);
        Assert.Equal((clock.GetLocalNow().DateTime + TimeSpan.FromDays(1), "loginReward"), (reminder.DateTimeVal, reminder.UniqueCategory));
    }
}
