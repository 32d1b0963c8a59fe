/*
 * Turns the app manager's loading events into a screen that goes from progress bar to play button.
 * The handlers are attached just before the screen opens and detached just before it closes.
 * Progress events fill the bar, which StartAnimation follows; the completion event swaps the
 * containers and starts the growth of the button. A press on it then starts the game and moves
 * this screen out to the left.
 */
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Start;

/// <summary>The start screen. It shows the progress of loading, then the play button.</summary>
public class LoadingController : Dialog
{
    [Cloned] internal SceneObject _buttonContainer = null!, _progressContainer = null!;
    [Cloned] internal Picture _progressFill = null!;
    [Cloned] internal Text _progressText = null!, _progressDescription = null!;
    [Cloned] internal Text text = null!;   // the label of the button
    [Cloned] internal UIButton button = null!;
    [Cloned] internal StartAnimation _animation = null!;

    protected override bool OnInit()
    {
        // Both containers stay hidden until an event arrives: the first progress report shows the
        // bar, completion shows the button.
        _progressContainer.SetActive(false);
        _buttonContainer.SetActive(false);
        _progressFill.FillAmount = 0;
        return true;
    }

    protected override void OnBeforeOpen()
    {
        base.OnBeforeOpen();
        _appManager.LoadingComplete += OnLoadingComplete;
        _appManager.LoadingProgress += OnLoadingProgress;
    }

    protected override void OnBeforeClose()
    {
        base.OnBeforeClose();
        // Without this, the app manager would keep a reference to the closed screen and go on
        // calling it.
        _appManager.LoadingComplete -= OnLoadingComplete;
        _appManager.LoadingProgress -= OnLoadingProgress;
    }

    // ---- Loading ----

    public void OnLoadingProgress(float progress, string tag)
    {
        _progressContainer.SetActive(true);
        _progressFill.FillAmount = Math.Clamp(progress, 0, 1);
        // The cast drops the fraction, so .479 reads 47% and .999 still reads 99%.
        _progressText.Content = FormattableString.Invariant($"{(int)(progress * 100)}%");
        _progressDescription.Content = tag;
    }

    public void OnLoadingComplete()
    {
        _progressContainer.SetActive(false);
        _buttonContainer.SetActive(true);
        // Has to follow in the same frame: it sets the button, active since the line above, to a
        // tenth of its size before it is drawn.
        _animation.GrowButton();
        button.Interactable = true;
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnLoadingSequenceComplete);
    }

    // ---- Play or quit ----

    public void ClickPlay()
    {
        button.Interactable = false;   // a second click would open the level menu over the first level
        if (AppManager.HasPreviousSession) _appManager.Play();
        else _appManager.StartFirstTimeGameFlow();
        AppManager.TransitionSceneObject(Object, UIManager.AnchorPositions.LEFT);
    }

    /// <summary>Asks the player to confirm, then quits the game. Does nothing before the localised texts are loaded.</summary>
    public void TryCloseApp()
    {
        if (!_appManager.LocalizationManager.HasData) return;
        // The null leaves Cancel without a callback, so it only closes the popup. Confirming calls
        // OnCloseAppConfirm first, then closes.
        UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
            popup.Open("confirmation_exit_game_title", "confirmation_exit_game_body", UIStack.PriorityPopup, OnCloseAppConfirm, null, "ok", "cancel"));
    }

    public void OnCloseAppConfirm() => Scene.Quit();
}
