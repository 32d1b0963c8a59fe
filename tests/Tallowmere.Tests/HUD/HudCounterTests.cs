/*
 * Tests how the counters of the head-up display move to a new number, and how a set of counters
 * finds, updates and releases them. A recording subclass notes each step of a rise while the tests
 * set counts and run frames of a sixtieth of a second. The later tests put counters into a set
 * that is connected to the game, and read what they show after the inventory changes.
 */
using System.Globalization;
using System.Reflection;
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.HUD;

public class HudCounterTests : GameTest
{
    /// <summary>A counter that records each number that it shows while it rises, with the duration of the step in seconds.</summary>
    sealed class Display : HudCounter
    {
        public List<(int Count, float Step)> Shown { get; } = [];

        protected override void SetText(int count, int maxCount, float step)
        {
            // Calls with an infinite or undefined step are left out, so the list holds just the
            // steps of a rise and not the starting number.
            if (float.IsFinite(step)) Shown.Add((count, step));
            base.SetText(count, maxCount, step);
        }
    }

    readonly Display counter;

    public HudCounterTests()
    {
        var item = Scene.Create("counter");
        counter = item.Add<Display>(c => (c.TextCount, c._Id) = (item.Add<Text>(), "coin"));
    }

    string Text => counter.TextCount!.Content;

    /// <summary>
    /// The number of steps is the gain, but at most 20, and together they last one second: 10 to 14
    /// takes 4 steps of .25 s, while 10 to 100 takes 20 of .05 s. The last row checks that a huge
    /// gain still ends exactly on its target.
    /// </summary>
    [Theory]
    [InlineData(10, 100, 20, .05f)]
    [InlineData(10, 14, 4, .25f)]
    [InlineData(10, 11, 1, 1f)]
    [InlineData(0, int.MaxValue, 20, .05f)]
    public void A_gain_is_counted_up_within_a_second(int from, int to, int steps, float each)
    {
        counter.SetCount(from);
        counter.SetCount(to);
        Frames(120, 1 / 60d);
        Assert.Equal(steps, counter.Shown.Count);
        Assert.All(counter.Shown, step => Assert.Equal(each, step.Step));
        // Tuples are ordered by count first, so this fails if the number ever falls during the
        // rise.
        Assert.Equal(counter.Shown.Order(), counter.Shown);
        Assert.Equal((to, to.ToString("N0", CultureInfo.InvariantCulture)), (counter.Shown[^1].Count, Text));
    }

    [Fact]
    public void A_loss_is_shown_at_once_even_while_the_counter_is_rising()
    {
        counter.SetCount(50);
        counter.SetCount(30);
        Assert.Equal("30", Text);

        counter.SetCount(130);
        // Half a second is about half of the rise from 30 to 130, so the number is near 80 and
        // still moving.
        Frames(30, 1 / 60d);
        var reached = counter.Shown[^1].Count;
        Assert.InRange(reached, 31, 129);
        counter.SetCount(reached);   // the rest of the gain is spent
        Frames(120, 1 / 60d);
        // If the old rise had gone on during these two seconds, the text would have ended at 130.
        Assert.Equal($"{reached}", Text);
    }

    [Fact]
    public void An_inactive_counter_changes_to_its_new_value_at_once()
    {
        counter.SetCount(5);
        counter.Object.SetActive(false);
        counter.SetCount(8);
        // No frame has run since the change, so the text must have been set within the call
        // itself.
        Assert.Equal("8", Text);
    }

    // ---- Sets of counters ----

    HudCounters Set(params HudCounter[] counters)
    {
        var set = Scene.Create("set").Add<HudCounters>();
        set.Init(App);
        foreach (var one in counters) set.AddCounter(one);
        return set;
    }

    [Fact]
    public void The_portrait_shows_the_progress_to_the_next_experience_level()
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_item_experience" });
        ModelDatabase.AddModel(new PlayerExperienceLevelData { ModelId = "e_levels", Levels = [new() { Number = 4, RequiredExperience = 200 }, new() { Number = 5, RequiredExperience = 300 }] });
        Player.Config!.ExperienceItemId = new() { eTID = "e_item_experience" };
        Player.Config.ExperienceTableId = new() { eTID = "e_levels" };
        var portrait = Scene.Create("portrait");
        var xp = portrait.Add<XpHudCounter>(c => (c._Id, c.TextCount, c._imageProgress) = ("e_item_experience", portrait.Add<Text>(), portrait.Add<Picture>()));
        Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_item_experience"), 250);
        // The same counter is added twice on purpose: removing it once below must leave no second
        // entry behind.
        var set = Set(xp, counter, xp);
        // 250 points lie halfway between the 200 of level 4 and the 300 of level 5, so the picture
        // is filled by (250 - 200) / (300 - 200) = .5.
        Assert.Equal(("4", .5f), (xp.TextCount!.Content, xp._imageProgress!.FillAmount));

        Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_item_experience"), 50);
        Player.UpdateState();
        Frames(120, 1 / 60d);
        Assert.Equal(("5", 0f), (xp.TextCount.Content, xp._imageProgress.FillAmount));   // after the last level there is no progress to show
        Assert.Equal((xp, counter, null), (set.GetCounter("e_item_experience"), set.GetCounter("coin"), set.GetCounter("gem")));
        set.RemoveCounter(xp);
        Assert.Null(set.GetCounter("e_item_experience"));
    }

    [Fact]
    public void A_destroyed_set_of_counters_leaves_no_listeners()
    {
        // A field-like event keeps its listeners in a private field of the same name, which
        // reflection can read. Delegates are equal if they have the same targets and methods in
        // the same order, so a listener that stays behind makes the two pairs differ.
        var before = Listeners();
        Set().Object.DestroyNow();
        Assert.Equal(before, Listeners());

        (Delegate?, Delegate?) Listeners() => (
            (Delegate?)typeof(AppManager).GetField(nameof(AppManager.AppReloadStart), BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(App),
            (Delegate?)typeof(CollectibleItem).GetField(nameof(CollectibleItem.Collected), BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null));
    }
}
