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
    /// <summary>The session in which services are called for the account's player.</summary>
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

    /// <summary>Whether a text is an address and nothing else: no name, no blanks around it.</summary>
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

    /// <summary>The reason for which a request about an address failed, if players can do something about it; else another one.</summary>
    internal static LoginError ToLoginError(this IdentityServiceErrorCategory error, LoginError otherwise) => error switch
    {
        IdentityServiceErrorCategory.NoConnection => LoginError.NoConnection,
        IdentityServiceErrorCategory.InvalidEmailAddress => LoginError.InvalidEmailAddress,
        IdentityServiceErrorCategory.RequestDenied => LoginError.RequestDenied,
        _ => otherwise,
    };

    /// <summary>Signs out of a channel before a failure is told, so that the next try can be with another login.</summary>
    public static async Task<Result<TSuccess, TError>> EnsureChannelLogoutOnFailure<TSuccess, TError>(Task<Result<TSuccess, TError>> task, LoginChannelBase? channel)
    {
        var result = await task;
        if (!result.PeekSuccessful() && channel is not null) await channel.Logout().Settled();
        return result;
    }

    /// <summary>Waits for the end of a task, whichever it is.</summary>
    internal static ConfiguredTaskAwaitable Settled(this Task task) =>
        task.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);

    /// <summary>Whether players sign in with their address, however they prove that it is theirs.</summary>
    internal static bool IsEmail(this AuthenticationMethod method) =>
        method is AuthenticationMethod.QuarroEmailUnverified or AuthenticationMethod.QuarroEmailAuthCode or AuthenticationMethod.QuarroEmailPassword;

    /// <summary>A login as it may stand in a log: without its secret.</summary>
    internal static string Describe(LoginCredentials? login) => login is null ? "" : $"{login.Type} {login.Identifier}".TrimEnd();

    /// <inheritdoc cref="Describe(LoginCredentials)"/>
    internal static string Describe(SecurityLoginCredentials? login) => login is null ? "" : $"{login.Type} {login.Identifier}".TrimEnd();

    /// <summary>Has the player answer the challenge that came with an error. One that cannot be read cannot be answered.</summary>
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
