using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>The question for an address. It stays open until an answer is accepted or the player cancels.</summary>
public abstract class QuarroAccountLoginFlowBase
{
    public abstract void Cancel();

    /// <summary>Ends the question with an error of the game's own.</summary>
    public abstract void Fail(ErrorInfo<Either<AttachConflict, LoginErrorInfo>> errorInfo);

    /// <summary>Tries an answer. A failure is for the player to see; they may try again.</summary>
    public abstract Task<AttachResult> SubmitIdentifier(string identifier);
}

/// <summary>The question for a mailed code. It stays open until a code is accepted or the player cancels.</summary>
public abstract class QuarroAccountAuthCodeFlowBase
{
    public abstract void Cancel();

    /// <summary>The address to which the code went.</summary>
    public abstract string? Identifier { get; }

    /// <summary>Whether the player can go on without the code.</summary>
    public abstract bool Optional { get; }

    public abstract AuthContext AuthContext { get; }
    public abstract bool RequestAuthCodeIsNull { get; }
    public abstract AuthenticationMethod AuthMethod { get; }

    /// <inheritdoc cref="QuarroAccountLoginFlowBase.SubmitIdentifier"/>
    public abstract Task<Result<AuthSecretError>> SubmitCode(string code);

    public abstract Task ResendCode();
}

/// <summary>A page that tells people from machines.</summary>
public abstract class CaptchaChallengeFlowBase
{
    public abstract Uri? CaptchaUrl { get; }
    public abstract void Cancel();
    public abstract void Fail(CaptchaChallengeFlowError error);

    /// <param name="token">What the page gave.</param>
    public abstract void CompleteChallenge(string token);
}
