/*
 * Plays rewarded and interstitial ads from a simulated network in the running game and checks that
 * sound, input, settings and rewards are right afterwards. The constructor begins the game,
 * LoadGame loads it and selects a slot whose name decides how the network behaves, RequestAd asks
 * for an ad and Pass lets time go by in frames. LoadGame also adds a listener that records each
 * outcome in ended. After a restart, the slot has to be set again.
 */
using Quarro.Ads.Engine.Desktop;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Tests.App;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using static Tallowmere.Ads.AdManager;

namespace Tallowmere.Tests.Ads;

/// <summary>Tests rewarded ads in the whole game, with all kinds of ad slots and interruptions.</summary>
public sealed class RewardedAdTests : StartTest
{
    readonly List<bool> ended = [];   // for each ad that has ended: whether the player gets the reward
    /// <summary>
    /// The function given to Begin reads this whenever the game asks for the address, so a test can
    /// cut off the services after a successful first start.
    /// </summary>
    bool isOffline;

    AdManager Ads => App.AdManager;

    AdView? Shown => Scene.Find<AdView>();

    public RewardedAdTests() => Begin(() => isOffline ? throw new InvalidOperationException("no services") : Address);

    /// <summary>
    /// Phones and tablets get the same slot, so the screen size does not matter unless a test
    /// changes one of them. The slots are set before the old ad is destroyed, so that the next load
    /// uses the new one.
    /// </summary>
    void LoadGame(string slot)
    {
        Assert.Equal("play", Load());
        var slots = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.AdSlots!;
        slots.AndroidPhone!.Rewarded = slots.AndroidTablet!.Rewarded = slot;
        Ads.DestroyAd(AdType.REWARDED);   // the ad that was loaded at the start
        Ads.RewardedAdComplete += context => ended.Add(context.IsSuccessful);
    }

    /// <summary>
    /// The context says which offer is to be paid, so it is created before the ad is shown.
    /// AssertGameContinues expects it to be gone once the ad has ended.
    /// </summary>
    void RequestAd()
    {
        Ads.CreateNewRewardedAdContext("shopRefresh", null);
        Ads.AttemptShowAd(AdType.REWARDED);
    }

    /// <summary>
    /// Time passes in steps of a tenth of a second, so timers and animations run as in play. The
    /// sum is rounded, which can add a frame: ten steps give slightly less than 1, so Pass(1) runs
    /// eleven frames.
    /// </summary>
    void Pass(double seconds)
    {
        for (var passed = 0d; passed < seconds; passed += .1) Frame(.1);
    }

    /// <summary>
    /// Callers turn the music off beforehand. Music off and sound on then show that the ad silenced
    /// the game without touching the player's settings.
    /// </summary>
    void AssertGameContinues()
    {
        Assert.Null(Shown);
        Assert.False(Scene.Input.IsCovered);
        Assert.False(Scene.Sound.IsSilent);
        Assert.False(Scene.Find<LoadingOverlayController>() is { IsOpen: true });
        Assert.True(App.AudioManager is { MusicEnabled: false, SoundEnabled: true });
        Assert.Null(Ads.RewardedContext);
    }

    /// <summary>
    /// The text in the middle names an action and a moment: its end is compared with the moment,
    /// its start selects the action. "watch" and "close" match no moment. An expected null means
    /// that no outcome is reported at all, while false means that one is reported without a reward.
    /// </summary>
    [Theory]
    [InlineData("town", "watch", true)]
    [InlineData("town", "close", false)]
    [InlineData("town", "minimise while it loads", true)]
    [InlineData("town", "minimise while it shows", true)]
    [InlineData("town", "minimise while it closes", true)]
    [InlineData("town", "restart while it loads", null)]
    [InlineData("town", "restart while it shows", null)]
    [InlineData("town", "restart while it closes", null)]
    [InlineData("town", "ask again while it loads", true)]
    [InlineData("town", "ask again while it shows", true)]
    [InlineData("town", "destroy while it loads", false)]
    [InlineData("town", "destroy while it shows", false)]
    [InlineData("town_slow", "watch", true)]
    [InlineData("town_slow", "restart while it loads", null)]
    [InlineData("town_nofill", "watch", false)]
    [InlineData("town_fails", "watch", false)]
    [InlineData("town_silent", "watch", false)]
    [InlineData("town_silent", "minimise while it loads", false)]
    public void The_game_continues_after_an_ad_and_pays_only_if_it_was_watched_to_the_end(string slot, string does, bool? isPaid)
    {
        LoadGame(slot);
        App.AudioManager.MusicEnabled = false;   // the player's own wish
        RequestAd();
        Happen("while it loads");
        Pass(7);
        if (Shown is not null)
        {
            Assert.True(Scene.Sound.IsSilent);
            Assert.True(App.AudioManager is { MusicEnabled: false, SoundEnabled: true });   // the settings stay unchanged, in case the game quits during the ad
            Happen("while it shows");
        }
        // "close" skips these 16 seconds, so the ad is closed after about 7, too early for the
        // reward; otherwise about 23 have passed.
        if (does is not "close") Pass(16);
        if (Shown is not null)
        {
            Scene.Input.TapKey(Key.Escape);
            Frame(.1);
            // One frame after the key, the ad is only beginning to close, which is the moment
            // these cases aim at.
            Happen("while it closes");
        }
        Pass(12);
        AssertGameContinues();
        Assert.Equal(isPaid is { } paid ? [paid] : [], ended);

        if (slot is not "town") return;
        RequestAd();   // the next ad works, also after a restart
        Pass(18);
        Shown!.OnClosed();
        Pass(1);
        AssertGameContinues();
        Assert.True(ended[^1]);

        void Happen(string when)
        {
            if (!does.EndsWith(when, StringComparison.Ordinal)) return;
            if (does.StartsWith("minimise", StringComparison.Ordinal))
            {
                Scene.Pause(true);
                Pass(30);
                Scene.Pause(false);
            }
            else if (does.StartsWith("ask", StringComparison.Ordinal)) RequestAd();
            else if (does.StartsWith("destroy", StringComparison.Ordinal)) Ads.DestroyAd(AdType.REWARDED);
            else
            {
                // The restart loads the configuration anew, so the slot is selected again. The
                // check right after it makes sure that nothing of the interrupted ad is left.
                App.Restart();
                LoadGame(slot);
                AssertGameContinues();
            }
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]   // the player comes back before it is over, and sees the rest
    public void An_ad_that_is_closed_after_a_long_pause_is_paid_before_the_game_restarts(bool isSeen)
    {
        LoadGame("town");
        var offer = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.Rewarded["shopRefresh"];
        (offer["counter"], offer["counterDelta"]) = ("player.inventory.e_item_hint", 2L);
        var hints = App.Context.Player!.Inventory.GetAmount("e_item_hint");
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        RequestAd();
        // The ad gets 18 seconds in the foreground either way: before the pause if it was seen, or
        // after it if the player returns after 2.
        Pass(isSeen ? 18 : 2);
        Scene.Pause(true);
        clock.Time += TimeSpan.FromDays(1);
        Scene.Pause(false);
        Pass(isSeen ? .2 : 18);
        var restarts = 0;
        // Counting starts after the return from the pause but before the ad is closed. The ad is
        // still there at this point, so the long absence has not restarted the game yet.
        App.AppReloadStart += () => restarts++;
        Shown!.OnClosed();
        Pass(1);
        Assert.Equal(1, restarts);
        Assert.Equal("play", Load());
        // The amount is read after the new load, which shows that the reward was kept across the
        // restart.
        Assert.Equal(hints + 2, App.Context.Player.Inventory.GetAmount("e_item_hint"));
    }

    [Fact]
    public void If_no_ad_can_be_shown_the_game_continues_without_a_reward()
    {
        // The copy is made before the game loads, so the game reads the replaced ads, none of
        // which can be displayed.
        using var content = new ContentCopy();
        foreach (var ad in Content.Ids("Ads")) content.Replace($"Entities/Ads/{ad}.json", """{"topColor": "plaid"}""");
        LoadGame("town");
        App.AudioManager.MusicEnabled = false;
        RequestAd();
        Pass(5);
        AssertGameContinues();
        Assert.Equal([false], ended);
    }

    [Fact]
    public void A_restart_removes_the_ad_that_would_cover_an_error_message()
    {
        LoadGame("town");
        RequestAd();
        Pass(2);
        Assert.NotNull(Shown);
        isOffline = true;
        App.Restart();
        Assert.Equal("error", Load());
        Pass(1);
        // An ad left behind would go on covering the input, and the player could not respond to
        // the message.
        Assert.Equal((false, false), (Shown is not null, Scene.Input.IsCovered));
    }

    [Theory]
    [InlineData("town", "ad_displayed ad_dismissed")]
    [InlineData("town_fails", "ad_failed_display")]
    [InlineData("town_nofill", "ad_failed_load")]
    [InlineData("town_silent", "ad_failed_load")]
    public void The_outcome_of_an_ad_is_counted_for_the_slot_from_which_it_was_requested(string slot, string expected)
    {
        LoadGame(slot);
        // Only the phone slot changes. The ad is requested from the tablet slot, then the screen
        // shrinks to phone size, and the counts must still name the slot of the request rather
        // than "pocket".
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.AdSlots!.AndroidPhone!.Rewarded = "pocket";
        var counts = new SentCounts();
        AppManager.data = counts.Data;
        RequestAd();
        Scene.ScreenSize = new(300, 400);   // from now on, the slots for phones apply
        Pass(12);
        Shown?.OnClosed();
        Pass(.2);
        // Each word becomes one line, such as "ads 1 ad_displayed,rewarded,town". Loading is
        // filtered out because only the outcome matters here.
        Assert.Equal(expected.Split(' ').Select(what => $"ads 1 {what},rewarded,{slot}"), counts.Sent.Where(static sent => sent.StartsWith("ads", StringComparison.Ordinal) && !sent.Contains("ad_loaded", StringComparison.Ordinal)));
    }

    [Fact]
    public void There_are_three_ads_a_day_and_none_after_a_failed_load()
    {
        LoadGame("town");
        for (var i = 0; i < 3; i++)
        {
            Assert.True(Ads.ValidateUserEligibleForAds(AdType.REWARDED));
            RequestAd();
            Pass(2);
            // Closed after two seconds, the ad pays nothing but still counts towards the three a
            // day.
            Shown!.OnClosed();
            Pass(1);
        }
        Assert.False(Ads.ValidateUserEligibleForAds(AdType.REWARDED));
        RequestAd();
        Pass(2);
        Assert.Null(Shown);

        Ads.OnNewDayRefresh();
        Assert.True(Ads.ValidateUserEligibleForAds(AdType.REWARDED));
        App.Restart();
        // A failed load rules out further ads only until the next restart, as the last lines show
        // with a working slot.
        LoadGame("town_nofill");
        RequestAd();
        Pass(2);
        Assert.False(Ads.ValidateUserEligibleForAds(AdType.REWARDED));
        App.Restart();
        LoadGame("town");
        Assert.True(Ads.ValidateUserEligibleForAds(AdType.REWARDED));
    }

    [Fact]
    public void Each_start_continues_the_rotation_of_the_advertised_shops()
    {
        var lines = new HashSet<string>();
        for (var start = 0; start < 3; start++)
        {
            LoadGame("town");
            RequestAd();
            Pass(2);
            // Add returns false for a line that is already in the set, so the three starts must
            // show three different lines.
            Assert.True(lines.Add(((ShopAdView)Shown!)._line.Content));
            Scene.Find<SimulatedAdNetwork>()!.Object.DestroyNow();   // otherwise the same object would simply continue its rotation
            App.Restart();
        }
    }

    [Fact]
    public void A_failing_reward_or_listener_does_not_affect_other_rewards_and_listeners()
    {
        LoadGame("town");
        var offers = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!.Rewarded;
        // The first offer names an unknown item, so paying it fails; the second is valid and must
        // still be paid.
        offers["shopRefresh"]["counter"] = "player.inventory.e_item_nobody_knows";
        offers["shopRefresh"]["counterDelta"] = 2L;
        offers["hints"] = new() { ["counter"] = "player.inventory.e_item_hint", ["counterDelta"] = 2L };
        var hints = App.Context.Player!.Inventory.GetAmount("e_item_hint");
        // The failing listener is added before the counting one, so a count of 2 shows that
        // listeners after it are still called.
        Ads.RewardedAdComplete += static _ => throw new InvalidOperationException("a listener");
        var calls = 0;
        Ads.RewardedAdComplete += _ => calls++;
        foreach (var offer in new[] { "shopRefresh", "hints" })
        {
            Ads.CreateNewRewardedAdContext(offer, null);
            Ads.AttemptShowAd(AdType.REWARDED);
            Pass(18);
            Shown!.OnClosed();
            Pass(2);
        }
        Assert.Equal((2, hints + 2), (calls, App.Context.Player.Inventory.GetAmount("e_item_hint")));
        Assert.False(Scene.Sound.IsSilent);
    }

    [Fact]
    public void Without_a_configuration_or_a_slot_there_are_no_ads()
    {
        LoadGame("");
        // The steps build on each other: first only the slot is empty, then the configuration is
        // missing too, and finally the database is shut down. The shutdown comes last because
        // removing the configuration needs the database.
        foreach (var ask in (Action[])[() => { }, () => ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig = null, ModelDatabase.Shutdown])
        {
            ask();
            foreach (var kind in Enum.GetValues<AdType>())
            {
                Assert.False(Ads.ValidateUserEligibleForAds(kind));
                Ads.AttemptPrecacheAd(kind);
                Ads.AttemptShowAd(kind);
                Ads.DestroyAd(kind);
            }
            Ads.OnLevelAttempted();
            Pass(1);
            Assert.Null(Shown);
        }
    }

    [Fact]
    public void An_interstitial_ad_is_shown_after_every_fourth_level()
    {
        LoadGame("town");
        var config = ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig!;
        // Two ads are expected in eight levels, after the fourth and the eighth, so a daily limit
        // of 2 just allows both.
        config.MaxInterstitialAdsPerDay = 2;
        var shown = new List<int>();
        for (var level = 1; level <= 8; level++)
        {
            Ads.AttemptPrecacheAd(AdType.INTERSTITIAL);   // as when the sheet of the level opens
            Pass(1);
            Ads.OnLevelAttempted();
            Ads.AttemptShowAd(AdType.INTERSTITIAL);       // as when the player returns to the map
            Pass(1);
            if (Shown is not { } ad) continue;
            shown.Add(level);
            ad.OnClosed();
            Pass(1);
        }
        Assert.Equal([4, 8], shown);
        Assert.False(Scene.Sound.IsSilent);
    }
}
