/*
 * Handles existing accounts: signing in to one, verifying or changing its email address,
 * impersonating, and signing out. An unverified email login is first exchanged for a mailed code,
 * and RecoverExistingAccount then calls itself with that code. Recovered accounts become current
 * through UseAccount, while Impersonate sets the account and session directly and saves nothing.
 * Logout waits for the login channels before it clears the shared accountDetails, so it has to
 * check that no other account has taken its place. Forget removes only stored data, and
 * RemoveAccountCredentials decides whether a full sign-out is needed.
 */
using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

// Recovering an account, verifying and changing its address, and signing out.
public sealed partial class AuthenticationFlow
{
    /// <summary>Signs in to the existing account that a login belongs to.</summary>
    /// <param name="prompt"><inheritdoc cref="CreateOrRecoverAccount" path="/param[@name='prompt']"/></param>
    async Task<LoginResult> RecoverExistingAccount(
        LoginCredentials loginCredentials, SecurityLoginCredentials? securityLoginCredentials, bool createGameAccountIfNotFound, Task? prompt)
    {
        Log<AuthenticationFlow>.Trace("RecoverExistingAccount loginCredentials={0} securityLoginCredentials={1} createGameAccountIfNotFound={2}",
            AuthenticationFlowUtils.Describe(loginCredentials), AuthenticationFlowUtils.Describe(securityLoginCredentials), createGameAccountIfNotFound);
        var kind = loginCredentials.Type;
        // The address alone proves nothing, so a code is requested and the method runs again with
        // the login that the prompt returns. That login must have another type, or a new code
        // would be requested in a loop.
        if (kind is AuthenticationMethod.QuarroEmailUnverified)
        {
            var requested = await RequestCode(loginCredentials, AuthContext.Recover);
            if (!requested.IsSuccessful)
            {
                tracking.FlowStep(kind, TrackFlowState.AccountRecovery, TrackPromptAction.Fail, requested.ErrorInfo.Message);
                return LoginResult.Error(requested.ErrorInfo);
            }
            return await PromptAuthCodeLoop(loginCredentials.Identifier, AuthContext.Recover) is { } code
                ? await RecoverExistingAccount(code, securityLoginCredentials, createGameAccountIfNotFound, prompt)
                : Fail(LoginError.SecuringCanceledLogin, loginCredentials, "User canceled getting an auth code");
        }

        tracking.FlowStep(kind, TrackFlowState.AccountRecovery, TrackPromptAction.Submit);
        var answer = await identityService.Recover(
            loginCredentials, settings.Locale, null, AuthenticationFlowUtils.GetAdvertisementIdentitifers(), securityLoginCredentials, settings.CustomAttributes);
        if (answer.IsSuccessful)
        {
            // As in CreateNewAccount, the test stands before UseAccount, so that a late answer
            // does not replace the current account.
            if (IsClosed(prompt)) return Dropped(loginCredentials);

            Log<AuthenticationFlow>.Info("account recovered: {0}", answer.SuccessValue);
            tracking.FlowStep(kind, TrackFlowState.AccountRecovery, TrackPromptAction.Success);
            return UseAccount(AccountDetails.From(answer.SuccessValue, null));
        }

        var error = answer.ErrorInfo;
        switch (error.Error.Category)
        {
            case IdentityServiceErrorCategory.SecurityChallenge:
                // The login is sent again together with the proof. The retry passes false, so a
                // NotFound after a challenge reaches the default case and no account is created.
                var proof = await this.AnswerChallenge(error.Error);
                if (!proof.IsSuccessful) return LoginResult.Error(proof.ErrorInfo);

                tracking.FlowStep(kind, TrackFlowState.AccountRecovery, TrackPromptAction.Cancel);
                return await RecoverExistingAccount(loginCredentials, proof.SuccessValue, false, prompt);

            case IdentityServiceErrorCategory.NoConnection:
                return Fail(LoginError.NoConnection, loginCredentials, "Error while attempting to recover the account - no Internet connection.", error);

            case IdentityServiceErrorCategory.InvalidEmailAddress:
                return Fail(LoginError.InvalidEmailAddress, loginCredentials, "Recover account failed - invalid email address", error);

            // The condition is part of the case: without permission to create, NotFound falls
            // through to the default case and is returned as an error.
            case IdentityServiceErrorCategory.NotFound when createGameAccountIfNotFound:
                return await CreateNewAccount(loginCredentials, securityLoginCredentials, prompt);

            default:
                Log<AuthenticationFlow>.Info("failed to recover account");
                tracking.FlowStep(kind, TrackFlowState.AccountRecovery, TrackPromptAction.Fail, error.Error.Category.ToString());
                // Categories without a login error of their own are reported as Unknown.
                return Fail(error.Error.Category.ToLoginError(otherwise: LoginError.Unknown), loginCredentials, "Error while attempting to recover the account.", error);
        }
    }

    public override async Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount()
    {
        var checks = new MultiPreconditions();
        // The account is read once, so that the checks and the result concern the same object even
        // if another account signs in during an await.
        var account = accountDetails;
        checks.NotNull(account, "_accountDetails");
        checks.NotNull(account?.UserAccount, "UserAccount");
        // The null-conditional access lets the checks run to the end when an outer part is
        // missing. An anonymous account, for example, has no UserAccount and so fails here with
        // Preconditions instead of an exception.
        checks.NotNull(account?.UserAccount?.Email, "User Email");
        if (!checks.IsSuccessful) return Unverified(VerifyError.Preconditions);

        var email = account.UserAccount.Email;
        if (email.Verified) return Unverified(VerifyError.AlreadyVerified);

        tracking.FlowStep(TrackQisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Submit);
        var requested = await identityService.RequestAuthCode(new(AuthenticationMethod.QuarroEmailAuthCode, email.Id, null), settings.Locale, AuthContext.Verify);
        if (!requested.IsSuccessful)
        {
            tracking.FlowStep(TrackQisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Fail, requested.ErrorValue.Message);
            return Unverified(VerifyError.ServiceError, requested.ErrorValue.Message);
        }

        tracking.FlowStep(TrackQisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Success, requested.SuccessValue.ToString());
        // The service decides how the address is verified. A link is opened outside this flow,
        // whereas a code has to come back through it.
        switch (requested.SuccessValue)
        {
            case VerificationMethod.Link:
                await ShowLinkSent(email.Id, TrackEmailLinkReason.ManualVerification);
                // Success means only that the link was announced. The returned account is the one
                // read at the start, whose address is still marked as unverified.
                return Result<AccountDetails, VerifyErrorInfo>.Success(account);

            case VerificationMethod.Code:
                // The loop gives null if it ends without a code. Otherwise Verify sends the code
                // along with a token refresh, and the refreshed account is the result.
                if (await PromptAuthCodeLoop(email.Id, AuthContext.Verify) is not { } code) return Unverified(VerifyError.ServiceError);
                var verified = await Verify(code);
                return verified.IsSuccessful
                    ? Result<AccountDetails, VerifyErrorInfo>.Success(verified.SuccessValue)
                    : Unverified(VerifyError.ServiceError, verified.ErrorInfo.ToString());

            default:
                return Unverified(VerifyError.Unknown, "Unknown verification method");
        }

        static Result<AccountDetails, VerifyErrorInfo> Unverified(VerifyError error, string? message = null) =>
            Result<AccountDetails, VerifyErrorInfo>.Error(new VerifyErrorInfo(error, message), message);
    }

    public override async Task<AttachResult> UpdateEmail()
    {
        if (isDisposed) return FailRight(LoginError.Preconditions);

        // The prompt gets the overload below as its submit function, and the game drives it
        // through the callback. The result arrives through CompletionTask, so this method waits
        // until the prompt is finished.
        var prompt = new QuarroAccountLoginFlow(AuthenticationMethod.QuarroEmailUnverified, tracking, true, UpdateEmail);
        settings.AuthFlowCallbacks.OnPromptEmailChange(prompt);
        return await prompt.CompletionTask;
    }

    async Task<AttachResult> UpdateEmail(LoginCredentials loginCredentials)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        checks.NotNull(accountDetails, "_accountDetails");
        if (!checks.IsSuccessful) return FailRight(LoginError.Preconditions);

        // This call only starts the change. The service needs the install's credentials to know
        // whose address it is, and the player must then confirm with a code.
        var begun = await identityService.UpdateEmail(loginCredentials, accountDetails.InstallCredentials);
        // An address that belongs to another account gets its own error, so that the game can tell
        // it from a general failure.
        if (!begun.IsSuccessful)
            return FailRight(begun.ErrorValue.Category is IdentityServiceErrorCategory.AccountAlreadyExists ? LoginError.AuthMethodAlreadyAttached
                : begun.ErrorValue.Category.ToLoginError(otherwise: LoginError.Unknown));

        // Only whether a code came back matters here, as its value is not used. Null means that
        // the player gave up.
        return await PromptConfirmAuthCodeLoop(loginCredentials.Identifier) is not null
            ? CurrentAttached
            : FailRight(LoginError.SecuringCanceledLogin, loginCredentials, "User canceled getting an auth code");
    }

    public override Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(impersonated, "impersonated");
        checks.False(isDisposed, "isDisposed");
        if (!checks.IsSuccessful) return Task.FromResult(Result<AccountDetails, ImpersonateError>.Error(ImpersonateError.Preconditions));

        // While this is set, Renew and OnAccountDeleted do nothing. Logout resets it.
        impersonating = true;
        accountDetails = AccountDetails.From(impersonated);
        // Only the session and the field are set. The account goes neither into the account store
        // nor into the SSO token store, so the player's own stored account remains for the next
        // login.
        serviceClient.SetSession(AuthenticationFlowUtils.ToUserSession(accountDetails));
        return Task.FromResult(Result<AccountDetails, ImpersonateError>.Success(accountDetails));
    }

    public override async Task<Result<LogoutError>> Logout()
    {
        if (!Preconditions.False(isDisposed, "isDisposed")) return Result<LogoutError>.Error(LogoutError.Preconditions);
        // The account is kept in a local variable because accountDetails may change while the
        // channels log out.
        if (accountDetails is not { } account) return Result<LogoutError>.Error(LogoutError.NotLoggedIn);

        // The channels come first, while the account's details still tell which of them it uses.
        await TaskUtil.WhenAll([.. loginChannels.Where(channel => IsUsedBy(account, channel.AuthenticationMethod)).Select(static channel => channel.Logout())]);

        Forget(account);
        // Identifiers are compared, not references, so a renewed object for the same install still
        // counts as the same account. If A logs out and B signs in during the await, the
        // identifiers differ, and B keeps its session while A is already forgotten.
        if (accountDetails?.InstallCredentials?.Identifier != account.InstallCredentials?.Identifier)
            return Result<LogoutError>.Success();   // another account has signed in meanwhile, and stays signed in

        serviceClient.SetSession(null);
        accountDetails = null;
        impersonating = false;
        return Result<LogoutError>.Success();
    }

    /// <summary>
    /// Email and Facebook channels count only if the account has such a login. Any other method
    /// gives true without a look at the account, so its channel is logged out in any case.
    /// </summary>
    static bool IsUsedBy(AccountDetails account, AuthenticationMethod method) =>
        method.IsEmail() ? account.UserAccount?.Email is not null
        : method is not AuthenticationMethod.Facebook || account.UserAccount?.Facebook is not null;

    /// <summary>Removes an account that the service no longer accepts from this install. Signs out if it is the current one.</summary>
    void RemoveAccountCredentials(AccountDetails account)
    {
        // Logout calls Forget itself, hence the either-or. It is not awaited because the callers
        // are synchronous, so the account can still be the current one for a moment after this
        // returns.
        if (account.Equals(accountDetails)) _ = Logout();
        else Forget(account);
    }

    void Forget(AccountDetails account)
    {
        // The token store holds a single token, possibly that of another user. It is deleted only
        // if the user ids match, so forgetting an old account does not take away someone else's
        // SSO login.
        if (account.InstallCredentials is { } install) accountStore.Delete(install.Identifier);
        if (account.UserAccount is { } user && ssoTokenStore.Get()?.UserAccount?.Id == user.Id) ssoTokenStore.Delete();
    }
}
