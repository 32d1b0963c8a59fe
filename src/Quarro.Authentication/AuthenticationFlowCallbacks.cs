using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Whether the player wants the new account, and mails; the latter null when not asked.</summary>
public sealed record ConfirmCreateResult(bool Confirmed, bool? OptIn);

/// <summary>The ways to answer a security challenge.</summary>
public enum SecurityMethodChoice { Facebook, EmailAuth, EmailPassword, Captcha }

/// <summary>Shows the prompts that signing in needs. The game gives its own.</summary>
public abstract class AuthenticationFlowCallbacksBase
{
    /// <summary>Asks for an address. The answer goes to the given object, as with the other prompts.</summary>
    public abstract void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow);

    /// <summary>Lets the player choose how to answer a challenge.</summary>
    public abstract Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo);

    /// <summary>Asks for a code that was mailed.</summary>
    public abstract void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow);

    /// <summary>Asks for a new address.</summary>
    public abstract void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow);

    public abstract void OnPromptCaptcha(CaptchaChallengeFlowBase flow);

    /// <param name="displayOptIn">Whether to ask about mails, too.</param>
    public virtual Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn) =>
        Task.FromResult(new ConfirmCreateResult(true, null));

    /// <summary>Tells the player to follow the link in a mail.</summary>
    public virtual Task OnVerificationLinkSent(string? emailAddress) => Task.CompletedTask;
}

/// <summary>For a game without prompts: everything that needs one is cancelled.</summary>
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
