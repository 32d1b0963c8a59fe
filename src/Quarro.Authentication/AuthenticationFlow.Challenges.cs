/*
 * Proves who the player is, by mailed code or captcha, for attaching, email changes and security
 * challenges. ResolveSecurityChallenge lets the game choose a method and returns credentials with
 * which the refused request can be repeated. Both code loops go through PromptForCode, which hands
 * the game a prompt with two callbacks, one that checks an entered code and one that requests
 * another. They differ in what a right code does: one loop only checks it, the other also replaces
 * the current account. A null result from either loop means that the player canceled.
 */
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

// Codes that the player gets by email, and answers to security challenges of the service.
public sealed partial class AuthenticationFlow
{
    static readonly Uri captchaPage = new("https://services.quarro.example/captcha");

    /// <param name="securityChallengeInfo">The ways to answer the challenge; null when the service did not send any.</param>
    public async Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(
        SecurityChallengeInfo? securityChallengeInfo, LoginCredentials? loginCredentials)
    {
        if (isDisposed) return Failed(LoginError.Preconditions, null);
        if (securityChallengeInfo is null) return Failed(LoginError.NoLoginAvailable, null, "The security challenge has no options.");

        // View is tracked before the game is asked and Submit after it has chosen, so a prompt
        // that the player leaves open shows up as a View without a Submit.
        tracking.SecurityChallengePrompt(TrackPromptAction.View);
        var choice = await settings.AuthFlowCallbacks.OnHandleSecurityChallenge(loginCredentials?.Identifier, securityChallengeInfo);
        tracking.SecurityChallengePrompt(TrackPromptAction.Submit, choice);
        // The order of the cases matters. The first two need a non-empty ID; a choice of EmailAuth
        // or Captcha without one falls through to the third and is reported as not offered.
        return choice switch
        {
            SecurityMethodChoice.EmailAuth when securityChallengeInfo.EmailAuthId?.Id is { Length: > 0 } address => await ResolveByCode(address),
            SecurityMethodChoice.Captcha when securityChallengeInfo.Captcha?.Id is { Length: > 0 } id => await ResolveByCaptcha(id, loginCredentials),
            SecurityMethodChoice.EmailAuth or SecurityMethodChoice.Captcha => Unanswerable("not offered", $"The security challenge does not offer {choice}."),
            SecurityMethodChoice.Facebook => Unanswerable("not implemented", $"Fb security challenge not implemented {choice}."),
            SecurityMethodChoice.EmailPassword => Unanswerable("not implemented", $"Password not implemented enum: {choice}."),
            _ => Unanswerable("unknown", $"Unknown SecurityMethodChoice enum: {choice}."),
        };

        // Tracking gets the short reason, while the caller gets the full message with
        // NoLoginAvailable.
        Result<SecurityLoginCredentials, LoginErrorInfo> Unanswerable(string reason, string message)
        {
            tracking.SecurityChallengePrompt(TrackPromptAction.Fail, choice, reason);
            return Failed(LoginError.NoLoginAvailable, null, message);
        }

        async Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveByCode(string address)
        {
            var login = new LoginCredentials(AuthenticationMethod.QuarroEmailAuthCode, address, null);
            var requested = await identityService.RequestAuthCode(login, settings.Locale, AuthContext.SecurityChallenge);
            // Null means that a code is on its way. A failed request or another method, such as a
            // link, gives a text instead, and then the player is not prompted.
            var problem = !requested.IsSuccessful ? requested.ErrorValue.Message
                : requested.SuccessValue is VerificationMethod.Code ? null
                : $"Verification method not supported for security challenge: {requested.SuccessValue}";
            if (problem is null && await PromptAuthCodeLoop(address, AuthContext.SecurityChallenge) is { } code)
            {
                tracking.SecurityChallengePrompt(TrackPromptAction.Success, choice);
                // The prompt has already checked the code through Info; its secret now goes to the
                // service again as the proof, together with the address.
                return Result<SecurityLoginCredentials, LoginErrorInfo>.Success(new(SecurityLoginType.QuarroEmailAuth, address, code.Secret));
            }
            // If problem is still null here, the request went well and the player canceled. That
            // is why the message below has a fallback.
            tracking.SecurityChallengePrompt(TrackPromptAction.Fail, choice, problem);
            return Failed(LoginError.SecuringCanceledLogin, login, problem ?? "User canceled getting an auth code");
        }
    }

    /// <summary>
    /// Shows the captcha prompt and pairs its token with the ID from the challenge, so that the
    /// service can tell which captcha was solved.
    /// </summary>
    async Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveByCaptcha(string id, LoginCredentials? loginCredentials)
    {
        var prompt = new CaptchaChallengeFlow(captchaPage, tracking);
        settings.AuthFlowCallbacks.OnPromptCaptcha(prompt);
        var token = await prompt.CompletionTask;
        if (token.IsSuccessful) return Result<SecurityLoginCredentials, LoginErrorInfo>.Success(new(SecurityLoginType.Captcha, id, token.SuccessValue));

        // Canceling is kept apart from failing: Cancel gives SecuringCanceledLogin, while Network,
        // for example, gives CaptchaVerificationFailed with "Network" in the inner error.
        var isCancelled = token.ErrorValue is CaptchaChallengeFlowError.Cancel;
        tracking.SecurityChallengePrompt(isCancelled ? TrackPromptAction.Cancel : TrackPromptAction.Fail, SecurityMethodChoice.Captcha);
        var message = isCancelled ? "User canceled resolving the captcha challenge." : "Captcha flow failed.";
        return Failed(isCancelled ? LoginError.SecuringCanceledLogin : LoginError.CaptchaVerificationFailed, loginCredentials, message,
            new(token.ErrorValue.ToString(), message));
    }

    /// <summary>Requests that a code is mailed to the player, who enters it to prove that the address is theirs.</summary>
    async Task<Result<VerificationMethod, LoginErrorInfo>> RequestCode(LoginCredentials loginCredentials, AuthContext context)
    {
        var requested = await identityService.RequestAuthCode(loginCredentials, settings.Locale, context);
        if (!requested.IsSuccessful)
            return Failure(requested.ErrorValue.Category.ToLoginError(otherwise: LoginError.RequestAuthCodeError), "Failed Server response on Account Verification Request: " + requested.ErrorValue.Message);

        // Callers go on to ask for a code, so an answer that announces a link has to be an error
        // although the request itself succeeded.
        return requested.SuccessValue is VerificationMethod.Code
            ? Result<VerificationMethod, LoginErrorInfo>.Success(VerificationMethod.Code)
            : Failure(LoginError.InvalidVerificationMethod, $"Verification method not implemented yet: {requested.SuccessValue}");

        Result<VerificationMethod, LoginErrorInfo> Failure(LoginError error, string message) =>
            Result<VerificationMethod, LoginErrorInfo>.Error(new LoginErrorInfo(error, loginCredentials), message);
    }

    /// <summary>
    /// Asks the player for a mailed code until they enter the right one. Returns null when they cancel. The first code must have been requested before.
    /// </summary>
    Task<LoginCredentials?> PromptAuthCodeLoop(string? emailAddress, AuthContext authContext)
    {
        // Submit runs for a code that the player enters, Request when they want another one.
        return PromptForCode(emailAddress, authContext, Submit, Request);

        async Task<Result<LoginCredentials, AuthSecretError>> Submit(LoginCredentials code)
        {
            // Asking for account information with the code as the login is the check: the service
            // answers only if it accepts the code. The account itself is not changed.
            var info = await identityService.Info(code, settings.CustomAttributes);
            if (info.IsSuccessful)
            {
                Log<AuthenticationFlow>.Trace("Successfully used auth token to get account info: {0}", info.SuccessValue);
                return Result<LoginCredentials, AuthSecretError>.Success(code);
            }
            // A malformed login is treated as an expired code: another one is requested at once
            // and the player is told Expired, so they can enter the new code.
            if (info.ErrorValue.Category is IdentityServiceErrorCategory.AuthMalformed or IdentityServiceErrorCategory.MalformedRequest)
            {
                // If this request fails, the player can ask for another code.
                (await identityService.RequestAuthCode(code, settings.Locale, authContext)).PreventUncheckedError();
                return Result<LoginCredentials, AuthSecretError>.Error(AuthSecretError.Expired);
            }
            return Result<LoginCredentials, AuthSecretError>.Error(AuthenticationFlowUtils.ToAuthSecretError(info.ErrorValue.Category));
        }

        async Task<Result<IdentityServiceError>> Request()
        {
            // A new login is built from the address alone, because no code has been entered at
            // this point.
            var login = new LoginCredentials(AuthenticationMethod.QuarroEmailUnverified, emailAddress, null);
            var requested = await identityService.RequestAuthCode(login, settings.Locale, authContext);
            if (!requested.IsSuccessful) return Result<IdentityServiceError>.Error(requested.ErrorValue, requested.ErrorInfo.Message);

            // The prompt expects an IdentityServiceError, so an unsuitable method is reported with
            // one made here; its 400 does not come from the service.
            return requested.SuccessValue is VerificationMethod.Code
                ? Result<IdentityServiceError>.Success()
                : Result<IdentityServiceError>.Error(new IdentityServiceError(
                    400, IdentityServiceErrorCategory.InvalidAuthToken, $"Wrong Verification method in response: {requested.SuccessValue}", null));
        }
    }

    /// <summary>Works like <see cref="PromptAuthCodeLoop"/>, but the right code also changes the player's email address.</summary>
    Task<LoginCredentials?> PromptConfirmAuthCodeLoop(string? emailAddress)
    {
        // Another code is requested by repeating the change of address. The lambda reads
        // accountDetails when it runs, so it uses the credentials of the account that is current
        // then.
        return PromptForCode(emailAddress, AuthContext.ChangeEmail, Submit,
            () => identityService.UpdateEmail(new(AuthenticationMethod.QuarroEmailUnverified, emailAddress, null), accountDetails?.InstallCredentials));

        async Task<Result<LoginCredentials, AuthSecretError>> Submit(LoginCredentials code)
        {
            // The account is kept in a local because the answer has to be merged with the same
            // account that confirmed the code.
            if (accountDetails is not { } account) return Result<LoginCredentials, AuthSecretError>.Error(AuthSecretError.Preconditions);

            var answer = await identityService.ConfirmUpdateEmail(code, account.InstallCredentials, settings.CustomAttributes);
            if (!answer.IsSuccessful)
            {
                var error = AuthenticationFlowUtils.ToAuthSecretError(answer.ErrorValue.Category);
                // An invalid code fails at once. After any other error the account is fetched
                // again, and if it already has the new address, the change counts as done. For
                // example, a lost connection after the service accepted the code ends in success.
                if (error is AuthSecretError.Invalid || !await HasAddress(emailAddress))
                {
                    tracking.EmailEditVerifyAction(TrackPromptAction.Fail, error.ToString());
                    return Result<LoginCredentials, AuthSecretError>.Error(error);
                }
            }
            else
            {
                Log<AuthenticationFlow>.Info("account updated and verified: {0}", answer.SuccessValue);
                // Needed only on this path: when the answer was an error, HasAddress has already
                // refreshed the account.
                UseAccount(AccountDetails.From(answer.SuccessValue, account));
            }
            Log<AuthenticationFlow>.Trace("Successfully used auth token to change email: {0}", AuthenticationFlowUtils.Describe(code));
            tracking.EmailEditVerifyAction(TrackPromptAction.Success);
            return Result<LoginCredentials, AuthSecretError>.Success(code);
        }

        // The service may have accepted the code although its response was lost.
        async Task<bool> HasAddress(string? address)
        {
            // Must finish before the comparison, which reads the refreshed accountDetails. Case is
            // ignored, so A@x and a@x count as the same address.
            await UpdateAccount();
            return string.Equals(accountDetails?.UserAccount?.Email?.Id, address, StringComparison.OrdinalIgnoreCase);
        }
    }

    Task<LoginCredentials?> PromptForCode(
        string? emailAddress, AuthContext context, Func<LoginCredentials, Task<Result<LoginCredentials, AuthSecretError>>> submit, Func<Task<Result<IdentityServiceError>>> request)
    {
        // The address may be null; the operator only silences the compiler and does not check
        // anything.
        var prompt = new QuarroAccountAuthCodeFlow(AuthenticationMethod.QuarroEmailUnverified, tracking, emailAddress!, context, submit, request);
        // The game receives the prompt before the task is returned, and drives it from there. The
        // task completes when the prompt is over, not after each wrong code.
        settings.AuthFlowCallbacks.OnPromptAuthCode(prompt);
        return prompt.CompletionTask;
    }

    /// <summary>
    /// The credentials are stored in the error so that the caller can see which login failed; they
    /// are null where none was involved.
    /// </summary>
    static Result<SecurityLoginCredentials, LoginErrorInfo> Failed(LoginError error, LoginCredentials? credentials, string? message = null, ErrorInfo? inner = null) =>
        Result<SecurityLoginCredentials, LoginErrorInfo>.Error(new LoginErrorInfo(error, credentials), message, inner);
}
