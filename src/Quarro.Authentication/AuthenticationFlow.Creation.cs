/*
 * Turns a login into a signed-in account. CreateOrRecoverAccount asks the service whether the
 * login already has an account, then either recovers it or creates one with CreateNewAccount. For
 * email logins, CreateOrAttachEmail wraps the creation and lets the player confirm the address
 * first. A new account becomes the current one through UseAccount, after which an unverified
 * address may be verified by link or code. The shared accountDetails can change during any await,
 * so IsClosed is tested before an account is adopted, and Current is read afresh after a prompt.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

// Signing in with a login: it leads to an existing account, or is attached to a new one.
public sealed partial class AuthenticationFlow
{
    /// <param name="prompt">
    /// The prompt that asked for the login, or null. If the player closes it before the account arrives, the account is dropped and the
    /// current one stays signed in.
    /// </param>
    async Task<LoginResult> CreateOrRecoverAccount(LoginCredentials loginCredentials, bool createGameAccountIfNotFound, Task? prompt = null)
    {
        Log<AuthenticationFlow>.Trace("CreateOrRecoverAccount loginCredentials={0} createGameAccountIfNotFound={1}",
            AuthenticationFlowUtils.Describe(loginCredentials), createGameAccountIfNotFound);
        // Without permission to create, the existence check is skipped, and a login without an
        // account ends as a failed recovery.
        if (!createGameAccountIfNotFound) return await RecoverExistingAccount(loginCredentials, null, false, prompt);

        var exists = await identityService.UserAccountExists(loginCredentials);
        if (!exists.IsSuccessful)
        {
            var error = exists.ErrorInfo;
            return error.Error.Category switch
            {
                IdentityServiceErrorCategory.NoConnection =>
                    Fail(LoginError.NoConnection, loginCredentials, "User account exists failed - no Internet connection.", error),
                IdentityServiceErrorCategory.InvalidEmailAddress =>
                    Fail(LoginError.InvalidEmailAddress, loginCredentials, "User account exists failed - invalid email address", error),
                _ => Fail(LoginError.Unknown, loginCredentials, "User account exists failed.", error),
            };
        }
        // The true passed below lets recovery fall back to CreateNewAccount if the service answers
        // NotFound after all. That fallback does not go through the confirmation in
        // CreateOrAttachEmail.
        if (exists.SuccessValue)
        {
            tracking.FlowStep(loginCredentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.View);
            return await RecoverExistingAccount(loginCredentials, null, true, prompt);
        }

        Log<AuthenticationFlow>.Info("failed to recover account, creating new with attached credentials");
        // CreateOrAttachEmail also serves attaching, which can fail with a conflict, so its error
        // type is an Either. The login error is wrapped as the right side here and unwrapped again
        // by WithoutConflict.
        var created = await CreateOrAttachEmail(loginCredentials, async () =>
            (await CreateNewAccount(loginCredentials, null, prompt)).MapError(Either<AttachConflict, LoginErrorInfo>.Right));
        return created.MapError(WithoutConflict);
    }

    /// <summary>Creates an account that has this login from the start.</summary>
    async Task<LoginResult> CreateNewAccount(LoginCredentials? loginCredentials, SecurityLoginCredentials? securityLoginCredentials, Task? prompt = null)
    {
        // With one argument, the call binds to the overload that creates an anonymous account, so
        // this does not recurse.
        if (loginCredentials is null) return await CreateNewAccount(null);

        var kind = loginCredentials.Type;
        tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Submit);
        var answer = await identityService.Create(
            loginCredentials, settings.Locale, null, AuthenticationFlowUtils.GetAdvertisementIdentitifers(), securityLoginCredentials, settings.CustomAttributes);
        if (answer.IsSuccessful)
        {
            // The service has created the account by now. This test must come before UseAccount,
            // which would replace the current account and session even though the player has
            // closed the prompt.
            if (IsClosed(prompt)) return Dropped(loginCredentials);

            tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Success);
            Log<AuthenticationFlow>.Info("secure account created: {0}", answer.SuccessValue);
            var created = UseAccount(AccountDetails.From(answer.SuccessValue, null));
            // Verification is offered only for an unverified email login for which the service
            // names a method. Other new accounts are returned as they are.
            if (kind is not AuthenticationMethod.QuarroEmailUnverified || answer.SuccessValue.VerificationMethod is not { } method) return created;

            if (method is VerificationMethod.Link)
            {
                await ShowLinkSent(loginCredentials.Identifier, TrackEmailLinkReason.OptionalVerification);
                // The callback may stay open for long, so the result is taken from the current
                // state and not from the account created above. If the player has signed out
                // meanwhile, this is a failure.
                return Current;
            }
            // Getting no code is not an error: the account stays signed in with its address
            // unverified.
            return await PromptAuthCodeLoop(loginCredentials.Identifier, AuthContext.Create) is { } code ? await Verify(code) : Current;
        }

        var error = answer.ErrorInfo;
        switch (error.Error.Category)
        {
            // The retry carries the proof and runs this whole method again, so a second challenge
            // is answered in the same way. The prompt goes along, so closing it during the
            // challenge still drops the account. A challenge answered once is tracked as Submit,
            // Cancel, Submit, Success.
            case IdentityServiceErrorCategory.SecurityChallenge:
                tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Cancel);
                var proof = await this.AnswerChallenge(error.Error, loginCredentials);
                return proof.IsSuccessful ? await CreateNewAccount(loginCredentials, proof.SuccessValue, prompt) : LoginResult.Error(proof.ErrorInfo);

            case IdentityServiceErrorCategory.InvalidEmailAddress:
                return Fail(LoginError.InvalidEmailAddress, null, "Create account failed - invalid email address.", error);

            case IdentityServiceErrorCategory.NoConnection:
                tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Fail, error.Error.Category.ToString());
                return Fail(LoginError.NoConnection, loginCredentials, "Create account failed - no Internet connection.", error);

            default:
                tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Fail, error.Error.Category.ToString());
                return Fail(error.Error.Category.ToLoginError(otherwise: LoginError.Unknown), loginCredentials, "Create account failed.", error);
        }
    }

    /// <summary>
    /// Asks the player to confirm a new user account for their email address and, if needed, whether they want emails. Then calls the function
    /// that creates the account or attaches the address.
    /// </summary>
    async Task<AttachResult> CreateOrAttachEmail(LoginCredentials loginCredentials, Func<Task<AttachResult>> createOrAttachEmailFunc)
    {
        // No confirmation is needed if the current account already has a user account, or if the
        // login is not an email address. The function then runs directly, and no contact is saved.
        if (accountDetails?.UserAccount is not null || !loginCredentials.Type.IsEmail()) return await createOrAttachEmailFunc();

        var kind = loginCredentials.Type;
        // With nobody signed in, the messaging service is not asked and the consent question is
        // put to the player in any case.
        var asksForConsent = accountDetails is null || await ShouldAskForConsent(loginCredentials.Identifier);
        var asked = asksForConsent ? "optin_requested" : "na";
        tracking.FlowStep(kind, TrackFlowState.CreateConfirm, TrackPromptAction.View, asked);
        var answer = await settings.AuthFlowCallbacks.OnConfirmCreateAccount(loginCredentials.Identifier, asksForConsent);
        // The function has not run yet, so a refusal leaves both the service and the current
        // account unchanged.
        if (!answer.Confirmed)
        {
            tracking.FlowStep(kind, TrackFlowState.CreateConfirm, TrackPromptAction.Cancel, asked);
            return FailRight(LoginError.SecuringCanceledLogin, loginCredentials);
        }

        // An answer to a question that was not asked is discarded. For example,
        // asksForConsent=false with OptIn=true gives null, which is tracked as "na" and saved as
        // no decision.
        var optIn = asksForConsent ? answer.OptIn : null;
        var decision = optIn switch { null => "na", true => "optin", false => "optout" };
        tracking.FlowStep(kind, TrackFlowState.CreateConfirm, TrackPromptAction.Submit, decision);

        var result = await createOrAttachEmailFunc();
        if (result.IsSuccessful)
        {
            tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Success, decision);
            // Saved only after success, so that an address whose account was not created or
            // attached leaves no contact behind.
            SaveEmailContact(loginCredentials.Identifier, optIn);
        }
        else
            tracking.FlowStep(kind, TrackFlowState.Create, TrackPromptAction.Fail,
                result.ErrorInfo.Error.Match(static _ => nameof(AttachConflict), static error => error.LoginError.ToString()));

        return result;
    }

    /// <summary>
    /// If the service fails or returns nothing, the result is true: the player is asked once too
    /// often rather than not at all.
    /// </summary>
    async Task<bool> ShouldAskForConsent(string? emailAddress) =>
        (await messagingService.ShouldShowConsentPrompt(emailAddress, null)).GetValueOrDefaultOnError()?.ShowConsent ?? true;

    /// <summary>Saves the address and the player's consent to emails. Not awaited, because the account does not depend on it.</summary>
    async void SaveEmailContact(string? emailAddress, bool? optIn)
    {
        // The try block must enclose the whole body, because nobody can catch an exception that
        // leaves an async void method.
        try
        {
            var saved = await messagingService.SaveEmailContact(emailAddress, settings.Locale, optIn, null);
            if (!saved.IsSuccessful) Log<AuthenticationFlow>.Error("Save Email Contact Failed - {0}", saved.ErrorValue);
        }
        catch (Exception e) { Log<AuthenticationFlow>.Error(e, "Save Email Contact Failed"); }
    }

    /// <summary>Sends a mailed code to the service, which then marks the address as verified.</summary>
    Task<LoginResult> Verify(LoginCredentials code) => accountDetails is { } account
        ? LoginAccount(account, new(SecurityLoginType.QuarroEmailAuth, code.Identifier, code.Secret))
        : Failed(LoginError.Preconditions);

    /// <summary>
    /// Success is tracked only once the game's callback has completed. It means that the notice was
    /// shown, not that the address is verified.
    /// </summary>
    async Task ShowLinkSent(string? emailAddress, TrackEmailLinkReason reason)
    {
        tracking.EmailLink(reason, TrackPromptAction.View);
        await settings.AuthFlowCallbacks.OnVerificationLinkSent(emailAddress);
        tracking.EmailLink(reason, TrackPromptAction.Success);
    }

    /// <summary>The account that is signed in now. A failure if the player has signed out while a prompt was open.</summary>
    LoginResult Current => accountDetails is { } account ? LoginResult.Success(account) : Fail(LoginError.Preconditions);

    /// <summary>
    /// IsCompleted is also true for a task that failed or was cancelled. A null prompt never counts
    /// as closed.
    /// </summary>
    static bool IsClosed(Task? prompt) => prompt is { IsCompleted: true };

    /// <summary>
    /// Touches neither the store nor the session, which is what keeps the earlier account signed
    /// in.
    /// </summary>
    static LoginResult Dropped(LoginCredentials loginCredentials)
    {
        Log<AuthenticationFlow>.Info("The received account is ignored, because the player has cancelled the login.");
        return Fail(LoginError.SecuringCanceledLogin, loginCredentials);
    }
}
