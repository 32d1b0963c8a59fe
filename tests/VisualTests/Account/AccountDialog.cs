/*
 * Leads the account dialog through its pages with made-up data, as a series of named steps. Build
 * opens the dialog, fetches the pages that several steps use, and registers the steps. Each step
 * starts from what the earlier ones left behind, such as a page, an error or a text, so their
 * order matters. Ask and Compare prepare the confirmation page and the page with two saved games
 * before they slide them in. The callbacks given to the pages are empty, so that nothing happens
 * beyond the dialog.
 */
using Quarro.Qdk.Services.Identity;
using Tallowmere.Account;
using Tallowmere.Account.SignIn;
using Tallowmere.Progress;
using VisualTests.Shell;
using static Tallowmere.UI.Elements.UIManager;

namespace VisualTests.Account;

/// <summary>The pages of the account dialog: signing in by e-mail, errors, confirmations, and the choice between two saved games.</summary>
public sealed class AccountDialog : ShellScene
{
    /// <summary>
    /// Set at the start of Build, before Page, Ask, Compare or a step reads it.
    /// </summary>
    AuthFlowUIController dialog = null!;

    protected override void Build()
    {
        dialog = UI.OpenAuthFlowDialog()!;
        dialog.Open(null!, null, autoCloseOnAttach: false);
        var (landing, address, code) = (Page<AuthFlowLandingPageController>(), Page<AuthFlowEmailPageController>(), Page<AuthFlowVerificationCodePage>());

        Step("a guest", () => { }, 1);
        Step("an error", () => dialog.PrintPageError("Failed to login to facebook."), .6);
        // Puts the landing page into its signed-in state by hand: it removes the error of the step
        // before, replaces the texts and swaps the two sets of buttons. No sign-in takes place.
        Step("a registered player", () =>
        {
            landing.ClearError();
            landing._title!.Content = "Your game is safe";
            landing._description!.Content = AuthFlowLandingPageController.SignedInAs(new(default, null, new("maud@wickandwax.example", true, false), null, null));
            foreach (var hidden in new[] { landing._emailButton, landing._facebookButton, landing._guestButton }) hidden.SetActive(false);
            foreach (var shown in new[] { landing._changeEmailButton, landing._disconnectFacebookButton, landing._logoutButton, landing._closeButton }) shown.SetActive(true);
        }, .6);
        Step("sliding to the next page", () =>
        {
            // The page is set up before it slides in, so that it already has its content while it
            // moves.
            address.Setup(_ => { }, () => { }, clearField: false, currentEmail: null);
            dialog.ShowPageSlide(address, AnchorPositions.RIGHT);
        }, .2);
        // Changes nothing and shows the page that the step before has brought in.
        Step("e-mail address", () => { }, .6);
        Step("address entered", () =>
        {
            // The field gets the keyboard first and then the text directly, without simulated
            // keys.
            address._inputField.Write();
            address._inputField.OnText("maud@wickandwax.example");
        }, .1);
        Step("invalid address", () => dialog.PrintPageError("The email address is invalid."), .1);
        // Sets up the same page again, now with a current address. The typed address and the error
        // from the steps before are cleared.
        Step("changing the address", () =>
        {
            address.Setup(_ => { }, () => { }, clearField: true, currentEmail: "maud@tallow.example");
            address.ClearError();
        }, .1);
        Step("verification code", () =>
        {
            code.Setup("maud@wickandwax.example", blocking: false, _ => { }, () => { }, () => { });
            dialog.ShowPageSlide(code, AnchorPositions.RIGHT);
        }, .7);
        Step("a code that is not sent", () => code.ShowCode("407152"), .1);
        // Enters a code, shows the error and asks for a new code in a single step, so the page
        // shows the outcome of all three.
        Step("wrong code", () =>
        {
            code._inputField.Write();
            code._inputField.OnText("407152");
            dialog.PrintPageError("Invalid Code (Expired)");
            code.OnResendCode();
        }, .1);
        // Repeats the setup of the page that is already shown, with only the blocking flag
        // changed.
        Step("code required", () => code.Setup("maud@wickandwax.example", blocking: true, _ => { }, () => { }, () => { }), .1);
        Step("confirmation", () => Ask("Your guest account will be unrecoverable. Continue?"), .7);
        Step("confirming an address", () => Ask("Is this address right?\nmaud.wickett@hootspost.example", isHarmless: true), .7);
        Step("long confirmation", () => Ask("You are about to switch to an account with no game data. This will cause you to start from the beginning again."), .7);
        Step("error on a confirmation", () => dialog.PrintPageError("An unknown error occurred.  Please try again."), .1);
        Step("two saved games", Compare, .7);
        Step("error below two saved games", () => dialog.PrintPageError("An unknown error occurred.  Please try again."), .1);
        // The new size remains, so the step after this one also runs in the wide window.
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .1);
        // The landing page still has the signed-in texts and buttons that an earlier step gave it.
        Step("sliding back", () => dialog.ShowPageSlide(landing, AnchorPositions.LEFT), .2);
    }

    /// <summary>
    /// Uses the one confirmation page again for each question, so Setup has to replace the question
    /// and the harmless flag of the call before.
    /// </summary>
    void Ask(string question, bool isHarmless = false)
    {
        var page = Page<AuthFlowConfirmationPageController>();
        page.Setup(question, () => { }, () => { }, isHarmless);
        dialog.ShowPageSlide(page, AnchorPositions.RIGHT);
    }

    void Compare()
    {
        // Only the fields given here are read from the text; PreInitialize then connects the state
        // to the running app before the page uses it.
        var other = JsonUtils.DeserializeFromString<PlayerState>("""{"profile":{"name":"Maud Wickett"},"dateCreated":"2025-04-20 16:20:00","lastLogin":"2025-11-02 19:40:12","levelIndex":30,"counters":{"levels_completed":96}}""")!;
        other.PreInitialize(App.Context);
        var page = Page<AuthFlowBlobComparePageController>();
        // The first game is that of the running app, shown as the current and anonymous one, so a
        // player must be loaded. The second is the one made above, with a sign-in method.
        page.Setup(new() { IsCurrentBlob = true, IsAnonymous = true, State = App.Context.Player! }, new() { State = other, AuthMethod = AuthenticationMethod.QuarroEmailUnverified }, _ => { }, () => { });
        dialog.ShowPageSlide(page, AnchorPositions.RIGHT);
    }

    /// <summary>
    /// Searches below the dialog, so the dialog must be open. First throws an exception if it holds
    /// no page of this type.
    /// </summary>
    T Page<T>() where T : BasePageController => dialog.Object.GetAllBelow<T>().First();
}
