/*
 * Signs players in with a stored account, as new players, or with a login they choose, and keeps
 * the current account's token fresh. The public methods check their preconditions and pass on to
 * LoginAccount, CreateNewAccount or CreateOrRecoverAccount. Accounts received from the service end
 * in UseAccount, where SaveAndSetSession updates accountDetails, the stores and the service client
 * together. Events from the service client start a background renewal or remove a deleted account.
 * No lock guards the shared fields, so code that resumes after an await must not assume that
 * accountDetails is unchanged. Dispose blocks new operations but does not stop running ones.
 */
using System.Collections.ObjectModel;
using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Messaging;

namespace Quarro.Authentication;

/// <inheritdoc/>
/// <remarks>
/// Every successful sign-in stores the account and passes its token to the service client. When operations overlap, the last one to finish
/// determines the current account.
/// </remarks>
public sealed partial class AuthenticationFlow : AuthenticationFlowBase, ISecurityChallengeResolver, IAuthenticationStore
{
    /// <summary>
    /// Used for anonymous accounts in place of settings.Locale, which is sent when an account is
    /// created with a login.
    /// </summary>
    const string anonymousLocale = "en_US";

    /// <summary>
    /// The service fields keep these initial values if a constructor check fails, and Dispose
    /// relies on that when it tests serviceClient for null.
    /// </summary>
    readonly AuthenticationFlowSettings settings = null!;
    readonly AccountStoreBase accountStore = null!;
    readonly SingularSsoTokenStoreBase ssoTokenStore = null!;
    readonly IdentityServiceBase identityService = null!;
    readonly MessagingServiceBase messagingService = null!;
    readonly AuthenticationFlowTrackingBase tracking = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly ReadOnlyCollection<LoginChannelBase> loginChannels = ReadOnlyCollection<LoginChannelBase>.Empty;
    readonly ReadOnlyDictionary<AuthenticationMethod, LoginChannelBase> loginChannelsByAuthMethod = ReadOnlyDictionary<AuthenticationMethod, LoginChannelBase>.Empty;

    /// <summary>
    /// Set while the current account is an impersonated one, which must be neither renewed nor
    /// removed in the background.
    /// </summary>
    bool impersonating;
    /// <summary>
    /// The latest background renewal. It starts out completed, so that the first UpdateAccount
    /// starts a request. While it runs, further calls get the same task, and once it has ended,
    /// even in failure, the next call starts a new one.
    /// </summary>
    Task renewal = Task.CompletedTask;
    /// <summary>
    /// The current account, or null when signed out. A sign-in replaces the whole object, and
    /// LoginAccount uses its reference to see whether a renewal is outdated.
    /// </summary>
    AccountDetails? accountDetails;
    bool isDisposed;

    public AuthenticationFlow(
        AuthenticationFlowSettings settings, AccountStoreBase accountStore, SingularSsoTokenStoreBase ssoTokenStore, AuthenticationFlowTrackingBase tracking,
        IdentityServiceBase identityService, MessagingServiceBase messagingService, ServiceClientBase serviceClient, IList<LoginChannelBase> loginChannels)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(accountStore, "accountStore");
        checks.NotNull(ssoTokenStore, "ssoTokenStore");
        checks.NotNull(tracking, "tracking");
        checks.NotNull(identityService, "identityService");
        checks.NotNull(messagingService, "messagingService");
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(loginChannels, "loginChannels");
        // On a failed check the object stays without services and without event subscriptions.
        if (!checks.IsSuccessful) return;

        this.settings = settings;
        this.accountStore = accountStore;
        this.ssoTokenStore = ssoTokenStore;
        this.tracking = tracking;
        this.identityService = identityService;
        this.messagingService = messagingService;
        this.serviceClient = serviceClient;

        // The list and the dictionary are built from the same wrapped channels, so a login is
        // tracked whichever way the channel was found.
        LoginChannelBase[] tracked = [.. loginChannels.Select(channel => new LoginChannelTracked(channel, tracking))];
        this.loginChannels = tracked.AsReadOnly();
        // ToDictionary throws on a duplicate key, so there can be at most one channel per
        // authentication method.
        loginChannelsByAuthMethod = tracked.ToDictionary(static channel => channel.AuthenticationMethod).AsReadOnly();
        // Subscribed last, because the handlers use the fields set above, and an exception before
        // this point leaves no handler behind.
        serviceClient.SessionExpired += OnSessionExpired;
        serviceClient.AccountDeleted += OnAccountDeleted;
    }

    public override ReadOnlyCollection<LoginChannelBase> LoginChannels => new(loginChannels);

    public override AccountDetails? Account => accountDetails;

    /// <summary>
    /// Makes an account current without testing whether the store can be opened. UseAccount does
    /// that first, and other callers have to see to it themselves.
    /// </summary>
    public void SaveAndSetSession(AccountDetails accountDetails)
    {
        this.accountDetails = accountDetails;
        accountStore.Save(accountDetails);
        // Saved only if the account has both a user account and a token. Signing in to an
        // anonymous account therefore leaves an earlier SSO token in place, where a later
        // frictionless login can find it.
        if (accountDetails is { UserAccount: { } user, SsoToken: { } token }) ssoTokenStore.Save(new(user, token));
        serviceClient.SetSession(AuthenticationFlowUtils.ToUserSession(accountDetails));
    }

    // ---- Stored accounts ----

    public override Task<LoginResult> Login(bool frictionlessRecover)
    {
        Log<AuthenticationFlow>.Trace("logging in default flow");
        if (isDisposed) return Failed(LoginError.Preconditions);
        // LoginLast has three outcomes. A last used account is signed in, an empty list of
        // accounts runs this function, and anything else, such as a null list, gives the Locked
        // failure. Creating an account in that last case could leave the player with a new account
        // while the old one is merely unreadable.
        return LoginLast(() => LoginNew(frictionlessRecover));
    }

    public override Task<LoginResult> LoginExisting()
    {
        Log<AuthenticationFlow>.Trace("logging in existing flow");
        if (isDisposed) return Failed(LoginError.Preconditions);
        // Shares LoginLast with the default flow but never creates an account: an empty store ends
        // in NoLoginAvailable.
        return LoginLast(static () => Failed(LoginError.NoLoginAvailable));
    }

    /// <summary>Signs in with the last used account. Calls <paramref name="loginOther"/> only if it is certain that no account is stored.</summary>
    Task<LoginResult> LoginLast(Func<Task<LoginResult>> loginOther) =>
        accountStore.GetLastUsedAccount() is { } account ? Login(account)
        : accountStore.GetAccounts() is { Count: 0 } ? loginOther()
        : Task.FromResult(Locked());

    public override Task<LoginResult> Login(AccountDetails accountToLogin)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(accountToLogin, "accountToLogin");
        checks.False(isDisposed, "isDisposed");
        // LoginAccount has no checks of its own, so a disposed flow or a null account must be
        // stopped here.
        return checks.IsSuccessful ? LoginAccount(accountToLogin) : Failed(LoginError.Preconditions);
    }

    /// <summary>Signs in with a stored account by requesting a new token.</summary>
    /// <param name="isRenewal">Whether the token is renewed in the background. The response is then ignored if another account has signed in meanwhile.</param>
    async Task<LoginResult> LoginAccount(AccountDetails account, SecurityLoginCredentials? securityLoginCredentials = null, bool isRenewal = false)
    {
        Log<AuthenticationFlow>.Trace("found previous account {0}, refresh token", account.GameAccount?.PlayerId);
        tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Refresh, TrackPromptAction.Submit);
        // Apart from the install's credentials, the last token, the SSO token and the proof are
        // sent if present. Verify uses the proof parameter for a mailed code as well.
        var answer = await identityService.RefreshToken(
            account.InstallCredentials, account.QisToken?.Token ?? "", securityLoginCredentials, account.SsoToken?.Token, settings.CustomAttributes);

        // Must stand before any use of the answer. Suppose A is being renewed and B signs in:
        // accountDetails is then B, and without this test A's answer would overwrite B or, on
        // NotFound, report A as lost. A sign-out in the meantime also ends here, as accountDetails
        // is then null.
        if (isRenewal && !ReferenceEquals(account, accountDetails)) return Fail(LoginError.Unknown, null, "Another account has signed in meanwhile.");
        if (answer.IsSuccessful)
        {
            Log<AuthenticationFlow>.Trace("token refreshed: {0}", answer.SuccessValue);
            tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Refresh, TrackPromptAction.Success);
            return UseAccount(AccountDetails.From(answer.SuccessValue, account));
        }

        var error = answer.ErrorInfo;
        switch (error.Error.Category)
        {
            case IdentityServiceErrorCategory.SecurityChallenge:
                tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Refresh, TrackPromptAction.Cancel);
                var proof = await this.AnswerChallenge(error.Error);
                // isRenewal is passed on, because answering a challenge takes time and the account
                // may change during it. The retry then tests the reference again.
                return proof.IsSuccessful
                    ? await LoginAccount(account, proof.SuccessValue, isRenewal)
                    : LoginResult.Error(proof.ErrorInfo.Error, "Create account failed because of security challenge", proof.ErrorInfo);

            case IdentityServiceErrorCategory.NoConnection:
                return Fail(LoginError.NoConnection, null, "Token issue failed - no Internet connection.", error);

            // NotFound and LoginEnded are final: the stored account cannot be used again, so it is
            // removed and the game is told. The other errors leave it stored for another attempt.
            case IdentityServiceErrorCategory.NotFound:
                return RemoveLostAccount(LoginError.AccountNotFound, "Token issue failed - account not found");

            case IdentityServiceErrorCategory.LoginEnded:
                return RemoveLostAccount(LoginError.LoginEnded, "Token issue failed - the account was signed out here");

            // The stored account is kept. With a proof present, the same category goes to the
            // default case and is reported as Unknown.
            case IdentityServiceErrorCategory.InvalidAuthToken when securityLoginCredentials is null:   // else the answer to the challenge may be wrong
                return Fail(LoginError.InvalidAuthToken, null, "Token issue failed - the service does not accept the install's secret", error);

            default:
                Log<AuthenticationFlow>.Trace("token issue failed: {0}", error.Error);
                tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Refresh, TrackPromptAction.Fail, error.Error.Category.ToString());
                return Fail(LoginError.Unknown, null, "Token issue failed.", error);
        }

        // Raises the event in addition to returning the failure, because in a background renewal
        // nobody looks at the result.
        LoginResult RemoveLostAccount(LoginError reason, string message)
        {
            RemoveAccountCredentials(account);
            RaiseLoginLost(account, reason);
            return Fail(reason, null, message, error);
        }
    }

    /// <summary>Requests a new token for the current account, so that the game can continue.</summary>
    void OnSessionExpired(object? sender, EventArgs args) => UpdateAccount();

    /// <remarks>Also renews the token. Calls that overlap share one request.</remarks>
    public override Task UpdateAccount() => renewal.IsCompleted ? renewal = Renew() : renewal;

    async Task Renew()
    {
        // Leaving early still gives a completed task, so UpdateAccount can be called at any time,
        // even when signed out.
        if (isDisposed || impersonating || accountDetails is not { } account) return;
        // The outcome is not passed to the callers of UpdateAccount: a failed result is marked as
        // handled, and exceptions are logged. The shared task therefore does not fail for everyone
        // who awaits it.
        try { (await LoginAccount(account, isRenewal: true)).PreventUncheckedError(); }
        catch (OperationCanceledException) { Log<AuthenticationFlow>.Info("The session is not renewed: the player cancelled."); }
        catch (Exception e) { Log<AuthenticationFlow>.Error(e, "The session could not be renewed."); }
    }

    /// <summary>Removes the current account when any service reports that it no longer exists.</summary>
    void OnAccountDeleted(object? sender, EventArgs args)
    {
        // An impersonated account is left alone here, since its deletion says nothing about the
        // accounts stored on this install.
        if (isDisposed || impersonating || accountDetails is not { } account) return;

        // The account is taken from the local variable, so the event still names it after the
        // removal has cleared the field.
        RemoveAccountCredentials(account);
        RaiseLoginLost(account, LoginError.AccountNotFound);
    }

    // ---- New players ----

    public override Task<LoginResult> LoginNew(bool frictionlessRecover)
    {
        if (isDisposed) return Failed(LoginError.Preconditions);
        // Both the caller's wish and the game's callback are needed. Without a callback nobody
        // could choose between the found account and a new one, so an anonymous account is
        // created.
        if (frictionlessRecover && settings.HandleFrictionlessRecovery is { } choose)
        {
            Log<AuthenticationFlow>.Trace("attempting frictionless authentication");
            return FrictionlessAuthentication(choose);
        }
        Log<AuthenticationFlow>.Trace("creating new");
        return CreateNewAccount(null);
    }

    /// <summary>Looks for credentials that need no input from the player. If there are any, the game chooses between their account and a new one.</summary>
    async Task<LoginResult> FrictionlessAuthentication(Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>> choose)
    {
        // The stored SSO token is tried first, as it needs no login channel.
        var found = settings.DisableSso ? null : await FrictionlessSsoLogin();
        // The right side of ??= runs only while found is null. If SSO and the first channel give
        // nothing and the second gives a login, the third is not called. The order of the channels
        // is thus their priority.
        foreach (var channel in loginChannels.Where(static channel => channel.SupportsFrictionless)) found ??= await FrictionlessLogin(channel);
        if (found is null)
        {
            Log<AuthenticationFlow>.Trace("failed at frictionless login, creating new");
            return await CreateNewAccount(null);
        }

        Log<AuthenticationFlow>.Trace("frictionless login successful, prompting game for option to recover");
        tracking.FlowStep(found.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.View);
        switch (await choose(new(found.Type)))
        {
            case FrictionlessRecoveryChoice.RecoverOrCreateAttached:
                Log<AuthenticationFlow>.Trace("game requested account recover");
                tracking.FlowStep(found.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Success);
                // Passing true covers a found login that has no account yet: one is then created
                // with the login attached.
                return await CreateOrRecoverAccount(found, true);

            case FrictionlessRecoveryChoice.Cancel:
                Log<AuthenticationFlow>.Trace("game denied account recover, creating new");
                tracking.FlowStep(found.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Cancel);
                return await CreateNewAccount(found, null);

            // A value outside the enum is refused. Nothing is recovered or created, so the current
            // account stays as it was.
            case var choice:
                Log<AuthenticationFlow>.Trace("unknown FrictionlessRecoveryChoice enum: {0}.", choice);
                tracking.FlowStep(found.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Fail, $"Unknown: {choice}");
                return Fail(LoginError.Unknown, found, $"Unknown FrictionlessRecoveryChoice enum: {choice}.");
        }
    }

    async Task<LoginCredentials?> FrictionlessSsoLogin()
    {
        // An entry without a token counts as no login, and the service is not called.
        if (ssoTokenStore.Get() is not { SsoToken: { } token } stored) return null;

        tracking.FlowStep(AuthenticationMethod.QuarroSso, TrackFlowState.ConnectFrictionless, TrackPromptAction.Submit);
        tracking.FlowStep(AuthenticationMethod.QuarroSso, TrackFlowState.ConnectFrictionless, TrackPromptAction.Success);
        var login = new LoginCredentials(AuthenticationMethod.QuarroSso, stored.UserAccount?.Id.ToString(), token.Token);
        try
        {
            var exists = await identityService.UserAccountExists(login);
            // Gives true only if the call succeeded and the account exists. The two lines below
            // tell the other cases apart, for the log only.
            if (exists.GetValueOrDefaultOnError()) return login;

            if (exists.IsSuccessful) Log<AuthenticationFlow>.Error("login {0} failed frictionless login: SsoToken does not have user account", login.Type);
            else Log<AuthenticationFlow>.Info("login {0} failed frictionless login: {1}", login.Type, exists.ErrorValue);
        }
        catch (OperationCanceledException) { Log<AuthenticationFlow>.Info("login {0} canceled frictionless login", login.Type); }
        catch (Exception e) { Log<AuthenticationFlow>.Error(e, "login {0} failed frictionless login", login.Type); }
        // Failures and exceptions end in null, so that the caller goes on with the login channels
        // and the player can still start a new game.
        return null;
    }

    static async Task<LoginCredentials?> FrictionlessLogin(LoginChannelBase channel)
    {
        // A channel that throws must not end the search. It counts as one without a login, and the
        // next channel is tried.
        try
        {
            var login = await channel.LoginFrictionless();
            if (login.IsSuccessful) return login.SuccessValue;

            Log<AuthenticationFlow>.Info("login {0} failed or canceled frictionless login: {1}", channel.AuthenticationMethod, login.ErrorValue.LoginChannelFailure);
        }
        catch (OperationCanceledException) { Log<AuthenticationFlow>.Info("login {0} canceled frictionless login", channel.AuthenticationMethod); }
        catch (Exception e) { Log<AuthenticationFlow>.Error(e, "login {0} failed frictionless login", channel.AuthenticationMethod); }
        return null;
    }

    /// <summary>Creates an anonymous account.</summary>
    async Task<LoginResult> CreateNewAccount(SecurityLoginCredentials? securityLoginCredentials)
    {
        tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Create, TrackPromptAction.Submit);
        // The null login is what makes the account anonymous. Advertisement identifiers and custom
        // attributes are sent as for other accounts.
        var answer = await identityService.Create(
            null, anonymousLocale, null, AuthenticationFlowUtils.GetAdvertisementIdentitifers(), securityLoginCredentials, settings.CustomAttributes);
        if (answer.IsSuccessful)
        {
            Log<AuthenticationFlow>.Info("account created: {0}", answer.SuccessValue);
            tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Create, TrackPromptAction.Success);
            return UseAccount(AccountDetails.From(answer.SuccessValue, null));
        }

        var error = answer.ErrorInfo;
        switch (error.Error.Category)
        {
            case IdentityServiceErrorCategory.SecurityChallenge:
                tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Create, TrackPromptAction.Cancel);
                var proof = await this.AnswerChallenge(error.Error);
                // Tries again with the proof, and goes on doing so for as long as the service
                // answers with a new challenge that the player solves.
                if (proof.IsSuccessful) return await CreateNewAccount(proof.SuccessValue);

                // The challenge was not solved, so the attempt is over and Fail follows the Cancel
                // tracked above.
                tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Create, TrackPromptAction.Fail, proof.ErrorInfo.Error.LoginError.ToString());
                return LoginResult.Error(proof.ErrorInfo.Error, "Create account failed because of security challenge", proof.ErrorInfo);

            case IdentityServiceErrorCategory.NoConnection:
                return Fail(LoginError.NoConnection, null, "Create account failed - no Internet connection.", error);

            case IdentityServiceErrorCategory.InvalidEmailAddress:
                return Fail(LoginError.InvalidEmailAddress, null, "Create account failed - invalid email address.", error);

            default:
                tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Create, TrackPromptAction.Fail, error.Error.Category.ToString());
                return Fail(LoginError.Unknown, null, "Create account failed.", error);
        }
    }

    // ---- Logins that the player chooses ----

    public override async Task<LoginResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound)
    {
        Log<AuthenticationFlow>.Trace("logging into account account for uth method: {0}, create if not found: {1}", authMethod, createGameAccountIfNotFound);
        if (isDisposed) return Fail(LoginError.Preconditions);
        // Email logins need a prompt and have no login channel here, so they must branch off
        // before the lookup by channel.
        if (authMethod.IsEmail()) return await LoginByEmail(authMethod, createGameAccountIfNotFound);
        // The stored token can only recover: false is passed whatever the caller asked for, so a
        // token without an account gives an error and not a new account.
        if (authMethod is AuthenticationMethod.QuarroSso)
            return ssoTokenStore.Get() is { SsoToken: { } token } ? await Login(token, false) : Fail(LoginError.NoLoginAvailable);

        var login = await LoginThroughChannel(authMethod);
        // A login that failed in the channel is returned as it is, without a request to the
        // identity service.
        return login.IsSuccessful ? await CreateOrRecoverAccount(login.SuccessValue, createGameAccountIfNotFound) : LoginResult.Error(login.ErrorInfo);
    }

    public override Task<LoginResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound)
    {
        Log<AuthenticationFlow>.Trace("logging in user account via sso token");
        var checks = new MultiPreconditions();
        checks.False(isDisposed, "isDisposed");
        checks.NotNull(ssoToken, "ssoToken");
        // The token is read only after the checks have passed, so a null ssoToken gives
        // Preconditions and not an exception. The login needs no identifier, because the token
        // itself says whose it is.
        return checks.IsSuccessful
            ? CreateOrRecoverAccount(new(AuthenticationMethod.QuarroSso, null, ssoToken.Token), createGameAccountIfNotFound)
            : Failed(LoginError.Preconditions);
    }

    public override Task<LoginResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound)
    {
        Log<AuthenticationFlow>.Trace("logging in user account via login credentials");
        var checks = new MultiPreconditions();
        checks.False(isDisposed, "isDisposed");
        checks.NotNull(loginCredentials, "loginCredentials");
        // The caller's login is used as it is, with no prompt to watch, so the account is adopted
        // whenever the answer arrives.
        return checks.IsSuccessful ? CreateOrRecoverAccount(loginCredentials, createGameAccountIfNotFound) : Failed(LoginError.Preconditions);
    }

    async Task<LoginResult> LoginByEmail(AuthenticationMethod authMethod, bool createGameAccountIfNotFound)
    {
        // Declared before it is assigned, because the function passed to the constructor refers to
        // the prompt itself. That function may run only after the assignment, or it would read
        // null.
        QuarroAccountLoginFlow prompt = null!;
        // CompletionTask is handed down so that IsClosed can see whether the player closed the
        // prompt before the service answered.
        prompt = new(authMethod, tracking, false, async login =>
            (await CreateOrRecoverAccount(login, createGameAccountIfNotFound, prompt.CompletionTask)).MapError(Either<AttachConflict, LoginErrorInfo>.Right));
        settings.AuthFlowCallbacks.OnPromptUserAccountLogin(prompt);
        // The prompt type is shared with UpdateEmail and so reports an Either. No attaching
        // happens here, which is why WithoutConflict can reduce it to a plain login error.
        return (await prompt.CompletionTask).MapError(WithoutConflict);
    }

    async Task<Result<LoginCredentials, LoginErrorInfo>> LoginThroughChannel(AuthenticationMethod authMethod)
    {
        // Only channels given to the constructor can be used. For any other method no player input
        // is requested.
        if (!loginChannelsByAuthMethod.TryGetValue(authMethod, out var channel))
            return Result<LoginCredentials, LoginErrorInfo>.Error(new LoginErrorInfo(LoginError.ChannelNotConfigured));

        var login = await channel.Login();
        if (login.IsSuccessful) return Result<LoginCredentials, LoginErrorInfo>.Success(login.SuccessValue);

        var error = login.ErrorInfo;
        // Cancelling and missing support are expected outcomes and carry no inner error. For other
        // failures the channel's error is attached, so its cause is not lost.
        return error.Error.LoginChannelFailure switch
        {
            LoginChannelFailure.Canceled => Failure(LoginError.SecuringCanceledLogin, $"login {authMethod} canceled login"),
            LoginChannelFailure.NotSupported => Failure(LoginError.ChannelNotSupported, $"login {authMethod} not supported"),
            _ => Failure(LoginError.ChannelFailedLogin, $"login {authMethod} failed to login", error),
        };

        // Keeps the login that the channel reported with its error, so the caller can still see
        // which one was involved.
        Result<LoginCredentials, LoginErrorInfo> Failure(LoginError reason, string message, ErrorInfo? inner = null) =>
            Result<LoginCredentials, LoginErrorInfo>.Error(new LoginErrorInfo(reason, error.Error.LoginCredentials), message, inner);
    }

    protected override void Dispose(bool disposing)
    {
        // A second call does nothing. The flag is set before the handlers are removed, so an event
        // that still arrives finds the flow disposed and is ignored.
        if (isDisposed || !disposing) return;
        isDisposed = true;
        // Null if the constructor stopped at its checks, in which case there is nothing to
        // unsubscribe.
        if (serviceClient is null) return;
        serviceClient.SessionExpired -= OnSessionExpired;
        serviceClient.AccountDeleted -= OnAccountDeleted;
    }

    /// <summary>Stores an account and makes it the current one. Fails while the stored accounts are locked.</summary>
    LoginResult UseAccount(AccountDetails account)
    {
        // Null means locked, while an empty list is fine. The test comes before SaveAndSetSession,
        // so a locked store leaves the current account and session untouched although the service
        // has already answered.
        if (accountStore.GetAccounts() is null) return Locked();   // the account could not be saved

        SaveAndSetSession(account);
        return LoginResult.Success(account);
    }

    /// <summary>
    /// A conflict has no counterpart among the login errors and becomes Unknown. A login error
    /// passes through unchanged.
    /// </summary>
    static LoginErrorInfo WithoutConflict(Either<AttachConflict, LoginErrorInfo> error) => error.Match(static _ => new(LoginError.Unknown), static login => login);

    /// <summary>
    /// The credentials go into the error, so the caller can tell which login failed. They stay null
    /// where no login was involved.
    /// </summary>
    static LoginResult Fail(LoginError error, LoginCredentials? credentials = null, string? message = null, ErrorInfo? inner = null) =>
        LoginResult.Error(new LoginErrorInfo(error, credentials), message, inner);

    static LoginResult Locked() => Fail(LoginError.Unknown, null, "The stored accounts cannot be opened now.");

    /// <summary>
    /// For methods that return a task without being async, so that a failed check gives a completed
    /// task of the same type.
    /// </summary>
    static Task<LoginResult> Failed(LoginError error) => Task.FromResult(Fail(error));
}
