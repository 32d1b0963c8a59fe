using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;

namespace Tallowmere.App.Kit;

/// <summary>Hands what signing in asks to the account dialog. What nobody can answer is cancelled, or signing in would wait for ever.</summary>
public sealed class GameAuthenticationFlowCallbacks(PackageProvider packageProvider, AppManager app) : AuthenticationFlowCallbacksBase
{
    static IAuthCallbacksHandler? Handler => PackageProvider.AuthCallbacksHandler;

    public override void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow)
    {
        Tell(nameof(OnPromptUserAccountLogin));
        if (Handler is { } handler) handler.OnPromptUserAccountLogin(loginFlow);
        else loginFlow.Cancel();
    }

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo)
    {
        Tell(nameof(OnHandleSecurityChallenge));
        return Handler?.OnHandleSecurityChallenge(identifier, securityChallengeInfo) ?? Task.FromResult(SecurityMethodChoice.EmailAuth);
    }

    /// <summary>Without an open dialog, one is opened for the code alone.</summary>
    public override void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow)
    {
        Tell(nameof(OnPromptAuthCode));
        if (Handler is { } handler) handler.OnPromptAuthCode(authCodeFlow);
        else if (app.UIManager.OpenAuthFlowDialog() is { } dialog) dialog.OpenAuthCodeBlocker(packageProvider, authCodeFlow, static _ => { }, autoCloseOnAttach: true);
        else authCodeFlow.Cancel();
    }

    public override void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow)
    {
        Tell(nameof(OnPromptEmailChange));
        if (Handler is { } handler) handler.OnPromptEmailChange(loginFlow);
        else loginFlow.Cancel();
    }

    public override void OnPromptCaptcha(CaptchaChallengeFlowBase flow)
    {
        Tell(nameof(OnPromptCaptcha));
        if (Handler is { } handler) handler.OnPromptCaptcha(flow);
        else flow.Cancel();
    }

    public override async Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn)
    {
        Tell(nameof(OnConfirmCreateAccount));
        return new(emailAddress is null || Handler is not { } handler || await handler.OnConfirmAddress(emailAddress), null);
    }

    static void Tell(string what) => Log<GameAuthenticationFlowCallbacks>.Info(what);
}
