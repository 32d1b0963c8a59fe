using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Track;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
/// <remarks>The events of one instance have the values 1, 2, 3 and so on, which shows their order.</remarks>
public sealed class AuthenticationFlowTracking : AuthenticationFlowTrackingBase
{
    const string CounterAuth = "qis_auth";
    const string CounterUpdate = "qis_update";
    const string KingdomSettings = "settings_manage";

    readonly TrackServiceBase? trackService;
    int sessionCounter = 1;

    public AuthenticationFlowTracking(TrackServiceBase trackService)
    {
        if (Preconditions.NotNull(trackService, "trackService")) this.trackService = trackService;
    }

    public override void FlowStep(AuthenticationMethod authMethod, TrackFlowState flowState, TrackPromptAction promptAction, string? contextOrError = null) =>
        Count(CounterAuth, logins[authMethod], states[flowState], actions[promptAction], contextOrError, StepNumber(flowState, promptAction));

    public override void FlowStep(TrackQisAccount qisAccount, TrackFlowState flowState, TrackPromptAction promptAction, string? contextOrError = null) =>
        Count(CounterAuth, accounts[qisAccount], states[flowState], actions[promptAction], contextOrError, StepNumber(flowState, promptAction));

    public override void AuthCode(TrackAuthCodeReason reason, TrackPromptAction promptAction, string? contextOrError = null) =>
        Count(CounterAuth, "auth_code", codeReasons[reason], actions[promptAction], contextOrError);

    public override void EmailLink(TrackEmailLinkReason reason, TrackPromptAction promptAction) =>
        Count(CounterAuth, "email_link", linkReasons[reason], actions[promptAction]);

    public override void RecoverPrompt(AttachConflict attachConflict, TrackPromptAction promptAction, string? contextOrError = null)
    {
        if (Preconditions.NotNull(attachConflict, "attachConflict"))
            Count(CounterAuth, logins[attachConflict.LoginCredentials?.Type ?? default], "confirmation_switch_existing", actions[promptAction], contextOrError);
    }

    public override void SecurityChallengePrompt(TrackPromptAction promptAction, SecurityMethodChoice? securityMethodChoice = null, string? contextOrError = null)
    {
        if (securityMethodChoice is { } choice) Count(CounterAuth, "security_challenge", "todo_reason", actions[promptAction], choices[choice], contextOrError);
        else Count(CounterAuth, "security_challenge", "todo_reason", actions[promptAction], contextOrError);
    }

    public override void CaptchaChallengePrompt(TrackPromptAction promptAction, CaptchaChallengeFlowError? error = null)
    {
        var number = ((int?)error)?.ToString(CultureInfo.InvariantCulture);
        Count(CounterAuth, "captcha", null, actions[promptAction], number, number);
    }

    public override void AuthenticationPrompt(TrackAuthenticationPromptSource promptSource) =>
        Count(CounterAuth, "signup", null, "view", sources[promptSource], "2");

    public override void AuthenticationPrompt(TrackAuthenticationPromptSource promptSource, AuthenticationMethod? authMethod) =>
        Count(CounterAuth, "signup", authMethod is { } method ? logins[method] : "guest_login", "submit", sources[promptSource], "2");

    public override void SettingsAction(TrackSettingsAction settingsAction) => Count(CounterUpdate, KingdomSettings, settings[settingsAction], "submit", null, "2");

    public override void SettingsAction(TrackSettingsAction settingsFlowState, TrackPromptAction settingsPromptAction, string? contextOrError = null) =>
        Count(CounterUpdate, KingdomSettings, settings[settingsFlowState], actions[settingsPromptAction], contextOrError, "2");

    public override void EmailEditAction(TrackPromptAction action, string? contextOrError = null) =>
        Count(CounterUpdate, "email_edit", "update", actions[action], contextOrError, emailSteps[action]);

    public override void EmailEditVerifyAction(TrackPromptAction action, string? contextOrError = null) =>
        Count(CounterUpdate, "email_edit", "email_updated", actions[action], contextOrError, "4");

    protected override void Dispose(bool disposing) { }

    void Count(string counter, string? kingdom, string? phylum, string? clazz, string? family = null, string? genus = null) =>
        trackService?.LogCount(counter, sessionCounter++, new Taxonomy(kingdom, phylum, clazz, family, genus));

    static string StepNumber(TrackFlowState state, TrackPromptAction action)
    {
        var step = action switch { TrackPromptAction.View => 0, TrackPromptAction.Cancel or TrackPromptAction.Submit => 1, _ => 2 };
        return (stateSteps[state] + step).ToString(CultureInfo.InvariantCulture);
    }

    static readonly Logger log = Log<AuthenticationFlowTracking>.Instance;

    static readonly TrackTexts<AuthenticationMethod, string> logins = new(log, "unknown_auth")
    {
        [AuthenticationMethod.QuarroSso] = "sso",
        [AuthenticationMethod.QuarroEmailUnverified] = "email",
        [AuthenticationMethod.QuarroEmailAuthCode] = "email",
        [AuthenticationMethod.QuarroEmailPassword] = "email",
        [AuthenticationMethod.QuarroPhone] = "phone",
        [AuthenticationMethod.Facebook] = "facebook_auth",
        [AuthenticationMethod.AppleGameCenter] = "apple_auth",
        [AuthenticationMethod.GooglePlayGames] = "google_auth",
        [AuthenticationMethod.LegacyAnon] = "draft5_anon",
        [AuthenticationMethod.SignInWithApple] = "siwa_auth",
    };

    static readonly TrackTexts<TrackFlowState, string> states = new(log, "unknown_state")
    {
        [TrackFlowState.Refresh] = "refresh",
        [TrackFlowState.Connect] = "connect",
        [TrackFlowState.ConnectFrictionless] = "connect_frictionless",
        [TrackFlowState.CreateConfirm] = "create_confirm",
        [TrackFlowState.FrictionlessChoice] = "frictionless_choice",
        [TrackFlowState.Create] = "create",
        [TrackFlowState.AccountRecovery] = "account_recovery",
        [TrackFlowState.Logout] = "logout",
        [TrackFlowState.Verify] = "verify",
    };

    static readonly TrackTexts<TrackFlowState, int> stateSteps = new(log, -9)
    {
        [TrackFlowState.Refresh] = 0,
        [TrackFlowState.Connect] = 3,
        [TrackFlowState.ConnectFrictionless] = 3,
        [TrackFlowState.CreateConfirm] = 6,
        [TrackFlowState.FrictionlessChoice] = 6,
        [TrackFlowState.Create] = 9,
        [TrackFlowState.AccountRecovery] = 12,
        [TrackFlowState.Logout] = 15,
        [TrackFlowState.Verify] = 18,
    };

    static readonly TrackTexts<TrackPromptAction, string> actions = new(log, "unknown_action")
    {
        [TrackPromptAction.View] = "view",
        [TrackPromptAction.Cancel] = "cancel",
        [TrackPromptAction.Submit] = "submit",
        [TrackPromptAction.Success] = "success",
        [TrackPromptAction.Fail] = "fail",
        [TrackPromptAction.Resend] = "resend",
    };

    static readonly TrackTexts<TrackPromptAction, string> emailSteps = new(log, "unknown_action")
    {
        [TrackPromptAction.View] = "1",
        [TrackPromptAction.Cancel] = "2",
        [TrackPromptAction.Submit] = "2",
        [TrackPromptAction.Success] = "3",
        [TrackPromptAction.Fail] = "3",
        [TrackPromptAction.Resend] = "2",
    };

    static readonly TrackTexts<TrackQisAccount, string> accounts = new(log, "unknown_qis_account")
    {
        [TrackQisAccount.GameAccount] = "game_account",
        [TrackQisAccount.UserAccount] = "user_account",
    };

    static readonly TrackTexts<TrackAuthCodeReason, string> codeReasons = new(log, "unknown_auth_code_reason")
    {
        [TrackAuthCodeReason.OptionalVerification] = "verification",
        [TrackAuthCodeReason.LoginExisting] = "verification_existing",
        [TrackAuthCodeReason.SecurityChallenge] = "security_challenge",
        [TrackAuthCodeReason.UpdateEmail] = "email_update",
    };

    static readonly TrackTexts<TrackEmailLinkReason, string> linkReasons = new(log, "unknown_email_link_reason")
    {
        [TrackEmailLinkReason.OptionalVerification] = "verification",
        [TrackEmailLinkReason.ManualVerification] = "manual_verification",
    };

    static readonly TrackTexts<SecurityMethodChoice, string> choices = new(log, "unknown_security_method_choice")
    {
        [SecurityMethodChoice.Facebook] = "facebook_auth",
        [SecurityMethodChoice.EmailAuth] = "auth_code",
        [SecurityMethodChoice.EmailPassword] = "password",
        [SecurityMethodChoice.Captcha] = "captcha",
    };

    static readonly TrackTexts<TrackAuthenticationPromptSource, string> sources =
        new(log, "unknown_authentication_prompt_source")
        {
            [TrackAuthenticationPromptSource.TitleScreen] = "title_screen",
            [TrackAuthenticationPromptSource.SettingsPage] = "settings_page",
            [TrackAuthenticationPromptSource.FriendsList] = "friends_list",
            [TrackAuthenticationPromptSource.Inbox] = "inbox",
            [TrackAuthenticationPromptSource.Interstitial] = "interstitial",
            [TrackAuthenticationPromptSource.LevelLeaderboard] = "level_leaderboard",
        };

    static readonly TrackTexts<TrackSettingsAction, string> settings = new(log, "unknown_settings_action")
    {
        [TrackSettingsAction.Logout] = "logout",
        [TrackSettingsAction.FacebookDisconnect] = "fb_disconnect",
        [TrackSettingsAction.EmailVerify] = "email_verify",
        [TrackSettingsAction.EmailUpdate] = "email_update",
        [TrackSettingsAction.PasswordChange] = "password_change",
    };
}

/// <summary>Maps enumeration values to their names in analytics events. For a value without a name, it logs an error and returns the fallback.</summary>
sealed class TrackTexts<TEnum, TText>(Logger log, TText fallback) where TEnum : struct, Enum
{
    readonly Dictionary<TEnum, TText> texts = [];

    public TText this[TEnum member]
    {
        get
        {
            if (texts.TryGetValue(member, out var text)) return text;
            log.Error($"Unexpected {typeof(TEnum).Name}: {{0}}", member);
            return fallback;
        }
        set => texts[member] = value;
    }
}
