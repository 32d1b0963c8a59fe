/*
 * Checks what AnalyticsService reports for frames, loading, sessions, player actions and
 * listeners, by calling its methods and comparing the recorded lines. Begin supplies a started
 * service. Time moves in two ways: Clock.Pass lets time go by, whereas assigning Clock.Now
 * imitates somebody setting the clock, which must not distort measured durations. Most methods
 * return whether the call was accepted, which is not the same as whether something was sent.
 */
using Quarro.Core.Tests;
using Quarro.Metrics.Analytics;

namespace Quarro.Services.Tests.Metrics;

public sealed class AnalyticsTests : AnalyticsTest
{
    // ---- Frames ----

    [Theory]
    [InlineData(new[] { 20.0 }, "20 20 20 20 20 20")]
    [InlineData(new[] { 16.2, 16.8, 33.1, 66.9, 0, 300 }, "63 17 67 67 67 300")]
    [InlineData(new[] { 10.0, 10, 10, 10, 10, 10, 10, 10, 10, 49.6 }, "14 10 10 10 10 50")]
    public void Frame_times_are_sent_as_an_average_and_percentiles(double[] times, string expected)
    {
        var analytics = Begin();
        // The last frame is held back until 60 seconds have passed, because a report is sent only
        // when a frame is tracked after the interval has ended.
        foreach (var time in times.SkipLast(1)) Assert.True(analytics.DoTrackFrameTime(GamePhase.InGame, time));
        Clock.Pass(60);
        analytics.DoTrackFrameTime(GamePhase.InGame, times[^1]);
        // The second word of a line is its value. The first value is the average: nine frames of
        // 10 and one of 49.6 make 139.6 / 10 = 13.96, sent as 14. The second is the median: of the
        // sorted times 0, 16.2, 16.8, 33.1, 66.9 and 300 it is the third, sent as 17.
        Assert.Equal(expected, string.Join(' ', Sent.Select(static count => count.Split(' ')[1])));
        // The last level is the number of frames that the report covers.
        Assert.StartsWith($"performance {expected.Split(' ')[1]} fps_p50/InGame/p50/{times.Length}", Sent[1]);
    }

    [Fact]
    public void Frame_times_are_reported_for_each_phase_and_at_growing_intervals()
    {
        var analytics = Begin();
        var reports = new List<int>();
        for (var second = 1; second <= 430; second++)
        {
            Clock.Pass(1);
            // Setting the clock back by a day must not delay the next report, which is still due
            // at second 180.
            if (second == 100) Clock.Now = Clock.Now.AddDays(-1);
            analytics.DoTrackFrameTime(GamePhase.InMainMenu, "map", 10);
            analytics.DoTrackFrameTime(GamePhase.InGame, 10);
            if (Sent.Count == 0) continue;
            reports.Add(second);
            // Both phases are reported in the same second, InGame first although the menu is
            // tracked first. The name of the part of a phase is joined to it by a hyphen.
            Assert.Equal(["InGame", "InMainMenu-map"], Sent.Select(static count => count.Split('/')[1]).Distinct());
            Sent.Clear();
        }
        // The gaps are 60, 120 and 240 seconds, so each interval is twice as long as the one
        // before.
        Assert.Equal([60, 180, 420], reports);
    }

    [Fact]
    public void Slow_frames_are_reported_sooner_and_invalid_frame_times_are_refused()
    {
        var analytics = Begin();
        Assert.False(analytics.DoTrackFrameTime(GamePhase.InGame, -1));
        Assert.False(analytics.DoTrackFrameTime(GamePhase.InGame, double.NaN));
        // One frame of 70 ms after 15 seconds is enough for the six counts that otherwise take 60
        // seconds.
        Clock.Pass(15);
        analytics.DoTrackFrameTime(GamePhase.InGame, 70);
        Assert.Equal(6, Sent.Count);
        // Negative zero equals zero and is therefore not refused as negative, even with a stored
        // maximum of 0.
        Assert.True(Begin(static settings => settings.MaxFrameTimeStored = 0).DoTrackFrameTime(GamePhase.InGame, -0.0));
    }

    // ---- Loading ----

    [Fact]
    public void Loading_is_timed_without_the_time_in_the_background()
    {
        // The configured second is added to the measured time: 1 + 1.5 + 1 = 3.5, without the 100
        // seconds in the background. It is sent as 4, but the 2.5 seconds further down as 2, so
        // halves are rounded to the even number.
        var analytics = Begin(static settings => settings.ColdStartLoadTime = 1);
        Clock.Pass(1.5);
        analytics.OnAppPaused();
        Clock.Pass(100);
        analytics.OnAppResumed();
        Clock.Pass(1);
        Assert.True(analytics.OnStartInteractive());
        // Starting twice or stopping twice in a row is refused. Each stop begins the timing of the
        // next loading, which the next start ends.
        Assert.False(analytics.OnStartInteractive());
        Assert.True(analytics.OnStopInteractive());
        Assert.False(analytics.OnStopInteractive());
        Clock.Pass(2.5);
        analytics.OnStartInteractive("shop");
        Assert.Equal(
            ["performance 4 load_time/load_screen/total_time/cold_boot/1.4.0", "performance 2 load_time/load_screen/total_time/phase_transition/1.4.0 shop"],
            Sent.Where(static count => count.StartsWith("performance", StringComparison.Ordinal)));
    }

    [Fact]
    public void Loading_is_timed_correctly_when_it_ends_in_the_background_or_the_clock_is_set()
    {
        var analytics = Begin(static settings => settings.ColdStartLoadTime = 0);
        Clock.Pass(2);
        // The hour is not subtracted, so 2 + 1 = 3 seconds have been measured when the pause
        // begins.
        Clock.Now = Clock.Now.AddHours(-1);
        Clock.Pass(1);
        analytics.OnAppPaused();
        Clock.Pass(100);
        // Loading ends during the pause, but the time counts only up to the start of the pause.
        // Resuming begins a new measurement, which gives the 4 seconds marked after_resume.
        analytics.OnStartInteractive();
        Clock.Pass(100);
        analytics.OnAppResumed();
        Clock.Pass(4);
        analytics.OnStartInteractive();
        Assert.Equal(
            ["performance 3 load_time/load_screen/total_time/cold_boot/1.4.0", "performance 4 load_time/load_screen/total_time/after_resume/1.4.0"],
            Sent.Where(static count => count.StartsWith("performance", StringComparison.Ordinal)));
    }

    // ---- Sessions ----

    [Fact]
    public void After_a_long_pause_the_session_has_ended_at_the_start_of_the_pause()
    {
        var analytics = Begin();
        var session = State.SessionId;
        Clock.Pass(10);
        analytics.OnAppPaused();
        Clock.Pass(3600);
        // Activity during the pause must not extend the old session.
        analytics.OnStartInteractive();
        Clock.Pass(1);
        analytics.OnAppResumed();
        // The length is 10 seconds, not 3610, and the session is ended under its old id before a
        // new one is used.
        Assert.Contains($"session 10 ended/background {session}", Sent);
        Assert.NotEqual(session, State.SessionId);
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(-1, true)]
    [InlineData(3600, false)]
    [InlineData(-3600, false)]   // somebody has set the clock
    public void A_session_continues_if_the_game_is_started_again_soon(int seconds, bool continues)
    {
        var analytics = Begin();
        var session = State.SessionId;
        Clock.Pass(10);
        // The service is disposed without a shutdown, as if the game had been closed abruptly. The
        // session can continue only because the next service gets the same preferences.
        analytics.Dispose();
        Clock.Now = Clock.Now.AddSeconds(seconds);
        // State still belongs to the first service when the argument is evaluated; Begin replaces
        // it afterwards, so the comparison below sees the new session.
        Begin(preferences: State.Preferences);
        Assert.Equal(continues, State.SessionId == session);
    }

    [Theory]
    [InlineData(-2)]
    [InlineData(5)]
    public void The_length_of_a_session_is_correct_although_the_clock_is_set(int hours)
    {
        var analytics = Begin();
        var session = State.SessionId;
        Clock.Pass(10);
        // The clock is changed before the pause, back again before the return and once more before
        // the end, so each of the three reports would show a wrong length if it were calculated
        // from the time of day.
        Clock.Now = Clock.Now.AddHours(hours);
        analytics.OnAppPaused();
        Clock.Pass(20);
        Clock.Now = Clock.Now.AddHours(-hours);
        analytics.OnAppResumed();
        Assert.Equal(session, State.SessionId);
        Clock.Pass(5);
        Clock.Now = Clock.Now.AddHours(hours);
        analytics.OnAppShutdown();
        // The final length includes the short pause: 10 + 20 + 5 = 35 seconds.
        Assert.Equal(
            [$"session 10 backgrounded/background {session}", $"session 20 foregrounded/warm_start {session}", $"session 35 ended/cold_close {session}"],
            Sent.Where(static count => count.StartsWith("session", StringComparison.Ordinal)));
    }

    // ---- What the player does ----

    [Fact]
    public void Counts_are_sent_with_up_to_five_levels_of_which_some_can_be_empty()
    {
        var analytics = Begin();
        IEnumerable<string?> received = [];
        Hooks.Count += (_, args) => received = args.Parameters;
        // Only the first five of the six parameters are sent. They are trimmed, and empty and null
        // ones leave their level empty, but listeners receive all six unchanged. The session id
        // follows as the attribute.
        Assert.True(analytics.Count("word", 3, " candle ", "", null, "4", "5", "6"));
        Assert.Equal($"word 3 candle///4/5 {State.SessionId}", Assert.Single(Sent));
        Assert.Equal([" candle ", "", null, "4", "5", "6"], received);

        Assert.False(analytics.Count("", 1));
        // A count that is not sampled still returns true and reaches the listeners; it is only not
        // sent, so the list keeps its single line.
        Sampler.DefaultTrackNonCritical = false;
        Assert.True(analytics.Count("word", 1, "a"));
        Assert.Equal(["a"], received);
        Assert.Single(Sent);
    }

    [Theory]
    [InlineData(GameEconomy.Free, -30, 70, null, "free_spend 0 -30", "free 0-0 100-70 100-70")]
    [InlineData(GameEconomy.Paid, 20, 70, null, "paid_credit 20 0", "paid 50-70 0-0 50-70")]
    [InlineData(GameEconomy.MixedSpend, -50, 10, -20.0, "mixed_spend -20 -30", "mixed 20-0 40-10 60-10")]
    [InlineData(GameEconomy.MixedSpend, -50, 10, 20.0, "mixed_spend 20 -70", "mixed 0-0 80-10 80-10")]
    public void Balances_are_reported_as_far_as_they_can_be_calculated(GameEconomy economy, double amount, double after, double? paid, string call, string reported)
    {
        // The balance before is the balance after minus the amount: 70 + 30 = 100. With mixed
        // spending of -50, of which -20 is paid, the free part is -30; the paid balance goes from
        // 20 to 0 and the free one from 40 to 10. With +20 paid, the free part is -70 and its
        // balance goes from 80 to 10, while the paid balance is reported as 0.
        Assert.True(Begin().OnGameEconomyAction("coin", " shop/candles@sale ", economy, amount, after, paid));
        // One action makes two reports, a plain call and a typed event. The event has its name in
        // front, so parsing starts at the first quotation mark.
        var (economyCall, typed) = (Parse(Sent[0]), Parse(Sent[1][Sent[1].IndexOf('"')..]));
        Assert.Equal(call, $"{economyCall["currencyFlow"]} {economyCall["amount2"]} {economyCall["amount3"]}");
        // The category is trimmed and split at the slash, and the feature keeps its @ as the last
        // level.
        Assert.Equal("shop candles @sale", $"{economyCall["kingdom"]} {economyCall["phylum"]} {economyCall["genus"]}");
        Assert.Equal(reported, $"{typed["currencyFlow"]} {typed["amount3"]}-{typed["amount4"]} {typed["family"]}-{typed["genus"]} {typed["currency3"]}-{typed["currency4"]}");

        static System.Text.Json.Nodes.JsonNode Parse(string members) => System.Text.Json.Nodes.JsonNode.Parse($"{{{members}}}")!;
    }

    [Theory]
    [InlineData("@sale", GameEconomy.Free, 1, null, "Category should be set, even if there is an @feature name.")]
    [InlineData("a@b@c", GameEconomy.Free, 1, null, "Category can contain only at most one '@featureName'.")]
    [InlineData(@"a\b", GameEconomy.Free, 1, null, @"Category should be using '/' and not '\'.")]
    [InlineData("/a", GameEconomy.Free, 1, null, "Non empty top category should be provided.")]
    [InlineData("a", GameEconomy.Paid, 1, 1.0, "paidAmountIfMixed can only be set for GameEconomy.MixedSpend.")]
    [InlineData("a", GameEconomy.MixedSpend, 1, null, "paidAmountIfMixed should be set for GameEconomy.MixedSpend.")]
    [InlineData("a", GameEconomy.Free, -1, null, "balanceAfter >= 0")]
    public void Invalid_economy_actions_are_refused(string path, GameEconomy economy, double after, double? paid, string complaint)
    {
        var analytics = Begin();
        using var log = new CapturedLog();
        Assert.False(analytics.OnGameEconomyAction("coin", path, economy, 1, after, paid));
        // The messages of the log tell the cases apart, since the method itself returns false for
        // each of them. Exactly one precondition may fail.
        Assert.EndsWith(complaint, Assert.Single(log.Messages, static message => message.StartsWith("Precondition", StringComparison.Ordinal)));
        Assert.Empty(Sent);
    }

    [Fact]
    public void Purchases_need_a_known_currency_code()
    {
        var analytics = Begin();
        // The code in lower case is refused and sends nothing, which leaves one report. Its amount
        // of 99.9 is cut off to 99, not rounded.
        Assert.False(analytics.OnSuccessfulPurchase(new("t", null, null), "eur", 4.99, "coin", 99.9, 5));
        Assert.True(analytics.OnSuccessfulPurchase(new("t", null, null), "BTC", 4.99, "coin", 99.9, 5));
        Assert.Contains("\"amount1\":99", Assert.Single(Sent));
    }

    // ---- Listeners ----

    [Fact]
    public void After_a_listener_throws_the_following_ones_are_skipped_and_the_event_is_still_sent()
    {
        var analytics = Begin();
        var received = new List<string?>();
        // Handlers run in the order in which they were added, so the one before the exception gets
        // the level and the one behind it does not. The exception is logged and goes no further.
        Hooks.LevelUp += (_, args) => received.Add(args.Level);
        Hooks.LevelUp += static (_, _) => throw new InvalidOperationException();
        Hooks.LevelUp += (_, _) => received.Add("behind");
        using (var log = new CapturedLog())
        {
            Assert.True(analytics.OnLevelUp("12"));
            Assert.Contains("LevelUp() failed", log.Messages);
        }
        Assert.Equal(["12"], received);

        // The handlers of the sampler run in order and the last one decides: level 13 is dropped,
        // and after the second handler is added, events are sent again. A level that is not a
        // number is sent as -1.
        Sampler.LevelUp += static (_, args) => args.Tracked = false;
        analytics.OnLevelUp("13");
        Sampler.LevelUp += static (_, args) => args.Tracked = true;
        analytics.OnLevelUp("x");
        Assert.Equal(["\"level\":12", "\"level\":-1"], Sent.Select(static call => call[call.IndexOf("\"level\"", StringComparison.Ordinal)..].Split(',')[0]));
    }

    [Fact]
    public async Task After_the_shutdown_only_crashes_are_reported_and_after_disposal_nothing()
    {
        var analytics = Begin();
        // Begin has already started the service, and there has been no pause to resume from.
        Assert.False(analytics.OnAppStarted());
        Assert.False(analytics.OnAppResumed());
        Assert.True(analytics.OnAppShutdown());
        Assert.Null(analytics.SessionId);
        Assert.Contains(Sent, static count => count.Contains("ended/cold_close"));
        Assert.False(analytics.Count("a", 1));
        // An empty crash text is accepted and reported as "None".
        Assert.True(analytics.OnCrash(""));
        Assert.EndsWith("None", Sent[^1]);
        analytics.Dispose();
        Assert.False(analytics.OnCrash("x"));
        // After disposal, even a null event gives a failed result instead of an exception.
        Assert.Equal("Precondition Failed.", (await analytics.LogEvent(null!)).ErrorInfo!.Message);
    }
}
