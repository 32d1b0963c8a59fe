using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>A prompt for an email address. It stays open until an address is accepted or the player cancels.</summary>
public abstract class QuarroAccountLoginFlowBase
{
    public abstract void Cancel();

    /// <summary>Closes the prompt with an error that the game chooses.</summary>
    public abstract void Fail(ErrorInfo<Either<AttachConflict, LoginErrorInfo>> errorInfo);

    /// <summary>Submits the player's answer. The game shows a failure to the player, who can then try again.</summary>
    public abstract Task<AttachResult> SubmitIdentifier(string identifier);
}

/// <summary>A prompt for a mailed code. It stays open until a code is accepted or the player cancels.</summary>
public abstract class QuarroAccountAuthCodeFlowBase
{
    public abstract void Cancel();

    /// <summary>The address to which the code was sent.</summary>
    public abstract string? Identifier { get; }

    /// <summary>Whether the player can continue without the code.</summary>
    public abstract bool Optional { get; }

    public abstract AuthContext AuthContext { get; }
    public abstract bool RequestAuthCodeIsNull { get; }
    public abstract AuthenticationMethod AuthMethod { get; }

    /// <inheritdoc cref="QuarroAccountLoginFlowBase.SubmitIdentifier"/>
    public abstract Task<Result<AuthSecretError>> SubmitCode(string code);

    public abstract Task ResendCode();
}

/// <summary>A prompt for a captcha, which shows that the player is human.</summary>
public abstract class CaptchaChallengeFlowBase
{
    public abstract Uri? CaptchaUrl { get; }
    public abstract void Cancel();
    public abstract void Fail(CaptchaChallengeFlowError error);

    /// <param name="token">The token that the captcha page returned.</param>
    public abstract void CompleteChallenge(string token);
}
