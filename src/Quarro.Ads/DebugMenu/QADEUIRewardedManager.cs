using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>Tries out an ad that pays, and tells what it has paid.</summary>
public sealed class QADEUIRewardedManager : OfferPanel
{
    public Text? rewardLabel;

    string? currentReward, currentRewardLabel;

    protected override bool Exists => Ads?.IsRewardedAdExists(SlotName) == true;

    string? SurfaceNameIfEnabled() => QADEUISettingsManager.SurfaceNameEnabled ? SlotName + "_SHOW_BUTTON" : null;

    public override void Create()
    {
        if (Exists) Dispose();
        Ads?.CreateRewardedAd(SlotName!);
        SetButtons(precacheButton, showButton, disposeButton);
    }

    public override void Precache()
    {
        if (!Exists) return;
        Ads!.PrecacheRewardedAd(SlotName);
        SetButtons(showButton, disposeButton);
    }

    public override void Show()
    {
        if (!Exists) return;
        var surface = SurfaceNameIfEnabled();
        Ads!.DidPromptAcceptRewardedAd(SlotName, surface);
        Ads.DidSurfaceClickRewardedAd(SlotName, surface);
        Ads.ShowRewardedAd(SlotName, surface);
        SetButtons(disposeButton);
    }

    public override void Dispose()
    {
        currentReward = currentRewardLabel = null;
        if (Exists)
        {
            Ads!.DestroyRewardedAd(SlotName);
            ReclaimMemory();
            SetButtons(createButton);
        }
        DismissBrandedHUD();
        TellReward("Reward: None");
    }

    void TellReward(string text) => rewardLabel.OrNull()?.Content = text;

    // ---- What the library says ----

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
        ads.OnCreditValidationFailure += HandleCreditValidationFailure;
        ads.OnCreditValidationSuccess += HandleCreditValidationSuccess;
    }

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

    void HandleAdClicked(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdClicked", $"Ad clicked. At surface: '{e.SurfaceName}'");
    void HandleAdDisplayed(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "OnAdDisplayed", $"Ad displayed. At surface: '{e.SurfaceName}'");
    void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display. at surface: '{e.SurfaceName}'");
    void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped.");
    void HandleAdFailedToLoad(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToLoad", "Ad failed to load.");

    void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed memory threshold: low memory at '{e.Stage}' at surface: '{e.SurfaceName}'");

    void HandleAdDismissed(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit. At surface: '{e.SurfaceName}'");

    void HandleAdLoaded(object? sender, EventArgs e)
    {
        if (!TellLoaded(sender, Ads!.GetRewardedAdImageURL)) return;
        var surface = SurfaceNameIfEnabled();
        Ads.DidPromptRewardedAd(SlotName, surface);
        Ads.DidSurfaceRewardedAd(SlotName, surface);
    }

    bool IsOurs(CreditEventArgs credit) => Object.IsActive && SlotName is not null && credit.SlotName == SlotName;

    void HandleCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        if (!IsOurs(args)) return;
        (currentReward, currentRewardLabel) = Describe(args);
        EngineLog.Info($"QADEUIRewardedManager HandleCreditValidationSuccess current reward: {currentReward}");
        TellReward("Reward: " + currentRewardLabel);
    }

    void HandleCreditValidationFailure(CreditFailureEventArgs args)
    {
        if (!IsOurs(args)) return;
        EngineLog.Info($"QADEUIRewardedManager HandleCreditValidationFailure failed with error[{args.ErrorCode},{args.ErrorMessage}");
        TellReward($"{args.ErrorCode}-{args.ErrorMessage}");
    }

    /// <summary>A reward in full, and as it is shown.</summary>
    internal static (string InFull, string Label) Describe(CreditSuccessEventArgs args) => (
        $"{args.RewardType}, {args.RewardValue}; Validity: {args.RewardValidity}; ValiditySignature: {args.RewardValiditySignature} at slotname: {args.SlotName} surface:{args.SurfaceName}",
        $"{args.RewardType} = {args.RewardValue}");
}
