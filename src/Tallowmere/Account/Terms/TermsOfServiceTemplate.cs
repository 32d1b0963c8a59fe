/*
 * Builds the terms popup and connects its parts to TermsOfServiceController, which fills in the
 * texts when it opens.
 */
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;

namespace Tallowmere.Account.Terms;

static class TermsOfServiceTemplate
{
    public const string Path = "Prefabs/Account/TermsOfService";

    [Template(Path)]
    static SceneObject TermsOfService()
    {
        var popup = PopupFrame.Popup<TermsOfServiceController>("TermsOfService", 900, 0, out var sheet);
        // The labels must be assigned before the next steps, which use BodyLabel to attach the
        // links.
        sheet.Stack().Medal("quill", Theme.Violet, Theme.VioletLow);
        (popup.HeaderLabel, popup.BodyLabel) = (sheet.Line("Title", 66, Theme.InkBrown, Theme.Serif), sheet.Line("Text", 38, Theme.FaintBrown, weight: 700));
        popup.BodyLabel.CatchesPointer = true;
        popup.BodyLabel.Object.Add<TextLinks>(links =>
        {
            links._text = popup.BodyLabel;
            // The handler is bound by name and receives the id of the tapped link, so HandleLink
            // must keep its string parameter.
            links.Tapped.Bind(popup, nameof(popup.HandleLink));
        });
        sheet.Room("Bottom", 780, 170).BigButton("Accept", "ACCEPT", 0, -14, 500, 146).Press(popup, nameof(popup.OnAcceptButtonClicked)).Object.Add<EnterButton>();
        popup.IsAutoPop = true;
        return popup.Object;
    }
}
