using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Vessel;
using static Tallowmere.Ads.AdManager;

namespace Tallowmere.Ads;

/// <summary>What is particular to one kind of ad: its slot, how many of it a player sees in a day, and what the game does as it comes and goes.</summary>
/// <param name="kind">Which one.</param>
/// <param name="name">The same for logs and counts.</param>
/// <param name="seenKey">Under which this computer remembers how many it has shown today.</param>
public abstract class AdManagerHandler(AdType kind, string name, string seenKey)
{
    protected AdManager _adManager = null!;
    string? slotInUse;

    public string AdTypeName => name;

    public string SeenAdCountKey => seenKey;

    public int SeenAdCount
    {
        get => Preferences.Current.GetInt(SeenAdCountKey);
        set => Preferences.Current.SetInt(SeenAdCountKey, value);
    }

    /// <summary>The slot that this window asks for. An ad keeps the one with which it began, whatever becomes of the window.</summary>
    public string? AdSlot => slotInUse ?? (AdSlotTarget is { } target ? SlotIn(target) : null);

    public int MaxAdCount => Config is { } config ? MaxIn(config) : 0;

    protected QadeAdsConfig? Config => _adManager.PlayerData?.QadeAdsConfig;

    protected AdSlot? AdSlotTarget => Config?.AdSlots is { } slots ? Device.IsTablet ? slots.AndroidTablet : slots.AndroidPhone : null;

    protected abstract string? SlotIn(AdSlot slots);
    protected abstract int MaxIn(QadeAdsConfig config);

    // ---- Life ----

    public void Init(AdManager adManager)
    {
        _adManager = adManager;
        if (adManager.Qade is { } qade) SubscribeToCallbacks(qade);
    }

    public void OnCleanUp(QADEManager? qade)
    {
        if (qade is not null) UnsubscribeFromCallbacks(qade);
    }

    public virtual void OnInitialPrecache(QADEManager? qade) { }

    public virtual void OnNewDayRefresh() => SeenAdCount = 0;

    protected abstract void SubscribeToCallbacks(QADEManager qade);
    protected abstract void UnsubscribeFromCallbacks(QADEManager qade);

    // ---- What the driver asks for ----

    /// <summary>Without an engine, a configuration or a slot there is nothing to see.</summary>
    public virtual bool ValidateUserEligibleForAds(QADEManager? qade)
    {
        if (qade is null || string.IsNullOrEmpty(AdSlot)) return false;
        if (SeenAdCount < MaxAdCount) return true;
        Log.Debug("User reached MadAdCount and is ineligible for Ads for rest of day. Has seen {0} / {1} ads", SeenAdCount, MaxAdCount);
        return false;
    }

    public void AttemptPrecacheAd(QADEManager? qade)
    {
        if (!ValidateUserEligibleForAds(qade)) return;
        Precache(qade!);
        Log.Debug("Precaching ad of AdType {0} with AdSlot {1}", AdTypeName, AdSlot);
    }

    public void AttemptShowAd(QADEManager? qade)
    {
        if (ValidateUserEligibleForAds(qade)) ShowAd(qade!, slotInUse = AdSlot!);
    }

    public virtual void AttemptDestroyAd(QADEManager? qade)
    {
        Log.Debug("Destroying ad of type {0} with AdSlot {1}", AdTypeName, AdSlot);
        if (qade is not null && AdSlot is { } slot) DestroyAd(qade, slot);
        slotInUse = null;
    }

    protected void Precache(QADEManager qade) => PrecacheAd(qade, slotInUse = AdSlot!);

    protected abstract void PrecacheAd(QADEManager qade, string slot);
    protected abstract void ShowAd(QADEManager qade, string slot);
    protected abstract void DestroyAd(QADEManager qade, string slot);

    // ---- What becomes of an ad: each step is taken, whatever becomes of the others ----

    /// <param name="count">Under which it is counted.</param>
    /// <param name="action">What the log says.</param>
    /// <param name="steps">What the game does before.</param>
    protected void React(string count, string? action, params ReadOnlySpan<Action> steps)
    {
        var slot = AdSlot;   // a step may end its use, and the window want another by now
        foreach (var step in steps) Attempt(step);
        Attempt(() => TrackAdCallback(count, slot));
        if (action is not null) DebugCallbackWithLog(action, slot);
    }

    protected void OnDisplayed(object? ad)
    {
        React("ad_displayed", "displayed", () => _adManager.Silence(ad));
        Attempt(IncrementSeenAdCount);
    }

    protected void Destroy() => _adManager.DestroyAd(kind);

    protected void Restore() => _adManager.SetGameAudioState(adDismissed: true);

    void IncrementSeenAdCount()
    {
        SeenAdCount++;
        Log.Debug("Showing ad of AdType {0} with AdSlot {1}", AdTypeName, AdSlot);
        Log.Debug("Showed user {0} ads; eligible for {1} more {2} ads", SeenAdCount, MaxAdCount - SeenAdCount, AdTypeName);
        AppManager.data.countCall(StatsCommon.Journey, "show_ad", SeenAdCount, AdTypeName, AdSlot);
    }

    void TrackAdCallback(string counterSubFamily, string? slot) => _adManager.TrackAdCallback(counterSubFamily, 1, [AdTypeName, slot]);

    void DebugCallbackWithLog(string callbackAction, string? slot) => Log.Debug("{0} ad with AdSlot {1} {2}", AdTypeName, slot, callbackAction);

    protected abstract Logger Log { get; }
}
