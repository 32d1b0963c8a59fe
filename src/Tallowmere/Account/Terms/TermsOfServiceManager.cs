using Tallowmere.App;
using Vessel;

namespace Tallowmere.Account.Terms;

/// <summary>Knows which terms players must have accepted, and which they have.</summary>
public sealed class TermsOfServiceManager : BaseManager
{
    public const string AcceptedKey = "accepted_tos_version";

    /// <summary>Known once the records are there.</summary>
    public int RequiredVersion { get; set; }

    /// <summary>0 for players who have never accepted any.</summary>
    public int AcceptedTermsOfServiceVersion
    {
        get => Preferences.Current.GetInt(AcceptedKey);
        set
        {
            if (value == AcceptedTermsOfServiceVersion) return;
            Preferences.Current.SetInt(AcceptedKey, value);
            Preferences.Current.Save();   // nobody wants to be asked again because the game was ended by force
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
        Tell("accept");
        AcceptedTermsOfServiceVersion = RequiredVersion;
        AppManager.data.countCall("tos", "view", AcceptedTermsOfServiceVersion);
    }

    /// <summary>Reports what a player does with the terms, where reports are taken.</summary>
    internal void Tell(string action) => _appManager.SocialEngine?.QTrack?.TermsOfService.LogEvent(new() { Action = action, ClientDeviceTs = AppManager.CurrentUnixTimeSec });

    public void OpenTermsOfServiceURL() => _appManager.OpenPage(_appManager.TuningData?.QuarroIncData?.TermsOfServiceUrl);

    public void OpenPrivacyPolicyURL() => _appManager.OpenPage(_appManager.TuningData?.QuarroIncData?.PrivacyPolicyUrl);
}
