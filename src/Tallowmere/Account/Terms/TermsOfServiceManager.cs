using Tallowmere.App;
using Vessel;

namespace Tallowmere.Account.Terms;

/// <summary>Stores which version of the terms of service the player has accepted, and which one is required.</summary>
public sealed class TermsOfServiceManager : BaseManager
{
    public const string AcceptedKey = "accepted_tos_version";

    /// <summary>The version that players have to accept; 0 until the records are loaded.</summary>
    public int RequiredVersion { get; set; }

    /// <summary>The version that the player has accepted last; 0 for none.</summary>
    public int AcceptedTermsOfServiceVersion
    {
        get => Preferences.Current.GetInt(AcceptedKey);
        set
        {
            if (value == AcceptedTermsOfServiceVersion) return;
            Preferences.Current.SetInt(AcceptedKey, value);
            Preferences.Current.Save();   // at once, so that the question does not return if the game is killed
        }
    }

    public bool HasEverAcceptedTOS() => AcceptedTermsOfServiceVersion > 0;

    public bool HasUpdatedTOS() => AcceptedTermsOfServiceVersion < RequiredVersion;

    /// <summary>Whether there are terms that the player has not accepted yet.</summary>
    public bool ShouldPrompt() => !HasEverAcceptedTOS() || HasUpdatedTOS();

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        RequiredVersion = 0;
        appManager.AssetsLoaded += Setup;
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        _appManager.AssetsLoaded -= Setup;
    }

    void Setup()
    {
        _appManager.AssetsLoaded -= Setup;
        RequiredVersion = _appManager.TuningData?.TermsOfServiceVersion ?? 0;
    }

    public void OnTermsOfServiceAccepted()
    {
        Report("accept");
        AcceptedTermsOfServiceVersion = RequiredVersion;
        AppManager.data.countCall("tos", "view", AcceptedTermsOfServiceVersion);
    }

    /// <summary>Reports to analytics what the player does with the terms.</summary>
    internal void Report(string action) => _appManager.SocialEngine?.QTrack?.TermsOfService.LogEvent(new() { Action = action, ClientDeviceTs = AppManager.CurrentUnixTimeSec });

    public void OpenTermsOfServiceURL() => _appManager.OpenPage(_appManager.TuningData?.QuarroIncData?.TermsOfServiceUrl);

    public void OpenPrivacyPolicyURL() => _appManager.OpenPage(_appManager.TuningData?.QuarroIncData?.PrivacyPolicyUrl);
}
