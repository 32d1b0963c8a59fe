using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Integration;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Ads;

/// <summary>
/// Requests and shows the game's ads, mutes the game meanwhile, and grants the rewards for watching them. The rules for each kind of ad are in its
/// handler.
/// </summary>
public class AdManager : BaseManager
{
    public enum AdType { PRESTITIAL, INTERSTITIAL, REWARDED }

    /// <summary>Seconds for which the player waits for an ad, before the game continues without one.</summary>
    const float adTimeout = 10;

    Dictionary<AdType, AdManagerHandler> adManagerHandlers = [];
    bool assetsLoaded;
    SlotAd? watched;   // the rewarded ad that the player waits for or watches; an overlay blocks the game until it is over
    float? waited;   // seconds; null while the player does not wait

    /// <summary>The ad engine; null if there is none.</summary>
    public QADEManager? Qade { get; private set; }

    /// <summary>The purpose and state of the rewarded ad that was requested last; null after its end.</summary>
    public RewardedAdContext? RewardedContext { get; private set; }

    /// <summary>Whether the player waits for an ad with a reward, or watches it.</summary>
    internal bool IsWatched => watched is not null;

    /// <summary>Raised when a rewarded ad is over, whether it was watched to its end or not.</summary>
    public event Action<RewardedAdContext>? RewardedAdComplete;

    public AppManager AppManager => _appManager;

    /// <summary>The player's configuration; null until it is loaded.</summary>
    public PlayerData? PlayerData => ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var data) ? data : null;

    public bool SdkInitialized => Qade is { IsInitialized: true };

    // ---- Lifetime ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        Qade = appManager.SocialEngine?.QadeManager;
        adManagerHandlers = new()
        {
            [AdType.PRESTITIAL] = new AdManagerPrestitialHandler(),
            [AdType.INTERSTITIAL] = new AdManagerInterstitialHandler(),
            [AdType.REWARDED] = new AdManagerRewardedHandler(),
        };
        foreach (var handler in adManagerHandlers.Values) handler.Init(this);
        appManager.AssetsLoaded -= OnAssetsLoaded;
        appManager.AssetsLoaded += OnAssetsLoaded;
    }

    protected override void OnShutdown()
    {
        foreach (var handler in adManagerHandlers.Values) handler.OnCleanUp(Qade);
        RewardedContext = null;
        RewardedAdComplete = null;
        watched = null;
        waited = null;
        assetsLoaded = false;
        SetGameAudioState(adDismissed: true);
        _appManager.AssetsLoaded -= OnAssetsLoaded;
    }

    void OnAssetsLoaded()
    {
        assetsLoaded = true;
        TryInitPrecache();
    }

    void TryInitPrecache()
    {
        Log<AdManager>.Info("TryInitPrecache: Assets? {0} SDK? {1}", assetsLoaded, SdkInitialized);
        if (!assetsLoaded || !SdkInitialized) return;
        foreach (var handler in adManagerHandlers.Values) handler.OnInitialPrecache(Qade);
    }

    // ---- Requesting ads ----

    public bool ValidateUserEligibleForAds(AdType adType) => HandlerOf(adType)?.ValidateUserEligibleForAds(Qade) == true;

    public void AttemptPrecacheAd(AdType adType) => HandlerOf(adType)?.AttemptPrecacheAd(Qade);

    /// <summary>Shows an ad, if the player may see one now. Another rewarded ad is not requested until the current one is over.</summary>
    public void AttemptShowAd(AdType adType)
    {
        if (adType is not AdType.REWARDED || watched is null) HandlerOf(adType)?.AttemptShowAd(Qade);
    }

    public void DestroyAd(AdType adType) => HandlerOf(adType)?.AttemptDestroyAd(Qade);

    /// <summary>Counts a started level. The next interstitial ad is shown only after a set number of them.</summary>
    public void OnLevelAttempted()
    {
        if (HandlerOf(AdType.INTERSTITIAL) is AdManagerInterstitialHandler handler) handler.OnLevelAttempted();
    }

    /// <summary>Resets the daily limits.</summary>
    public void OnNewDayRefresh()
    {
        foreach (var handler in adManagerHandlers.Values) handler.OnNewDayRefresh();
    }

    AdManagerHandler? HandlerOf(AdType adType) => adManagerHandlers.GetValueOrDefault(adType);

    AdManagerRewardedHandler? RewardedHandler => HandlerOf(AdType.REWARDED) as AdManagerRewardedHandler;

    /// <summary>
    /// Ends ads that were disposed without an event, and gives up an ad that does not appear in time. The time does not count while the game is
    /// paused.
    /// </summary>
    protected override void OnFrameUpdate()
    {
        if (silencedBy is { IsDisposed: true }) SetGameAudioState(adDismissed: true);
        if (watched is { IsDisposed: true }) RewardedHandler?.CompleteRewardContext(success: false);
        if (waited is not { } seconds || Scene.Clock.IsPaused) return;
        waited = seconds + Scene.Clock.UnscaledDelta;
        if (waited <= adTimeout) return;
        Log<AdManager>.Warn("The ad engine has not answered in time.");
        RewardedHandler?.GiveUp();
    }

    /// <summary>Blocks the game with an overlay until a rewarded ad is over.</summary>
    internal void BlockGame(SlotAd ad)
    {
        (watched, waited) = (ad, 0);
        ToggleLoadingOverlay(true);
    }

    /// <summary>Stops the timeout, because the ad is shown.</summary>
    internal void StopTimeout() => waited = null;

    // ---- Rewarded ads ----

    /// <summary>Sets the purpose of the next rewarded ad. Returns null if there is no such offer.</summary>
    /// <param name="rewardedConfigName">The name of the offer in the player's configuration.</param>
    /// <param name="extraData">Data that the caller finds in the context when the ad is over.</param>
    public RewardedAdContext? CreateNewRewardedAdContext(string rewardedConfigName, object? extraData)
    {
        if (RewardedContext is { } prior)
        {
            Log<AdManager>.Warn("Prior rewarded context already existed, cleaning up " + prior.Name);
            prior.CleanUp();
        }
        RewardedContext = null;
        if (!TryGetRewardedAdConfig(rewardedConfigName, out var config) || RewardedHandler is not { } handler) return null;

        RewardedContext = new() { Name = rewardedConfigName, ConfigData = config, Data = extraData };
        handler.SetRewardedAdContext(RewardedContext);
        return RewardedContext;
    }

    public bool TryGetRewardedAdConfig(string name, out QadeRewardedAdConfig? config)
    {
        config = PlayerData?.QadeAdsConfig?.Rewarded.GetValueOrDefault(name);
        return config is not null;
    }

    /// <summary>Called when a rewarded ad is over or has failed. Hides the overlay, grants the reward if it was earned, and informs the listeners.</summary>
    public void OnRewardedContextComplete(RewardedAdContext? context)
    {
        if (watched is not null) ToggleLoadingOverlay(false);   // otherwise, the overlay belongs to another operation
        (watched, waited) = (null, null);
        if (context is null || context != RewardedContext) return;

        RewardedContext = null;
        Attempt(() => GrantRewardedItems(context));
        foreach (var listener in Delegate.EnumerateInvocationList(RewardedAdComplete)) Attempt(() => listener(context));
    }

    void GrantRewardedItems(RewardedAdContext context)
    {
        if (!context.CanGrantRewards) return;
        context.IsGranted = true;
        var (value, detail) = (0, "");
        if (context.ConfigData!.TryGetValueAs("counter", out string? counter) && context.ConfigData.TryGetValueAsInt32Safe("counterDelta", out var delta))
        {
            (value, detail) = (delta, counter);
            GameState.GetGameState().incrementCounter(counter, delta);
            if (delta > 0 && CounterPath.FromString(counter) is { NameSpace: "player", Class: "inventory", SubClass: { } id } && ModelDatabase.TryGetModel<Item>(id, out var item))
            {
                _appManager.CollectibleManager.PopItems([new(item, delta)], default, 0, CollectableItemFanStyle.NoBounceStyle);
                detail = item.ModelId;
            }
        }
        if (AppManager.IsDataServiceAvailable) AppManager.data.countCall(StatsCommon.Ads, "ads_rewarded", value, "wte", context.Name, detail);
    }

    /// <summary>Runs a step and logs its exception, so that the caller's next steps still run.</summary>
    internal static void Attempt(Action step)
    {
        try { step(); }
        catch (Exception failure) { Log<AdManager>.Error(failure, "A handler of an ad event has failed."); }
    }

    // ---- Muting the game ----

    SlotAd? silencedBy;

    /// <summary>Mutes the game, or turns its sound on again if the ad was dismissed. The player's settings do not change.</summary>
    public void SetGameAudioState(bool adDismissed)
    {
        if (adDismissed) silencedBy = null;
        if (Object.Scene is { } scene) scene.Sound.IsSilent = !adDismissed;
    }

    /// <summary>Mutes the game while an ad is shown.</summary>
    /// <param name="ad">The ad. If it is disposed without an event, the sound returns.</param>
    internal void MuteGame(object? ad)
    {
        silencedBy = ad as SlotAd;
        SetGameAudioState(adDismissed: false);
    }

    // ---- Counts ----

    public void TrackAdCallback(string counterSubFamily, int value, string?[] parameters) => AppManager.data.countCall(StatsCommon.Ads, counterSubFamily, value, parameters);

    /// <summary>The purpose, state and reward of a rewarded ad.</summary>
    public sealed class RewardedAdContext
    {
        /// <summary>The name of the offer.</summary>
        public string? Name { get; init; }

        public QadeRewardedAdConfig? ConfigData { get; init; }

        /// <summary>Whether the ad was watched to its end.</summary>
        public bool IsSuccessful { get; set; }

        public bool IsGranted { get; set; }

        /// <summary>Data of the caller that requested the ad.</summary>
        public object? Data { get; init; }

        public bool CanGrantRewards => IsSuccessful && !IsGranted && ConfigData is not null;

        public void Complete(bool success) => IsSuccessful = success;

        /// <summary>Called when another context replaces this one before its reward was granted. There is nothing to release.</summary>
        public void CleanUp() { }
    }
}
