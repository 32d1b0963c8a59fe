/*
 * Signs a player in through Apple and trades Apple's authorization code for a login at the
 * service. Login runs the Apple dialog, sorts its failures, calls CodeExchange.Exchange and stores
 * the resulting secret in the preferences. Logout deletes that entry again. Both use the same key,
 * which contains the app's ID.
 */
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.SignInWithApple;

/// <summary>Signs in through Apple.</summary>
/// <param name="preferences">Stores the last token, encrypted.</param>
public sealed class LoginChannelSignInWithApple(
    SignInWithAppleWrapperBase signInWithAppleWrapper, ServiceClientBase serviceClient, PreferencesBase preferences,
    string preferencesKey = LoginChannelSignInWithApple.DefaultPreferencesKey) : LoginChannelBase
{
    public const string DefaultPreferencesKey = "quarro_siwa_token_v1";

    /// <summary>
    /// Has the name of the constructor parameter on purpose: the initializer reads the parameter,
    /// while the methods see this protected field. The same holds for preferencesKey.
    /// </summary>
    readonly PreferencesBase preferences = ProtectedPreferences.Protect(preferences);
    /// <summary>
    /// Keeps the tokens of different apps apart. With the default key and an app ID of 12, the
    /// entry is quarro_siwa_token_v1_12.
    /// </summary>
    readonly string preferencesKey = $"{preferencesKey}_{serviceClient.Settings?.QuarroAppId}";

    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.SignInWithApple;
    public override bool SupportsFrictionless => false;
    public override bool IsAuthenticated => false;

    public override async Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login()
    {
        Log<LoginChannelSignInWithApple>.Trace("LoginChannelSignInWithApple.Login");
        // Gives a result within a result: the outer one tells whether the attempt itself worked,
        // the inner one what Authenticate answered. Both must be checked before the user is read.
        var attempt = await CodeExchange.Attempt(signInWithAppleWrapper.Authenticate, null);
        if (!attempt.IsSuccessful)
        {
            Log<LoginChannelSignInWithApple>.Trace(
                attempt.ErrorValue.LoginChannelFailure is LoginChannelFailure.Canceled ? "LoginChannelSignInWithApple canceled" : "LoginChannelSignInWithApple faulted");
            return Result<LoginCredentials, LoginChannelErrorInfo>.Error(attempt.ErrorInfo);
        }

        var person = attempt.SuccessValue;
        if (!person.IsSuccessful)
        {
            // Only NotSupported is passed on as it is; other inner failures are reported as
            // Unknown.
            if (person.ErrorValue is not LoginChannelFailure.NotSupported) return CodeExchange.Failed(LoginChannelFailure.Unknown);
            Log<LoginChannelSignInWithApple>.Trace("LoginChannelSignInWithApple Not supported");
            return CodeExchange.Failed(LoginChannelFailure.NotSupported);
        }

        Log<LoginChannelSignInWithApple>.Trace("LoginChannelSignInWithApple success siwa info: {0} ", person.SuccessValue);
        var login = await CodeExchange.Exchange(
            serviceClient, new(AuthenticationMethod.SignInWithApple, person.SuccessValue.UserId, null), Snid.SignInWithApple, person.SuccessValue.AuthCode);
        // A failed exchange leaves an earlier stored token in place.
        if (login.IsSuccessful)
        {
            preferences.SetString(preferencesKey, login.SuccessValue.Secret!);
            preferences.Save();
        }
        return login;
    }

    /// <summary>
    /// Matches SupportsFrictionless, which is false: the answer is an immediate failure, without a
    /// dialog.
    /// </summary>
    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => Task.FromResult(CodeExchange.Failed(LoginChannelFailure.NotImplemented));

    /// <summary>
    /// Works only on the local preferences and sends no request, so it can return a completed task.
    /// </summary>
    public override Task<Result<LoginChannelErrorInfo>> Logout()
    {
        preferences.DeleteKey(preferencesKey);
        preferences.Save();
        return Task.FromResult(Result<LoginChannelErrorInfo>.Success());
    }
}
