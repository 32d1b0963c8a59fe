/*
 * Tests the buttons of the head-up display and the badges and countdowns on them. Most tests add a
 * button while it is still locked, prepare the player's quests, gifts or pages, then unlock it
 * through a game counter and a system event and read its badge after some frames. This order
 * matters, because a button must show the right state even if that state arose while it was
 * inactive.
 */
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.UI;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.HUD;

public class HudIconTests : ScreenTest
{
    Hud Hud => UI.Hud!;

    /// <summary>Adds a button to the head-up display that the player has not unlocked yet.</summary>
    T AddLockedButton<T>(string name, Action<T> setUp) where T : HudElement
    {
        // The template is set up before the button is made from it, and the button is then looked
        // up anew in what was created.
        var template = Templates.Find($"Prefabs/HUD/{name}")!.CloneDetached();
        setUp(template.GetBelow<T>()!);
        var made = Hud.CreateHudButton(template, "e_hud_it", new() { HudPosition = HudPosition.RightMiddle })!.GetBelow<T>()!;
        Hud.Refresh();
        Assert.False(made.Object.IsActive);
        return made;
    }

    void Unlock()
    {
        // The counter's name contains the id under which the button was created, so both must
        // change together. The event comes after the counter, so that whoever handles it finds the
        // new value.
        GameState.GetGameState().setCounter("system.e_hud_it_hud_element_unlocked", 1);
        App.SystemEventManager.RaiseEvent(SystemEventType.OnGrantExecuted);
        Frames(2);
    }

    static (bool, string) Look(UINotifIcon badge) => (badge.Object.IsActive, badge._text!.Content);

    [Fact]
    public void Buttons_are_invisible_and_disabled_while_a_popup_is_open()
    {
        var gear = Hud.CreateHudButton(Templates.Find("Prefabs/HUD/Settings")!, "e_hud_settings", new() { HudPosition = HudPosition.TopRight })!.Get<CanvasGroup>()!;
        UI.ShowMessagePopup("", "", "");
        Frames(20);
        // Being invisible is not enough: the group must also stop catching the pointer, or the
        // hidden button could still be tapped.
        Assert.Equal((0, false), (gear.Alpha, gear.CatchesPointer));
        Scene.Find<Popup>()!.CloseImmediate();
        Frames(20);
        Assert.Equal((1, true), (gear.Alpha, gear.CatchesPointer));
    }

    [Fact]
    public void The_quests_button_shows_a_badge_while_a_reward_can_be_collected()
    {
        var icon = AddLockedButton<QuestHUDIcon>("Quests", static icon => icon._dialogPrefab = new("Quests"));
        JsonUtils.PopulateObject($"{{\"refreshTime\":{AppManager.CurrentUnixTimeMs + 3_600_000}}}", Player.Quests);   // no new day begins, so the quests stay
        var quest = new Quest();
        // The only target asks for an amount of 1, so raising the counter to 1 below completes the
        // quest.
        quest.Setup(new() { Counter = "day.words", Targets = [new() { Weight = 1, Amounts = [1] }] });
        Player.Quests.Quests.Add(quest);
        GameState.GetGameState().setCounter("day.words", 1);
        Frames(1);
        Unlock();
        Assert.Equal((true, "!"), Look(icon._notif!));

        quest.ExecuteRewards();
        // Collecting the reward is followed only by a change of another counter and one frame, and
        // this must be enough to remove the badge.
        GameState.GetGameState().setCounter("day.anything", 1);
        Frames(1);
        Assert.False(icon._notif!.Object.IsActive);
    }

    [Fact]
    public void The_countdown_to_the_next_gift_is_right_even_if_the_button_is_unlocked_later()
    {
        var clock = new WallClock { Time = TimeSpan.FromDays(20_000) };
        // The test's clock is in place before the rewards are refreshed and claimed, so the
        // waiting time is measured on it.
        TimeStamp.Clock = clock;
        var coin = new Item { ModelId = "e_coin" };
        ModelDatabase.AddModel(coin);
        ModelDatabase.AddModel(new PlayerLoginRewardSettings { ModelId = "e_login", IntervalDurationSeconds = 100, LoginRewardLoop = [new() { ["e_coin"] = 1 }, new() { ["e_coin"] = 2 }] });
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.LoginRewardsTableId = new() { eTID = "e_login" };
        Frames(1);
        // The player is created again now that the player data names the table of login rewards.
        App.Context.NewPlayer();
        Player.LoginReward.RefreshRewardsLocalSim();
        Assert.True(Player.LoginReward.TryClaimReward(Player.LoginReward.Rewards!));

        var icon = AddLockedButton<LoginRewardHUDIcon>("LoginReward", static icon => icon._dialogPrefab = new("Gifts"));
        Pass(30);
        Unlock();
        Pass(30);
        // The interval is 100 seconds, and 30 pass before and 30 after the unlocking, which leaves
        // 40. A countdown that began only with the unlocking would show 70.
        Assert.Equal("40s", icon._timeNotif!._countdownTimer!._timerText!.Content);

        void Pass(int seconds)
        {
            for (var i = 0; i < seconds; i++)
            {
                // The clock does not follow the frames, so both are moved on by one second
                // together.
                clock.Time += TimeSpan.FromSeconds(1);
                Frames(1, 1);
            }
        }
    }

    [Fact]
    public void The_spellbook_button_shows_the_number_of_unseen_pages()
    {
        var book = App.WordCollectionManager;
        foreach (var id in new[] { "e_page_1", "e_page_2" }) ModelDatabase.AddModel(new WordCollectionPageData { ModelId = id });
        var icon = AddLockedButton<SpellbookHUDIcon>("Spellbook", static icon => icon._dialogPrefab = new("Spellbook"));
        Unlock();
        Assert.False(icon.Object.IsActive);   // the player has no page yet

        foreach (var id in new[] { "e_page_1", "e_page_2" })
        {
            // A page has to be collected, counted in the total and marked as unseen, which are
            // three separate calls.
            book.SetPageCollected(id, 1);
            book.IncrementTotalNumberCollectedPages();
            book.SetPageUnseen(id, 1);
        }
        Hud.Refresh();
        Assert.Equal((true, "2"), Look(icon._notif!));
        book.SetPageUnseen("e_page_1", 0);
        Frames(1);
        // From here on a change of the unseen pages reaches the badge within a frame, without a
        // refresh of the whole display.
        Assert.Equal((true, "1"), Look(icon._notif!));
        book.SetPageUnseen("e_page_2", 0);
        Frames(1);
        Assert.False(icon._notif!.Object.IsActive);
    }

    [Fact]
    public void Setting_up_a_badge_while_it_bounces_resets_its_size()
    {
        var badge = Scene.Create("badge").Add<UINotifIcon>(static b => b._behavior = new()
        {
            Bounce = true, BounceFrequencySeconds = 1, BounceDurationSeconds = 1, MaxBounceScale = .5f, BounceCurve = new(new(0, 0), new(.5f, 1), new(1, 0)),
        });
        badge.Setup("1");
        for (var i = 0; i < 3; i++)
        {
            // 90 frames are 1.5 seconds: the bounce begins after one second and is at the peak of
            // its curve half a second later, where the scale is 1 + .5. The range allows for being
            // a few frames off.
            Frames(90, 1 / 60d);
            Assert.InRange(badge.Transform.LocalScale.X, 1.4f, 1.5f);
            // The setup must restart the timing as well as the size, or the next round would not
            // meet the peak after 90 frames.
            badge.Setup("2");
            Assert.Equal(Vector3.One, badge.Transform.LocalScale);
        }
    }
}
