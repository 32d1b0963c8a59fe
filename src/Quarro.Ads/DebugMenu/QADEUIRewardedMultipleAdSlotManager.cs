using System.Collections;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>A row that tries out one of several slots.</summary>
[Cloned]
public sealed class AdSlotUI
{
    /// <summary>Says which slot.</summary>
    public Text adSlotLabel = null!;

    public Button? createButton, precacheButton, showButton, disposeButton, dismissHudButton;

    /// <summary>What <see cref="precacheButton"/> and <see cref="showButton"/> say.</summary>
    public Text? precacheLabel, showLabel;

    public Picture? brandedHud;
}

/// <summary>
/// Tries out several ads that pay side by side, so that they can be compared. Each row has its own buttons; those of a single slot do nothing
/// here, and the ads stay when the panel is left.
/// </summary>
public sealed class QADEUIRewardedMultipleAdSlotManager : RewardPanel
{
    const string Precached = "Precache", Shown = "Show";

    public List<AdSlotUI> adSlots = [];

    string[] slotNames = [];

    /// <summary>A name for each row, with commas between them.</summary>
    public override string? SlotName
    {
        get => base.SlotName;
        set
        {
            base.SlotName = value;
            slotNames = value?.Split(',') ?? [];
            for (var i = 0; i < adSlots.Count; i++) adSlots[i].adSlotLabel.Content = i < slotNames.Length ? slotNames[i] : "";
        }
    }

    protected override void OnStarted() => ForgetReward();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        foreach (var row in adSlots)
            if (Ads.IsRewardedAdExists(row.adSlotLabel.Content) != true) Clear(row);
    }

    // ---- What is pressed ----

    public void CreateRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads.DestroyRewardedAd(slot);
        Ads.CreateRewardedAd(slot);
        SetButtons(row, row.precacheButton);
    }

    public void PrecacheRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads.CreateRewardedAdIfNotExists(slot);
        Ads.PrecacheRewardedAd(slot);
        SetButtons(row, row.disposeButton);
    }

    public void ShowRewardedAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads.ShowRewardedAd(slot);
        SetButtons(row, row.disposeButton);
    }

    public void DisposeRewardedAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads.DestroyRewardedAd(slot);
        ReclaimMemory();
        Clear(row);
        ForgetReward();
    }

    public void DismissOffer(int index)
    {
        if (index >= 0 && index < adSlots.Count) DismissOffer(adSlots[index]);
    }

    static void DismissOffer(AdSlotUI row) => SetBranded(row.brandedHud, row.dismissHudButton, hud: false, dismiss: false);

    /// <summary>A row without a slot does nothing.</summary>
    bool TryFind(int index, out AdSlotUI row, out string slot)
    {
        (row, slot) = index >= 0 && index < adSlots.Count ? (adSlots[index], adSlots[index].adSlotLabel.Content) : (null!, "");
        return slot != "";
    }

    static void Clear(AdSlotUI row)
    {
        SetButtons(row, row.createButton);
        SetTexts(row, Precached, Shown);
        DismissOffer(row);
    }

    static void SetButtons(AdSlotUI row, params ReadOnlySpan<Button?> usable)
    {
        foreach (var button in (ReadOnlySpan<Button?>)[row.createButton, row.precacheButton, row.showButton, row.disposeButton]) button?.Interactable = usable.Contains(button);
    }

    static void SetTexts(AdSlotUI row, string precache, string show)
    {
        row.precacheLabel?.Content = precache;
        row.showLabel?.Content = show;
    }

    public int GetAdSlotUIIndex(string? name) => adSlots.FindIndex(row => row.adSlotLabel.Content == name);

    public int GetRewardedObjectIndex(RewardedAd ad) => GetAdSlotUIIndex(ad.SlotName);

    // ---- What the library says, of any slot ----

    protected override bool DoesSlotNameMatch(object? sender) => true;

    protected override void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display. At surface:'{e.SurfaceName}'");
    protected override void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped");
    protected override void HandleAdDismissed(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit.");

    protected override void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}' at surface '{e.SurfaceName}' ");

    protected override void HandleAdDisplayed(object? sender, RewardedAdEventArgs e)
    {
        if (!Object.IsActive) return;
        Tell($"QAPUIRewardedManager: OnAdDisplayed at surface: '{e.SurfaceName}'", $"Ad displayed. At surface: '{e.SurfaceName}'");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.disposeButton);
        SetTexts(row, Precached, Shown);
    }

    protected override void HandleAdLoaded(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Tell("QAPUIRewardedManager: HandleAdLoaded", "Ad loaded.");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.showButton, row.disposeButton);
        SetTexts(row, Precached, "Show (Loaded)");
        if (Ads.GetRewardedAdImageURL(row.adSlotLabel.Content) is { Length: > 0 } url) StartRoutine(createDismissableOfferImagePopUp(url, row));
    }

    static IEnumerator createDismissableOfferImagePopUp(string url, AdSlotUI row) => ShowOfferImage(url, row.brandedHud, row.dismissHudButton);

    protected override void HandleAdFailedToLoad(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Tell("QAPUIRewardedManager: HandleAdFailedToLoad", "Ad failed to load.");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.precacheButton, row.disposeButton);
        SetTexts(row, "Precache (Failed)", Shown);
    }

    AdSlotUI? RowOf(object? sender) => sender is RewardedAd ad && GetRewardedObjectIndex(ad) is >= 0 and var index ? adSlots[index] : null;

    protected override void HandleCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        if (Object.IsActive) TellReward("QAPUIRewardedManager", args);
    }

    protected override void HandleCreditValidationFailure(CreditFailureEventArgs args)
    {
        if (Object.IsActive) TellFailure("QAPUIRewardedManager HandleCreditValidationFailure()", args);
    }
}
