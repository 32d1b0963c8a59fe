using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
public sealed class CaptchaChallengeFlow : CaptchaChallengeFlowBase
{
    readonly Uri? captchaUri;
    readonly AuthenticationFlowTrackingBase? tracking;
    readonly TaskCompletionSource<Result<string, CaptchaChallengeFlowError>> completionSource = new();

    public CaptchaChallengeFlow(Uri captchaUri, AuthenticationFlowTrackingBase tracking)
    {
        if (!Preconditions.NotNull(captchaUri, "captchaUri"))
        {
            Log<CaptchaChallengeFlow>.Error("Captcha flow: constuctor Return - Preconditions check failed");
            return;
        }
        (this.captchaUri, this.tracking) = (captchaUri, tracking);
        tracking?.CaptchaChallengePrompt(TrackPromptAction.View);
    }

    /// <summary>Completes with the token that the captcha page returned.</summary>
    public Task<Result<string, CaptchaChallengeFlowError>> CompletionTask => completionSource.Task;

    public override Uri? CaptchaUrl => captchaUri;

    public override void Cancel()
    {
        if (TryFail(CaptchaChallengeFlowError.Cancel)) tracking?.CaptchaChallengePrompt(TrackPromptAction.Cancel, CaptchaChallengeFlowError.Cancel);
        else Log<CaptchaChallengeFlow>.Error("Captcha flow: Cancel Return - Completed/Faulted/Canceled task");
    }

    public override void Fail(CaptchaChallengeFlowError error)
    {
        if (TryFail(error)) tracking?.CaptchaChallengePrompt(TrackPromptAction.Fail, error);
        else Log<CaptchaChallengeFlow>.Error("Captcha flow: Fail with {0} error Return - Completed/Faulted/Canceled task.", error);
    }

    public override void CompleteChallenge(string token)
    {
        if (!Preconditions.NotNullOrEmpty(token, "Captcha flow: CompleteChallenge Return - Preconditions check failed"))
        {
            TryFail(CaptchaChallengeFlowError.Preconditions);
            tracking?.CaptchaChallengePrompt(TrackPromptAction.Fail, CaptchaChallengeFlowError.Preconditions);
        }
        else if (completionSource.TrySetResult(Result<string, CaptchaChallengeFlowError>.Success(token))) tracking?.CaptchaChallengePrompt(TrackPromptAction.Submit);
        else Log<CaptchaChallengeFlow>.Error("Captcha flow: CompleteChallenge Return - TrySetResult returned false");
    }

    bool TryFail(CaptchaChallengeFlowError error) => completionSource.TrySetResult(Result<string, CaptchaChallengeFlowError>.Error(error));
}
