/*
 * Tests the developer menu through its visible surface: pages are opened by name, buttons pressed
 * by label and fields filled by the text they currently show. Results are read from the page, the
 * game's counters, the inventory, the preferences or the log. The helpers for this come from the
 * base class, and the menu has to be showing, with a frame run, before a label can be pressed.
 */
using Tallowmere.DebugMenu;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Input;

namespace Tallowmere.Tests.DebugMenu;

public sealed class DebugManagerTests : MenuTest
{
    static GameState Counters => GameState.GetGameState();

    [Fact]
    public void F1_opens_the_menu_above_everything_but_only_for_developers()
    {
        PressKey(Key.F1);
        Assert.True(Menu.DebugMenuShowing);
        Assert.True(Scene.Input.IsCovered);
        Assert.NotNull(Scene.FindByName("DebugOverlayBlocker"));
        PressKey(Key.Escape);
        Assert.False(Menu.DebugMenuShowing);
        Assert.False(Scene.Input.IsCovered);
        Assert.Null(Scene.FindByName("DebugOverlayBlocker"));

        AppConfig.HasDebugMenu = false;
        PressKey(Key.F1);
        Assert.False(Menu.DebugMenuShowing);

        void PressKey(Key key) => Scene.Input.TapKey(key, () => Frames());
    }

    /// <summary>
    /// The rich case adds items, a counter and a running event, so that pages are also pressed with
    /// data to show.
    /// </summary>
    [Theory]
    [InlineData(false), InlineData(true)]
    public void Every_button_of_every_page_can_be_pressed(bool isRich)
    {
        if (isRich)
        {
            foreach (var item in ModelDatabase.GetAllOfType<Item>()) App.Context.Player!.Inventory.AddItem(item, 5000);
            Counters.setCounter("day.words", 3);
            App.StartGame(GameEventManager.GetEventByETID("e_event_tallowmere")!, null);
            Frames(10);
        }
        foreach (var (name, _) in Menu.Views.ToArray())
        {
            OpenPage(name);
            // The labels are collected before the first press, because pressing can change the
            // page. "Close" and "Back" are left out as they would leave it.
            foreach (var label in View.Texts.Distinct().Where(static text => text is not ("" or "Close" or "Back")).ToArray()) Press(label);
            Assert.True(Menu.DebugMenuShowing);
            Assert.NotNull(View.Find("Back"));
        }
        Assert.DoesNotContain(Logged, static entry => entry is { Kind: LogKind.Exception, IsCaught: false });

        Press("Back");
        foreach (var label in View.Texts.Where(static text => text.StartsWith('(')).ToArray())
        {
            // Opened again for each label, since the button before may have closed the menu or
            // restarted the game.
            Menu.DebugMenuShowing = true;
            Frames();
            Press(label);
            Load();   // some restart the game
        }
        // One button throws on purpose, so exactly one uncaught exception is expected, and it must
        // be that one.
        var thrown = Assert.Single(Logged, static entry => entry is { Kind: LogKind.Exception, IsCaught: false });
        Assert.Contains("manually thrown from the debug menu", thrown.Text);
    }

    [Fact]
    public void Powerups_are_unlocked_once_and_given_each_time()
    {
        var items = ModelDatabase.GetAllOfType<PowerupItem>();
        var before = items.ConvertAll(item => App.Context.Player!.Inventory.GetAmount(item));
        Menu.DebugMenuShowing = true;
        Frames();
        Press("(Grant All Powerups)");
        Press("(Grant All Powerups)");
        Assert.NotEmpty(items);
        // Two presses give 100 of each item apiece, hence 200, while the unlock counter below
        // stays at 1.
        Assert.Equal(before.ConvertAll(static amount => amount + 200), items.ConvertAll(item => App.Context.Player!.Inventory.GetAmount(item)));
        Assert.All(items, static item => Assert.Equal(1, Counters.getCounter($"system.unlock_{item.ModelId}")));
    }

    [Fact]
    public void The_player_is_reset_only_if_the_reset_is_confirmed_in_time()
    {
        Preferences.Current.SetInt("something", 1);
        Menu.DebugMenuShowing = true;
        Frames();
        Press("(Reset PID)");
        Assert.NotNull(View.Find("(!! Confirm Reset? !!)"));
        // The first press only arms the reset; after these frames the confirmation has lapsed and
        // nothing was deleted.
        Frames(240);
        Assert.Null(View.Find("(!! Confirm Reset? !!)"));
        Assert.True(Preferences.Current.HasKey("something"));

        Press("(Reset PID)");
        Press("(!! Confirm Reset? !!)");
        Assert.False(Preferences.Current.HasKey("something"));
        Assert.False(Menu.DebugMenuShowing);
        Load();
        Assert.Equal(10, Menu.Views.Count);   // the pages were added again, but not twice
    }

    /// <summary>
    /// The counter holds an index from zero, so "3" gives 2, and numbers past the end are limited
    /// to the last level. "0" and "three" leave it at 0.
    /// </summary>
    [Theory]
    [InlineData("3", 2)]
    [InlineData("50", 49)]   // all, since there are not so many
    [InlineData("0", 0)]
    [InlineData("three", 0)]
    public void Levels_are_unlocked_up_to_a_number(string number, int index)
    {
        var chapter = GameEventManager.GetEventByETID("e_event_tallowmere")!;
        index = Math.Min(index, chapter.levelList!.Count - 1);
        App.StartGame(chapter, null);
        OpenPage("Levels");
        Write("Enter level that you want to unlock to...", number);
        Press("Unlock");
        Assert.Equal(index, Counters.getCounter(chapter.GetEventLevelCounter()));
        // Refused input must still stand in the field. For accepted numbers both sides are null,
        // so nothing is checked.
        Assert.Equal(index == 0 ? number : null, index == 0 ? View.Texts.First(text => text == number) : null);
    }

    [Fact]
    public void Counters_are_read_and_set()
    {
        Counters.setCounter("system.totalStars", 41);
        OpenPage("Counters");
        Write("Enter counter...", "system.totalStars");
        Press("Check");
        Assert.NotNull(View.Find("41"));
        Write("Enter counter...", "system.totalStars");
        Write("Counter value...", "many");
        Press("Set");
        // Text that is no number sets the counter to 0, replacing the 41.
        Assert.Equal(0, Counters.getCounter("system.totalStars"));

        Write("", "nowhere.nonsense");
        Press("Check");
        Assert.DoesNotContain(Logged, static entry => entry is { Kind: LogKind.Exception, IsCaught: false });
        Assert.NotNull(View.Find("Set Counter"));   // the page still works
        Assert.Contains(View.Texts, static text => text.Contains("nonsense", StringComparison.Ordinal));   // and shows the error
    }

    [Fact]
    public void Items_can_also_be_found_by_the_name_of_their_class()
    {
        OpenPage("Items");
        Write("", "POWERUP");
        var items = ModelDatabase.GetAllOfType<PowerupItem>();
        // Each listed item has one "-ALL" button, so counting them counts the items. The search
        // ignores case.
        Assert.Equal(items.Count, View.Texts.Count(static text => text == "-ALL"));
        Press("Clear");
        Assert.True(View.Texts.Count(static text => text == "-ALL") > items.Count);
    }

    [Fact]
    public void A_day_can_be_skipped()
    {
        var before = Tallowmere.App.AppManager.CurrentUnixTimeSec;
        OpenPage("Time");
        Press("+1 day");
        // A day has 86400 seconds; the other 100 allow for the time the test itself takes.
        Assert.InRange(Tallowmere.App.AppManager.CurrentUnixTimeSec - before, 86400, 86500);
        Press("Reset Time");
        Assert.InRange(Tallowmere.App.AppManager.CurrentUnixTimeSec - before, 0, 100);
    }

    [Fact]
    public void A_mail_that_would_be_too_long_leaves_out_the_oldest_entries()
    {
        using var opened = new OpenedAddresses();
        for (var i = 0; i < 100; i++) EngineLog.Write(LogKind.Warning, $"entry {i}+", new string('x', 700));
        Menu.DebugMenuShowing = true;
        Frames();
        Press("(Send Logs)");
        var address = Assert.Single(opened);
        Assert.StartsWith($"mailto:{AppConfig.LogReportAddress}?subject=Logs%20Data%20From%20{AppConfig.AppId}&body=", address);
        // The lower bound makes sure that the mail still carries a good part of the log and was
        // not simply emptied.
        Assert.InRange(address.Length, 5000, DebugMail.LongestAddress);
        // The plus sign, escaped as %2B, ends each number, so that only the whole entry matches.
        Assert.Contains("entry%2099%2B", address);
        Assert.DoesNotContain("entry%2050%2B", address);
    }
}
