using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Vessel;
using static Tallowmere.Ads.AdManager;

namespace Tallowmere.Ads;

/// <summary>The rules of one kind of ad: its slot, its daily limit, and how the game reacts to the events of the ad engine.</summary>
/// <param name="kind">The kind of ad.</param>
/// <param name="name">The name of the kind in logs and analytics.</param>
/// <param name="seenKey">The preference that contains how many ads of this kind were shown today.</param>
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

    /// <summary>The slot from which ads are requested, which depends on the window's size. An ad keeps its slot when the window changes.</summary>
    public string? AdSlot => slotInUse ?? (AdSlotTarget is { } target ? SlotIn(target) : null);

    public int MaxAdCount => Config is { } config ? MaxIn(config) : 0;

    protected QadeAdsConfig? Config => _adManager.PlayerData?.QadeAdsConfig;

    protected AdSlot? AdSlotTarget => Config?.AdSlots is { } slots ? Device.IsTablet ? slots.AndroidTablet : slots.AndroidPhone : null;

    protected abstract string? SlotIn(AdSlot slots);
    protected abstract int MaxIn(QadeAdsConfig config);

    // ---- Lifetime ----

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

    // ---- Requests of the manager ----

    /// <summary>Whether the player may see an ad now. There is none without an ad engine, a configuration and a slot, or after the daily limit.</summary>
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

    // ---- Events of the ad engine ----

    /// <summary>Reacts to an event of the ad engine. An exception in one step does not stop the others.</summary>
    /// <param name="count">The name of the analytics count.</param>
    /// <param name="action">The event's name in the log; null for no log line.</param>
    /// <param name="steps">What the game does before the event is counted.</param>
    protected void React(string count, string? action, params ReadOnlySpan<Action> steps)
    {
        var slot = AdSlot;   // read first, because a step may release the slot, and the window may need another one by now
        foreach (var step in steps) Attempt(step);
        Attempt(() => TrackAdCallback(count, slot));
        if (action is not null) DebugCallbackWithLog(action, slot);
    }

    protected void OnDisplayed(object? ad)
    {
        React("ad_displayed", "displayed", () => _adManager.MuteGame(ad));
        Attempt(IncrementSeenAdCount);
    }

    protected void Destroy() => _adManager.DestroyAd(kind);

    /// <summary>Turns the game's sound on again.</summary>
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
