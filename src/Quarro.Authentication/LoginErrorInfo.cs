using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Why nobody was signed in.</summary>
public enum LoginError
{
    Unknown = 0,
    Preconditions = 1,
    ChannelNotConfigured = 2,
    ChannelFailedLogin = 3,

    /// <summary>The player cancelled.</summary>
    SecuringCanceledLogin = 4,
    Impersonating = 5,
    InvalidEmailAddress = 6,

    /// <summary>There is nothing to sign in with, or no way to answer what the service asks.</summary>
    NoLoginAvailable = 7,
    EmailUpdateRequestExpired = 8,
    SecurityChallenge = 9,
    AuthMethodAlreadyAttached = 10,
    NoConnection = 11,
    InvalidExtToken = 12,
    InvalidAuthToken = 13,
    ChannelNotSupported = 14,

    /// <summary>The service no longer has the account, and the game has forgotten it.</summary>
    AccountNotFound = 15,
    RequestAuthCodeError = 16,
    InvalidVerificationMethod = 17,
    CaptchaVerificationFailed = 18,

    /// <summary>
    /// The service has signed this install out, since the account's address was proved elsewhere. The account still exists, and its address
    /// leads back to it; the game has forgotten it.
    /// </summary>
    LoginEnded = 19,

    /// <summary>The login that is stored here cannot be read. The account may still exist.</summary>
    LoginUnreadable = 20,

    /// <summary>The service refuses requests for the address for a while, because there were too many.</summary>
    RequestDenied = 21,
}

/// <summary>Why nobody was signed in, and with which login, if there was one.</summary>
public sealed class LoginErrorInfo(LoginError loginError, LoginCredentials? loginCredentials = null) : IEquatable<LoginErrorInfo>
{
    public LoginError LoginError { get; } = loginError;
    public LoginCredentials? LoginCredentials { get; } = loginCredentials;

    public bool Equals(LoginErrorInfo? other) => other is not null && LoginError == other.LoginError && Equals(LoginCredentials, other.LoginCredentials);
    public override bool Equals(object? obj) => Equals(obj as LoginErrorInfo);
    public override int GetHashCode() => (int)LoginError * 397 ^ (LoginCredentials?.GetHashCode() ?? 0);
    public override string ToString() => $"LoginError: {LoginError}, LoginCredentials: {AuthenticationFlowUtils.Describe(LoginCredentials)}";
}
