/*
 * Drives the popup of the daily quests through its buttons and reads back what its rows show. The
 * constructor sets the clock and a fixed set of quests before it opens the popup, so a test starts
 * with three untouched quests on an open board. A test then moves counters with Do, lets Redraw
 * bring quests and screen up to date, and compares the rows through Look and the payout through
 * Coins. Time passes only as frames run or a test moves the clock, because Frame advances it.
 */
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Quests;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.UI;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress;

/// <summary>Tests the screen of the daily quests.</summary>
public sealed class QuestScreenTests : ScreenTest
{
    readonly SentCounts counts = new();
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) + TimeSpan.FromHours(12) };
    readonly QuestController board;

    public QuestScreenTests()
    {
        // The clock has to be in place before the first frame, because the time is read once a
        // frame.
        TimeStamp.Clock = clock;
        Frames(1);
        AppManager.data = counts.Data;
        ModelDatabase.AddModel(new CurrencyItem { ModelId = "e_coin", Icon = "Things/Coin" });
        // There are as many configs as quests per day, each with one target of 4 and one reward of
        // 10 coins, so the expected numbers hold whatever the random choice is.
        var set = ModelDatabase.GetModel<QuestSetData>("e_quests")!;
        (set.QuestsPerDay, set.Quests) = (3, [.. Enumerable.Range(0, 3).Select(static i => new QuestConfig
        {
            Counter = $"day.task_{i}", LocKey = $"Task {i}", Weight = 1, Targets = [new() { Weight = 1, Amounts = [4] }],
            Rewards = [new() { Weight = 1, Reward = new() { Type = GrantType.Item, Data = "e_coin", Amount = 10 } }],
        })]);
        Player.Quests.UpdateQuests(refresh: true);
        // Cleared before the popup opens, so that its "open" is the first event in the list that a
        // test compares.
        counts.Sent.Clear();
        board = UI.OpenPopupPrefab<QuestController>(HudIconTemplates.Quests)!;
        board.Open();
    }

    protected override void Frame(double seconds)
    {
        // Moved before the base class runs the frame, so that this frame already sees the new
        // time.
        clock.Time += TimeSpan.FromSeconds(seconds);
        base.Frame(seconds);
    }

    /// <summary>
    /// Goes by the place in the player's list and not by the number in the counter's name, since
    /// the draw may order the quests differently. The amount replaces the counter and is not added
    /// to it.
    /// </summary>
    void Do(int quest, int amount) => GameState.GetGameState().setCounter(Player.Quests.Quests[quest].Target.Subject!, amount);

    void Redraw()
    {
        Player.Quests.UpdateQuests(refresh: false);
        board.RenderView();
    }

    /// <summary>The state of each quest: v for collected or ! for completed, else the progress from 0 to 1; then the text of the progress.</summary>
    string Look => string.Join(' ', board.Object.GetAllBelow<QuestItemController>().Where(static row => row.Object.IsActive).Select(static row =>
        row._checkmarkContainer!.IsActive ? "v" + row._progressText.Content : row._collectButton!.IsActive ? "!" + row._completeProgressText.Content
            : FormattableString.Invariant($"{row._progressFill.FillAmount} {row._progressText.Content}")));

    int Coins => Player.Inventory.GetAmount("e_coin");

    [Fact]
    public void Quests_are_collected_one_by_one_or_all_at_once()
    {
        Assert.Equal(("0 0 / 4 0 0 / 4 0 0 / 4", false), (Look, board._collectAllButton!.IsActive));
        Do(0, 1);
        // 9 is more than the target of 4, and the row must still show "4 / 4".
        Do(1, 9);
        Redraw();
        Assert.Equal(("0.25 1 / 4 !4 / 4 0 0 / 4", true), (Look, board._collectAllButton.IsActive));

        board.Press("Collect");
        // Only the middle quest was complete, so one reward of 10 is paid and the button for all
        // disappears, although the first quest is a quarter done.
        Assert.Equal(("0.25 1 / 4 v4 / 4 0 0 / 4", false, 10), (Look, board._collectAllButton.IsActive, Coins));

        Do(0, 4);
        Do(2, 4);
        Redraw();
        board.Press("All");
        Assert.Equal(("v4 / 4 v4 / 4 v4 / 4", false, 30), (Look, board._collectAllButton.IsActive, Coins));
        // Collecting again pays nothing, but it is still sent as a second "collect_all".
        board.CollectAll();
        Assert.Equal(30, Coins);

        board.OnCloseClicked();
        Assert.Equal(["open", "collect_all", "collect_all", "close"], from sent in counts.Sent where sent.StartsWith("daily_quests 1 ", StringComparison.Ordinal)
            let what = sent["daily_quests 1 ".Length..] where !what.Contains(',') && !what.Contains("quest_completed", StringComparison.Ordinal) select what);
    }

    [Fact]
    public void A_quest_that_was_completed_after_the_last_redraw_can_be_collected()
    {
        var row = board.Object.GetAllBelow<QuestItemController>()[0];
        // Nothing is redrawn here, so the row has to look at the counter when it is asked: 3 of 4
        // pays nothing, 4 pays 10, and the repeated call adds nothing.
        Do(0, 3);
        row.TryCollectRewards();
        Assert.Equal(0, Coins);
        Do(0, 4);
        row.TryCollectRewards();
        row.TryCollectRewards();
        Assert.Equal(10, Coins);
    }

    [Fact]
    public void A_completed_quest_can_be_collected_even_if_its_counter_has_fallen()
    {
        Do(0, 4);
        Redraw();
        // The redraw before this has recorded the completion. The one after it sees a counter of 1
        // and must not take that back.
        Do(0, 1);
        Redraw();
        board.Press("All");
        Assert.Equal((10, false), (Coins, board._collectAllButton!.IsActive));
    }

    [Fact]
    public void A_new_day_replaces_the_quests_on_the_open_screen_and_resets_their_progress()
    {
        foreach (var quest in new[] { 0, 1, 2 }) Do(quest, 4);
        Redraw();
        Assert.Equal("!4 / 4 !4 / 4 !4 / 4", Look);
        // The old quest object is kept because the new day has the same counters and texts. Only
        // the reference shows that the list was replaced.
        var (old, end) = (Player.Quests.Quests[0], Player.Quests.RefreshTime);
        clock.Time = TimeSpan.FromMilliseconds(end) - TimeSpan.FromSeconds(2);
        Frames(1);
        board.RenderView();
        while (ReferenceEquals(old, Player.Quests.Quests[0]))
        {
            // Ends the test with a failure if the quests are not replaced within 4 seconds after
            // the end of the day, where the loop would otherwise run forever.
            Assert.True(clock.Time < TimeSpan.FromMilliseconds(end) + TimeSpan.FromSeconds(4));
            Frames(1);
        }
        // The test does not render the board after the change, so the open screen has to show the
        // new quests by itself within these frames.
        Frames(70);
        Assert.Equal("0 0 / 4 0 0 / 4 0 0 / 4", Look);
        // The times are in milliseconds, so the new end may differ from a full day later by up to
        // a second.
        Assert.Equal(end + TimeStamp.MillisPerDay, Player.Quests.RefreshTime, 1000d);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_buttons_for_developers_can_be_switched_off(bool areThere)
    {
        UI.DebugUIDisabled = !areThere;
        board.RenderView();
        var row = board.Object.GetAllBelow<QuestItemController>()[0];
        Assert.Equal((areThere, areThere), (board._debugRefresh!.IsActive, row._debugCompleteButton!.IsActive));
        if (!areThere) return;
        // One press completes the first quest, whatever its target is.
        board.Press("Do it");
        Assert.StartsWith("!4 / 4", Look, StringComparison.Ordinal);
        UI.DebugUIDisabled = true;
    }
}
