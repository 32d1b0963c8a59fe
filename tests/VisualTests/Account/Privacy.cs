/*
 * Opens one compliance dialog over the loading screen and leads it through its pages with made-up
 * player data. The steps share `dialog`, which Build stores before it lists them. They run in
 * order, because a step keeps what earlier ones left behind, such as the page on the screen or the
 * hidden close button.
 */
using Tallowmere.Account;
using Tallowmere.Account.Privacy;
using VisualTests.Shell;
using static Tallowmere.UI.Elements.UIManager;

namespace VisualTests.Account;

/// <summary>The privacy pages: the player's data, its deletion, and a suspended account.</summary>
public sealed class Privacy : ShellScene
{
    const string Player = "48151623", Pin = "7204";

    ComplianceUIController dialog = null!;

    protected override void Build()
    {
        UI.OpenDialog(UI.LoadingController);
        dialog = UI.OpenDialogPrefab<ComplianceUIController>(UI.CompliancePrefab)!;
        dialog.ShowPageInstant(dialog._landingPage);
        Step("error without a PIN", () => dialog.PrintPageError("Failed to get PIN, please close and reopen this dialog (Precondition:7)"), 1.2);
        Step("unknown account status", () => dialog.Open(null!, new("archived", default)), .1);
        Step("sliding to the next page", () =>
        {
            // The page gets its data before it moves, so that it is already filled in while it
            // slides.
            dialog._requestPage.Setup(() => { }, Player, Pin);
            dialog.ShowPageSlide(dialog._requestPage, AnchorPositions.RIGHT);
        }, .2);
        Step("the player's data", () => { }, .6);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
        Step("deletion pending", () =>
        {
            // Takes back the wide window of the step before, which would otherwise stay for the
            // remaining pages.
            Scene.ScreenSize = new(1080, 1920);
            dialog._closeButton.SetActive(false);
            Show(dialog._pendingDeletePage);
        }, .3);
        Step("a suspended account", () =>
        {
            dialog._suspendedPage.Setup(Player, Pin, "support@tallowmere.example", () => { }, () => { });
            Show(dialog._suspendedPage);
        }, .3);
        // Only sets up the page that the step before left on the screen, so it needs no Show.
        Step("a suspended account, without an address of the support", () => dialog._suspendedPage.Setup(Player, Pin, "", () => { }, () => { }), .1);
        Step("data deleted", () => Show(dialog._deletedPage), .3);
    }

    void Show(BasePageController page)
    {
        // The position is reset after the page is shown, so that it stands at its origin whatever
        // offset it had.
        dialog.ShowPageInstant(page);
        page.Transform.LocalPosition = default;
    }
}
