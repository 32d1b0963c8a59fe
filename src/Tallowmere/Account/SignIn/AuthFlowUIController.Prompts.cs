using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;
using AttachResult = Quarro.Core.Util.Result<Quarro.Authentication.AccountDetails, Quarro.Core.Util.Either<Quarro.Authentication.AttachConflict, Quarro.Authentication.LoginErrorInfo>>;

namespace Tallowmere.Account.SignIn;

// Answers to what signing in asks. The player has typed their address before the question comes.
public sealed partial class AuthFlowUIController
{
    QuarroAccountAuthCodeFlowBase? authCodeFlow;
    string email = "", changeEmail = "";
    bool hasCanceled, isUnasked;

    public void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow) => Attempt(async () =>
    {
        var result = await Submit(loginFlow, email);
        Log<AuthFlowUIController>.Info("Email submission result {0}", result.IsSuccessful);
        if (result.IsSuccessful) OnAttachComplete(forceReload: false);
        else result.ErrorInfo.Error.Match(
            _ => loginFlow.Fail(result.ErrorInfo),   // whoever has asked for the address handles it
            login => PrintEmailError(login.LoginError));
    });

    public void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow) => Attempt(async () =>
    {
        var result = await Submit(loginFlow, changeEmail);
        Log<AuthFlowUIController>.Info("Email Change result {0}", result.IsSuccessful);
        if (!result.IsSuccessful) loginFlow.Fail(result.ErrorInfo);
    });

    async Task<AttachResult> Submit(QuarroAccountLoginFlowBase loginFlow, string email)
    {
        hasCanceled = false;
        ToggleLoadingOverlay(true);
        // The kit takes an empty one for a fault of ours, not of the player's.
        var result = email.Length > 0 ? await loginFlow.SubmitIdentifier(email) : AttachResult.Error(new LoginErrorInfo(LoginError.InvalidEmailAddress));
        ToggleLoadingOverlay(false);
        return result;
    }

    /// <summary>Asks whether a new address is right: it is not checked by a code, and a wrong one would lead nobody back.</summary>
    public Task<bool> OnConfirmAddress(string address)
    {
        var answer = new TaskCompletionSource<bool>();
        ToggleLoadingOverlay(false);
        var page = (AuthFlowConfirmationPageController)_confirmationPage;
        page.Setup($"Is this address right?\n{address}", Once(() => Answer(true)), () => Answer(false), isHarmless: true);
        GoOnTo(page);
        return answer.Task;

        void Answer(bool isRight)
        {
            hasCanceled = !isRight;
            OnBackButton();
            if (isRight) ToggleLoadingOverlay(true);
            _emailInputPage.Busy = isRight;
            answer.TrySetResult(isRight);
        }
    }

    // ---- Codes ----

    public void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow) => OnPromptAuthCodeInternal(authCodeFlow, blocking: false);

    void OnPromptAuthCodeInternal(QuarroAccountAuthCodeFlowBase authCodeFlow, bool blocking)
    {
        // Nobody here waits for the code with which the service lets a session go on.
        isUnasked = authCodeFlow.AuthContext is AuthContext.SecurityChallenge && !HasToWait;
        ToggleLoadingOverlay(false);
        if (authCodeFlow.Optional)
        {
            authCodeFlow.Cancel();   // a new account is theirs without it
            return;
        }
        GoOnTo(SetupVerificationCodePage(authCodeFlow, blocking));
    }

    void OnSubmitVerificationCode(string code) => Attempt(async () =>
    {
        if (authCodeFlow is not { } prompt) return;

        ToggleLoadingOverlay(true);
        var result = await prompt.SubmitCode(code);
        Log<AuthFlowUIController>.Info("Auth code submitted {0}", result.IsSuccessful);
        if (!result.IsSuccessful)
        {
            ToggleLoadingOverlay(false);
            if (result.ErrorValue is AuthSecretError.Expired) ((AuthFlowVerificationCodePage)_verificationCodePage).ShowResent(false);
            PrintPageError(GetFriendlyAuthSecretErrorString(result.ErrorValue));
            return;
        }
        if (authCodeFlow == prompt) authCodeFlow = null;
        if (autoCloseOnVerify) OnPlay(isGuest: false);
        else if (isUnasked)
        {
            ToggleLoadingOverlay(false);
            OnBackButton();
        }
        // Else what has asked for the code goes on, and lets the player go on when it has ended.
    });

    /// <summary>The page says at once that another code is on its way. If none is, it says why, and the player can ask again.</summary>
    void ResendCode(AuthFlowVerificationCodePage page) => Attempt(async () =>
    {
        if (authCodeFlow is not { } prompt) return;

        var request = prompt.ResendCode();
        await request;
        if (request is not Task<Result<IdentityServiceError>> { Result: { IsSuccessful: false, ErrorValue.Category: var reason } } || authCodeFlow != prompt) return;
        page.ShowResent(false);
        PrintPageError(reason switch
        {
            IdentityServiceErrorCategory.NoConnection => NoConnection,
            IdentityServiceErrorCategory.RequestDenied => TooManyTries,
            _ => UnknownError,
        });
    });

    void CancelAuthCode()
    {
        var prompt = authCodeFlow;
        (authCodeFlow, hasCanceled) = (null, true);
        prompt?.Cancel();
    }

    // ---- Others ----

    /// <summary>A mailed code is the one way that everybody has.</summary>
    public Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo) => Task.FromResult(SecurityMethodChoice.EmailAuth);

    /// <summary>Never comes, since every challenge is answered with a code.</summary>
    public void OnPromptCaptcha(CaptchaChallengeFlowBase flow) { }
}
