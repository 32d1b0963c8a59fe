using Quarro.Authentication;
using Quarro.Qdk.Services.Identity;

namespace Tallowmere.App.Kit;

/// <summary>Answers what signing in asks the player.</summary>
public interface IAuthCallbacksHandler
{
    void OnPromptUserAccountLogin(QuarroAccountLoginFlowBase loginFlow);
    Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo securityChallengeInfo);
    void OnPromptAuthCode(QuarroAccountAuthCodeFlowBase authCodeFlow);
    void OnPromptEmailChange(QuarroAccountLoginFlowBase loginFlow);
    void OnPromptCaptcha(CaptchaChallengeFlowBase flow);

    /// <summary>Asks whether a new address is right, before an account gets it.</summary>
    Task<bool> OnConfirmAddress(string address);
}
