/*
 * Adds a login to the account that is signed in. The public overloads obtain credentials from an
 * email prompt, the stored SSO token or a login channel, and pass them on to the private Attach,
 * which sends them to the identity service. On success the answer becomes the current account
 * before any email verification starts. If another account uses the login, the result carries an
 * AttachConflict on the left side; other failures are a LoginErrorInfo on the right. Most failures
 * after the service call also log out the login channel, but a conflict leaves it as it is.
 */
using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

// Attaching a login to the current account. If another account uses the login, the game decides what happens.
public sealed partial class AuthenticationFlow
{
    public override async Task<AttachResult> Attach(AuthenticationMethod authMethod)
    {
        // Impersonation is tested before the preconditions, so it is reported as such even when
        // there is no account.
        if (impersonating) return FailRight(LoginError.Impersonating);
        var checks = new MultiPreconditions();
        checks.False(isDisposed, "isDisposed");
        checks.NotNull(accountDetails, "_accountDetails");
        if (!checks.IsSuccessful) return FailRight(LoginError.Preconditions);

        if (authMethod.IsEmail())
        {
            // The prompt gets AttachEmail as its callback, and the game gets the prompt. This
            // method then waits until the prompt completes, which gives the result of the whole
            // attempt.
            var prompt = new QuarroAccountLoginFlow(authMethod, tracking, false, AttachEmail);
            settings.AuthFlowCallbacks.OnPromptUserAccountLogin(prompt);
            return await prompt.CompletionTask;
        }
        if (authMethod is AuthenticationMethod.QuarroSso)
            return ssoTokenStore.Get() is { SsoToken: { } token } ? await Attach(token) : FailRight(LoginError.NoLoginAvailable);

        var login = await LoginThroughChannel(authMethod);
        // The second argument is null because no security challenge has been answered yet.
        return login.IsSuccessful
            ? await Attach(login.SuccessValue, null)
            : AttachResult.Error(login.ErrorInfo.Error, login.ErrorInfo.Message, login.ErrorInfo.InnerError);
    }

    public override async Task<AttachResult> Attach(SsoToken ssoToken)
    {
        if (impersonating) return FailRight(LoginError.Impersonating);

        Log<AuthenticationFlow>.Trace("Attaching user account via sso token");
        var checks = new MultiPreconditions();
        checks.NotNull(accountDetails, "_accountDetails");
        checks.NotNull(ssoToken, "ssoToken");
        checks.False(isDisposed, "isDisposed");
        // An SSO login has no identifier; the token alone tells the service who it is.
        return checks.IsSuccessful
            ? await Attach(new LoginCredentials(AuthenticationMethod.QuarroSso, null, ssoToken.Token), null)
            : FailRight(LoginError.Preconditions);
    }

    /// <summary>Attaches an email address. If a user account with it exists, the player first has to enter a code that is mailed to the address.</summary>
    async Task<AttachResult> AttachEmail(LoginCredentials loginCredentials)
    {
        var exists = await identityService.UserAccountExists(loginCredentials);
        // Categories without a login error of their own are reported as SecuringCanceledLogin.
        if (!exists.IsSuccessful)
            return FailRight(exists.ErrorValue.Category.ToLoginError(otherwise: LoginError.SecuringCanceledLogin), loginCredentials);

        // No user account has this address yet, so no code is needed first; attaching is passed on
        // as a callback.
        if (!exists.SuccessValue) return await CreateOrAttachEmail(loginCredentials, () => Attach(loginCredentials, null));

        var requested = await RequestCode(loginCredentials, AuthContext.Recover);
        if (!requested.IsSuccessful) return AttachResult.Error(requested.ErrorInfo.Error, requested.ErrorInfo.Message);

        // The credentials that the code prompt returns are attached, not the ones the player typed
        // first. Null means that the player canceled.
        return await PromptAuthCodeLoop(loginCredentials.Identifier, AuthContext.Recover) is { } code
            ? await Attach(code, null)
            : FailRight(LoginError.SecuringCanceledLogin, loginCredentials);
    }

    /// <summary>
    /// Sends the login to the service and turns each kind of answer into a result. It calls itself
    /// again with securityLoginCredentials once the player has answered a challenge.
    /// </summary>
    async Task<AttachResult> Attach(LoginCredentials loginCredentials, SecurityLoginCredentials? securityLoginCredentials)
    {
        // The account is read once, so the request and the merge of its answer use the same one,
        // even if the field changes during the wait.
        if (accountDetails is not { } account) return FailRight(LoginError.Preconditions, loginCredentials);

        var answer = await identityService.Attach(
            account.InstallCredentials, loginCredentials, settings.Locale, null, securityLoginCredentials, settings.CustomAttributes);
        if (answer.IsSuccessful)
        {
            Log<AuthenticationFlow>.Info("account secured: {0}", answer.SuccessValue);
            // Has to come before VerifyAttached, which returns the current account and would
            // otherwise return the one without the new login.
            UseAccount(AccountDetails.From(answer.SuccessValue, account));
            return await VerifyAttached(loginCredentials, answer.SuccessValue.VerificationMethod);
        }

        var error = answer.ErrorInfo;
        switch (error.Error.Category)
        {
            case IdentityServiceErrorCategory.ExtLoginAttachedToDifferentAccount:
                var player = PlayerOf(error.Error);
                Log<AuthenticationFlow>.Info("Attach failed due to conflicting game state for player ID: {0}", player);
                // The conflict carries the credentials along, so the game still has the login when
                // the player decides.
                return AttachResult.Error(new AttachConflict(loginCredentials, player));

            case IdentityServiceErrorCategory.LoginAttachedToDifferentUserAccount:
                return AttachResult.Error(new AttachConflict(loginCredentials, PlayerOf(error.Error)));

            case IdentityServiceErrorCategory.AuthMethodAlreadyAttached:
                // A login that already belongs to this player counts as success, so attaching it
                // twice does no harm. Otherwise the attempt fails.
                return await IsOwn(loginCredentials)
                    ? CurrentAttached
                    : await FailAndLogOut(LoginError.AuthMethodAlreadyAttached, "Login already bound to account under different snuid");

            case IdentityServiceErrorCategory.SecurityChallenge:
                // A proof leads to a new attempt with the same login, which may be challenged
                // again. The rounds end when an answer fails or the service replies with something
                // else.
                var proof = await this.AnswerChallenge(error.Error);
                return proof.IsSuccessful
                    ? await Attach(loginCredentials, proof.SuccessValue)
                    : await LogOutOf(loginCredentials.Type, AttachResult.Error(proof.ErrorInfo.Error, "Attach account failed because of security challenge", proof.ErrorInfo));

            case IdentityServiceErrorCategory.NoConnection:
                return await FailAndLogOut(LoginError.NoConnection, "Attach failed - no Internet connection", error);

            case IdentityServiceErrorCategory.InvalidCaptcha:
                return await FailAndLogOut(LoginError.CaptchaVerificationFailed, "Attach failed - could not validate captcha token", error);

            default:
                return await FailAndLogOut(error.Error.Category.ToLoginError(otherwise: LoginError.Unknown), "Attach failed.", error);
        }

        Task<AttachResult> FailAndLogOut(LoginError reason, string message, ErrorInfo? inner = null) =>
            LogOutOf(loginCredentials.Type, FailRight(reason, loginCredentials, message, inner));
    }

    /// <summary>Asks the player to verify an attached email address. The address stays attached if they cancel.</summary>
    async Task<AttachResult> VerifyAttached(LoginCredentials loginCredentials, VerificationMethod? method)
    {
        if (loginCredentials.Type is not AuthenticationMethod.QuarroEmailUnverified) return CurrentAttached;

        // With a link there is nothing to enter, so the login is returned as attached once the
        // notice has been shown.
        if (method is VerificationMethod.Link) await ShowLinkSent(loginCredentials.Identifier, TrackEmailLinkReason.OptionalVerification);
        // If the player cancels, the prompt gives null and the code below is skipped. Only a
        // failed Verify turns the result into an error.
        if (method is VerificationMethod.Code && await PromptAuthCodeLoop(loginCredentials.Identifier, AuthContext.Create) is { } code)
        {
            var verified = await Verify(code);
            if (!verified.IsSuccessful)
                return await LogOutOf(loginCredentials.Type, FailRight(LoginError.Unknown, null, "Error while refreshing token to validate the account.", verified.ErrorInfo));
        }
        return CurrentAttached;
    }

    /// <summary>
    /// Evaluated at each read, so it reflects the latest UseAccount. MapError puts a login error on
    /// the right side, where conflicts never are.
    /// </summary>
    AttachResult CurrentAttached => Current.MapError(Either<AttachConflict, LoginErrorInfo>.Right);

    /// <summary>Returns whether a login belongs to the user account of the current player.</summary>
    async Task<bool> IsOwn(LoginCredentials loginCredentials)
    {
        if (accountDetails?.UserAccount is not { } user) return false;

        var info = await identityService.Info(loginCredentials, settings.CustomAttributes);
        // If the request fails, the value is null and there is no ID to match the player's.
        return info.GetValueOrDefaultOnError()?.UserAccount?.Id == user.Id;
    }

    /// <summary>
    /// Email and other methods without a registered channel give null here. The failure is wrapped
    /// in a finished task because the helper takes a task.
    /// </summary>
    Task<AttachResult> LogOutOf(AuthenticationMethod method, AttachResult failure) =>
        AuthenticationFlowUtils.EnsureChannelLogoutOnFailure(Task.FromResult(failure), loginChannelsByAuthMethod.GetValueOrDefault(method));

    /// <summary>
    /// The player ID is optional extra information: without it the conflict is still reported.
    /// Unreadable details are therefore logged and give null instead of an exception.
    /// </summary>
    static Pid? PlayerOf(IdentityServiceError error)
    {
        try
        {
            var details = string.IsNullOrEmpty(error.Detail) ? null : AttachConflictDetails.Parse(new JsonReader(error.Detail, 0));
            // Only positive IDs count: 7 is returned, while 0 and -3 give null.
            return details is { RemotePlayerId.Value: > 0 } ? details.RemotePlayerId : null;
        }
        catch (Exception e)
        {
            Log<AuthenticationFlow>.Info("The details of an attach conflict cannot be read: {0}", e.GetType().Name);
            return null;
        }
    }

    static AttachResult FailRight(LoginError error, LoginCredentials? credentials = null, string? message = null, ErrorInfo? inner = null) =>
        AttachResult.Error(new LoginErrorInfo(error, credentials), message, inner);
}
