using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

public enum TrackFlowState { Refresh, Connect, ConnectFrictionless, CreateConfirm, FrictionlessChoice, Create, AccountRecovery, Logout, Verify }

public enum TrackPromptAction { View, Cancel, Submit, Success, Fail, Resend }

public enum TrackQisAccount { GameAccount, UserAccount }

public enum TrackAuthCodeReason { OptionalVerification, LoginExisting, SecurityChallenge, UpdateEmail }

public enum TrackEmailLinkReason { OptionalVerification, ManualVerification }

public enum TrackAuthenticationPromptSource { TitleScreen, SettingsPage, FriendsList, Inbox, Interstitial, LevelLeaderboard }

public enum TrackSettingsAction { Logout, FacebookDisconnect, EmailVerify, EmailUpdate, PasswordChange }

/// <summary>Sends an analytics event for each step of signing in, which shows where players give up.</summary>
public abstract class AuthenticationFlowTrackingBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract void FlowStep(AuthenticationMethod authMethod, TrackFlowState flowState, TrackPromptAction promptAction, string? contextOrError = null);
    public abstract void FlowStep(TrackQisAccount qisAccount, TrackFlowState flowState, TrackPromptAction promptAction, string? contextOrError = null);
    public abstract void AuthCode(TrackAuthCodeReason reason, TrackPromptAction promptAction, string? contextOrError = null);
    public abstract void EmailLink(TrackEmailLinkReason reason, TrackPromptAction promptAction);
    public abstract void RecoverPrompt(AttachConflict attachConflict, TrackPromptAction promptAction, string? contextOrError = null);
    public abstract void SecurityChallengePrompt(TrackPromptAction promptAction, SecurityMethodChoice? securityMethodChoice = null, string? contextOrError = null);
    public abstract void CaptchaChallengePrompt(TrackPromptAction promptAction, CaptchaChallengeFlowError? error = null);
    public abstract void AuthenticationPrompt(TrackAuthenticationPromptSource promptSource);

    /// <param name="authMethod">Null when the player continues as a guest.</param>
    public abstract void AuthenticationPrompt(TrackAuthenticationPromptSource promptSource, AuthenticationMethod? authMethod);

    public abstract void SettingsAction(TrackSettingsAction settingsAction);
    public abstract void SettingsAction(TrackSettingsAction settingsFlowState, TrackPromptAction settingsPromptAction, string? contextOrError = null);
    public abstract void EmailEditAction(TrackPromptAction action, string? contextOrError = null);
    public abstract void EmailEditVerifyAction(TrackPromptAction action, string? contextOrError = null);

    protected abstract void Dispose(bool disposing);
}
