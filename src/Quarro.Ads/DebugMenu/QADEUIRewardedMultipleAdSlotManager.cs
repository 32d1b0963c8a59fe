using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>A row that tries out one of several slots.</summary>
[Cloned]
public sealed class AdSlotUI
{
    /// <summary>Says which slot.</summary>
    public Text? adSlotLabel;

    public Button? createButton, precacheButton, showButton, disposeButton, dismissHudButton;

    /// <summary>What <see cref="precacheButton"/> and <see cref="showButton"/> say.</summary>
    public Text? precacheLabel, showLabel;

    public Picture? brandedHud;
}

/// <summary>Tries out several ads that pay side by side, so that they can be compared. They stay when the panel is left.</summary>
public sealed class QADEUIRewardedMultipleAdSlotManager : Component, IAdSlotPanel
{
    const string Precached = "Precache", Shown = "Show";

    public Text? slotNameLabel, rewardLabel;
    public List<AdSlotUI> adSlots = [];

    string[] slotNames = [];
    string? slotName, currentReward, currentRewardLabel;
    QADEManager? heard;

    static QADEManager? Ads => QADEManager.Instance;

    /// <summary>A name for each row, with commas between them.</summary>
    public string? SlotName
    {
        get => slotName;
        set
        {
            slotName = value;
            slotNames = value?.Split(',') ?? [];
            for (var i = 0; i < adSlots.Count; i++) adSlots[i].adSlotLabel!.Content = i < slotNames.Length ? slotNames[i] : "";
        }
    }

    // ---- What is pressed ----

    public void CreateRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads?.DestroyRewardedAd(slot);
        Ads?.CreateRewardedAd(slot);
        SetButtons(row, row.precacheButton);
    }

    public void PrecacheRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads?.CreateRewardedAdIfNotExists(slot);
        Ads?.PrecacheRewardedAd(slot);
        SetButtons(row, row.disposeButton);
    }

    public void ShowRewardedAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        Ads?.ShowRewardedAd(slot);
        SetButtons(row, row.disposeButton);
    }

    public void DisposeRewardedAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        currentReward = currentRewardLabel = null;
        Ads?.DestroyRewardedAd(slot);
        AdSlotPanel.ReclaimMemory();
        SetButtons(row, row.createButton);
        SetTexts(row, Precached, Shown);
        DismissBrandedHUD(index);
        TellReward("Reward: None");
    }

    public void DismissBrandedHUD(int index)
    {
        if (index >= 0 && index < adSlots.Count) OfferPanel.SetBranded(adSlots[index].brandedHud, adSlots[index].dismissHudButton, hud: false, dismiss: false);
    }

    /// <summary>A row without a slot does nothing.</summary>
    bool TryFind(int index, out AdSlotUI row, out string slot)
    {
        (row, slot) = index >= 0 && index < adSlots.Count ? (adSlots[index], adSlots[index].adSlotLabel!.Content) : (null!, "");
        return slot != "";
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

    void TellReward(string text) => rewardLabel?.Content = text;

    public int GetAdSlotUIIndex(string? name) => adSlots.FindIndex(row => row.adSlotLabel!.Content == name);

    public int GetRewardedObjectIndex(RewardedAd ad) => GetAdSlotUIIndex(ad.SlotName);

    // ---- Life ----

    protected override void OnStarted() => TellReward("Reward: None");

    protected override void OnEnabled()
    {
        foreach (var row in adSlots)
        {
            if (Ads?.IsRewardedAdExists(row.adSlotLabel!.Content) != true) SetButtons(row, row.createButton);
            OfferPanel.SetBranded(row.brandedHud, row.dismissHudButton, hud: false, dismiss: false);
        }
        if ((heard = Ads) is not { } ads) return;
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

    protected override void OnDisabled()
    {
        if (heard is not { } ads) return;
        heard = null;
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

    // ---- What the library says, of any slot ----

    void HandleEvent(object? sender, string eventName, string message)
    {
        if (Object.IsActive) Tell($"QADEUIRewardedMultipleAdSlotManager: {eventName} {message}", message);
    }

    static void Tell(string logged, string shown)
    {
        EngineLog.Info(logged);
        UIToastManager.Instance?.Toast(shown);
    }

    void HandleAdClicked(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdClicked", $"Ad clicked. At surface: '{e.SurfaceName}'");
    void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display. At surface:'{e.SurfaceName}'");
    void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped");
    void HandleAdDismissed(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit.");

    void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}' at surface '{e.SurfaceName}' ");

    void HandleAdDisplayed(object? sender, RewardedAdEventArgs e)
    {
        if (!Object.IsActive) return;
        Tell($"QAPUIRewardedManager: OnAdDisplayed at surface: '{e.SurfaceName}'", $"Ad displayed. At surface: '{e.SurfaceName}'");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.disposeButton);
        SetTexts(row, Precached, Shown);
    }

    void HandleAdLoaded(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Tell("QAPUIRewardedManager: HandleAdLoaded", "Ad loaded.");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.showButton, row.disposeButton);
        SetTexts(row, Precached, "Show (Loaded)");
        if (Ads?.GetRewardedAdImageURL(row.adSlotLabel!.Content) is { Length: > 0 } url) StartRoutine(OfferPanel.ShowOfferImage(url, row.brandedHud, row.dismissHudButton));
    }

    void HandleAdFailedToLoad(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Tell("QAPUIRewardedManager: HandleAdFailedToLoad", "Ad failed to load.");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.precacheButton, row.disposeButton);
        SetTexts(row, "Precache (Failed)", Shown);
    }

    AdSlotUI? RowOf(object? sender) => sender is RewardedAd ad && GetRewardedObjectIndex(ad) is >= 0 and var index ? adSlots[index] : null;

    void HandleCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        if (!Object.IsActive) return;
        (currentReward, currentRewardLabel) = QADEUIRewardedManager.Describe(args);
        EngineLog.Info($"QAPUIRewardedManager current reward: {currentReward}");
        TellReward("Reward: " + currentRewardLabel);
    }

    void HandleCreditValidationFailure(CreditFailureEventArgs args)
    {
        if (!Object.IsActive) return;
        EngineLog.Info($"QAPUIRewardedManager HandleCreditValidationFailure() failed with error[{args.ErrorCode},{args.ErrorMessage}");
        TellReward($"{args.ErrorCode}-{args.ErrorMessage}");
    }
}
