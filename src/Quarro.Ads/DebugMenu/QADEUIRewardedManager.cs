/*
 * Walks one rewarded ad slot through create, precache, show and destroy, and tells the ad library
 * about each prompt and click on the way. The operations act on the ad in SlotName and then choose
 * the next buttons; the events attached by RewardPanel come back to the handlers below. A loaded
 * ad is announced as a prompt, and Show reports its acceptance before it displays the ad. Credit
 * results are filtered by slot name before they reach the reward label.
 */
namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The panel that tests rewarded ads: ads for which the player receives a reward.</summary>
public sealed class QADEUIRewardedManager : RewardPanel
{
    bool Exists => Ads.IsRewardedAdExists(SlotName) == true;

    /// <summary>
    /// With the setting on, slot "abc" gives "abc_SHOW_BUTTON"; with it off, the calls get null as
    /// the surface.
    /// </summary>
    string? SurfaceNameIfEnabled() => QADEUISettingsManager.SurfaceNameEnabled ? SlotName + "_SHOW_BUTTON" : null;

    public override void Create()
    {
        if (Exists) Dispose();
        Ads.CreateRewardedAd(SlotName!);
        SetButtons(precacheButton, showButton, disposeButton);
    }

    public override void Precache()
    {
        if (!Exists) return;
        Ads.PrecacheRewardedAd(SlotName);
        SetButtons(showButton, disposeButton);
    }

    public override void Show()
    {
        if (!Exists) return;
        // Read once, so that the accept, the click and the show all carry the same surface.
        var surface = SurfaceNameIfEnabled();
        Ads.DidPromptAcceptRewardedAd(SlotName, surface);
        Ads.DidSurfaceClickRewardedAd(SlotName, surface);
        Ads.ShowRewardedAd(SlotName, surface);
        SetButtons(disposeButton);
    }

    public override void Dispose()
    {
        if (Exists)
        {
            Ads.DestroyRewardedAd(SlotName);
            ReclaimMemory();
            SetButtons(createButton);
        }
        // Outside the check for an ad, so the branded picture and the reward text are also reset
        // when the ad is already gone.
        DismissBrandedHUD();
        ClearReward();
    }

    // ---- Events of the ad library ----

    protected override void HandleAdDisplayed(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "OnAdDisplayed", $"Ad displayed. At surface: '{e.SurfaceName}'");
    protected override void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display. at surface: '{e.SurfaceName}'");
    protected override void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped.");
    protected override void HandleAdFailedToLoad(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToLoad", "Ad failed to load.");

    protected override void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed memory threshold: low memory at '{e.Stage}' at surface: '{e.SurfaceName}'");

    protected override void HandleAdDismissed(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit. At surface: '{e.SurfaceName}'");

    protected override void HandleAdLoaded(object? sender, EventArgs e)
    {
        // A false result ends the handler, so no prompt is reported for that event.
        if (!ReportLoaded(sender, Ads.GetRewardedAdImageURL)) return;
        var surface = SurfaceNameIfEnabled();
        Ads.DidPromptRewardedAd(SlotName, surface);
        Ads.DidSurfaceRewardedAd(SlotName, surface);
    }

    protected override void HandleCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        if (IsOurs(args)) ReportReward("QADEUIRewardedManager HandleCreditValidationSuccess", args);
    }

    protected override void HandleCreditValidationFailure(CreditFailureEventArgs args)
    {
        if (IsOurs(args)) ReportFailure("QADEUIRewardedManager HandleCreditValidationFailure", args);
    }

    /// <summary>
    /// Credit events carry a slot name but no sender, so the match is made here. The null test
    /// keeps a panel without a slot from matching an event whose slot name is null too.
    /// </summary>
    bool IsOurs(CreditEventArgs credit) => Object.IsActive && SlotName is not null && credit.SlotName == SlotName;
}
