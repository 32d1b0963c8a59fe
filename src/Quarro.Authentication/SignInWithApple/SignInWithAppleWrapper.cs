using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Authentication.SignInWithApple;

/// <summary>Who has signed in, and what proves it.</summary>
public sealed class SiwaLoginInfo(string? name, string? email, string? userId, string? authCode, string? idToken)
{
    public string? Name { get; } = name;
    public string? Email { get; } = email;
    public string? UserId { get; } = userId;
    public string? AuthCode { get; } = authCode;
    public string? IdToken { get; } = idToken;

    /// <summary>Without the proofs.</summary>
    public override string ToString() => $"SIWA name:{Name}, email:{Email}, userId:{UserId}";
}

/// <summary>The provider's own kit, as far as signing in needs it.</summary>
public abstract class SignInWithAppleWrapperBase
{
    public abstract Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate();
}

/// <summary>For devices that are not the provider's own.</summary>
public sealed class SignInWithAppleWrapper : SignInWithAppleWrapperBase
{
    public override Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate()
    {
        Log<SignInWithAppleWrapper>.Trace("Signing in with apple id for other than iOS platforms");
        return Task.FromResult(Result<SiwaLoginInfo, LoginChannelFailure>.Error(LoginChannelFailure.NotSupported));
    }
}
