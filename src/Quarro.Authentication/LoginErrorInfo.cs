using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Why signing in failed.</summary>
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

    /// <summary>There is no login to use, or no supported way to answer the service's challenge.</summary>
    NoLoginAvailable = 7,
    EmailUpdateRequestExpired = 8,
    SecurityChallenge = 9,
    AuthMethodAlreadyAttached = 10,
    NoConnection = 11,
    InvalidExtToken = 12,
    InvalidAuthToken = 13,
    ChannelNotSupported = 14,

    /// <summary>The service no longer has the account, which was removed from this install.</summary>
    AccountNotFound = 15,
    RequestAuthCodeError = 16,
    InvalidVerificationMethod = 17,
    CaptchaVerificationFailed = 18,

    /// <summary>
    /// The account's address was verified elsewhere, so the service has signed this install out, and the account was removed from it. The account
    /// still exists, and the player can sign in with the address.
    /// </summary>
    LoginEnded = 19,

    /// <summary>The login that is stored here cannot be read. The account may still exist.</summary>
    LoginUnreadable = 20,

    /// <summary>The service temporarily rejects requests for the address, because there were too many.</summary>
    RequestDenied = 21,
}

/// <summary>Why signing in failed, and the login that was used, if there was one.</summary>
public sealed class LoginErrorInfo(LoginError loginError, LoginCredentials? loginCredentials = null) : IEquatable<LoginErrorInfo>
{
    public LoginError LoginError { get; } = loginError;
    public LoginCredentials? LoginCredentials { get; } = loginCredentials;

    public bool Equals(LoginErrorInfo? other) => other is not null && LoginError == other.LoginError && Equals(LoginCredentials, other.LoginCredentials);
    public override bool Equals(object? obj) => Equals(obj as LoginErrorInfo);
    public override int GetHashCode() => (int)LoginError * 397 ^ (LoginCredentials?.GetHashCode() ?? 0);
    public override string ToString() => $"LoginError: {LoginError}, LoginCredentials: {AuthenticationFlowUtils.Describe(LoginCredentials)}";
}
