using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;

namespace VisualTests.Shell;

/// <summary>The popups that any screen may open.</summary>
public sealed class Popups : ShellScene
{
    protected override void Build()
    {
        Step("a question", () => UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
            popup.Open("confirmation_exit_game_title", "confirmation_exit_game_body", UIStack.PriorityPopup, null, null, "ok", "cancel")), 1.2);
        Step("it leaves", () => Find("ConfirmationModal").Get<ConfirmationModalController>()!.OnCancel(), .25);
        Step("a message", () => UI.ShowMessagePopup("No connection", "The owl came back with our letter. Please try again.", "OK"), 1.2);
        Step("an error", () =>
        {
            Find("SimpleMessageModal").Get<SimpleMessageModalController>()!.CloseImmediate();
            UI.ShowMessagePopup("Error", "An error occured while loading the game. Please try restarting. (90071992547409)", "RESTART");
        }, 1.2);
        Step("no way past it", () =>
        {
            Find("SimpleMessageModal").Get<SimpleMessageModalController>()!.CloseImmediate();
            UI.ShowBlockingPopup("Update Available", "There's a new version of the game! Please update in order to play");
        }, 1.2);
    }
}
