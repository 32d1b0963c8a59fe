using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;

namespace Tallowmere.App.Kit;

/// <summary>Forwards the prompts of signing in to the account dialog. Without one, prompts are cancelled, because signing in would wait for ever.</summary>
public sealed class GameAuthenticationFlowCallbacks(PackageProvider packageProvider, AppManager app) : AuthenticationFlowCallbacksBase
{
    static IAuthCallbacksHandler? Handler => PackageProvider.AuthCallbacksHandler;

    public override void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow)
    {
        LogCall(nameof(OnPromptUserAccountLogin));
        if (Handler is { } handler) handler.OnPromptUserAccountLogin(loginFlow);
        else loginFlow.Cancel();
    }

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo)
    {
        LogCall(nameof(OnHandleSecurityChallenge));
        return Handler?.OnHandleSecurityChallenge(identifier, securityChallengeInfo) ?? Task.FromResult(SecurityMethodChoice.EmailAuth);
    }

    /// <summary>Asks the player for the code. If no account dialog is open, one is opened only for that.</summary>
    public override void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow)
    {
        LogCall(nameof(OnPromptAuthCode));
        if (Handler is { } handler) handler.OnPromptAuthCode(authCodeFlow);
        else if (app.UIManager.OpenAuthFlowDialog() is { } dialog) dialog.OpenAuthCodeBlocker(packageProvider, authCodeFlow, static _ => { }, autoCloseOnAttach: true);
        else authCodeFlow.Cancel();
    }

    public override void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow)
    {
        LogCall(nameof(OnPromptEmailChange));
        if (Handler is { } handler) handler.OnPromptEmailChange(loginFlow);
        else loginFlow.Cancel();
    }

    public override void OnPromptCaptcha(CaptchaChallengeFlowBase flow)
    {
        LogCall(nameof(OnPromptCaptcha));
        if (Handler is { } handler) handler.OnPromptCaptcha(flow);
        else flow.Cancel();
    }

    public override async Task<ConfirmCreateResult> OnConfirmCreateAccount(string? emailAddress, bool displayOptIn)
    {
        LogCall(nameof(OnConfirmCreateAccount));
        return new(emailAddress is null || Handler is not { } handler || await handler.OnConfirmAddress(emailAddress), null);
    }

    static void LogCall(string what) => Log<GameAuthenticationFlowCallbacks>.Info(what);
}
