/*
 * Builds the popup that precedes the device's own question about tracking, and ties its two
 * answers to ATTController by method name.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;

namespace Tallowmere.Account.Privacy;

static class ATTTemplate
{
    public const string Path = "Prefabs/Account/ATTDialog";

    [Template(Path)]
    static SceneObject ATTDialog()
    {
        var popup = PopupFrame.Popup<ATTController>("ATTDialog", 900, 0, out var sheet);
        sheet.Stack().Medal("magnifier", Color.Hex("#8fdcb0"), Theme.SageLow);
        sheet.Line("Title", 74, Theme.InkBrown, Theme.Serif).Content = "Who sent you?";
        // Both labels get no text here; Render fills them on opening, and a key without a
        // translation leaves its label as built.
        popup.StatementLabel = sheet.Line("Statement", Theme.Body, Theme.FaintBrown, weight: 700);
        popup.InstructionsLabel = sheet.Line("Instructions", Theme.Body, Theme.FaintBrown, weight: 700);
        var answers = sheet.Room("Answers", 800, 176);
        // Declining only closes the popup, so the device's question is not opened and
        // DidShowNativeATTDialog is not set.
        answers.BigButton("Decline", "No, thanks", -230, -15, 340, 124, Art.PaperButton).Press(popup, nameof(popup.OnDeclineButton)).Object.Add<AndroidBackButton>();
        answers.BigButton("Agree", "Go on", 182, -15, 436, 138).Press(popup, nameof(popup.OnAgreeButton)).Object.Add<EnterButton>();
        popup.IsAutoPop = true;
        return popup.Object;
    }
}
