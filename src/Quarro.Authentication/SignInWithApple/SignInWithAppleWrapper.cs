using Quarro.Authentication.Impl;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Authentication.SignInWithApple;

/// <summary>A person who has signed in through Apple, and the codes that prove it.</summary>
public sealed class SiwaLoginInfo(string? name, string? email, string? userId, string? authCode, string? idToken)
{
    public string? Name { get; } = name;
    public string? Email { get; } = email;
    public string? UserId { get; } = userId;
    public string? AuthCode { get; } = authCode;
    public string? IdToken { get; } = idToken;

    /// <summary>Omits the codes, because this text may be logged.</summary>
    public override string ToString() => $"SIWA name:{Name}, email:{Email}, userId:{UserId}";
}

/// <summary>The function of Apple's SDK that is needed for signing in.</summary>
public abstract class SignInWithAppleWrapperBase
{
    public abstract Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate();
}

/// <summary>Reports that signing in is not supported, for devices other than Apple's.</summary>
public sealed class SignInWithAppleWrapper : SignInWithAppleWrapperBase
{
    public override Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate()
    {
        Log<SignInWithAppleWrapper>.Trace("Signing in with apple id for other than iOS platforms");
        return Task.FromResult(Result<SiwaLoginInfo, LoginChannelFailure>.Error(LoginChannelFailure.NotSupported));
    }
}
