using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;

namespace Tallowmere.Account;

/// <summary>The account dialog. While it is open, it answers the questions that signing in asks.</summary>
public abstract class AuthFlowUIController : Dialog, IAuthCallbacksHandler
{
    /// <summary>Asks for a code without which nobody goes on.</summary>
    public abstract void OpenAuthCodeBlocker(PackageProvider packageProvider, QuarroAccountAuthCodeFlowBase authCodeFlow, Action onPlay, bool autoCloseOnAttach);

    public abstract void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow);
    public abstract Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo);
    public abstract void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow);
    public abstract void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow);
    public abstract void OnPromptCaptcha(CaptchaChallengeFlowBase flow);
}
