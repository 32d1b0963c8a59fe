/*
 * Keeps the debug menu's choices in Preferences and carries them to the ad engine. OnEnabled fills
 * the controls from the saved values, and the On... methods write a value back when the user
 * changes it. SetSettingsFromPrefs later reads the same keys and calls the matching setter on
 * QADEManager for each one found. A key thus links a control, its saved value and, through the
 * applied table, an engine setter, so all its uses must agree.
 */
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// The settings page of the debug menu. Each choice is saved at once. A new environment is applied at once, too; the other settings reach the ad engine
/// when <see cref="SetSettingsFromPrefs"/> is called before it starts.
/// </summary>
public sealed class QADEUISettingsManager : Component
{
    /// <summary>
    /// The key texts name values already stored on devices. Changing one makes the saved choice
    /// unreachable, and the default is displayed again.
    /// </summary>
    public static readonly string DevelopmentModeEnabledKey = "QADE.DevelopmentModeEnabled";
    public static readonly string AdaptiveBannerRotateEnabledKey = "QADE.AdaptiveBannerRotateEnabled";
    public static readonly string BannerHiddenLoadKey = "QADE.BannerHiddenLoad";
    public static readonly string ContinueLoadingI12Key = "QADE.ContinueLoadingI12";
    public static readonly string MoPubTracingKey = "QADE.MoPubTracing";
    public static readonly string MoatEnabledKey = "QADE.MoatEnabled";
    public static readonly string AmazonPrebidEnabledKey = "QADE.AmazonPrebidEnabled";
    public static readonly string MediatorKey = "QADE.Mediator";
    public static readonly string MoPubDebugLogEnabledKey = "QADE.MoPubDebugLogEnabled";
    public static readonly string SurfaceNameEnabledKey = "QADE.SurfaceNameEnabled";
    public static readonly string EnvironmentDropDownValueKey = "QADE.EnvironmentDropDownValue";
    public static readonly string AutomatedInAppPurchaseTrackingEnabledKey = "QADE.AutomatedInAppPurchaseTrackingEnabled";

    /// <summary>The settings that are passed to the ad engine before it starts, in this order.</summary>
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
    public Dropdown? qapEnvironmentDropdown;
    public Dropdown? mediatorDropdown;
    public Toggle? developmentModeToggle;
    public Toggle? adaptiveBannerRotateToggle;
    public Toggle? bannerHiddenLoadToggle;
    public Toggle? continueLoadingI12Toggle;
    public Toggle? mopubTracingToggle;
    public Toggle? moatEnabledToggle;
    public Toggle? amazonPrebidEnabledToggle;
    public Toggle? mopubDebugLogEnabledToggle;
    public Toggle? surfaceNameEnabledToggle;
    public Toggle? automatedInAppPurchaseTrackingEnabledToggle;

    /// <summary>
    /// Fetched on each use, so static and instance methods work on whatever Preferences object is
    /// current.
    /// </summary>
    static Preferences Prefs => Preferences.Current;

    /// <summary>Whether the ad engine gets the name of the place in the menu from which an ad is shown.</summary>
    public static bool SurfaceNameEnabled => Prefs.GetInt(SurfaceNameEnabledKey, 1) != 0;

    /// <summary>Not used by this page, which calls <see cref="QADEManager"/> instead.</summary>
    public AdsRunner? adsRunner;

    public AdsRunner.Mediator mediator => AdsRunner.Mediator.mopub;

    /// <summary>Passes the saved settings to the ad engine. Settings that were never changed are skipped.</summary>
    /// <exception cref="ArgumentException">The saved environment does not exist.</exception>
    public static void SetSettingsFromPrefs()
    {
        // With no QADEManager instance the argument is not evaluated either, so a bad saved name
        // throws only when there is an engine to receive it.
        if (Prefs.HasKey(EnvironmentDropDownValueKey)) QADEManager.Instance?.SetEnvironment(EnvironmentFromString(Prefs.GetString(EnvironmentDropDownValueKey)));
        // A missing key leaves the engine's own default in force, which need not equal the default
        // displayed by OnEnabled. A stored 0 means off, and any other number on.
        foreach (var (key, apply) in applied)
            if (Prefs.HasKey(key) && QADEManager.Instance is { } ads) apply(ads, Prefs.GetInt(key) != 0);
    }

    /// <summary>
    /// The match is case-sensitive, and an unknown name throws ArgumentException. Names chosen in
    /// the dropdown can be parsed because its options come from the same enum.
    /// </summary>
    public static AdsRunner.QAPEnvironment EnvironmentFromString(string name) => Enum.Parse<AdsRunner.QAPEnvironment>(name);

    // ---- Displaying the settings ----

    protected override void OnEnabled()
    {
        // Must come before the selection below, which looks up the saved name among the options.
        // On an empty list the lookup would give -1.
        PopulateEnvironmentDropDown();
        qapEnvironmentDropdown?.SetQuietly(EnvironmentDropDownValueFromString(Prefs.GetString(EnvironmentDropDownValueKey, nameof(AdsRunner.QAPEnvironment.production))));
        Show(developmentModeToggle, DevelopmentModeEnabledKey, 1);
        Show(mopubDebugLogEnabledToggle, MoPubDebugLogEnabledKey, 1);
        Show(adaptiveBannerRotateToggle, AdaptiveBannerRotateEnabledKey, 1);
        Show(bannerHiddenLoadToggle, BannerHiddenLoadKey, 1);
        Show(continueLoadingI12Toggle, ContinueLoadingI12Key, 1);
        Show(mopubTracingToggle, MoPubTracingKey, 0);
        Show(moatEnabledToggle, MoatEnabledKey, 0);
        Show(amazonPrebidEnabledToggle, AmazonPrebidEnabledKey, 0);
        // The default of 1 must equal the one in SurfaceNameEnabled; otherwise the toggle would
        // display a state that is not in effect until the user first changes it.
        Show(surfaceNameEnabledToggle, SurfaceNameEnabledKey, 1);
        Show(automatedInAppPurchaseTrackingEnabledToggle, AutomatedInAppPurchaseTrackingEnabledKey, 0);
        mediatorDropdown?.SetQuietly((int)mediator);

        // The default is for display and only stands in while the key is absent. Storing a value
        // is left to SaveSetting. Controls that the page lacks are skipped.
        static void Show(Toggle? toggle, string key, int defaultValue) => toggle?.SetQuietly(Prefs.GetInt(key, defaultValue) != 0);
    }

    public void PopulateEnvironmentDropDown()
    {
        if (qapEnvironmentDropdown is null) return;
        // The page is filled each time it is enabled, so without clearing, the names would be
        // listed once more on each opening.
        qapEnvironmentDropdown.Options.Clear();
        qapEnvironmentDropdown.Options.AddRange(Enum.GetNames<AdsRunner.QAPEnvironment>());
    }

    /// <summary>Returns the index of an environment in the dropdown; -1 when it is not there.</summary>
    public int EnvironmentDropDownValueFromString(string name) => qapEnvironmentDropdown?.Options.IndexOf(name) ?? -1;

    // ---- Changes by the user ----

    public void OnSettingsEnvironmentSelected(Dropdown dropdown)
    {
        var name = dropdown.Chosen;
        // Saved as a name and not as an index, so the choice keeps its meaning if the order of the
        // options changes.
        Prefs.SetString(EnvironmentDropDownValueKey, name);
        // If no engine exists yet, the choice is still stored, and SetSettingsFromPrefs passes it
        // on later.
        QADEManager.Instance?.SetEnvironment(EnvironmentFromString(name));
        Toast("Environment changed to " + name);
    }

    /// <summary>
    /// Goes straight into a static member of the banner panel and not into Preferences. The index
    /// is cast, so the options must follow the numeric values of BannerPosition.
    /// </summary>
    public void OnSettingsBannerLocationSelected(Dropdown dropdown) => QADEUIBannerManager.bannerPosition = (BannerPosition)dropdown.Value;

    public void OnMediatorSelected(Dropdown dropdown)
    {
        // The first option is ignored: nothing is saved and no message appears.
        if (dropdown.Value == 0) return;
        // The option index must equal the numeric value of the mediator. For a number without a
        // member, ToString returns the digits, so 99 would be saved as "99".
        var chosen = ((AdsRunner.Mediator)dropdown.Value).ToString();
        Prefs.SetString(MediatorKey, chosen);
        Prefs.Save();
        Toast($"Mediator changed to {chosen}. Restart the app to use the new mediator.");
    }

    /// <summary>
    /// Like the toggles below, this only stores the value; no call to the running engine is made.
    /// </summary>
    public void OnDevelopmentModeToggle(bool on) => SaveSetting(DevelopmentModeEnabledKey, on);
    public void OnAdaptiveBannerRotateToggle(bool on) => SaveSetting(AdaptiveBannerRotateEnabledKey, on);
    public void OnBannerHiddenLoadToggle(bool on) => SaveSetting(BannerHiddenLoadKey, on);
    public void OnContinueLoadingI12Toggle(bool on) => SaveSetting(ContinueLoadingI12Key, on);
    public void OnMopubTracingToggle(bool on) => SaveSetting(MoPubTracingKey, on);
    public void OnMoatEnabledToggle(bool on) => SaveSetting(MoatEnabledKey, on);
    public void OnAmazonPrebidEnabledToggle(bool on) => SaveSetting(AmazonPrebidEnabledKey, on);
    public void OnMoPubDebugLogEnabledToggle(bool on) => SaveSetting(MoPubDebugLogEnabledKey, on);
    public void OnSurfaceNameEnabledToggle(bool on) => SaveSetting(SurfaceNameEnabledKey, on);
    public void OnAutomatedInAppPurchaseTrackingEnabledToggle(bool on) => SaveSetting(AutomatedInAppPurchaseTrackingEnabledKey, on);

    /// <summary>
    /// Booleans are stored as 1 or 0, which the readers turn back by testing for a value other than
    /// 0. Saving follows at once, so a change does not wait for another setting to be saved.
    /// </summary>
    static void SaveSetting(string key, bool on)
    {
        Prefs.SetInt(key, on ? 1 : 0);
        Prefs.Save();
    }

    /// <summary>
    /// The message is dropped when there is no toast manager; the setting itself has been stored by
    /// then.
    /// </summary>
    static void Toast(string text) => UIToastManager.Instance?.Toast(text);
}
