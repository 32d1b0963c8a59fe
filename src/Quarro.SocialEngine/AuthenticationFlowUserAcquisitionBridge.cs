/*
 * Stands in for another authentication flow by forwarding each call, property and event
 * subscription to it. The two Attach overloads add a step: when the wrapped flow's task has ended,
 * Report tells the tracker about each attached method and hands back the flow's own result.
 * Logins, and UpdateEmail although it has the same result type, are passed through without a
 * report. The bridge owns the wrapped flow and disposes it, but leaves the tracker to its owner.
 */
using System.Collections.ObjectModel;
using Quarro.Authentication;
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Metrics.UserAcquisition;
using Quarro.Qdk.Services.Identity;
using AttachResult = Quarro.Core.Util.Result<Quarro.Authentication.AccountDetails, Quarro.Core.Util.Either<Quarro.Authentication.AttachConflict, Quarro.Authentication.LoginErrorInfo>>;
using LoginResult = Quarro.Core.Util.Result<Quarro.Authentication.AccountDetails, Quarro.Authentication.LoginErrorInfo>;

namespace Quarro.SocialEngine.Core;

/// <summary>Wraps an authentication flow, and reports to the user acquisition tracker when a player attaches a login to their account.</summary>
public sealed class AuthenticationFlowUserAcquisitionBridge(AuthenticationFlowBase authenticationFlow, UATrackerBase userAcquisitionTracker)
    : AuthenticationFlowBase, IAuthenticationStore
{
    /// <summary>
    /// Set by the first Dispose, so that a repeated call does not dispose the wrapped flow again.
    /// </summary>
    bool isDisposed;

    /// <summary>
    /// Handlers are added to the wrapped flow itself; the bridge keeps no list of its own, so there
    /// is nothing to detach when it is disposed.
    /// </summary>
    public override event EventHandler<LoginLostEventArgs>? LoginLost
    {
        add => authenticationFlow.LoginLost += value;
        remove => authenticationFlow.LoginLost -= value;
    }

    public override ReadOnlyCollection<LoginChannelBase> LoginChannels => authenticationFlow.LoginChannels;
    public override AccountDetails? Account => authenticationFlow.Account;

    public override Task<LoginResult> Login(bool frictionlessRecover) => authenticationFlow.Login(frictionlessRecover);
    public override Task<LoginResult> Login(AccountDetails accountDetails) => authenticationFlow.Login(accountDetails);

    public override Task<LoginResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound) =>
        authenticationFlow.Login(authMethod, createGameAccountIfNotFound);

    public override Task<LoginResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound) => authenticationFlow.Login(ssoToken, createGameAccountIfNotFound);

    public override Task<LoginResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound) =>
        authenticationFlow.Login(loginCredentials, createGameAccountIfNotFound);

    public override Task<LoginResult> LoginNew(bool frictionlessRecover) => authenticationFlow.LoginNew(frictionlessRecover);
    public override Task<LoginResult> LoginExisting() => authenticationFlow.LoginExisting();

    public override Task<AttachResult> Attach(AuthenticationMethod authMethod) =>
        authenticationFlow.Attach(authMethod).CallbackOrForwardErrors(ended => Report(ended.Result, [authMethod]));

    /// <summary>
    /// A token can carry several authentication methods, and each of them is reported as a
    /// registration of its own; null contexts report none.
    /// </summary>
    public override Task<AttachResult> Attach(SsoToken ssoToken) =>
        authenticationFlow.Attach(ssoToken).CallbackOrForwardErrors(ended => Report(ended.Result, ssoToken.AuthenticationContexts));

    public override Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated) => authenticationFlow.Impersonate(impersonated);
    public override Task UpdateAccount() => authenticationFlow.UpdateAccount();
    public override Task<AttachResult> UpdateEmail() => authenticationFlow.UpdateEmail();
    public override Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount() => authenticationFlow.VerifyAccount();
    public override Task<Result<LogoutError>> Logout() => authenticationFlow.Logout();

    /// <summary>
    /// The wrapped flow must implement IAuthenticationStore as well, otherwise the cast throws.
    /// </summary>
    public void SaveAndSetSession(AccountDetails accountDetails) => ((IAuthenticationStore)authenticationFlow).SaveAndSetSession(accountDetails);

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        isDisposed = true;
        authenticationFlow.Dispose();
    }

    /// <summary>Reports a login that was attached. A failure of the report is logged and does not change the result.</summary>
    AttachResult Report(AttachResult attached, IEnumerable<AuthenticationMethod>? methods)
    {
        // A failed or conflicting attach registers nothing, so it goes back to the caller without
        // a report.
        if (!attached.PeekSuccessful()) return attached;
        try
        {
            // An exception ends the loop: if the second of three methods throws, the first has
            // been reported, the third is not, and the caller still gets the successful result.
            foreach (var method in methods ?? []) userAcquisitionTracker.OnRegistration(method.ToSnid());
        }
        catch (Exception e) { Log<AuthenticationFlowUserAcquisitionBridge>.Error(e, "A registration could not be reported."); }
        return attached;
    }
}
