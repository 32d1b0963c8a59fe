using System.Collections.ObjectModel;
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>
/// Signs the player in, and keeps who it is. Services and channels that fail are told by the result; a prompt that the game cancels as
/// a task cancels the operation.
/// </summary>
public abstract class AuthenticationFlowBase : IDisposable
{
    /// <summary>
    /// Raised when the service refuses this install's account for good, when the game signs in as well as when it renews an expired session
    /// during play. The game has forgotten the login by then, so nobody is signed in.
    /// </summary>
    public virtual event EventHandler<LoginLostEventArgs>? LoginLost;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Signs in whoever played last, else a new player.</summary>
    /// <param name="frictionlessRecover">Whether a new player may turn out to be a known one, by credentials that need no input.</param>
    public abstract Task<LoginResult> Login(bool frictionlessRecover);

    /// <summary>Signs in a player whom this install knows.</summary>
    public abstract Task<LoginResult> Login(AccountDetails accountDetails);

    /// <summary>Asks the player for a login of this kind, and signs in with it.</summary>
    public abstract Task<LoginResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound);

    public abstract Task<LoginResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound);

    public abstract Task<LoginResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound);

    /// <inheritdoc cref="Login(bool)"/>
    public abstract Task<LoginResult> LoginNew(bool frictionlessRecover);

    /// <summary>Signs in whoever played last.</summary>
    public abstract Task<LoginResult> LoginExisting();

    /// <summary>Asks the player for a login of this kind, and adds it to their account.</summary>
    public abstract Task<AttachResult> Attach(AuthenticationMethod authMethod);

    public abstract Task<AttachResult> Attach(SsoToken ssoToken);

    /// <summary>Acts as another player, until the next log-out. Nothing of it is kept.</summary>
    public abstract Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated);

    /// <summary>
    /// Asks the service for the account that is signed in. Its address may have been changed on another install, or by a request whose answer
    /// got lost. A failure changes nothing.
    /// </summary>
    public virtual Task UpdateAccount() => Task.CompletedTask;

    /// <summary>Asks the player for another address.</summary>
    public abstract Task<AttachResult> UpdateEmail();

    /// <summary>Lets the player prove that their address is theirs.</summary>
    public abstract Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount();

    /// <summary>Signs out, and forgets the player on this install.</summary>
    public abstract Task<Result<LogoutError>> Logout();

    public abstract ReadOnlyCollection<LoginChannelBase> LoginChannels { get; }

    /// <summary>Who is signed in; null when nobody is.</summary>
    public abstract AccountDetails? Account { get; }

    protected abstract void Dispose(bool disposing);

    protected void RaiseLoginLost(AccountDetails account, LoginError reason) =>
        LoginLost.SafeInvoke(Log<AuthenticationFlowBase>.Instance, this, new(account, reason));
}

/// <summary>An account that this install has lost.</summary>
/// <param name="account">The account as it was last known.</param>
/// <param name="reason">
/// <see cref="LoginError.AccountNotFound"/> if the service does not have the account: it was deleted, or a local service has lost its database.
/// <see cref="LoginError.LoginEnded"/> if the account belongs to whoever proved its address, so that the player has to sign in.
/// </param>
public sealed class LoginLostEventArgs(AccountDetails account, LoginError reason) : EventArgs
{
    public AccountDetails Account { get; } = account;
    public LoginError Reason { get; } = reason;
}

/// <summary>Keeps an account that another flow has got.</summary>
public interface IAuthenticationStore
{
    /// <summary>Stores the account, and makes it the one for which services are called.</summary>
    void SaveAndSetSession(AccountDetails accountDetails);
}

/// <summary>Lets the player show who they are when the service wants to know.</summary>
public interface ISecurityChallengeResolver
{
    Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(SecurityChallengeInfo? securityChallengeInfo, LoginCredentials? loginCredentials);
}
