using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// The menu's page of settings. Each choice is kept at once, and reaches the ad engine when <see cref="SetSettingsFromPrefs"/> is called before it
/// starts; the environment does so right away.
/// </summary>
public sealed class QADEUISettingsManager : Component
{
    public static readonly string
        DevelopmentModeEnabledKey = "QADE.DevelopmentModeEnabled",
        AdaptiveBannerRotateEnabledKey = "QADE.AdaptiveBannerRotateEnabled",
        BannerHiddenLoadKey = "QADE.BannerHiddenLoad",
        ContinueLoadingI12Key = "QADE.ContinueLoadingI12",
        MoPubTracingKey = "QADE.MoPubTracing",
        MoatEnabledKey = "QADE.MoatEnabled",
        AmazonPrebidEnabledKey = "QADE.AmazonPrebidEnabled",
        MediatorKey = "QADE.Mediator",
        MoPubDebugLogEnabledKey = "QADE.MoPubDebugLogEnabled",
        SurfaceNameEnabledKey = "QADE.SurfaceNameEnabled",
        EnvironmentDropDownValueKey = "QADE.EnvironmentDropDownValue",
        AutomatedInAppPurchaseTrackingEnabledKey = "QADE.AutomatedInAppPurchaseTrackingEnabled";

    /// <summary>What reaches the ad engine before it starts, in this order.</summary>
    static readonly (string Key, Action<QADEManager, bool> Apply)[] applied =
    [
        (AdaptiveBannerRotateEnabledKey, static (ads, on) => ads.SetAdaptiveBannerRotateEnabled(on)),
        (BannerHiddenLoadKey, static (ads, on) => ads.SetBannerHiddenLoadEnabled(on)),
        (ContinueLoadingI12Key, static (ads, on) => ads.SetContinueLoadingI12Enabled(on)),
        (MoPubTracingKey, static (ads, on) => ads.SetMoPubTracingEnabled(on)),
        (MoatEnabledKey, static (ads, on) => ads.SetMoatEnabled(on)),
        (AmazonPrebidEnabledKey, static (ads, on) => ads.SetAmazonPrebidEnabled(on)),
        (MoPubDebugLogEnabledKey, static (ads, on) => ads.SetMoPubDebugLogEnabled(on)),
        (AutomatedInAppPurchaseTrackingEnabledKey, static (ads, on) => ads.SetAutomatedInAppPurchaseTrackingEnabled(on)),
    ];

    public ScrollView scrollRect = null!;
    public Dropdown? qapEnvironmentDropdown, mediatorDropdown;
    public Toggle? developmentModeToggle, adaptiveBannerRotateToggle, bannerHiddenLoadToggle, continueLoadingI12Toggle, mopubTracingToggle;
    public Toggle? moatEnabledToggle, amazonPrebidEnabledToggle, mopubDebugLogEnabledToggle, surfaceNameEnabledToggle, automatedInAppPurchaseTrackingEnabledToggle;

    static Preferences Kept => Preferences.Current;

    /// <summary>Whether the ad engine is told from where in the menu an ad is shown.</summary>
    public static bool SurfaceNameEnabled => Kept.GetInt(SurfaceNameEnabledKey, 1) != 0;

    /// <summary>For pages that ask the library itself; this one goes by <see cref="QADEManager"/>.</summary>
    public AdsRunner? adsRunner;

    public AdsRunner.Mediator mediator => AdsRunner.Mediator.mopub;

    /// <summary>Hands what was chosen to the ad engine. What was not is left as it is.</summary>
    /// <exception cref="ArgumentException">There is no environment of the name that is kept.</exception>
    public static void SetSettingsFromPrefs()
    {
        if (Kept.HasKey(EnvironmentDropDownValueKey)) QADEManager.Instance?.SetEnvironment(EnvironmentFromString(Kept.GetString(EnvironmentDropDownValueKey)));
        foreach (var (key, apply) in applied)
            if (Kept.HasKey(key) && QADEManager.Instance is { } ads) apply(ads, Kept.GetInt(key) != 0);
    }

    public static AdsRunner.QAPEnvironment EnvironmentFromString(string name) => Enum.Parse<AdsRunner.QAPEnvironment>(name);

    // ---- The page ----

    protected override void OnEnabled()
    {
        PopulateEnvironmentDropDown();
        qapEnvironmentDropdown?.SetQuietly(EnvironmentDropDownValueFromString(Kept.GetString(EnvironmentDropDownValueKey, nameof(AdsRunner.QAPEnvironment.production))));
        Show(developmentModeToggle, DevelopmentModeEnabledKey, 1);
        Show(mopubDebugLogEnabledToggle, MoPubDebugLogEnabledKey, 1);
        Show(adaptiveBannerRotateToggle, AdaptiveBannerRotateEnabledKey, 1);
        Show(bannerHiddenLoadToggle, BannerHiddenLoadKey, 1);
        Show(continueLoadingI12Toggle, ContinueLoadingI12Key, 1);
        Show(mopubTracingToggle, MoPubTracingKey, 0);
        Show(moatEnabledToggle, MoatEnabledKey, 0);
        Show(amazonPrebidEnabledToggle, AmazonPrebidEnabledKey, 0);
        Show(surfaceNameEnabledToggle, SurfaceNameEnabledKey, 1);
        Show(automatedInAppPurchaseTrackingEnabledToggle, AutomatedInAppPurchaseTrackingEnabledKey, 0);
        mediatorDropdown?.SetQuietly((int)mediator);

        static void Show(Toggle? toggle, string key, int usual) => toggle?.SetQuietly(Kept.GetInt(key, usual) != 0);
    }

    public void PopulateEnvironmentDropDown()
    {
        if (qapEnvironmentDropdown is null) return;
        qapEnvironmentDropdown.Options.Clear();
        qapEnvironmentDropdown.Options.AddRange(Enum.GetNames<AdsRunner.QAPEnvironment>());
    }

    /// <summary>The place of an environment among the options; -1 when it is none of them.</summary>
    public int EnvironmentDropDownValueFromString(string name) => qapEnvironmentDropdown?.Options.IndexOf(name) ?? -1;

    // ---- What is chosen ----

    public void OnSettingsEnvironmentSelected(Dropdown dropdown)
    {
        var name = dropdown.Chosen;
        Kept.SetString(EnvironmentDropDownValueKey, name);
        QADEManager.Instance?.SetEnvironment(EnvironmentFromString(name));
        Toast("Environment changed to " + name);
    }

    public void OnSettingsBannerLocationSelected(Dropdown dropdown) => QADEUIBannerManager.bannerPosition = (BannerPosition)dropdown.Value;

    public void OnMediatorSelected(Dropdown dropdown)
    {
        if (dropdown.Value == 0) return;
        var chosen = ((AdsRunner.Mediator)dropdown.Value).ToString();
        Kept.SetString(MediatorKey, chosen);
        Kept.Save();
        Toast($"Mediator changed to {chosen}. Restart the app to use the new mediator.");
    }

    public void OnDevelopmentModeToggle(bool on) => Keep(DevelopmentModeEnabledKey, on);
    public void OnAdaptiveBannerRotateToggle(bool on) => Keep(AdaptiveBannerRotateEnabledKey, on);
    public void OnBannerHiddenLoadToggle(bool on) => Keep(BannerHiddenLoadKey, on);
    public void OnContinueLoadingI12Toggle(bool on) => Keep(ContinueLoadingI12Key, on);
    public void OnMopubTracingToggle(bool on) => Keep(MoPubTracingKey, on);
    public void OnMoatEnabledToggle(bool on) => Keep(MoatEnabledKey, on);
    public void OnAmazonPrebidEnabledToggle(bool on) => Keep(AmazonPrebidEnabledKey, on);
    public void OnMoPubDebugLogEnabledToggle(bool on) => Keep(MoPubDebugLogEnabledKey, on);
    public void OnSurfaceNameEnabledToggle(bool on) => Keep(SurfaceNameEnabledKey, on);
    public void OnAutomatedInAppPurchaseTrackingEnabledToggle(bool on) => Keep(AutomatedInAppPurchaseTrackingEnabledKey, on);

    static void Keep(string key, bool on)
    {
        Kept.SetInt(key, on ? 1 : 0);
        Kept.Save();
    }

    static void Toast(string text) => UIToastManager.Instance?.Toast(text);
}
