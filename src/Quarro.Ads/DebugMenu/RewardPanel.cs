/*
 * Connects the rewarded-ad and credit events of the ad library to a panel and writes the outcome
 * to a single label. Subscribe attaches abstract handlers, so each event runs the override of the
 * derived panel. That panel decides whether a credit event concerns it and then calls ReportReward
 * or ReportFailure. Both write to the log and replace the label's text, and ClearReward sets it
 * back.
 */
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>A panel for rewarded ads, which displays the last reward.</summary>
public abstract class RewardPanel : OfferPanel
{
    public Text? rewardLabel;

    /// <summary>
    /// The full text of the last reward, for the log; currentRewardLabel holds the short text for
    /// the screen. ClearReward resets both.
    /// </summary>
    string? currentReward;
    string? currentRewardLabel;

    protected void ClearReward()
    {
        currentReward = currentRewardLabel = null;
        Show("Reward: None");
    }

    /// <param name="from">The name of the caller, for the log.</param>
    /// <param name="args">The reward.</param>
    protected void ReportReward(string from, CreditSuccessEventArgs args)
    {
        currentReward = $"{args.RewardType}, {args.RewardValue}; Validity: {args.RewardValidity}; ValiditySignature: {args.RewardValiditySignature} at slotname: {args.SlotName} surface:{args.SurfaceName}";
        // A reward of type "coins" with value 5 is displayed as "Reward: coins = 5", while
        // validity, slot and surface appear only in the log.
        currentRewardLabel = $"{args.RewardType} = {args.RewardValue}";
        EngineLog.Info($"{from} current reward: {currentReward}");
        Show("Reward: " + currentRewardLabel);
    }

    /// <param name="from">The name of the caller, for the log.</param>
    /// <param name="args">The reason of the failure.</param>
    protected void ReportFailure(string from, CreditFailureEventArgs args)
    {
        EngineLog.Info($"{from} failed with error[{args.ErrorCode},{args.ErrorMessage}");
        // Takes the place of the reward on the label: code 3 with message "timeout" reads
        // "3-timeout". The two reward fields keep the last successful reward.
        Show($"{args.ErrorCode}-{args.ErrorMessage}");
    }

    /// <summary>
    /// Without a label the text is dropped, but the callers' log entries are still written.
    /// </summary>
    void Show(string text) => rewardLabel.OrNull()?.Content = text;

    // ---- Events of the ad library ----

    protected override void Subscribe(QADEManager ads)
    {
        ads.OnRewardedAdClicked += HandleAdClicked;
        ads.OnRewardedAdDismissedWithResult += HandleAdDismissed;
        ads.OnRewardedAdDisplayed += HandleAdDisplayed;
        ads.OnRewardedAdFailedMemoryThreshold += HandleAdFailedMemoryThreshold;
        ads.OnRewardedAdFailedToDisplay += HandleAdFailedToDisplay;
        ads.OnRewardedAdFailedToLoad += HandleAdFailedToLoad;
        ads.OnRewardedAdLoaded += HandleAdLoaded;
        ads.OnRewardedAdSkipped += HandleAdSkipped;
        // The credit handlers get no sender, so an override that wants its own slot only has to
        // compare the slot name in the arguments.
        ads.OnCreditValidationFailure += HandleCreditValidationFailure;
        ads.OnCreditValidationSuccess += HandleCreditValidationSuccess;
    }

    /// <summary>
    /// Each line must match one in Subscribe. Removing works because a delegate made from the same
    /// object and method compares equal to the one that was added.
    /// </summary>
    protected override void Unsubscribe(QADEManager ads)
    {
        ads.OnRewardedAdClicked -= HandleAdClicked;
        ads.OnRewardedAdDismissedWithResult -= HandleAdDismissed;
        ads.OnRewardedAdDisplayed -= HandleAdDisplayed;
        ads.OnRewardedAdFailedMemoryThreshold -= HandleAdFailedMemoryThreshold;
        ads.OnRewardedAdFailedToDisplay -= HandleAdFailedToDisplay;
        ads.OnRewardedAdFailedToLoad -= HandleAdFailedToLoad;
        ads.OnRewardedAdLoaded -= HandleAdLoaded;
        ads.OnRewardedAdSkipped -= HandleAdSkipped;
        ads.OnCreditValidationFailure -= HandleCreditValidationFailure;
        ads.OnCreditValidationSuccess -= HandleCreditValidationSuccess;
    }

    /// <summary>
    /// Clicks need no treatment that differs between panels, so this handler alone is private and
    /// complete here.
    /// </summary>
    void HandleAdClicked(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdClicked", $"Ad clicked. At surface: '{e.SurfaceName}'");

    /// <summary>
    /// Subscribe attaches these methods directly, so an override may run for an ad of another slot
    /// and has to do its own filtering, or leave it to HandleEvent.
    /// </summary>
    protected abstract void HandleAdLoaded(object? sender, EventArgs e);
    protected abstract void HandleAdFailedToLoad(object? sender, EventArgs e);
    protected abstract void HandleAdDisplayed(object? sender, RewardedAdEventArgs e);
    protected abstract void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e);
    protected abstract void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e);
    protected abstract void HandleAdSkipped(object? sender, EventArgs e);
    protected abstract void HandleAdDismissed(object? sender, RewardedAdEventArgs e);
    protected abstract void HandleCreditValidationSuccess(CreditSuccessEventArgs args);
    protected abstract void HandleCreditValidationFailure(CreditFailureEventArgs args);
}
