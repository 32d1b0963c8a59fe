using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;

namespace VisualTests.Shell;

/// <summary>The popups that any screen may open, and what else their frame can do.</summary>
public sealed class Popups : ShellScene
{
    Popup? shown;

    protected override void Build()
    {
        Step("a question", () => shown = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
            popup.Open("confirmation_exit_game_title", "confirmation_exit_game_body", UIStack.PriorityPopup, null, null, "ok", "cancel")), 1.2);
        Step("before a level is left", () =>
        {
            shown!.CloseImmediate();
            shown = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
                popup.Open("confirmation_exit_level_title", "confirmation_exit_level_body", UIStack.PriorityPopup, null, null, "yes_sure", "no_stay"));
        }, 1.2);
        Step("it leaves", () => shown!.Close(), .25);
        Step("a message", () => UI.ShowMessagePopup("No connection", "The owl came back with our letter. Please try again.", "OK"), 1.2);
        Step("an error", () =>
        {
            Find("SimpleMessageModal").Get<Popup>()!.CloseImmediate();
            UI.ShowMessagePopup("Error", "An error occured while loading the game. Please try restarting. (90071992547409)", "RESTART");
        }, 1.2);
        Step("no way past it", () =>
        {
            Find("SimpleMessageModal").Get<Popup>()!.CloseImmediate();
            UI.ShowBlockingPopup("Update Available", "There's a new version of the game! Please update in order to play");
        }, 1.2);
        Step("with a ribbon and a cross", () =>
        {
            Find("AlertPopup").Get<Popup>()!.CloseImmediate();
            shown = UI.OpenPopupPrefab<Letter>(Letter.Template());
        }, 1.2);
        Step("a press beside it", () => Scene.Input.Tap(new(540, 200)), .7);
        Step("please wait", () =>
        {
            Assert.True(shown!.IsDestroyed);
            UI.ToggleLoadingOverlay(true);
        }, 1.5);
        Step("a moment more", () => { }, 1);
        Step("go on", () => UI.ToggleLoadingOverlay(false), .3);
    }

    /// <summary>As a template of a popup looks.</summary>
    sealed class Letter : Popup
    {
        protected override bool OnInit() => true;

        public static SceneObject Template()
        {
            var popup = PopupFrame.Popup<Letter>("Letter", 900, 760, out var sheet);
            sheet.Ribbon("A letter for you");
            sheet.Box("Words", 0, 40, 720, 420).Say("It smells of beeswax, and somebody has drawn a cat on the envelope.", Theme.Body, Theme.FaintBrown, weight: 700);
            sheet.BigButton("Read", "Read it", 0, -260, 460, 140).Press(popup, nameof(popup.OnCloseClicked));
            popup.CloseButton();
            return popup.Object;
        }
    }
}
