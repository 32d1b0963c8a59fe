/*
 * Turns a loaded ad into a shown one without any further request from the game. The load event
 * asks the manager to show the ad, display mutes the game and raises the daily count, and
 * dismissal destroys the ad and restores the sound. Slot choice, limit and counting come from the
 * base class, and the handlers are attached from Init until OnCleanUp.
 */
using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;

namespace Tallowmere.Ads;

/// <summary>Handles ads before the game begins. The game itself requests none, but shows one as soon as it is loaded.</summary>
public sealed class AdManagerPrestitialHandler() : AdManagerHandler(AdManager.AdType.PRESTITIAL, AD_TYPE_NAME, SEEN_AD_COUNT_KEY)
{
    const string AD_TYPE_NAME = "prestitial";
    const string SEEN_AD_COUNT_KEY = "day.prestitialAdCount";

    protected override string? SlotIn(AdSlot slots) => slots.Prestitial;
    /// <summary>
    /// The base class compares with a strict less-than, so a limit of 2 lets ads through at counts
    /// 0 and 1, and a limit of 0 turns this kind off.
    /// </summary>
    protected override int MaxIn(QadeAdsConfig config) => config.MaxPrestitialAdsPerDay;
    protected override Logger Log => Log<AdManagerPrestitialHandler>.Instance;

    protected override void PrecacheAd(QADEManager qade, string slot) => qade.PrecachePrestitialAd(slot);
    protected override void ShowAd(QADEManager qade, string slot) => qade.ShowPrestitialAd(slot);
    protected override void DestroyAd(QADEManager qade, string slot) => qade.DestroyPrestitialAd(slot);

    protected override void SubscribeToCallbacks(QADEManager qade)
    {
        qade.OnPrestitialAdClicked += OnPrestitialAdClicked;
        qade.OnPrestitialAdDismissed += OnPrestitialAdDismissed;
        qade.OnPrestitialAdDisplayed += OnPrestitialAdDisplayed;
        qade.OnPrestitialAdFailedToDisplay += OnPrestitialAdFailedToDisplay;
        qade.OnPrestitialAdFailedToLoad += OnPrestitialAdFailedToLoad;
        qade.OnPrestitialAdLoaded += OnPrestitialAdLoaded;
        qade.OnPrestitialAdSkipped += OnPrestitialAdSkipped;
    }

    /// <summary>
    /// Keep this list equal to the one in SubscribeToCallbacks, or a forgotten handler goes on
    /// reacting after OnCleanUp.
    /// </summary>
    protected override void UnsubscribeFromCallbacks(QADEManager qade)
    {
        qade.OnPrestitialAdClicked -= OnPrestitialAdClicked;
        qade.OnPrestitialAdDismissed -= OnPrestitialAdDismissed;
        qade.OnPrestitialAdDisplayed -= OnPrestitialAdDisplayed;
        qade.OnPrestitialAdFailedToDisplay -= OnPrestitialAdFailedToDisplay;
        qade.OnPrestitialAdFailedToLoad -= OnPrestitialAdFailedToLoad;
        qade.OnPrestitialAdLoaded -= OnPrestitialAdLoaded;
        qade.OnPrestitialAdSkipped -= OnPrestitialAdSkipped;
    }

    /// <summary>
    /// React runs its steps before it counts the event, so the request to show goes out before
    /// "ad_loaded" is recorded. An exception while showing does not prevent that count.
    /// </summary>
    void OnPrestitialAdLoaded(object? sender, EventArgs e) => React("ad_loaded", "loaded", () => _adManager.AttemptShowAd(AdManager.AdType.PRESTITIAL));
    void OnPrestitialAdFailedToLoad(object? sender, EventArgs e) => React("ad_failed_load", "failed to load", Destroy);
    /// <summary>
    /// The sender is passed on as the ad for which the manager mutes the game.
    /// </summary>
    void OnPrestitialAdDisplayed(object? sender, EventArgs e) => OnDisplayed(sender);
    void OnPrestitialAdFailedToDisplay(object? sender, EventArgs e) => React("ad_failed_display", "failed to display", Destroy);
    void OnPrestitialAdClicked(object? sender, EventArgs e) => React("ad_clicked", "clicked");
    void OnPrestitialAdDismissed(object? sender, EventArgs e) => React("ad_dismissed", "dismissed", Destroy, Restore);
    void OnPrestitialAdSkipped(object? sender, EventArgs e) => React("ad_skipped", "skipped");
}
