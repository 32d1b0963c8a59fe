/*
 * Drives the back button of a running level and follows what happens to the clock, the events and
 * the next popup. The button opens a confirmation popup, and the tests answer it by calling
 * OnCancel or OnConfirm on the popup found in the scene. Time passes only through Seconds and
 * Frames, so each wait gives popups and events the time to act before the next check.
 */
using Tallowmere.Account.Terms;
using Tallowmere.App.Events;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Tests.Levels.Play;

public sealed class BackButtonTests : GameScreenTest
{
    BackButtonController Back => Screen.Object.GetBelow<BackButtonController>()!;

    [Fact]
    public void The_level_is_paused_while_a_popup_asks_whether_to_quit()
    {
        Listen(SystemEventType.QuitToLevelMenu, SystemEventType.ReturnToLevelMenu);
        Begin(new { initialCounters = new { maxTime = 90 } });
        Seconds(5);
        Back.TryQuitToLevelMenu();
        Seconds(.1);
        var left = Engine.GetTimer();
        Back.TryQuitToLevelMenu();   // the popup is already open
        Seconds(5);
        // An unchanged timer shows that the level is paused, and a child count of 1 shows that the
        // second request did not stack another popup.
        Assert.Equal((left, 1), (Engine.GetTimer(), UI.ModalViewport!.ChildCount));

        Scene.Find<ConfirmationModalController>()!.OnCancel();
        Seconds(5);
        // The clock runs on from where it stopped. One second of tolerance on either side allows
        // for the popup's closing.
        Assert.InRange(Engine.GetTimer(), left - 6, left - 4);
        Assert.Empty(events);

        Back.TryQuitToLevelMenu();
        Scene.Find<ConfirmationModalController>()!.OnConfirm();
        Seconds(.1);
        Assert.Equal([SystemEventType.QuitToLevelMenu, SystemEventType.ReturnToLevelMenu], events.Select(static e => e.What));
    }

    [Fact]
    public void A_level_that_has_ended_cannot_be_quit()
    {
        Listen(SystemEventType.QuitToLevelMenu);
        Begin();
        // The popup is opened while the level still runs, so the confirmation below arrives after
        // the level has ended.
        Back.TryQuitToLevelMenu();
        Engine.DebugGameOverLoss();
        Scene.Find<ConfirmationModalController>()!.OnConfirm();
        Seconds(1);
        Assert.Empty(events);
        Assert.True(Screen.IsOpen);
        Assert.Null(Scene.Find<ConfirmationModalController>());   // the popup has closed, or it would cover the map
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_lost_level_is_offered_again_and_the_item_it_unlocks_is_celebrated_only_after_a_win(bool isAnotherDay)
    {
        // This counter makes the level the one that unlocks the hint item.
        var unlocks = new { initialCounters = new Dictionary<string, int> { ["system.unlock_e_item_hint"] = 1 } };
        Begin(unlocks);
        End(Engine.DebugGameOverLoss);
        Assert.Null(Scene.Find<UnlockItemController>());
        var sheet = Scene.Find<LevelInfoController>()!;
        Assert.Equal("Level 2", sheet._header.Content);

        if (isAnotherDay)
        {
            // Marks the terms as accepted in the preferences before the restart.
            Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
            App.Restart();
            while (App.IsLoading) Frames();
            // The restart has dropped the test's item and rules, and Begin needs both.
            AddContent();
            Begin(unlocks);
        }
        else sheet.OnPlay();
        Seconds(1);
        Assert.Equal(("second", true), (State.GetLevel()!.eTID, Engine.Playing));
        End(() => Engine.DebugGameOverWin(1));
        Assert.NotNull(Scene.Find<UnlockItemController>());
        Assert.Null(Scene.Find<LevelInfoController>());

        // Ends the level and leaves its result panel. The first wait is needed because the
        // continue button does nothing until the panel has appeared; the second lets the next
        // popup open.
        void End(Action ends)
        {
            ends();
            Seconds(4);
            Scene.Find<GameOverController>()!.continueButton!.Get<UIButton>()!.Click();
            Seconds(4);
        }
    }
}
