/*
 * Walks one prestitial ad slot by hand through create, precache, show and destroy. Each operation
 * passes SlotName to Ads and then names, through SetButtons, the buttons for the steps that may
 * follow. Create can start from any state, while the other operations return at once when the slot
 * has no ad. What the ad library answers comes back through the handlers that Subscribe attaches,
 * and these hand a text to HandleEvent without choosing buttons themselves.
 */
using Quarro.Ads.Engine.Integration;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The panel that tests prestitials: full-screen ads before the game starts.</summary>
public sealed class QADEUIPrestitialManager : AdSlotPanel
{
    public Button? precacheButton;

    protected override Button?[] Buttons => [createButton, precacheButton, showButton, disposeButton];

    /// <summary>
    /// Only a definite true counts as an existing ad. The guards in Precache, Show and Dispose rest
    /// on this.
    /// </summary>
    bool Exists => Ads.IsPrestitialAdExists(SlotName) == true;

    public override void Create()
    {
        // The slot's earlier ad is destroyed before a new one takes its name. Dispose ends by
        // offering createButton, and the SetButtons call below replaces that choice.
        if (Exists) Dispose();
        Ads.CreatePrestitialAd(SlotName);
        SetButtons(precacheButton, showButton, disposeButton);
    }

    public override void Precache()
    {
        if (!Exists) return;
        Ads.PrecachePrestitialAd(SlotName);
        SetButtons(showButton, disposeButton);
    }

    public override void Show()
    {
        if (!Exists) return;
        Ads.ShowPrestitialAd(SlotName);
        SetButtons(disposeButton);
    }

    public override void Dispose()
    {
        // Without an ad the method stops here, so the buttons keep their state and no memory is
        // reclaimed.
        if (!Exists) return;
        Ads.DestroyPrestitialAd(SlotName);
        ReclaimMemory();
        SetButtons(createButton);
    }

    // ---- Events of the ad library ----

    protected override void Subscribe(QADEManager ads)
    {
        ads.OnPrestitialAdClicked += HandleAdClicked;
        ads.OnPrestitialAdDismissed += HandleAdDismissed;
        ads.OnPrestitialAdDisplayed += HandleAdDisplayed;
        ads.OnPrestitialAdFailedToDisplay += HandleAdFailedToDisplay;
        ads.OnPrestitialAdFailedToLoad += HandleAdFailedToLoad;
        ads.OnPrestitialAdLoaded += HandleAdLoaded;
        ads.OnPrestitialAdSkipped += HandleAdSkipped;
    }

    /// <summary>
    /// Must mirror Subscribe line by line. A handler that stays attached keeps this panel reachable
    /// from ads and goes on being called.
    /// </summary>
    protected override void Unsubscribe(QADEManager ads)
    {
        ads.OnPrestitialAdClicked -= HandleAdClicked;
        ads.OnPrestitialAdDismissed -= HandleAdDismissed;
        ads.OnPrestitialAdDisplayed -= HandleAdDisplayed;
        ads.OnPrestitialAdFailedToDisplay -= HandleAdFailedToDisplay;
        ads.OnPrestitialAdFailedToLoad -= HandleAdFailedToLoad;
        ads.OnPrestitialAdLoaded -= HandleAdLoaded;
        ads.OnPrestitialAdSkipped -= HandleAdSkipped;
    }

    void HandleAdClicked(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdClicked", "Ad clicked.");
    void HandleAdDisplayed(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdDisplayed", "Ad displayed.");
    void HandleAdFailedToDisplay(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", "Ad failed to display.");
    void HandleAdSkipped(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdSkipped", "Ad skipped.");
    void HandleAdLoaded(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdLoaded", "Ad loaded.");
    void HandleAdFailedToLoad(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToLoad", "Ad failed to load.");
    void HandleAdDismissed(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdDismissed", "Ad dismissed.");

    /// <summary>Not subscribed to any event, because <see cref="QADEManager"/> does not forward the low-memory event of prestitials.</summary>
    public void HandleAdFailedMemoryThreshold(object? sender, AdEventArgs e) => HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}'");
}
