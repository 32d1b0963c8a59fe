/*
 * Tests when the game's day changes and what that resets. The constructor puts a settable clock
 * into the static TimeStamp.Clock and a reset hour of 5 into the models. SetTime moves that clock
 * and steps a frame, because the app's current time is taken anew per frame.
 */
using System.Globalization;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class ClockTests : GameTest
{
    readonly WallClock clock = new();

    public ClockTests()
    {
        TimeStamp.Clock = clock;
        Preferences.Current = new();
        ModelDatabase.Shutdown();
        ModelDatabase.AddModel(new PlayerData { ResetHour = 5 });
    }

    [Fact]
    public void Disposing_the_scene_resets_the_clock_offset()
    {
        App.OffsetTime(1, 0, 0, 0);
        Scene.Dispose();
        // The offset is static, so without this reset it would shift the time of the next scene.
        Assert.Equal(0, PlayerState.TimeOffsetInS);
    }

    [Theory]
    [InlineData("04:59:59.250", "1970-03-01 05:00:00.250")]
    [InlineData("05:00:00.250", "1970-03-02 05:00:00.250")]   // at the reset hour itself, the new day has already begun
    [InlineData("23:30:00.000", "1970-03-02 05:00:00.000")]
    public void The_next_day_begins_at_the_reset_hour(string now, string reset)
    {
        SetTime(now);
        // The hour, minute and second are set but the milliseconds of now remain: 04:59:59.250
        // gives 05:00:00.250 on the same date.
        Assert.Equal(reset, App.GetDate().ToString("yyyy-MM-dd HH:mm:ss.fff", CultureInfo.InvariantCulture));
    }

    [Fact]
    public void A_new_day_begins_only_once_and_clears_the_day_counters()
    {
        SetTime("12:00:00.100");
        Player.SetDayCounter("letters", 3);
        Assert.True(App.CheckDate());
        App.NewDay();
        Assert.Empty(Player.DayCounters);
        SetTime("12:00:00.900");   // the reset time contains the current milliseconds, which must not start another day
        Assert.False(App.CheckDate());
    }

    [Fact]
    public void A_new_day_during_play_resets_the_ad_limit_and_a_new_player_does_not()
    {
        SetTime("04:00:00.000");
        App.NewDay();
        var ads = new AdManagerRewardedHandler { SeenAdCount = 3 };
        // Updating the quests is what notices a change of day here; at 04:00 the day is still the
        // one just begun.
        Player.Quests.UpdateQuests(refresh: false);
        Assert.Equal(3, ads.SeenAdCount);
        SetTime("05:01:00.000");
        Player.Quests.UpdateQuests(refresh: false);
        Assert.Equal(0, ads.SeenAdCount);
        ads.SeenAdCount = 2;
        // The first day of another player is not a day passed, so the ads already seen go on
        // counting.
        App.Context.NewPlayer().AssertSuccess();
        App.NewDay();
        Assert.Equal(2, ads.SeenAdCount);
    }

    [Fact]
    public void A_clock_offset_applies_from_the_next_frame()
    {
        SetTime("12:00:00.000");
        App.NewDay();
        Player.SetDayCounter("letters", 3);
        App.Context.ShouldSave = false;
        var before = AppManager.CurrentUnixTimeMs;
        App.OffsetTime(1, 0, 0, 1);
        Assert.True(App.Context.ShouldSave);   // the offset is saved with the player
        Assert.Equal(before, AppManager.CurrentUnixTimeMs);
        Frames(1);
        // One day and one second are 86,400,000 + 1,000 milliseconds.
        Assert.Equal(before + 86_401_000, AppManager.CurrentUnixTimeMs);
        Assert.Empty(Player.DayCounters);
        App.ResetOffset();
        Frames(1);
        Assert.Equal(before / 1000, AppManager.CurrentUnixTimeSec);
        // Going back to the earlier date does not begin a day a second time.
        Assert.False(App.CheckDate());
    }

    void SetTime(string time)
    {
        // 59 days after 1 January 1970 is 1 March, the date the expected reset times start from.
        clock.Time = TimeSpan.FromDays(59) + TimeSpan.Parse(time, CultureInfo.InvariantCulture);
        Frames(1);
    }
}
