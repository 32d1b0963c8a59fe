/*
 * Runs several rewarded ads at once, with one row of controls for each. Setting SlotName splits
 * the list of names over the row labels, and from then on a label's text is the slot name used in
 * calls to the ad library. Button methods take a row index and go through TryFind; events take the
 * opposite way, from the ad's slot name back to its row through RowOf. Buttons and captions belong
 * to a row, while the reward label is shared by all rows.
 */
using System.Collections;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The row of controls for one of several slots.</summary>
[Cloned]
public sealed class AdSlotUI
{
    /// <summary>Displays the name of the slot.</summary>
    public Text adSlotLabel = null!;

    public Button? createButton;
    public Button? precacheButton;
    public Button? showButton;
    public Button? disposeButton;
    public Button? dismissHudButton;

    /// <summary>The label of <see cref="precacheButton"/>.</summary>
    public Text? precacheLabel;

    /// <summary>The label of <see cref="showButton"/>.</summary>
    public Text? showLabel;

    /// <summary>
    /// Receives the offer image once an ad with an image address has loaded; DismissOffer switches
    /// it off together with dismissHudButton.
    /// </summary>
    public Picture? brandedHud;
}

/// <summary>
/// Tests several rewarded ads side by side. Each slot has a row with its own buttons. The operations for a single slot do nothing here, and the ads are
/// kept when the panel is closed.
/// </summary>
public sealed class QADEUIRewardedMultipleAdSlotManager : RewardPanel
{
    const string Precached = "Precache";
    const string Shown = "Show";

    public List<AdSlotUI> adSlots = [];

    string[] slotNames = [];

    /// <summary>The names of the slots, one for each row, separated by commas.</summary>
    public override string? SlotName
    {
        get => base.SlotName;
        set
        {
            base.SlotName = value;
            // Names are not trimmed, so "a, b" yields "a" and " b". Null yields no names.
            slotNames = value?.Split(',') ?? [];
            // Rows beyond the last name get an empty label, which TryFind refuses: "a,b" with
            // three rows leaves the third without a slot. Names beyond the last row are not
            // displayed and cannot be reached.
            for (var i = 0; i < adSlots.Count; i++) adSlots[i].adSlotLabel.Content = i < slotNames.Length ? slotNames[i] : "";
        }
    }

    protected override void OnStarted() => ClearReward();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        // Ads outlive the closed panel, so a row whose ad still exists keeps its buttons and
        // captions. Only rows without an ad go back to the create step.
        foreach (var row in adSlots)
            if (Ads.IsRewardedAdExists(row.adSlotLabel.Content) != true) Clear(row);
    }

    // ---- Buttons ----

    public void CreateRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        // Called without asking whether an ad exists, so that pressing the button again replaces
        // the slot's ad.
        Ads.DestroyRewardedAd(slot);
        Ads.CreateRewardedAd(slot);
        SetButtons(row, row.precacheButton);
    }

    public void PrecacheRewardAd(int index)
    {
        if (!TryFind(index, out var row, out var slot)) return;
        // Makes the row usable even if its ad has disappeared since it was created.
        Ads.CreateRewardedAdIfNotExists(slot);
        Ads.PrecacheRewardedAd(slot);
        // Show stays disabled while loading. HandleAdLoaded enables it, and HandleAdFailedToLoad
        // enables precaching again.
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
        // The label is shared, so this also removes a reward that was reported for another row.
        ClearReward();
    }

    public void DismissOffer(int index)
    {
        // Checks the index alone and not the slot name, unlike TryFind, so an offer can be closed
        // on a row that has no slot.
        if (index >= 0 && index < adSlots.Count) DismissOffer(adSlots[index]);
    }

    static void DismissOffer(AdSlotUI row) => SetBranded(row.brandedHud, row.dismissHudButton, hud: false, dismiss: false);

    /// <summary>Gets a row and its slot. Returns false when there is no such row, or when it has no slot.</summary>
    bool TryFind(int index, out AdSlotUI row, out string slot)
    {
        (row, slot) = index >= 0 && index < adSlots.Count ? (adSlots[index], adSlots[index].adSlotLabel.Content) : (null!, "");
        // After a false result row may be null, so callers must return before they use it.
        return slot != "";
    }

    /// <summary>
    /// Brings a row to the state in which it has no ad: only creating is possible, the captions are
    /// plain and the offer is hidden. It does not touch the ad itself.
    /// </summary>
    static void Clear(AdSlotUI row)
    {
        SetButtons(row, row.createButton);
        SetTexts(row, Precached, Shown);
        DismissOffer(row);
    }

    static void SetButtons(AdSlotUI row, params ReadOnlySpan<Button?> usable)
    {
        // Each button of the row is set, so one that is not listed in usable becomes disabled.
        // Buttons missing from the row are skipped, and dismissHudButton is left to DismissOffer.
        foreach (var button in (ReadOnlySpan<Button?>)[row.createButton, row.precacheButton, row.showButton, row.disposeButton]) button?.Interactable = usable.Contains(button);
    }

    static void SetTexts(AdSlotUI row, string precache, string show)
    {
        row.precacheLabel?.Content = precache;
        row.showLabel?.Content = show;
    }

    /// <summary>
    /// Returns -1 when no row has the name. If two rows share a name, the first one is found, so
    /// events update that row only.
    /// </summary>
    public int GetAdSlotUIIndex(string? name) => adSlots.FindIndex(row => row.adSlotLabel.Content == name);

    public int GetRewardedObjectIndex(RewardedAd ad) => GetAdSlotUIIndex(ad.SlotName);

    // ---- Events of the ad library, for all slots ----

    protected override bool DoesSlotNameMatch(object? sender) => true;

    protected override void HandleAdFailedToDisplay(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", $"Ad failed to display. At surface:'{e.SurfaceName}'");
    protected override void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped");
    protected override void HandleAdDismissed(object? sender, RewardedAdEventArgs e) => HandleEvent(sender, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit.");

    protected override void HandleAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) =>
        HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}' at surface '{e.SurfaceName}' ");

    protected override void HandleAdDisplayed(object? sender, RewardedAdEventArgs e)
    {
        if (!Object.IsActive) return;
        Report($"QAPUIRewardedManager: OnAdDisplayed at surface: '{e.SurfaceName}'", $"Ad displayed. At surface: '{e.SurfaceName}'");
        // The report above is made even for an ad without a row; only the row update is skipped.
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.disposeButton);
        // Removes the "Show (Loaded)" caption, since the loaded ad is now on display.
        SetTexts(row, Precached, Shown);
    }

    protected override void HandleAdLoaded(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Report("QAPUIRewardedManager: HandleAdLoaded", "Ad loaded.");
        if (RowOf(sender) is not { } row) return;
        SetButtons(row, row.showButton, row.disposeButton);
        SetTexts(row, Precached, "Show (Loaded)");
        // A null or empty address starts no routine, and the row then has no offer image to
        // dismiss.
        if (Ads.GetRewardedAdImageURL(row.adSlotLabel.Content) is { Length: > 0 } url) StartRoutine(createDismissableOfferImagePopUp(url, row));
    }

    static IEnumerator createDismissableOfferImagePopUp(string url, AdSlotUI row) => ShowOfferImage(url, row.brandedHud, row.dismissHudButton);

    protected override void HandleAdFailedToLoad(object? sender, EventArgs e)
    {
        if (!Object.IsActive) return;
        Report("QAPUIRewardedManager: HandleAdFailedToLoad", "Ad failed to load.");
        if (RowOf(sender) is not { } row) return;
        // Precaching is offered again as a retry, while showing stays disabled because nothing was
        // loaded.
        SetButtons(row, row.precacheButton, row.disposeButton);
        SetTexts(row, "Precache (Failed)", Shown);
    }

    /// <summary>
    /// Gives null when the sender is not a RewardedAd, or when the index is -1 because no label
    /// bears its slot name.
    /// </summary>
    AdSlotUI? RowOf(object? sender) => sender is RewardedAd ad && GetRewardedObjectIndex(ad) is >= 0 and var index ? adSlots[index] : null;

    protected override void HandleCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        // No test of the slot name: a credit for any slot is written to the one reward label.
        if (Object.IsActive) ReportReward("QAPUIRewardedManager", args);
    }

    protected override void HandleCreditValidationFailure(CreditFailureEventArgs args)
    {
        if (Object.IsActive) ReportFailure("QAPUIRewardedManager HandleCreditValidationFailure()", args);
    }
}
