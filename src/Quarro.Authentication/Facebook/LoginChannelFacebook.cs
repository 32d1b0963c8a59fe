using Quarro.Authentication.Impl;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.Facebook;

public sealed class LoginChannelFacebookSettings
{
    public static readonly IReadOnlyList<string> DefaultPermissions = ["email"];

    /// <param name="permissions">The permissions to request; null for <see cref="DefaultPermissions"/>.</param>
    public LoginChannelFacebookSettings(string fbAppId, IReadOnlyList<string>? permissions, FacebookWrapperBase? facebookWrapper)
    {
        if (Preconditions.NotNullOrEmpty(fbAppId, "fbAppId")) (FacebookAppId, FacebookPermissions, FacebookWrapper) = (fbAppId, permissions ?? DefaultPermissions, facebookWrapper);
        else Log<LoginChannelFacebookSettings>.Trace("Facebook AppId cannot be null");
    }

    public string? FacebookAppId { get; }
    public IReadOnlyList<string>? FacebookPermissions { get; }
    public FacebookWrapperBase? FacebookWrapper { get; }
}

/// <summary>Signs in through Facebook.</summary>
public sealed class LoginChannelFacebook : LoginChannelBase
{
    const int maxLogoutChecks = 10;
    static readonly LoginCredentials nobody = new(AuthenticationMethod.Facebook, null, null);

    readonly FacebookWrapperBase facebook = null!;
    readonly LoginChannelFacebookSettings settings = null!;

    public LoginChannelFacebook(FacebookWrapperBase facebook, LoginChannelFacebookSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(facebook, "facebook");
        checks.NotNull(settings, "settings");
        if (checks.IsSuccessful) (this.facebook, this.settings) = (facebook, settings);
        else Log<LoginChannelFacebook>.Trace("Facebook wrapper and settings cannot be null");
    }

    internal TimeSpan LogoutCheckInterval { get; init; } = TimeSpan.FromMilliseconds(100);

    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.Facebook;
    public override bool SupportsFrictionless => true;
    public override bool IsAuthenticated => facebook.IsInitialized && facebook.IsLoggedIn;

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() => ExecuteLogin(silent: false);

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => ExecuteLogin(silent: true);

    async Task<Result<LoginCredentials, LoginChannelErrorInfo>> ExecuteLogin(bool silent)
    {
        var attempt = await CodeExchange.Attempt(async () =>
        {
            await facebook.Init(settings.FacebookAppId, null);
            return silent && !IsAuthenticated ? null : await facebook.Login(settings.FacebookPermissions ?? LoginChannelFacebookSettings.DefaultPermissions);
        }, nobody);
        if (!attempt.IsSuccessful) return Result<LoginCredentials, LoginChannelErrorInfo>.Error(attempt.ErrorInfo);
        if (attempt.SuccessValue is not { } login) return CodeExchange.Failed(LoginChannelFailure.Canceled);

        if (!string.IsNullOrEmpty(login.Error))
        {
            Log<LoginChannelFacebook>.Trace("Facebook login Failure");
            return CodeExchange.Failed(LoginChannelFailure.Unknown, nobody);
        }
        if (login.Cancelled)
        {
            Log<LoginChannelFacebook>.Trace("Facebook login Cancelled");
            return CodeExchange.Failed(LoginChannelFailure.Canceled, nobody);
        }
        return Result<LoginCredentials, LoginChannelErrorInfo>.Success(new(AuthenticationMethod.Facebook, null, login.AccessToken?.TokenString));
    }

    public override async Task<Result<LoginChannelErrorInfo>> Logout()
    {
        if (!facebook.IsInitialized)
        {
            Log<LoginChannelFacebook>.Trace("Not Initialized trying to init before logout");
            await facebook.Init(settings.FacebookAppId, null).SuppressThrowing();
            if (!facebook.IsInitialized)
            {
                Log<LoginChannelFacebook>.Error("Failed to init Facebook plugin");
                return Result<LoginChannelErrorInfo>.Error(new LoginChannelErrorInfo(LoginChannelFailure.Unknown));
            }
        }

        Log<LoginChannelFacebook>.Trace("Trying to logout from Facebook");
        if (!facebook.IsLoggedIn)
        {
            Log<LoginChannelFacebook>.Trace("Facebook Not logged in");
            return Result<LoginChannelErrorInfo>.Success();
        }

        facebook.Logout();
        if (facebook.IsLoggedIn)
        {
            Log<LoginChannelFacebook>.Trace("Facebook logged in : Trying delay logout");
            await WaitForLogout();
        }
        return Result<LoginChannelErrorInfo>.Success();
    }

    /// <summary>Waits until the SDK has signed out, but only for a limited number of checks.</summary>
    async Task WaitForLogout()
    {
        for (var check = 0; check < maxLogoutChecks; check++)
        {
            await TaskUtil.Delay(LogoutCheckInterval);
            if (facebook.IsLoggedIn) continue;

            Log<LoginChannelFacebook>.Trace("Facebook Logged out");
            return;
        }
        Log<LoginChannelFacebook>.Trace("Facebook logged in After max attempts of delay logout");
    }
}
