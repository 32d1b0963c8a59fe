using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;

namespace Tallowmere.App.Kit;

/// <summary>Handles the prompts of signing in, usually by asking the player.</summary>
public interface IAuthCallbacksHandler
{
    void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow);
    Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo);
    void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow);
    void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow);
    void OnPromptCaptcha(CaptchaChallengeFlowBase flow);

    /// <summary>Asks the player to confirm the email address of a new account, and returns the answer.</summary>
    Task<bool> OnConfirmAddress(string address);
}
