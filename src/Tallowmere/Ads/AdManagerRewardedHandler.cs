/*
 * Keeps a rewarded ad in stock and reports to the waiting RewardedAdContext whether the player
 * earned the reward. OnInitialPrecache requests the first ad, and after a dismissal or a failed
 * display the handler asks for the next. IsPrecaching prevents overlapping requests, and
 * DidFailToLoad closes the normal path of requests after a failure. The outcomes of an ad lead to
 * CompleteRewardContext, which hands over the result and clears the context before the ad is
 * destroyed.
 */
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;
using static Tallowmere.Ads.AdManager;
using Logger = Quarro.Core.QLogger.Logger;

namespace Tallowmere.Ads;

/// <summary>Handles ads that players watch for a reward. One is always loaded in advance. If loading fails, no more are shown until the next start.</summary>
public sealed class AdManagerRewardedHandler() : AdManagerHandler(AdType.REWARDED, AD_TYPE_NAME, SEEN_AD_COUNT_KEY)
{
    const string AD_TYPE_NAME = "rewarded";
    const string SEEN_AD_COUNT_KEY = "day.rewardedAdCount";

    /// <summary>The purpose of the next ad.</summary>
    public RewardedAdContext? RewardedContext { get; set; }

    /// <summary>
    /// Set by GiveUp and cleared only by a load event. While it is true, AttemptPrecacheAd and
    /// AttemptShowAd do nothing, because both ask ValidateUserEligibleForAds first.
    /// </summary>
    public bool DidFailToLoad { get; private set; }

    /// <summary>
    /// True from the request until the ad loads, fails or is destroyed. If it stayed true,
    /// PrecacheAd would turn away later requests.
    /// </summary>
    public bool IsPrecaching { get; private set; }

    protected override string? SlotIn(AdSlot slots) => slots.Rewarded;
    protected override int MaxIn(QadeAdsConfig config) => config.MaxRewardedAdsPerDay;
    protected override Logger Log => Log<AdManagerRewardedHandler>.Instance;

    public void SetRewardedAdContext(RewardedAdContext? context) => RewardedContext = context;

    public override bool ValidateUserEligibleForAds(QADEManager? qade) => base.ValidateUserEligibleForAds(qade) && !DidFailToLoad;

    /// <summary>
    /// Checks only the engine and the slot, and calls Precache directly, so the first request
    /// ignores the daily limit. AttemptShowAd still applies that limit.
    /// </summary>
    public override void OnInitialPrecache(QADEManager? qade)
    {
        if (qade is null || string.IsNullOrEmpty(AdSlot)) return;
        Log.Info("AdManagerRewardedHandler OnInitialPrecache: Pre-caching now");
        Precache(qade);
    }

    protected override void PrecacheAd(QADEManager qade, string slot)
    {
        if (IsPrecaching)
        {
            Log.Info("RewardedAd Precache already in progress");
            return;
        }
        // Set before the engine is called, so that a load event raised during the call can clear
        // it without being overwritten afterwards.
        IsPrecaching = true;
        qade.PrecacheRewardedAd(slot);
    }

    protected override void ShowAd(QADEManager qade, string slot)
    {
        qade.ShowRewardedAd(slot);
        // The game is blocked only after the engine was told to show the ad. OnRewardedAdDisplayed
        // later stops the timeout.
        _adManager.BlockGame(qade.GetRewardedAd(slot)!);
    }

    protected override void DestroyAd(QADEManager qade, string slot) => qade.DestroyRewardedAd(slot);

    /// <summary>
    /// Also useful without an engine: the base method then skips the engine call but still releases
    /// the slot, and the flag is cleared either way.
    /// </summary>
    public override void AttemptDestroyAd(QADEManager? qade)
    {
        base.AttemptDestroyAd(qade);
        IsPrecaching = false;   // a destroyed ad does not report that it is loaded
    }

    /// <summary>Handles an ad that has failed to load, or that did not appear in time.</summary>
    internal void GiveUp()
    {
        Log.Error("RewardedAd OnRewardedAdFailedToLoad");
        (DidFailToLoad, IsPrecaching) = (true, false);
        // The context is completed with false first, so whoever waits for the reward gets an
        // answer. No next ad is requested, since DidFailToLoad is already true and would refuse
        // it.
        React("ad_failed_load", "failed to load", () => CompleteRewardContext(success: false), Destroy);
    }

    internal void CompleteRewardContext(bool success)
    {
        // The context is taken out before it is completed. A second event for the same ad then
        // finds null and cannot complete it twice, and a context set during Complete is not wiped.
        // The manager is told even when there was none.
        var context = RewardedContext;
        RewardedContext = null;
        context?.Complete(success);
        _adManager.OnRewardedContextComplete(context);
    }

    protected override void SubscribeToCallbacks(QADEManager qade)
    {
        qade.OnCreditValidationFailure += OnCreditValidationFailure;
        qade.OnCreditValidationSuccess += OnCreditValidationSuccess;
        qade.OnRewardedAdClicked += OnRewardedAdClicked;
        qade.OnRewardedAdDismissedWithResult += OnRewardedAdDismissed;
        qade.OnRewardedAdDisplayed += OnRewardedAdDisplayed;
        qade.OnRewardedAdFailedMemoryThreshold += OnRewardedAdFailedMemoryThreshold;
        qade.OnRewardedAdFailedToDisplay += OnRewardedAdFailedToDisplay;
        qade.OnRewardedAdFailedToLoad += OnRewardedAdFailedToLoad;
        qade.OnRewardedAdLoaded += OnRewardedAdLoaded;
        qade.OnRewardedAdSkipped += OnRewardedAdSkipped;
    }

    protected override void UnsubscribeFromCallbacks(QADEManager qade)
    {
        qade.OnCreditValidationFailure -= OnCreditValidationFailure;
        qade.OnCreditValidationSuccess -= OnCreditValidationSuccess;
        qade.OnRewardedAdClicked -= OnRewardedAdClicked;
        qade.OnRewardedAdDismissedWithResult -= OnRewardedAdDismissed;
        qade.OnRewardedAdDisplayed -= OnRewardedAdDisplayed;
        qade.OnRewardedAdFailedMemoryThreshold -= OnRewardedAdFailedMemoryThreshold;
        qade.OnRewardedAdFailedToDisplay -= OnRewardedAdFailedToDisplay;
        qade.OnRewardedAdFailedToLoad -= OnRewardedAdFailedToLoad;
        qade.OnRewardedAdLoaded -= OnRewardedAdLoaded;
        qade.OnRewardedAdSkipped -= OnRewardedAdSkipped;
    }

    void OnRewardedAdLoaded(object? sender, EventArgs e)
    {
        (DidFailToLoad, IsPrecaching) = (false, false);
        React("ad_loaded", "loaded");
    }

    void OnRewardedAdFailedToLoad(object? sender, EventArgs e) => GiveUp();

    void OnRewardedAdDisplayed(object? sender, RewardedAdEventArgs e)
    {
        // Ends the wait for the ad to appear before anything else is done, so that an ad already
        // on screen is not given up as late.
        _adManager.StopTimeout();
        OnDisplayed(sender);
    }

    void OnRewardedAdFailedToDisplay(object? sender, RewardedAdEventArgs e)
    {
        Log.Error("RewardedAd OnRewardedAdFailedToDisplay {0} {1}", e.SurfaceName, e.Stage);
        // PrecacheNext must come after Destroy, because AttemptDestroyAd releases the slot and
        // clears IsPrecaching. In the opposite order it would undo the new request.
        React("ad_failed_display", "failed to display", () => CompleteRewardContext(success: false), Destroy, PrecacheNext);
    }

    void OnRewardedAdClicked(object? sender, RewardedAdEventArgs e) => React("ad_clicked", "clicked");

    void OnRewardedAdDismissed(object? sender, RewardedAdEventArgs e)
    {
        Log.Info("RewardedAd Dismissed {0} Credit? {1}", e.SurfaceName, e.DidReceiveCredit);
        // DidReceiveCredit alone decides the result, so an ad closed without credit completes the
        // context with false. The sound returns last, even if an earlier step throws.
        React("ad_dismissed", "dismissed", () => CompleteRewardContext(e.DidReceiveCredit), Destroy, PrecacheNext, Restore);
    }

    void OnRewardedAdSkipped(object? sender, EventArgs e) => React("ad_skipped", "skipped");

    void OnRewardedAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e)
    {
        Log.Error("RewardedAd OnRewardedAdFailedMemoryThreshold {0} {1}", e.SurfaceName, e.Stage);
        IsPrecaching = false;
        // Unlike a failed display, this does not ask for another ad.
        React("ad_failed_mem_threshold", "failed memory threshold", () => CompleteRewardContext(success: false), Destroy);
    }

    // The reward depends on the dismissal event; these two are only counted.

    void OnCreditValidationSuccess(CreditSuccessEventArgs e)
    {
        Log.Info($"RewardedAd OnCreditValidationSuccess {e.SlotName} {e.SurfaceName} {e.RewardType} {e.RewardValidity} {e.RewardValue}");
        // The null action keeps React from writing a second log line beside the one above.
        React("ad_credit_success", null);
    }

    void OnCreditValidationFailure(CreditFailureEventArgs e)
    {
        Log.Error($"RewardedAd OnCreditValidationFailure {e.SlotName} {e.SurfaceName} {e.ErrorCode} {e.ErrorMessage}");
        React("ad_credit_failure", null);
    }

    void PrecacheNext() => _adManager.AttemptPrecacheAd(AdType.REWARDED);
}
