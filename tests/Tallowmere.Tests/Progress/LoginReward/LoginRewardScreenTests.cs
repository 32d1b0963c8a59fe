/*
 * Opens the popup of daily rewards for a new player, moves the game's clock, and checks what the
 * popup shows and pays out. Begin registers a loop of rewards, creates a player for it and opens
 * the popup; Stay then lets days go by on that same popup. Look turns the visible day cards into a
 * short string, so one comparison covers the whole row, while Coins and Effects count the results
 * of a press.
 */
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Tests.UI;

namespace Tallowmere.Tests.Progress.LoginReward;

/// <summary>Tests the screen of the daily login rewards.</summary>
public sealed class LoginRewardScreenTests : ScreenTest
{
    readonly SentCounts counts = new();

    public LoginRewardScreenTests()
    {
        AppManager.data = counts.Data;
        ModelDatabase.AddModel(new CurrencyItem { ModelId = "e_coin", Icon = "Things/Coin" });
    }

    /// <summary>Opens the screen for a new player whose loop of rewards has this many days: one coin on the first day, two on the second, and so on.</summary>
    LoginRewardController Begin(int days)
    {
        ModelDatabase.AddModel(new PlayerLoginRewardSettings
        {
            ModelId = "e_days", IntervalDurationSeconds = 86400, LoginRewardLoop = [.. Enumerable.Range(1, days).Select(static day => new Dictionary<string, int> { ["e_coin"] = day })],
        });
        // The table has to be linked before NewPlayer, so that the new player starts with this
        // loop.
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = new() { eTID = "e_days" };
        App.Context.NewPlayer().AssertSuccess();
        return Open();
    }

    LoginRewardController Open()
    {
        var popup = UI.OpenPopupPrefab<LoginRewardController>(HudIconTemplates.LoginReward)!;
        popup.Open();
        return popup;
    }

    /// <summary>
    /// Offsets add up over several calls. The frame lets the game take in the new time before the
    /// popup is opened again and shows it.
    /// </summary>
    void Stay(LoginRewardController popup, int days)
    {
        App.OffsetTime(days, 0, 0, 0);
        Frames(1);
        popup.Open();
    }

    /// <summary>
    /// The order is by label text, in which "Day 10" would come before "Day 2", so loops here have
    /// to stay below ten days.
    /// </summary>
    static IEnumerable<TimedRewardListItemController> Cards(LoginRewardController popup) =>
        popup.Object.GetAllBelow<TimedRewardListItemController>().Where(static card => card.Object.IsActive).OrderBy(static card => card._label.Content, StringComparer.Ordinal);

    /// <summary>The state of each day as a sign: v collected, ! can be collected, : next (with a countdown), - later.</summary>
    static string Look(LoginRewardController popup) => string.Concat(Cards(popup).Select(static card =>
        (card._checkmarkContainer!.IsActive ? "v" : "") + (card._collectButton!.IsActive ? "!" : "") + (card._timerContainer!.IsActive ? ":" : "") + (card._unearnedCover!.IsActive ? "-" : "")));

    int Coins => Player.Inventory.GetAmount("e_coin");

    int Effects => UI.OverlayViewport!.Object.GetAllBelow<LoginRewardCollectVFXController>().Count;

    [Theory]
    [InlineData(7, true)]
    [InlineData(6, false)]
    [InlineData(8, true)]
    public void The_last_day_is_shown_as_a_door_if_its_row_is_incomplete(int days, bool hasDoor)
    {
        var popup = Begin(days);
        Assert.Equal((days, hasDoor), (Cards(popup).Count(), popup._uniqueCard!.Object.IsActive));
        // On the first day one card can be collected, the second counts down, and the other days -
        // 2 cards are covered: "!:-----" for seven days.
        Assert.Equal("!:" + new string('-', days - 2), Look(popup));
        if (hasDoor) Assert.Equal($"Day {days}", popup._uniqueCard._label.Content);
    }

    [Fact]
    public void Days_are_collected_one_by_one_or_all_at_once()
    {
        var popup = Begin(7);
        Assert.Equal("COLLECT ALL", popup._buttonText.Content);
        popup.Press("Collect");
        Assert.Equal(("v:-----", "OK", 1, 1), (Look(popup), popup._buttonText.Content, Coins, Effects));

        // Day 1 is collected already, so three more days make days 2 to 4 collectible and day 5
        // the next one.
        for (var day = 0; day < 3; day++) Stay(popup, 1);
        Assert.Equal(("v!!!:--", "COLLECT ALL"), (Look(popup), popup._buttonText.Content));
        counts.Sent.Clear();
        popup.Press("Main");
        Assert.Equal(("vvvv:--", 1 + 2 + 3 + 4, 4), (Look(popup), Coins, Effects));
        Frames(150);
        Assert.Equal(0, Effects);   // the effects have ended

        // With nothing left to collect, the same button closes the popup, which is destroyed
        // within the 60 frames.
        popup.Press("Main");
        Frames(60);
        Assert.True(popup.IsDestroyed);
        Assert.Contains("daily_rewards 1 close", counts.Sent);
    }

    [Fact]
    public void The_next_day_can_be_collected_as_soon_as_it_begins_while_the_screen_is_open()
    {
        var popup = Begin(7);
        popup.Press("Collect");
        // This stops one minute before the second day; the next offset completes the 24 hours.
        App.OffsetTime(0, 23, 59, 0);
        Frames(1);
        popup.Setup();
        Assert.Equal("v:-----", Look(popup));
        App.OffsetTime(0, 0, 1, 0);
        // Setup is not called this time: the open popup has to notice the new day by itself.
        Frames(120);
        Assert.Equal("v!-----", Look(popup));
        popup.Press("Collect");
        Assert.Equal(("vv:----", 3), (Look(popup), Coins));
    }

    [Fact]
    public void After_the_last_day_the_loop_starts_again()
    {
        var popup = Begin(2);
        popup.Press("Collect");
        Stay(popup, 1);
        Assert.Equal("v!", Look(popup));
        popup.Press("Collect");
        // Collecting the last day puts a new loop on the screen at once, with its first day
        // counting down. The coins are 1 + 2.
        Assert.Equal((":-", 3), (Look(popup), Coins));
    }
}
