/*
 * Builds the dialog about the player's data as overlapping sheets above a scrim, with one close
 * button outside them. The builders of the pages leave the changing labels empty and tie the
 * buttons to the page controllers by method name. ComplianceUIController then picks the sheet for
 * the account's state and fills its labels through Setup. It uses the pages and the close button
 * without null checks, so they must all be assigned here.
 */
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Account.Privacy;

/// <summary>Builds the dialog about the player's data, with a sheet for each of its pages.</summary>
static class ComplianceTemplate
{
    public const string Path = "Prefabs/Account/Compliance";

    const float Width = 980;
    const float HighPage = 580;   // the height of the higher pages

    [Template(Path)]
    static SceneObject Compliance()
    {
        var screen = new SceneObject("Compliance");
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        var night = screen.Scrim();
        return screen.Add<ComplianceUIController>(dialog =>
        {
            var pages = screen.Fill("Pages");
            pages.Add<Mask>();
            dialog._landingPage = Page<ComplianceLandingPageController>(pages, "Landing", HighPage, out var landing);
            // The landing page is still showing when the PIN request fails or the status is
            // unknown, so errors need their room here.
            dialog._landingPage._errorLabel = landing.Box("Trouble", 0, 0, Width - 160, 160).ShowText("", 38, Theme.Trouble);
            dialog._requestPage = Request(pages);
            dialog._pendingDeletePage = PendingDelete(pages);
            dialog._suspendedPage = Suspended(pages);
            dialog._deletedPage = Deleted(pages);

            // The centre lies 26 inside the upper right corner of a HighPage sheet: 980 / 2 - 26 =
            // 464 and 580 / 2 - 26 = 264. The lower and higher sheets do not need it, because
            // Setup hides the button for their states.
            dialog._closeButton = screen.Box("Close", Width / 2 - 26, HighPage / 2 - 26, 96, 100).Show(Art.Round(Theme.EmberTop, Theme.EmberDeep), catches: true);
            dialog._closeButton.Fill("Cross").Show(Art.Cross);
            dialog._closeButton.Press(dialog, nameof(dialog.OnCloseClicked)).Object.Add<AndroidBackButton>();
            (dialog.Scrim, dialog.CloseType, dialog.DestroyOnClose, dialog.HudVisibility) = (night, CloseTransition.FADE_OUT, true, 0);
        }).Object;
    }

    static ComplianceRequestPageController Request(SceneObject pages)
    {
        var page = Page<ComplianceRequestPageController>(pages, "Request", HighPage, out var sheet);
        Head(sheet, "scroll", Color.Hex("#5fc4b4"), Theme.LagoonLow, "What we know of you", "Read it, take it along, or have it deleted.");
        page._idLabel = Identity(sheet, -12);
        sheet.BigButton("Open", "Open my data", 0, -185, 580, 138).Press(page, nameof(page.OnRequestBtn)).Object.Add<EnterButton>();
        return page;
    }

    /// <summary>
    /// The button gets the same action as the one on the request page: it opens the portal and does
    /// not request the state again.
    /// </summary>
    static CompliancePendingDeletePageController PendingDelete(SceneObject pages)
    {
        var page = Page<CompliancePendingDeletePageController>(pages, "PendingDelete", 390, out var sheet);
        Head(sheet, "hourglass", Color.Hex("#f0b45e"), Color.Hex("#b0662a"), "Your data is being deleted", "You asked for it, and we are at it.");
        sheet.BigButton("Check", "How far is it?", 0, -100, 500, 126).Press(page, nameof(page.OnCheckStatusBtn)).Object.Add<EnterButton>();
        return page;
    }

    static ComplianceSuspensionPageController Suspended(SceneObject pages)
    {
        var page = Page<ComplianceSuspensionPageController>(pages, "Suspended", 620, out var sheet);
        // Kept because Setup hides this sentence, the address and the Write button together if
        // support has no address.
        page._requestLabel = Head(sheet, "padlock", Color.Hex("#a98be8"), Color.Hex("#5a37a4"), "This account is suspended", "Please write to us, and name these two:");
        page._idLabel = Identity(sheet, 32);
        page._addressLabel = sheet.Box("Address", 0, -78, Width - 120, 60).ShowText("", 42, Theme.InkBrown);
        var buttons = sheet.Box("Buttons", 0, -193, Width, 130);
        // The layout places the buttons, so both have x = 0. With the gap they take 460 + 18 + 396
        // = 874 of 980.
        buttons.Add<HorizontalLayout>(static l => l.Spacing = new(18, 0));
        var other = buttons.BigButton("Other", "Another account", 0, 0, 460, 124, Art.PaperButton);
        other.GetBelow<Text>()!.Wraps = false;
        other.Press(page, nameof(page.OnOtherAccountBtn));
        page._writeButton = buttons.BigButton("Write", "Write to us", 0, 0, 396, 130);
        page._writeButton.Press(page, nameof(page.OnWriteBtn)).Object.Add<EnterButton>();
        return page;
    }

    /// <summary>
    /// Shown without waiting for a PIN. Its button leads to DeleteDataOf, if the player's id is
    /// known, and then to a restart.
    /// </summary>
    static ComplianceDeletedPageController Deleted(SceneObject pages)
    {
        var page = Page<ComplianceDeletedPageController>(pages, "Deleted", 370, out var sheet);
        Head(sheet, "candle", Color.Hex("#8f9ae8"), Color.Hex("#3f3f9a"), "Your data is deleted", "You can light a new candle at any time.");
        sheet.BigButton("Restart", "Start anew", 0, -90, 500, 126).Press(page, nameof(page.OnRestartBtn)).Object.Add<EnterButton>();
        return page;
    }

    // ---- Parts of several pages ----

    static T Page<T>(SceneObject pages, string name, float height, out SceneObject sheet) where T : BasePageController, new()
    {
        // Sheet and controller share one object, so deactivating a page hides its whole sheet.
        sheet = pages.Box(name, 0, 0, Width, height).Show(Art.Sheet, catches: true);
        return sheet.Add<T>();
    }

    /// <summary>Adds a medal, a title and a text below it, and returns the text.</summary>
    static SceneObject Head(SceneObject sheet, string icon, Color top, Color low, string title, string text)
    {
        // Hangs from the top edge, so heads match on sheets of any height: the title is centred
        // 116 - 30 = 86 below the edge, the text 116 + 36 = 152.
        var head = sheet.Box("Head", 0, -116, Width, 0).At(.5f, 1);
        head.Box("Medal", 112 - Width / 2, 0, 128, 134).Show(Art.Round(top, low)).Icon(icon, 0, 3, 74, Theme.Cream);
        Line("Title", title, 30, 56, Theme.InkBrown, Theme.Serif, 800);
        return Line("Text", text, -36, 36, Theme.FaintBrown, null, 700);

        SceneObject Line(string name, string words, float y, float size, Color ink, Font? font, int weight)
        {
            // Starts 490 + 80 - 355 = 215 from the sheet's left edge, clear of the medal, which
            // ends at 112 + 64 = 176.
            var line = head.Box(name, 80, y, 710, 70);
            line.ShowText(words, size, ink, font, weight).Alignment = Alignment.Left;
            return line;
        }
    }

    /// <summary>The player's id and PIN. Their text is gold, so it needs a dark background.</summary>
    static Text Identity(SceneObject sheet, float y) => sheet.Box("Identity", 0, y, 680, 138).Show(Art.Glass(34)).Fill("Numbers", 10).ShowText("", 44, Theme.Cream);
}
