using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>Accounts and their logins. Nothing here throws or faults: what goes wrong is in the result.</summary>
public abstract class IdentityServiceBase
{
    /// <summary>Creates a player for this install; without a login, an anonymous one.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Create(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Makes this install one of the player behind a login.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Recover(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Adds a login to the signed-in player.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> Attach(
        InstallCredentials? installCredentials, LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Gets a fresh token for an install, whatever has become of its last one.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> RefreshToken(
        InstallCredentials? credentials, string? tokenValue, SecurityLoginCredentials? securityLoginCredentials, string? ssoTokenValue,
        Dictionary<string, string>? customAttributes);

    /// <summary>Lets somebody who helps players act as one of them.</summary>
    public abstract Task<Result<AccountImpersonated, IdentityServiceError>> Impersonate(Pid playerId);

    /// <summary>Has a code or a link mailed to the login's address.</summary>
    public abstract Task<Result<VerificationMethod, IdentityServiceError>> RequestAuthCode(LoginCredentials? loginCredentials, string? locale, AuthContext? authContext);

    /// <summary>Tells whose a login is; it has to be proven.</summary>
    public abstract Task<Result<AccountInfo, IdentityServiceError>> Info(LoginCredentials? loginCredentials, Dictionary<string, string>? customAttributes);

    public abstract Task<Result<bool, IdentityServiceError>> UserAccountExists(LoginCredentials? loginCredentials);

    /// <summary>The players behind some logins. Logins that the service says nothing of are left out.</summary>
    public abstract Task<Result<IReadOnlyDictionary<LoginCredentials, GameAccount?>, IdentityServiceError>> GameAccountsFromLoginCredentials(
        IReadOnlySet<LoginCredentials>? loginCredentials);

    /// <summary>Begins a change of address: a code goes to the new one.</summary>
    public abstract Task<Result<IdentityServiceError>> UpdateEmail(LoginCredentials? loginCredentials, InstallCredentials? installCredentials);

    /// <summary>Ends a change of address, with the mailed code.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> ConfirmUpdateEmail(
        LoginCredentials? loginCredentials, InstallCredentials? installCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Moves an account of the older system here.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Migrate(
        LoginCredentials? loginCredentials, string? locale, IReadOnlyList<LoginCredentials>? externalLogins, bool partialFacebookMigrationEnabled,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Moves an account back to the older system.</summary>
    public abstract Task<Result<Draft5Account, IdentityServiceError>> RollbackQISToDraft5(string? qisToken, string? password);

    public abstract Task<Result<AccountCreated, IdentityServiceError>> RecoverAndMigrate(
        LoginCredentials? loginCredentials, string? locale, SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);
}
