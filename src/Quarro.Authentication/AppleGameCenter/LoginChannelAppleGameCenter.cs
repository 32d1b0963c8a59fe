/*
 * Answers every call with a fixed result and keeps no state, so its members can be called in any
 * order.
 */
using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.AppleGameCenter;

/// <summary>Sign-in through Game Center, which the kit does not support: every attempt fails with <see cref="LoginChannelFailure.NotImplemented"/>.</summary>
public sealed class LoginChannelAppleGameCenter : LoginChannelBase
{
    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.AppleGameCenter;
    public override bool SupportsFrictionless => false;

    public override bool IsAuthenticated
    {
        get
        {
            // Even this query logs an error, so each check of the channel leaves a trace in the
            // log.
            Log<LoginChannelAppleGameCenter>.Error("IsAuthenticated is Not Implemented");
            return false;
        }
    }

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() => Task.FromResult(CodeExchange.Failed(LoginChannelFailure.NotImplemented));
    /// <summary>
    /// Shares the result of Login, so both ways fail alike.
    /// </summary>
    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => Login();
    /// <summary>
    /// Succeeds because there is no session to end, so cleanup after a failed login gets no second
    /// error.
    /// </summary>
    public override Task<Result<LoginChannelErrorInfo>> Logout() => Task.FromResult(Result<LoginChannelErrorInfo>.Success());
}
