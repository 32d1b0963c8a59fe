using System.Globalization;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Config;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>Returns from a level to the map, and from the map to the chapter selection.</summary>
public sealed class BackButtonController : UIElement
{
    /// <summary>
    /// The focus id of the back button in a level. While a tutorial points at that button, a press continues the tutorial and does not leave the level.
    /// </summary>
    public const string FocusId = "game_screen_back_btn";

    /// <summary>Whether an interstitial ad may be shown on the return to the map.</summary>
    public bool showAds;

    ConfirmationModalController? question;

    protected override bool OnInit() => true;

    // ---- Leaving a level that is being played ----

    /// <summary>Asks the player to confirm, then returns to the map. Does nothing while a popup is open or a tutorial keeps the player in the level.</summary>
    public void TryQuitToLevelMenu()
    {
        if (UI.CheckStack(UIStack.Popup) || !CheckEnabled()) return;
        question = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: asked =>
            asked.Open("confirmation_exit_level_title", "confirmation_exit_level_body", UIStack.PriorityPopup, QuitToLevelMenu, null, "yes_sure", "no_stay"));
    }

    /// <summary>Closes the question, because the level has ended by itself meanwhile.</summary>
    public void gameOver() => question.OrNull()?.Close();

    public void QuitToLevelMenu()
    {
        if (UI.GameScreenController is { GameOver: true } || !CheckEnabled()) return;
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.QuitToLevelMenu);
        CountQuit(GameState.GetGameState());
        ReturnToLevelMenu();
    }

    public bool CheckEnabled() => !_appManager.ScriptableActionManager.IsScriptActive()
        || _appManager.ScriptableActionManager.Executor.GetConfig()?.FocusParams?.ElementId is { Length: > 0 } focused && focused != FocusId;

    static void CountQuit(GameState state)
    {
        if (state.GetLevel() is not { } level) return;
        AppManager.data.countCall(StatsCommon.Game, "level_quit", state.getCounter("level.levelScore"), level.eTID,
            state.getCounter("level.orb_location").ToString(CultureInfo.InvariantCulture), state.getCounter("level.time_remaining").ToString(CultureInfo.InvariantCulture), state.getPreviouslySpelledList().Count.ToString(CultureInfo.InvariantCulture));
    }

    // ---- Returning ----

    public void ReturnToLevelMenu()
    {
        var (map, level) = (UI.LevelMenuController!, GameState.GetGameState().GetLevel());
        ReturnToScreen(map, UI.GameScreenController);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.ReturnToLevelMenu);
        AppManager.TransitionSceneObject(map.Object, UIManager.AnchorPositions.LEFT, UIManager.AnchorPositions.CENTER);
        UI.QueueATTDialogAttempt(ATTPopupLocation.Level);
        UI.RunActionQueue();
        AppManager.TransitionSceneObject(_parent!.Object, UIManager.AnchorPositions.RIGHT).OnComplete(map.RefreshDummyBackButton);   // the level's screen closes at the end of the slide
        if (level is not null && GameState.GetGameState() is { PlayingState: GameState.State.GameOver } ended && ended.getCounter("level.won") < 1) map.OfferRetry(level);
        if (showAds && level is not { AdsIneligible: true }) _appManager.AdManager.AttemptShowAd(AdManager.AdType.INTERSTITIAL);
    }

    public void ReturnToScreen(Dialog toOpen, UIElement? toClose)
    {
        UI.LevelMenuController?.Refresh();
        UI.TransitionScreens(toOpen, toClose);
    }

    public void ReturnToEventsMenu() => UI.ReturnToEventsMenu(IsOpen);
}
