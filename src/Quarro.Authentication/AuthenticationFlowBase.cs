using System.Collections.ObjectModel;
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>
/// Signs players in and out, and holds the current account. Failures of services and login channels are returned as results. If a prompt of the game
/// returns a cancelled task, the operation is cancelled, too.
/// </summary>
public abstract class AuthenticationFlowBase : IDisposable
{
    /// <summary>
    /// Raised when the service permanently rejects an account of this install, both at sign-in and when an expired session is renewed during play. The
    /// account has been removed from this install by then.
    /// </summary>
    public virtual event EventHandler<LoginLostEventArgs>? LoginLost;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Signs in with the last used account, or creates a new one.</summary>
    /// <param name="frictionlessRecover">Whether to look for credentials that need no input, and to offer their account instead of a new one.</param>
    public abstract Task<LoginResult> Login(bool frictionlessRecover);

    /// <summary>Signs in with an account that is stored on this install.</summary>
    public abstract Task<LoginResult> Login(AccountDetails accountDetails);

    /// <summary>Asks the player for a login of the given kind, and signs in with it.</summary>
    public abstract Task<LoginResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound);

    public abstract Task<LoginResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound);

    public abstract Task<LoginResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound);

    /// <summary>Creates a new account, even if others are stored.</summary>
    /// <param name="frictionlessRecover"><inheritdoc cref="Login(bool)" path="/param[@name='frictionlessRecover']"/></param>
    public abstract Task<LoginResult> LoginNew(bool frictionlessRecover);

    /// <summary>Signs in with the last used account. Fails when there is none.</summary>
    public abstract Task<LoginResult> LoginExisting();

    /// <summary>Asks the player for a login of the given kind, and attaches it to the current account.</summary>
    public abstract Task<AttachResult> Attach(AuthenticationMethod authMethod);

    public abstract Task<AttachResult> Attach(SsoToken ssoToken);

    /// <summary>Signs in as another player until the next logout. The account is not stored.</summary>
    public abstract Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated);

    /// <summary>
    /// Reloads the current account from the service, because its address may have been changed on another install, or by a request whose response was
    /// lost. A failure changes nothing.
    /// </summary>
    public virtual Task UpdateAccount() => Task.CompletedTask;

    /// <summary>Asks the player for a new email address, and changes it.</summary>
    public abstract Task<AttachResult> UpdateEmail();

    /// <summary>Lets the player verify their email address with a mailed code or link.</summary>
    public abstract Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount();

    /// <summary>Signs out, and removes the account from this install.</summary>
    public abstract Task<Result<LogoutError>> Logout();

    public abstract ReadOnlyCollection<LoginChannelBase> LoginChannels { get; }

    /// <summary>The current account; null when nobody is signed in.</summary>
    public abstract AccountDetails? Account { get; }

    protected abstract void Dispose(bool disposing);

    protected void RaiseLoginLost(AccountDetails account, LoginError reason) =>
        LoginLost.SafeInvoke(Log<AuthenticationFlowBase>.Instance, this, new(account, reason));
}

/// <summary>The data about an account that was removed from this install.</summary>
/// <param name="account">The account in its last known state.</param>
/// <param name="reason">
/// <see cref="LoginError.AccountNotFound"/> if the service does not have the account: it was deleted, or a local service has lost its database.
/// <see cref="LoginError.LoginEnded"/> if the account's address was verified on another install, so that the player has to sign in again.
/// </param>
public sealed class LoginLostEventArgs(AccountDetails account, LoginError reason) : EventArgs
{
    public AccountDetails Account { get; } = account;
    public LoginError Reason { get; } = reason;
}

/// <summary>Stores an account that was obtained elsewhere.</summary>
public interface IAuthenticationStore
{
    /// <summary>Stores the account, and uses it for service calls.</summary>
    void SaveAndSetSession(AccountDetails accountDetails);
}

/// <summary>Asks the player to answer a security challenge of the service.</summary>
public interface ISecurityChallengeResolver
{
    Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(SecurityChallengeInfo? securityChallengeInfo, LoginCredentials? loginCredentials);
}
