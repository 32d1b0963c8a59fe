/*
 * Takes one interstitial slot through creating, precaching, showing and disposing, and reports the
 * library's events for it. The library finds the ad by its slot name, so the panel holds no
 * reference and asks whether the ad exists before each operation. Precaching is optional. A loaded
 * ad may bring an offer image, which the base class downloads and displays and which Dispose hides
 * again.
 */
using Quarro.Ads.Engine.Integration;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The panel that tests interstitials: full-screen ads between two screens of the game.</summary>
public sealed class QADEUIInterstitialManager : OfferPanel
{
    const long PlaceholderAppLoadId = 123456789;

    /// <summary>
    /// Comparing with true makes a null answer count as no ad.
    /// </summary>
    bool Exists => Ads.IsInterstitialAdExists(SlotName) == true;

    public override void Create()
    {
        if (Exists) Dispose();
        // Set before the ad is created, so that the library already has the id at that point.
        NativeInterface.SetQadeAppLoadId(PlaceholderAppLoadId);
        Ads.CreateInterstitialAd(SlotName);
        // showButton is enabled as well, so an ad can also be tested without precaching.
        SetButtons(precacheButton, showButton, disposeButton);
    }

    public override void Precache()
    {
        if (!Exists) return;
        Ads.PrecacheInterstitialAd(SlotName);
        SetButtons(showButton, disposeButton);
    }

    public override void Show()
    {
        if (!Exists) return;
        // With the setting on, the surface name is made from the slot's name: "main" becomes
        // "main_SHOW_BUTTON".
        if (QADEUISettingsManager.SurfaceNameEnabled) Ads.ShowInterstitialAd(SlotName, SlotName + "_SHOW_BUTTON");
        else Ads.ShowInterstitialAd(SlotName);
        // The buttons allow one showing for each created ad; the next one needs Dispose and
        // Create.
        SetButtons(disposeButton);
    }

    public override void Dispose()
    {
        if (Exists)
        {
            Ads.DestroyInterstitialAd(SlotName);
            ReclaimMemory();
            SetButtons(createButton);
        }
        // Stands outside the condition, so that an offer image is hidden even when the ad no
        // longer exists.
        DismissBrandedHUD();
    }

    // ---- Events of the ad library ----

    protected override void Subscribe(QADEManager ads)
    {
        ads.OnInterstitialAdClicked += HandleAdClicked;
        ads.OnInterstitialAdDismissed += HandleAdDismissed;
        ads.OnInterstitialAdDisplayed += HandleAdDisplayed;
        ads.OnInterstitialAdFailedMemoryThreshold += HandleAdFailedMemoryThreshold;
        ads.OnInterstitialAdFailedToDisplay += HandleAdFailedToDisplay;
        ads.OnInterstitialAdFailedToLoad += HandleAdFailedToLoad;
        ads.OnInterstitialAdLoaded += HandleAdLoaded;
        ads.OnInterstitialAdSkipped += HandleAdSkipped;
    }

    protected override void Unsubscribe(QADEManager ads)
    {
        ads.OnInterstitialAdClicked -= HandleAdClicked;
        ads.OnInterstitialAdDismissed -= HandleAdDismissed;
        ads.OnInterstitialAdDisplayed -= HandleAdDisplayed;
        ads.OnInterstitialAdFailedMemoryThreshold -= HandleAdFailedMemoryThreshold;
        ads.OnInterstitialAdFailedToDisplay -= HandleAdFailedToDisplay;
        ads.OnInterstitialAdFailedToLoad -= HandleAdFailedToLoad;
        ads.OnInterstitialAdLoaded -= HandleAdLoaded;
        ads.OnInterstitialAdSkipped -= HandleAdSkipped;
    }

    void HandleAdClicked(object? sender, InterstitialAdEventArgs e) => HandleEvent(sender, "HandleAdClicked", $"Ad clicked at surface {e.SurfaceName}");
    void HandleAdDisplayed(object? sender, InterstitialAdEventArgs e) => HandleEvent(sender, "HandleAdDisplayed", $"Ad displayed at surface {e.SurfaceName}");
    void HandleAdFailedToDisplay(object? sender, InterstitialAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display at surface {e.SurfaceName}");
    void HandleAdDismissed(object? sender, InterstitialAdEventArgs e) => HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed at surface {e.SurfaceName}");
    void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped.");
    void HandleAdFailedToLoad(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToLoad", "Ad failed to load.");
    /// <summary>
    /// The method is passed on instead of its result, so the image's URL is requested only after
    /// ReportLoaded has matched the sender to this slot.
    /// </summary>
    void HandleAdLoaded(object? sender, EventArgs e) => ReportLoaded(sender, Ads.GetInterstitialImageURL);

    void HandleAdFailedMemoryThreshold(object? sender, InterstitialAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}' at surface {e.SurfaceName}");
}
