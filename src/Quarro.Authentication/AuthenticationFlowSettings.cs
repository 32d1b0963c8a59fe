using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Credentials were found that need no input from the player.</summary>
public sealed record FrictionlessRecovery(AuthenticationMethod AuthenticationMethod);

/// <summary>What the game does with them: play on with the account behind them, or begin a new one.</summary>
public enum FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel }

/// <summary>How players sign in. Made by its <see cref="Builder"/>.</summary>
public sealed class AuthenticationFlowSettings
{
    AuthenticationFlowSettings(Builder from)
    {
        HandleFrictionlessRecovery = from.HandleFrictionlessRecovery;
        Locale = from.Locale;
        VerifyOnCreate = from.VerifyOnCreate;
        DisableSso = from.DisableSso;
        CustomAttributes = from.CustomAttributes;
        AuthFlowCallbacks = from.AuthFlowCallbacks;
    }

    /// <summary>Null when credentials that need no input are not to be looked for.</summary>
    public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>? HandleFrictionlessRecovery { get; }

    /// <summary>The language of mails.</summary>
    public string Locale { get; }

    /// <summary>Read by nothing.</summary>
    public bool VerifyOnCreate { get; }

    /// <summary>Whether sign-ins are kept from the maker's other games.</summary>
    public bool DisableSso { get; }

    /// <summary>Sent along with most requests.</summary>
    public Dictionary<string, string>? CustomAttributes { get; }

    /// <summary>Shows the prompts.</summary>
    public AuthenticationFlowCallbacksBase AuthFlowCallbacks { get; }

    public sealed class Builder
    {
        public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>? HandleFrictionlessRecovery =
            static _ => Task.FromResult(FrictionlessRecoveryChoice.RecoverOrCreateAttached);

        public string Locale = "en_US";
        public bool VerifyOnCreate = true;
        public bool DisableSso;
        public Dictionary<string, string>? CustomAttributes;
        public AuthenticationFlowCallbacksBase AuthFlowCallbacks = null!;

        public Builder(AuthenticationFlowCallbacksBase callbacks)
        {
            if (Preconditions.NotNull(callbacks, "callbacks")) AuthFlowCallbacks = callbacks;
        }

        public Builder(AuthenticationFlowSettings settings)
        {
            if (!Preconditions.NotNull(settings, "settings") || !Preconditions.NotNullOrEmpty(settings.Locale, "locale")) return;

            AuthFlowCallbacks = settings.AuthFlowCallbacks;
            HandleFrictionlessRecovery = settings.HandleFrictionlessRecovery;
            Locale = settings.Locale;
            DisableSso = settings.DisableSso;
            VerifyOnCreate = settings.VerifyOnCreate;
            CustomAttributes = settings.CustomAttributes;
        }

        public AuthenticationFlowSettings Build() => new(this);
    }
}
