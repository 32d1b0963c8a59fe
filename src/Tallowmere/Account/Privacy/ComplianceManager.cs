using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Tallowmere.App;
using Vessel;
using static Tallowmere.Account.Privacy.VaroExperimentDetails;

namespace Tallowmere.Account.Privacy;

/// <summary>The player's choice about the sale of their data, and the access to the portal on which they make it.</summary>
public class ComplianceManager : BaseManager
{
    /// <summary>The PIN that signs the player in to the portal; null until it is needed.</summary>
    public string? Pin { get; set; }

    public PlayerCCPAStatus PlayerCCPAStatus => _appManager.VaroExperimentParser.PlayerCCPAStatus;

    /// <summary>Deletes the PIN, because the next player needs their own.</summary>
    protected override void OnShutdown()
    {
        base.OnShutdown();
        Pin = null;
    }

    public void OpenCCPAPrivacyPortal() => HandleOpenCCPAPrivacyPortal().FireAndForget();

    public async Task HandleOpenCCPAPrivacyPortal()
    {
        var (kit, ui) = (_appManager.PackageProvider, _appManager.UIManager);
        string? pin;
        ui.ToggleLoadingOverlay(true);
        try { pin = await GetPin(); }
        finally { ui.ToggleLoadingOverlay(false); }
        if (_appManager.PackageProvider != kit) return;   // the game was restarted meanwhile

        if (string.IsNullOrEmpty(pin))
        {
            Log<ComplianceManager>.Info("Unable to acquire pin for CCPA Flow, redirecting to portal");
            var texts = _appManager.LocalizationManager;
            ui.ShowMessagePopup(texts.Localize("failed_to_acquire_ccpa_pin_header"), texts.Localize("failed_to_acquire_ccpa_pin_body"), "OK");
            return;
        }
        Log<ComplianceManager>.Info("CCPA: OpenPrivacyPortal: {0}", _appManager.PortalAddress("", "/ccpa"));
        Device.OpenSecretAddress(_appManager.PortalAddress(pin, "/ccpa"));
    }

    /// <summary>Returns the stored PIN if it is still valid, or requests a new one. Null or empty if there is none.</summary>
    public async Task<string?> GetPin()
    {
        if (_appManager.SocialEngine is not { Authentication.Flow.Account.GameAccount: { } player } kit) return null;

        var key = FormattableString.Invariant($"ccpa_{player.AppId}_{player.PlayerId.Value}_compliance_pin");
        var kept = kit.Preferences is { } preferences ? new CachedPin<ComplianceManager>(ProtectedPreferences.Protect(preferences), key) : null;
        Pin = kept?.Read() ?? Pin;
        if (!string.IsNullOrEmpty(Pin)) return Pin;

        Log<ComplianceManager>.Trace("expired or missing cached pin, fetching fresh");
        if (kit.Compliance is not { } compliance || await compliance.Service.PlayerGeneratePin() is not { IsSuccessful: true } answer) return Pin;

        Log<ComplianceManager>.Trace("successful pin generation, caching");
        Pin = answer.SuccessValue.Pin;
        if (!string.IsNullOrEmpty(Pin)) kept?.Keep(Pin);
        return Pin;
    }
}
