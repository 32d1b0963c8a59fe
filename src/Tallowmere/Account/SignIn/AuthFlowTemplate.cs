using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Account.SignIn;

/// <summary>
/// Builds the account dialog. Its pages lie on the counter of the <see cref="PostOffice"/>, and vertical positions are distances below the upper edge
/// of that counter.
/// </summary>
static class AuthFlowTemplate
{
    public const string Path = "Prefabs/Account/AuthFlow";

    const float Width = 1080;

    /// <summary>
    /// The height of pages with an input field. It is so large that the field lies in the upper half of the screen, above an on-screen keyboard.
    /// </summary>
    const float HighPage = 1590;

    [Template(Path)]
    static SceneObject AuthFlow()
    {
        var screen = new SceneObject("AuthFlow");
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        return screen.Add<AuthFlowUIController>(dialog =>
        {
            var pages = PostOffice.Build(screen, dialog);
            // Each page comes before those that can return to it. The back key asks the pages in this order, so one press cannot go back twice.
            dialog._landingPage = Landing(pages);
            dialog._emailInputPage = Address(pages);
            dialog._verificationCodePage = Code(pages);
            dialog._blobComparePage = Comparison(pages);
            dialog._confirmationPage = Confirmation(pages);
            (dialog.OpenType, dialog.CloseType, dialog.DestroyOnClose, dialog.HudVisibility) = (OpenTransition.FADE_IN, CloseTransition.FADE_OUT, true, 0);
        }).Object;
    }

    // ---- The pages ----

    static AuthFlowLandingPageController Landing(SceneObject pages)
    {
        var page = Page<AuthFlowLandingPageController>(pages, "Landing", 0);
        var sheet = page.Object;
        sheet.Add<VerticalLayout>(static l => (l.Padding, l.Spacing, l.FitsHeight) = (new(0, 0, 100, 86), new(0, 24), true));
        page._title = sheet.Box("Title", 0, 0, 900, 90).ShowText("", 78, Theme.InkBrown, Theme.Serif);
        page._description = Plain(sheet.Box("Description", 0, 0, 820, 140).ShowText("", Theme.Body, Theme.FaintBrown, weight: 700));
        page._description.Alignment = Alignment.Top;
        page._errorLabel = Trouble(sheet);
        page._emailButton = Choice("Email", "E-mail", "envelope", nameof(page.OnEmailBtn), 164, Art.GoldButton);
        page._changeEmailButton = Choice("Change", "Change e-mail", "envelope", nameof(page.OnChangeEmailBtn));
        page._facebookButton = Choice("Facebook", "Facebook", "friends", nameof(page.OnFacebookBtn));
        page._disconnectFacebookButton = Choice("Disconnect", "Leave Facebook", "friends", nameof(page.OnDisconnectFacebookBtn));
        page._siwaButton = Choice("Apple", "Apple", "person", nameof(page.OnSignInWithApple));
        page._logoutButton = Choice("Logout", "Log out", "moon", nameof(page.OnLogoutBtn));
        page._closeButton = Choice("Close", "Back to the game", "play", nameof(page.OnCloseBtn), 164, Art.GoldButton);
        page._guestButton = sheet.BigButton("Guest", "Stay a guest", 0, 0, 580, 122, Art.VioletButton);
        page._guestButton.Press(page, nameof(page.OnGuestBtn));
        page._guestButton.Add<AndroidBackButton>();
        page._closeButton.Add<AndroidBackButton>();
        page._closeButton.Add<EnterButton>();
        return page;

        SceneObject Choice(string name, string word, string icon, string operation, float height = 144, Sprite? face = null)
        {
            var button = sheet.BigButton(name, word, 0, 0, 820, height, face ?? Art.PaperButton);
            button.WithIcon(icon).Press(page, operation);
            return button;
        }
    }

    static AuthFlowEmailPageController Address(SceneObject pages)
    {
        var page = Page<AuthFlowEmailPageController>(pages, "Address", HighPage);
        var sheet = page.Object;
        Back(sheet, page, nameof(page.OnBackBtn));
        page._title = Title(sheet, 108);
        page._currentEmail = Plain(sheet.Low("Current", 0, 190, 900, 50).ShowText("", 38, Theme.FaintBrown, weight: 700));
        page._inputField = Input(sheet, "name@example.com", 325, 900, 150, 52);
        page._inputField.Submitted.Bind(page, nameof(page.OnSubmitBtn));
        page._errorLabel = Trouble(sheet, 436);
        sheet.Low(sheet.BigButton("Submit", "Send the code", 0, 0, 660, 144), 548).Press(page, nameof(page.OnSubmitBtn)).Object.Add<EnterButton>();
        Stamp(sheet);
        return page;
    }

    static AuthFlowVerificationCodePage Code(SceneObject pages)
    {
        var page = Page<AuthFlowVerificationCodePage>(pages, "Code", 1120);
        var sheet = page.Object;
        page._backButton = Back(sheet, page, nameof(page.OnBackBtn));
        Title(sheet, 152).Content = "The owl is on its way";
        page._description = Plain(sheet.Low("Description", 0, 268, 860, 112).ShowText("", Theme.Body, Theme.FaintBrown, weight: 700));
        page._inputField = Input(sheet, "", 468, 820, 176, 108);
        page._inputField.Submitted.Bind(page, nameof(page.OnSubmitBtn));
        page._errorLabel = Trouble(sheet, 608);
        sheet.Low(sheet.BigButton("Submit", "Confirm", 0, 0, 820, 184), 766).Press(page, nameof(page.OnSubmitBtn)).Object.Add<EnterButton>();

        var others = sheet.Low("Others", 0, 973, 1000, 122);
        others.Add<HorizontalLayout>(static l => l.Spacing = new(30, 0));
        page._resendButton = others.BigButton("Resend", "Send another owl", 0, 0, 580, 122, Art.PaperButton).Press(page, nameof(page.OnResendCode));
        page._resentMessage = others.Box("Resent", 0, 0, 580, 122);
        page._resentMessage.ShowText("Another owl has left.", Theme.Body, Theme.FaintBrown, weight: 700);
        page._logoutButton = others.BigButton("Logout", "Log out", 0, 0, 340, 122, Art.VioletButton);
        page._logoutButton.Press(page, nameof(page.OnBackBtn));
        return page;
    }

    static AuthFlowBlobComparePageController Comparison(SceneObject pages)
    {
        var page = Page<AuthFlowBlobComparePageController>(pages, "Comparison", 1360);
        var sheet = page.Object;
        sheet.Low("Title", 0, 102, 960, 90).ShowText("Which game goes on?", 74, Theme.InkBrown, Theme.Serif);
        page._description = sheet.Low("Description", 0, 176, 960, 54).ShowText("", 40, Theme.FaintBrown, weight: 700);
        (page._currentCard, page._newCard) = (SavedGame(sheet, "Current", -258, isLit: true), SavedGame(sheet, "Other", 258, isLit: false));
        page._errorLabel = Trouble(sheet, 1119);
        page._cancelButton = sheet.Low(sheet.BigButton("Cancel", "Cancel", 0, 0, 480, 122, Art.PaperButton), 1213).Press(page, nameof(page.OnCancelBtn)).Object;
        page._cancelButton.Add<AndroidBackButton>();
        return page;
    }

    static PlayerBlobCardController SavedGame(SceneObject sheet, string name, float x, bool isLit)
    {
        const float width = 492, height = 846;
        var card = sheet.Low(name, x, 240 + height / 2, width, height).Show(isLit ? Cards.Lit : Cards.Plain);
        var view = card.Low("View", 0, 125, width - 40, 210);
        view.Add<Mask>(static m => m.Radius = 28);
        view.Fill("Evening").Show(new Sprite(452, 210, static (canvas, size) => canvas.Block(SkiaSharp.SKRect.Create(size), 0, Color.Hex("#6b4a9c"), Color.Hex("#3a2460"))));
        view.Box("Light", 0, -10, 460, 460).Show(Art.Glow, Theme.Candle.WithAlpha(.5f));
        view.Candle(0, -125, 76, 118, isLit: true);
        return card.Add<PlayerBlobCardController>(c =>
        {
            c._headerLabel = Plain(card.Low("Name", 0, 284, width - 40, 96).ShowText("", 56, Theme.InkBrown, Theme.Serif));
            c._playtimeLabel = Line("Played", 366, 50);
            c._playerLevelLabel = Line("Level", 425, 50);
            c._completedLevelsLabel = Line("Levels", 484, 50);
            c._lastLoginLbel = Line("Login", 568, 100);
            c._coinsLabel = Line("Coins", 649, 50);
            var select = card.Low(card.BigButton("Select", "", 0, 0, width - 48, 122, isLit ? Art.GoldButton : Art.VioletButton), height - 89);
            c._selectButtonLabel = select.GetBelow<Text>()!;
            c._selectButtonLabel.Wraps = false;
            select.Press(c, nameof(c.OnSelectBtn));

            Text Line(string item, float y, float room) => card.Low(item, 0, y, width - 40, room).ShowText("", 38, Theme.InkBrown, weight: 700);
        });
    }

    static AuthFlowConfirmationPageController Confirmation(SceneObject pages)
    {
        var page = Page<AuthFlowConfirmationPageController>(pages, "Confirmation", HighPage);
        var sheet = page.Object;
        page._description = Plain(sheet.Low("Question", 0, 204, 900, 262).ShowText("", Theme.Heading, Theme.InkBrown, Theme.Serif));
        page._costly = sheet.Low("Costly", 0, 452, 0, 0);
        page._costly.BigButton("Continue", "Continue", -250, -3, 360, 138, Art.PaperButton).Press(page, nameof(page.OnContinueBtn));
        page._costly.BigButton("Back", "No, go back", 192, 0, 476, 152).Press(page, nameof(page.OnBackBtn)).Object.Add<AndroidBackButton>();
        page._harmless = sheet.Low("Harmless", 0, 452, 0, 0);
        page._harmless.BigButton("Back", "No, go back", -224, -3, 412, 138, Art.PaperButton).Press(page, nameof(page.OnBackBtn)).Object.Add<AndroidBackButton>();
        page._harmless.BigButton("Continue", "Yes, it is", 218, 0, 424, 152).Press(page, nameof(page.OnContinueBtn)).Object.Add<EnterButton>();
        page._errorLabel = Trouble(sheet, 578);
        Stamp(sheet);
        return page;
    }

    // ---- Parts of several pages ----

    static T Page<T>(SceneObject pages, string name, float height) where T : BasePageController, new()
    {
        var page = pages.Box(name, 0, 0, Width, height).At(.5f, 1);
        page.Transform.Pivot = new(.5f, 1);
        return page.Add<T>();
    }

    /// <summary>Creates a box whose middle is the given distance below the upper edge.</summary>
    static SceneObject Low(this SceneObject sheet, string name, float x, float down, float width, float height) => sheet.Low(sheet.Box(name, x, 0, width, height), down);

    static SceneObject Low(this SceneObject sheet, SceneObject box, float down)
    {
        box.At(.5f, 1).Transform.AnchoredPosition = box.Transform.AnchoredPosition with { Y = -down };
        return box;
    }

    static Text Title(SceneObject sheet, float down) => sheet.Low("Title", 20, down, 780, 80).ShowText("", 66, Theme.InkBrown, Theme.Serif);

    static SceneObject Back(SceneObject sheet, BasePageController page, string operation)
    {
        var button = sheet.Low("Back", -440, 94, 108, 112).Show(Art.DuskRound, catches: true);
        button.Box("Arrow", 0, 4, 56, 56).Show(Art.Back, Color.Hex("#ffe2a6"));
        button.Press(page, operation).Object.Add<AndroidBackButton>();
        return button;
    }

    static InputField Input(SceneObject sheet, string hint, float down, float width, float height, float size)
    {
        var field = sheet.Field("Field", hint, 0, 0, width, height);
        (field.HasSeveralLines, field.PassesEscape) = (false, true);   // one line, whatever its height; and Escape leaves the page at once
        sheet.Low(field.Object, down);
        foreach (var text in field.Object.GetAllBelow<Text>()) (text.Size, text.Font, text.Weight, text.Alignment) = (size, Theme.Serif, 800, Alignment.Center);
        field.Caret!.Transform.Size = new(6, size * 1.2f);
        return field;
    }

    static void Stamp(SceneObject sheet)
    {
        var stamp = sheet.Low("Stamp", 180, 1200, 420, 300).Show(PostOffice.Postmark);
        stamp.Icon("owl", -60, 0, 110, Theme.FaintBrown.WithAlpha(.2f));
        stamp.Transform.LocalAngle = 9;
    }

    /// <summary>The line for error messages.</summary>
    static Text Trouble(SceneObject sheet, float down = 0)
    {
        var line = sheet.Low("Trouble", 0, down, 940, 50);
        line.SetActive(false);
        return line.ShowText("", 38, Theme.Trouble);
    }

    /// <summary>Turns off formatting tags, for texts that contain names or addresses from outside.</summary>
    static Text Plain(Text text)
    {
        text.ReadsTags = false;
        return text;
    }
}
