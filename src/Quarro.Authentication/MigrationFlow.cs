/*
 * Moves an account between two account systems through requests to the identity service. Migrate
 * and RecoverAndMigrate check their arguments and then give Move a function that sends their
 * request. Move calls it again after each answered security challenge, and stores the account on
 * success. RollbackQISToDraft5 goes the other way with a single request and handles no challenges.
 * Failures that the service reports are returned as results that keep the service's error as the
 * inner one.
 */
using System.Collections.ObjectModel;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Moves accounts from the maker's older account system to this one, or back.</summary>
public abstract class MigrationFlowBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract Task<LoginResult> Migrate(LoginCredentials loginCredentials, ReadOnlyCollection<LoginCredentials> externalLogins, bool partialFacebookMigrationEnabled);

    /// <summary>
    /// Returns the older system's account on success. The password may be null and is passed on
    /// without a check.
    /// </summary>
    public abstract Task<Result<Draft5Account, LoginErrorInfo>> RollbackQISToDraft5(string qisToken, string? password);

    public abstract Task<LoginResult> RecoverAndMigrate(LoginCredentials loginCredentials);

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
public sealed class MigrationFlow : MigrationFlowBase
{
    readonly AuthenticationFlowSettings settings = null!;
    readonly IdentityServiceBase identityService = null!;
    readonly ISecurityChallengeResolver securityChallengeResolver = null!;
    readonly IAuthenticationStore authenticationStore = null!;
    /// <summary>
    /// Set by Dispose and never cleared. CanUse reads it when an operation starts, so a request
    /// that is already running is not stopped.
    /// </summary>
    bool isDisposed;

    public MigrationFlow(
        AuthenticationFlowSettings settings, IdentityServiceBase identityService, ISecurityChallengeResolver securityChallengeResolver, IAuthenticationStore authenticationStore)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(identityService, "identityService");
        checks.NotNull(securityChallengeResolver, "securityChallengeResolver");
        checks.NotNull(authenticationStore, "authenticationStore");
        if (!checks.IsSuccessful) return;

        (this.settings, this.identityService) = (settings, identityService);
        (this.securityChallengeResolver, this.authenticationStore) = (securityChallengeResolver, authenticationStore);
    }

    public override Task<LoginResult> Migrate(LoginCredentials loginCredentials, ReadOnlyCollection<LoginCredentials> externalLogins, bool partialFacebookMigrationEnabled)
    {
        // The method is not async, so the refusal has to be wrapped in a completed task.
        if (!CanUse(loginCredentials, "loginCredentials")) return Task.FromResult(Fail(LoginError.Preconditions));

        // The replacement of null by an empty list serves only this log line; the service receives
        // externalLogins as it was passed.
        Log<MigrationFlow>.Trace("MigrateToQIS loginCredentials={0} external_logins={1} partial_facebook_migration_enabled={2}",
            AuthenticationFlowUtils.Describe(loginCredentials),
            string.Join(", ", (externalLogins ?? ReadOnlyCollection<LoginCredentials>.Empty).Select(AuthenticationFlowUtils.Describe)), partialFacebookMigrationEnabled);
        // The lambda builds a new request on each call, with the proof it is given. That lets Move
        // repeat the request without knowing which service method is behind it.
        return Move(new("MigrateToQIS", "MigrateToQIS", "Migrate to QIS", "Account Migrated: {0}"), knowsExternalTokens: true, proof => identityService.Migrate(
            loginCredentials, settings.Locale, externalLogins, partialFacebookMigrationEnabled, proof, settings.CustomAttributes));
    }

    public override Task<LoginResult> RecoverAndMigrate(LoginCredentials loginCredentials)
    {
        if (!CanUse(loginCredentials, "loginCredentials")) return Task.FromResult(Fail(LoginError.Preconditions));

        Log<MigrationFlow>.Trace("RecoverAndMigrateToQIS loginCredentials={0}", AuthenticationFlowUtils.Describe(loginCredentials));
        // This request carries no external logins, so an InvalidExtToken answer gets no error of
        // its own and ends as Unknown.
        return Move(new("RecoverAndMigrateToQIS", "RecoverAndMigrateToQis", "Recover and Migrate to QIS", "Account Recovered and Migrated: {0}"), knowsExternalTokens: false, proof =>
            identityService.RecoverAndMigrate(loginCredentials, settings.Locale, proof, settings.CustomAttributes));
    }

    public override async Task<Result<Draft5Account, LoginErrorInfo>> RollbackQISToDraft5(string qisToken, string? password)
    {
        if (!CanUse(qisToken, "qisToken")) return Result<Draft5Account, LoginErrorInfo>.Error(new LoginErrorInfo(LoginError.Preconditions));

        // Sent only once: a security challenge is treated like other errors here. The method does
        // not touch authenticationStore, whatever the answer.
        var answer = await identityService.RollbackQISToDraft5(qisToken, password);
        if (answer.IsSuccessful) return Result<Draft5Account, LoginErrorInfo>.Success(answer.SuccessValue);

        // Only a missing connection is told apart, so that the caller can react to it. Other
        // categories become Unknown, with the details in the inner error.
        var isOffline = answer.ErrorValue.Category is IdentityServiceErrorCategory.NoConnection;
        Log<MigrationFlow>.Trace(isOffline ? "Rollback Connection Error" : "Rollback Error");
        return Result<Draft5Account, LoginErrorInfo>.Error(new LoginErrorInfo(isOffline ? LoginError.NoConnection : LoginError.Unknown),
            isOffline ? "Rollback - no Internet connection." : "Rollback Failed", answer.ErrorInfo);
    }

    /// <summary>
    /// Only sets the flag, and leaves the services that were passed in undisposed. Dispose(false)
    /// changes nothing, and a second Dispose has no further effect.
    /// </summary>
    protected override void Dispose(bool disposing) => isDisposed |= disposing;

    /// <summary>Requests a migration, repeats the request after each answered security challenge, and signs in with the migrated account.</summary>
    async Task<LoginResult> Move(Wording wording, bool knowsExternalTokens, Func<SecurityLoginCredentials?, Task<Result<AccountCreated, IdentityServiceError>>> ask)
    {
        // Null for the first request, as no challenge has been answered yet. With one challenge,
        // ask runs twice: first with null, then with the resolver's answer.
        SecurityLoginCredentials? proof = null;
        // Has no limit of its own. It ends when the service accepts, when it reports an error
        // other than a challenge, or when the resolver fails.
        while (true)
        {
            var answer = await ask(proof);
            if (answer.IsSuccessful)
            {
                Log<MigrationFlow>.Trace(wording.Done, answer.SuccessValue.GameAccount);
                var account = AccountDetails.From(answer.SuccessValue, null);
                // Runs before the method returns, so the session is already set when the caller
                // sees the success.
                authenticationStore.SaveAndSetSession(account);
                return LoginResult.Success(account);
            }

            var error = answer.ErrorInfo;
            switch (error.Error.Category)
            {
                case IdentityServiceErrorCategory.SecurityChallenge:
                    Log<MigrationFlow>.Trace(wording.Challenged + " Received Security Challenge");
                    // When the challenge cannot be answered, the resolver's own error is returned,
                    // not the service's, so the caller learns why the answer failed.
                    var resolved = await securityChallengeResolver.AnswerChallenge(error.Error);
                    if (!resolved.IsSuccessful)
                        return LoginResult.Error(resolved.ErrorInfo.Error, "Create account failed because of security challenge", resolved.ErrorInfo);

                    // Replaces an earlier proof, so each request carries only the answer to the
                    // latest challenge. The continue below applies to the loop, not to the switch.
                    proof = resolved.SuccessValue;
                    continue;

                case IdentityServiceErrorCategory.NoConnection:
                    Log<MigrationFlow>.Trace(wording.Operation + " Connection Error");
                    return Fail(LoginError.NoConnection, wording.Name + " failed - no Internet connection.", error);

                // Applies only when the request could carry external tokens. Otherwise the same
                // category falls through to the default case.
                case IdentityServiceErrorCategory.InvalidExtToken when knowsExternalTokens:
                    Log<MigrationFlow>.Trace(wording.Operation + " Invalid External Token Error");
                    return Fail(LoginError.InvalidExtToken, wording.Name + " failed - invalid ext token", error);

                default:
                    Log<MigrationFlow>.Trace(wording.Operation + " Unknown Error");
                    return Fail(LoginError.Unknown, wording.Name + " failed.", error);
            }
        }
    }

    /// <summary>
    /// The texts for one kind of migration: its name in log lines, in log lines about security challenges and in error messages, and the log
    /// line for a success.
    /// </summary>
    readonly record struct Wording(string Operation, string Challenged, string Name, string Done);

    /// <summary>
    /// Checks both conditions before it answers. It must run before a request is built, because the
    /// lambdas do not check again.
    /// </summary>
    bool CanUse(object? argument, string name)
    {
        var checks = new MultiPreconditions();
        checks.False(isDisposed, "isDisposed");
        checks.NotNull(argument, name);
        return checks.IsSuccessful;
    }

    /// <summary>
    /// Without a message or inner error it serves the refused preconditions; Move passes both.
    /// </summary>
    static LoginResult Fail(LoginError error, string? message = null, ErrorInfo? inner = null) => LoginResult.Error(new LoginErrorInfo(error), message, inner);
}
