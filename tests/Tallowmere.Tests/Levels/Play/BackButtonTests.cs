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
    public void The_level_waits_while_the_player_is_asked()
    {
        Listen(SystemEventType.QuitToLevelMenu, SystemEventType.ReturnToLevelMenu);
        Begin(new { initialCounters = new { maxTime = 90 } });
        Seconds(5);
        Back.TryQuitToLevelMenu();
        Seconds(.1);
        var left = Engine.GetTimer();
        Back.TryQuitToLevelMenu();   // it is already being asked
        Seconds(5);
        Assert.Equal((left, 1), (Engine.GetTimer(), UI.ModalViewport!.ChildCount));

        Scene.Find<ConfirmationModalController>()!.OnCancel();
        Seconds(5);
        Assert.InRange(Engine.GetTimer(), left - 6, left - 4);
        Assert.Empty(told);

        Back.TryQuitToLevelMenu();
        Scene.Find<ConfirmationModalController>()!.OnConfirm();
        Seconds(.1);
        Assert.Equal([SystemEventType.QuitToLevelMenu, SystemEventType.ReturnToLevelMenu], told.Select(static e => e.What));
    }

    [Fact]
    public void A_level_that_has_ended_cannot_be_quit()
    {
        Listen(SystemEventType.QuitToLevelMenu);
        Begin();
        Back.TryQuitToLevelMenu();
        Engine.DebugGameOverLoss();
        Scene.Find<ConfirmationModalController>()!.OnConfirm();
        Seconds(1);
        Assert.Empty(told);
        Assert.True(Screen.IsOpen);
        Assert.Null(Scene.Find<ConfirmationModalController>());   // or it would lie over the map
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_lost_level_offers_itself_again_and_what_it_unlocked_is_celebrated_after_a_win(bool isAnotherDay)
    {
        var unlocks = new { initialCounters = new Dictionary<string, int> { ["system.unlock_e_item_hint"] = 1 } };
        Begin(unlocks);
        End(Engine.DebugGameOverLoss);
        Assert.Null(Scene.Find<UnlockItemController>());
        var sheet = Scene.Find<LevelInfoController>()!;
        Assert.Equal("Level 2", sheet._header.Content);

        if (isAnotherDay)
        {
            Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
            App.Restart();
            while (App.IsLoading) Frames();
            AddContent();
            Begin(unlocks);
        }
        else sheet.OnPlay();
        Seconds(1);
        Assert.Equal(("second", true), (State.GetLevel()!.eTID, Engine.Playing));
        End(() => Engine.DebugGameOverWin(1));
        Assert.NotNull(Scene.Find<UnlockItemController>());
        Assert.Null(Scene.Find<LevelInfoController>());

        void End(Action ends)
        {
            ends();
            Seconds(4);
            Scene.Find<GameOverController>()!.continueButton!.Get<UIButton>()!.Click();
            Seconds(4);
        }
    }
}
