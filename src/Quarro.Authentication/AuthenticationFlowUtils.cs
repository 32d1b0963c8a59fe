using System.Net.Mail;
using System.Runtime.CompilerServices;
using Quarro.Authentication.Impl;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

public static class AuthenticationFlowUtils
{
    /// <summary>Returns the session for service calls of the account's player.</summary>
    public static ServiceSession ToUserSession(AccountDetails accountDetails)
    {
        var player = accountDetails.GameAccount!.PlayerId;
        var session = new ServiceSession(null, player.ToQid(), Snid.QisGameAccount, new Snuid(player.ToString()), accountDetails.InstallCredentials?.Identifier);
        session.SetPlayerId(player);
        session.SetToken(accountDetails.QisToken?.Token, accountDetails.QisToken?.ExpiresAt ?? default);
        return session;
    }

    public static Dictionary<AdvertisementIdentitifer, string?> GetAdvertisementIdentitifers() => new()
    {
        [AdvertisementIdentitifer.AndroidId] = DeviceInfo.AndroidId,
        [AdvertisementIdentitifer.GoogleAdvertisingId] = DeviceInfo.GoogleAdvertisingId,
    };

    /// <summary>Returns whether a text is only an email address, without a name or blanks around it.</summary>
    public static bool IsValidEmail(string? email) => MailAddress.TryCreate(email, out var address) && address.Address == email;

    public static AuthSecretError ToAuthSecretError(IdentityServiceErrorCategory error) => error switch
    {
        IdentityServiceErrorCategory.AuthMalformed => AuthSecretError.Invalid,
        IdentityServiceErrorCategory.MalformedRequest => AuthSecretError.Invalid,
        IdentityServiceErrorCategory.InvalidAuthCode => AuthSecretError.Invalid,
        IdentityServiceErrorCategory.InvalidAuthToken => AuthSecretError.Expired,
        IdentityServiceErrorCategory.EmailUpdateRequestExpired => AuthSecretError.Expired,
        IdentityServiceErrorCategory.NotFound => AuthSecretError.NotFound,
        IdentityServiceErrorCategory.Inactive => AuthSecretError.Inactive,
        IdentityServiceErrorCategory.ServerInternal => AuthSecretError.ServerInternal,
        IdentityServiceErrorCategory.NoConnection => AuthSecretError.NoConnection,
        IdentityServiceErrorCategory.RequestDenied => AuthSecretError.RequestDenied,
        _ => AuthSecretError.Unknown,
    };

    /// <summary>Returns the login error for a service error that the player can do something about; <paramref name="otherwise"/> for all others.</summary>
    internal static LoginError ToLoginError(this IdentityServiceErrorCategory error, LoginError otherwise) => error switch
    {
        IdentityServiceErrorCategory.NoConnection => LoginError.NoConnection,
        IdentityServiceErrorCategory.InvalidEmailAddress => LoginError.InvalidEmailAddress,
        IdentityServiceErrorCategory.RequestDenied => LoginError.RequestDenied,
        _ => otherwise,
    };

    /// <summary>Waits for a task. If it fails, signs out of the channel, so that the player can use another login at the next attempt.</summary>
    public static async Task<Result<TSuccess, TError>> EnsureChannelLogoutOnFailure<TSuccess, TError>(Task<Result<TSuccess, TError>> task, LoginChannelBase? channel)
    {
        var result = await task;
        if (!result.PeekSuccessful() && channel is not null) await channel.Logout().SuppressThrowing();
        return result;
    }

    /// <summary>Waits for a task without throwing its exception.</summary>
    internal static ConfiguredTaskAwaitable SuppressThrowing(this Task task) =>
        task.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);

    /// <summary>Whether players sign in with an email address in this way, verified or not.</summary>
    internal static bool IsEmail(this AuthenticationMethod method) =>
        method is AuthenticationMethod.QuarroEmailUnverified or AuthenticationMethod.QuarroEmailAuthCode or AuthenticationMethod.QuarroEmailPassword;

    /// <summary>Returns a login as text for the log, without its secret.</summary>
    internal static string Describe(LoginCredentials? login) => login is null ? "" : $"{login.Type} {login.Identifier}".TrimEnd();

    /// <inheritdoc cref="Describe(LoginCredentials)"/>
    internal static string Describe(SecurityLoginCredentials? login) => login is null ? "" : $"{login.Type} {login.Identifier}".TrimEnd();

    /// <summary>Asks the player to answer the security challenge that came with an error. If the challenge cannot be read, the resolver receives null.</summary>
    internal static Task<Result<SecurityLoginCredentials, LoginErrorInfo>> AnswerChallenge(
        this ISecurityChallengeResolver resolver, IdentityServiceError error, LoginCredentials? credentials = null)
    {
        SecurityChallengeInfo? challenge = null;
        try
        {
            if (!string.IsNullOrEmpty(error.Detail)) challenge = SecurityChallengeInfo.ParseUnwrapping(new JsonReader(error.Detail, 0));
        }
        catch (Exception e) { Log<AuthenticationFlow>.Error("A security challenge cannot be read: {0}", e.GetType().Name); }

        return resolver.ResolveSecurityChallenge(challenge, credentials);
    }
}
