/*
 * Opens one popup after another: questions, messages, a blocking notice and a sample letter, and
 * ends with the loading overlay. Before most new popups, the step closes the one before it at
 * once, so that they don't pile up. Popups opened here directly are kept in a field, while message
 * popups are found again by the names of their objects.
 */
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;

namespace VisualTests.Shell;

/// <summary>The popups that all screens use, and a sample popup with the other parts of their frame.</summary>
public sealed class Popups : ShellScene
{
    Popup? shown;

    protected override void Build()
    {
        // The callback fills in the title, the text and the button labels when the popup opens.
        Step("a question", () => shown = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
            popup.Open("confirmation_exit_game_title", "confirmation_exit_game_body", UIStack.PriorityPopup, null, null, "ok", "cancel")), 1.2);
        Step("before a level is left", () =>
        {
            shown!.CloseImmediate();
            shown = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab, onOpenCallback: popup =>
                popup.Open("confirmation_exit_level_title", "confirmation_exit_level_body", UIStack.PriorityPopup, null, null, "yes_sure", "no_stay"));
        }, 1.2);
        // Close lets the popup leave with its animation, unlike CloseImmediate in the other steps.
        Step("closing", () => shown!.Close(), .25);
        Step("a message", () => UI.ShowMessagePopup("No connection", "The owl came back with our letter. Please try again.", "OK"), 1.2);
        Step("an error", () =>
        {
            // ShowMessagePopup is called without keeping a popup, so the object is looked up by
            // name. Find throws if it is not there, which also proves that the message was shown.
            Find("SimpleMessageModal").Get<Popup>()!.CloseImmediate();
            UI.ShowMessagePopup("Error", "An error occured while loading the game. Please try restarting. (90071992547409)", "RESTART");
        }, 1.2);
        Step("a message that cannot be closed", () =>
        {
            Find("SimpleMessageModal").Get<Popup>()!.CloseImmediate();
            UI.ShowBlockingPopup("Update Available", "There's a new version of the game! Please update in order to play");
        }, 1.2);
        Step("with a ribbon and a close button", () =>
        {
            Find("AlertPopup").Get<Popup>()!.CloseImmediate();
            // The template is built in code and passed as an object, not loaded from a path.
            shown = UI.OpenPopupPrefab<Letter>(Letter.Template());
        }, 1.2);
        Step("a tap outside closes it", () => Scene.Input.Tap(new(540, 200)), .7);
        Step("loading", () =>
        {
            // Checks the step before: the tap beside the letter must have closed and destroyed it
            // by now.
            Assert.True(shown!.IsDestroyed);
            UI.ToggleLoadingOverlay(true);
        }, 1.5);
        Step("still loading", () => { }, 1);
        Step("loading ends", () => UI.ToggleLoadingOverlay(false), .3);
    }

    /// <summary>A sample popup with a ribbon and a close button.</summary>
    sealed class Letter : Popup
    {
        protected override bool OnInit() => true;

        /// <summary>
        /// Builds the frame first, then puts the contents on its sheet. The button calls the
        /// popup's own close method, so reading the letter also closes it.
        /// </summary>
        public static SceneObject Template()
        {
            var popup = PopupFrame.Popup<Letter>("Letter", 900, 760, out var sheet);
            sheet.Ribbon("A letter for you");
            sheet.Box("Words", 0, 40, 720, 420).ShowText("It smells of beeswax, and somebody has drawn a cat on the envelope.", Theme.Body, Theme.FaintBrown, weight: 700);
            sheet.BigButton("Read", "Read it", 0, -260, 460, 140).Press(popup, nameof(popup.OnCloseClicked));
            popup.CloseButton();
            return popup.Object;
        }
    }
}
