using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>The kind of credentials that were found and need no input from the player.</summary>
public sealed record FrictionlessRecovery(AuthenticationMethod AuthenticationMethod);

/// <summary>Whether to use the account of such credentials, or to create a new one.</summary>
public enum FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel }

/// <summary>The settings for signing in. Created by a <see cref="Builder"/>.</summary>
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

    /// <summary>Chooses whether to use credentials that need no input from the player. If null, they are not looked for.</summary>
    public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>? HandleFrictionlessRecovery { get; }

    /// <summary>The language of emails to the player, for example "en_US".</summary>
    public string Locale { get; }

    /// <summary>Not used.</summary>
    public bool VerifyOnCreate { get; }

    /// <summary>Whether logins are not shared with the maker's other games.</summary>
    public bool DisableSso { get; }

    /// <summary>Attributes that are sent with most requests to the identity service.</summary>
    public Dictionary<string, string>? CustomAttributes { get; }

    /// <summary>Shows the prompts for the player.</summary>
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
