using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.GooglePlayGames;

/// <summary>The functions of the Google Play Games SDK that are needed for signing in.</summary>
public abstract class GooglePlayGamesWrapperBase
{
    public abstract bool IsAuthenticated();

    /// <returns>The player's id in Google Play Games.</returns>
    public abstract Task<string> Authenticate(bool silent);

    /// <summary>Returns a one-time code, with which the maker's server can verify the player.</summary>
    public abstract Task<string> GetServerAuthCode();

    public abstract void SignOut();
}

/// <summary>Signs in through Google Play Games.</summary>
public sealed class LoginChannelGooglePlayGames(GooglePlayGamesWrapperBase googlePlayGames, ServiceClientBase serviceClient) : LoginChannelBase
{
    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.GooglePlayGames;
    public override bool SupportsFrictionless => true;
    public override bool IsAuthenticated => googlePlayGames.IsAuthenticated();

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() => ExecuteLogin(silent: false);

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => ExecuteLogin(silent: true);

    public override Task<Result<LoginChannelErrorInfo>> Logout()
    {
        googlePlayGames.SignOut();
        return Task.FromResult(Result<LoginChannelErrorInfo>.Success());
    }

    async Task<Result<LoginCredentials, LoginChannelErrorInfo>> ExecuteLogin(bool silent)
    {
        Log<LoginChannelGooglePlayGames>.Trace("LoginChannelGooglePlayGames.ExecuteLogin: silent:{0}", silent);
        var player = await CodeExchange.Attempt(() => googlePlayGames.Authenticate(silent), null);
        if (!player.IsSuccessful) return Result<LoginCredentials, LoginChannelErrorInfo>.Error(player.ErrorInfo);

        var login = new LoginCredentials(AuthenticationMethod.GooglePlayGames, player.SuccessValue, null);
        var code = await CodeExchange.Attempt(googlePlayGames.GetServerAuthCode, login);
        return code.IsSuccessful
            ? await CodeExchange.Exchange(serviceClient, login, Snid.GoogleGames, code.SuccessValue)
            : Result<LoginCredentials, LoginChannelErrorInfo>.Error(code.ErrorInfo);
    }
}
