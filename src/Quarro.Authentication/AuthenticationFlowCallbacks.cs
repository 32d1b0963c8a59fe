using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>The player's answers: whether they want the new account, and whether they want emails (null if they were not asked).</summary>
public sealed record ConfirmCreateResult(bool Confirmed, bool? OptIn);

/// <summary>The ways to answer a security challenge.</summary>
public enum SecurityMethodChoice { Facebook, EmailAuth, EmailPassword, Captcha }

/// <summary>Shows the prompts that are needed for signing in. Implemented by the game.</summary>
public abstract class AuthenticationFlowCallbacksBase
{
    /// <summary>Asks for an email address. The game passes the player's answer to <paramref name="loginFlow"/>.</summary>
    public abstract void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow);

    /// <summary>Lets the player choose how to answer a security challenge.</summary>
    public abstract Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo);

    /// <summary>Asks for a code that was mailed to the player.</summary>
    public abstract void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow);

    /// <summary>Asks for a new email address.</summary>
    public abstract void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow);

    public abstract void OnPromptCaptcha(CaptchaChallengeFlowBase flow);

    /// <param name="displayOptIn">Whether to ask also if the player wants to receive emails.</param>
    public virtual Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn) =>
        Task.FromResult(new ConfirmCreateResult(true, null));

    /// <summary>Asks the player to open the link in an email.</summary>
    public virtual Task OnVerificationLinkSent(string? emailAddress) => Task.CompletedTask;
}

/// <summary>Cancels every prompt, for games that have none.</summary>
public sealed class AuthenticationFlowCallbacksNoOp : AuthenticationFlowCallbacksBase
{
    public override void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow)
    {
        Warn();
        loginFlow.Cancel();
    }

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo)
    {
        Warn();
        return Task.FromCanceled<SecurityMethodChoice>(new(canceled: true));
    }

    public override void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow)
    {
        Warn();
        authCodeFlow.Cancel();
    }

    public override void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow)
    {
        Warn();
        loginFlow.Cancel();
    }

    public override void OnPromptCaptcha(CaptchaChallengeFlowBase flow)
    {
        Warn();
        flow.Cancel();
    }

    public override Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn)
    {
        Warn();
        return Task.FromResult(new ConfirmCreateResult(false, null));
    }

    public override Task OnVerificationLinkSent(string? emailAddress)
    {
        Warn();
        return Task.CompletedTask;
    }

    static void Warn() => Log<AuthenticationFlowCallbacksNoOp>.Warn("Implement AuthenticationFlowCallbacksBase and pass to AuthenticationFlowSettings");
}
