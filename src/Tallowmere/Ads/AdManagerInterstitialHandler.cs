/*
 * Holds back ads between levels until enough levels have been attempted, on top of the base
 * class's checks of engine, slot and daily limit. OnLevelAttempted raises a stored counter, and
 * ValidateUserEligibleForAds compares it with the configured number before the base class
 * precaches or shows. The engine answers through the events subscribed during Init, which reach
 * React directly or through OnDisplayed. A displayed ad or a new day sets the counter back to
 * zero, so the wait begins again.
 */
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;
using Vessel;
using Logger = Quarro.Core.QLogger.Logger;

namespace Tallowmere.Ads;

/// <summary>Handles ads between two levels, which are shown after a set number of levels.</summary>
public sealed class AdManagerInterstitialHandler() : AdManagerHandler(AdManager.AdType.INTERSTITIAL, AD_TYPE_NAME, SEEN_AD_COUNT_KEY)
{
    const string AD_TYPE_NAME = "interstitial";
    const string SEEN_AD_COUNT_KEY = "day.interstitialAdCount";
    const string LEVELS_ATTEMPTED_KEY = "day.interstitialLevelsAttempted";

    /// <summary>
    /// Lives in the preferences and not in a field, so the count does not depend on the lifetime of
    /// this handler.
    /// </summary>
    public int LevelsAttempted
    {
        get => Preferences.Current.GetInt(LEVELS_ATTEMPTED_KEY);
        set => Preferences.Current.SetInt(LEVELS_ATTEMPTED_KEY, value);
    }

    /// <summary>
    /// Zero without a configuration, which would meet the level condition at once, but MaxAdCount
    /// is then zero too and the base check refuses.
    /// </summary>
    public int LevelsPerInterstitial => Config?.LevelsPerInterstitial ?? 0;

    protected override string? SlotIn(AdSlot slots) => slots.Interstitial;
    protected override int MaxIn(QadeAdsConfig config) => config.MaxInterstitialAdsPerDay;
    protected override Logger Log => Log<AdManagerInterstitialHandler>.Instance;

    public void OnLevelAttempted() => LevelsAttempted++;

    public override void OnNewDayRefresh()
    {
        base.OnNewDayRefresh();
        LevelsAttempted = 0;
    }

    /// <summary>
    /// Guards precaching as well as showing, so with LevelsPerInterstitial at 3 nothing is even
    /// requested after 2 attempts, and the third opens the way.
    /// </summary>
    public override bool ValidateUserEligibleForAds(QADEManager? qade) => base.ValidateUserEligibleForAds(qade) && LevelsAttempted >= LevelsPerInterstitial;

    protected override void PrecacheAd(QADEManager qade, string slot) => qade.PrecacheInterstitialAd(slot);
    protected override void ShowAd(QADEManager qade, string slot) => qade.ShowInterstitialAd(slot);
    protected override void DestroyAd(QADEManager qade, string slot) => qade.DestroyInterstitialAd(slot);

    protected override void SubscribeToCallbacks(QADEManager qade)
    {
        qade.OnInterstitialAdFailedMemoryThreshold += OnInterstitialAdFailedMemoryThreshold;
        qade.OnInterstitialAdClicked += OnInterstitialClicked;
        qade.OnInterstitialAdDismissed += OnInterstitialDismissed;
        qade.OnInterstitialAdDisplayed += OnInterstitialDisplayed;
        qade.OnInterstitialAdFailedToDisplay += OnInterstitialFailedToDisplay;
        qade.OnInterstitialAdFailedToLoad += OnInterstitialFailedToLoad;
        qade.OnInterstitialAdLoaded += OnInterstitialLoaded;
        qade.OnInterstitialAdSkipped += OnInterstitialSkipped;
    }

    /// <summary>
    /// Must mirror SubscribeToCallbacks line for line, because a handler left on the engine would
    /// still react after the cleanup.
    /// </summary>
    protected override void UnsubscribeFromCallbacks(QADEManager qade)
    {
        qade.OnInterstitialAdFailedMemoryThreshold -= OnInterstitialAdFailedMemoryThreshold;
        qade.OnInterstitialAdClicked -= OnInterstitialClicked;
        qade.OnInterstitialAdDismissed -= OnInterstitialDismissed;
        qade.OnInterstitialAdDisplayed -= OnInterstitialDisplayed;
        qade.OnInterstitialAdFailedToDisplay -= OnInterstitialFailedToDisplay;
        qade.OnInterstitialAdFailedToLoad -= OnInterstitialFailedToLoad;
        qade.OnInterstitialAdLoaded -= OnInterstitialLoaded;
        qade.OnInterstitialAdSkipped -= OnInterstitialSkipped;
    }

    void OnInterstitialLoaded(object? sender, EventArgs e) => React("ad_loaded", "loaded");
    void OnInterstitialFailedToLoad(object? sender, EventArgs e) => React("ad_failed_load", "failed to load", Destroy);

    /// <summary>
    /// The level count restarts here and not when the ad is requested, so an ad that fails to
    /// display does not cost the player's progress towards the next one.
    /// </summary>
    void OnInterstitialDisplayed(object? sender, InterstitialAdEventArgs e)
    {
        OnDisplayed(sender);
        LevelsAttempted = 0;
    }

    void OnInterstitialFailedToDisplay(object? sender, InterstitialAdEventArgs e) => React("ad_failed_display", "failed to display", Destroy);
    void OnInterstitialClicked(object? sender, InterstitialAdEventArgs e) => React("ad_clicked", "clicked");
    /// <summary>
    /// Destroy and Restore are separate steps, so the sound returns even if destroying the ad
    /// throws.
    /// </summary>
    void OnInterstitialDismissed(object? sender, InterstitialAdEventArgs e) => React("ad_dismissed", "dismissed", Destroy, Restore);
    void OnInterstitialSkipped(object? sender, EventArgs e) => React("ad_skipped", "skipped");
    void OnInterstitialAdFailedMemoryThreshold(object? sender, InterstitialAdEventArgs e) => React("ad_failed_mem_threshold", "failed memory threshold", Destroy);
}
