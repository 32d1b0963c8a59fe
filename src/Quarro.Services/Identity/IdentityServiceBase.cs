using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>Manages accounts and their logins. The methods do not throw: every failure is in the result.</summary>
public abstract class IdentityServiceBase
{
    /// <summary>Creates a player for this install; an anonymous one if there is no login.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Create(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Signs this install in as the player to whom a login belongs.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Recover(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Adds a login to the signed-in player.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> Attach(
        InstallCredentials? installCredentials, LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Requests a new token for an install, whether the old one is still valid or not.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> RefreshToken(
        InstallCredentials? credentials, string? tokenValue, SecurityLoginCredentials? securityLoginCredentials, string? ssoTokenValue,
        Dictionary<string, string>? customAttributes);

    /// <summary>Requests a token with which support staff can act as a player.</summary>
    public abstract Task<Result<AccountImpersonated, IdentityServiceError>> Impersonate(Pid playerId);

    /// <summary>Sends a code or a link to the email address of the login, and returns which of them it is.</summary>
    public abstract Task<Result<VerificationMethod, IdentityServiceError>> RequestAuthCode(LoginCredentials? loginCredentials, string? locale, AuthContext? authContext);

    /// <summary>Returns the accounts to which a login belongs. The login must include its secret.</summary>
    public abstract Task<Result<AccountInfo, IdentityServiceError>> Info(LoginCredentials? loginCredentials, Dictionary<string, string>? customAttributes);

    public abstract Task<Result<bool, IdentityServiceError>> UserAccountExists(LoginCredentials? loginCredentials);

    /// <summary>Returns the players to whom the logins belong. Logins that are missing in the response are left out.</summary>
    public abstract Task<Result<IReadOnlyDictionary<LoginCredentials, GameAccount?>, IdentityServiceError>> GameAccountsFromLoginCredentials(
        IReadOnlySet<LoginCredentials>? loginCredentials);

    /// <summary>Starts a change of the email address: the service sends a code to the new one.</summary>
    public abstract Task<Result<IdentityServiceError>> UpdateEmail(LoginCredentials? loginCredentials, InstallCredentials? installCredentials);

    /// <summary>Completes a change of the email address with the code from the email.</summary>
    public abstract Task<Result<AccountUpdated, IdentityServiceError>> ConfirmUpdateEmail(
        LoginCredentials? loginCredentials, InstallCredentials? installCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Moves an account from the older account system to this one.</summary>
    public abstract Task<Result<AccountCreated, IdentityServiceError>> Migrate(
        LoginCredentials? loginCredentials, string? locale, IReadOnlyList<LoginCredentials>? externalLogins, bool partialFacebookMigrationEnabled,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);

    /// <summary>Moves an account back to the older account system.</summary>
    public abstract Task<Result<Draft5Account, IdentityServiceError>> RollbackQISToDraft5(string? qisToken, string? password);

    public abstract Task<Result<AccountCreated, IdentityServiceError>> RecoverAndMigrate(
        LoginCredentials? loginCredentials, string? locale, SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes);
}
