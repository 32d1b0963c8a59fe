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
/// The game's only way to ask for ads. Each kind has a handler with its rules. The driver keeps what a player watches one for, pays it, and
/// keeps the game silent while an ad covers it.
/// </summary>
public class AdManager : BaseManager
{
    public enum AdType { PRESTITIAL, INTERSTITIAL, REWARDED }

    /// <summary>Seconds for which a player waits for an ad, before the game goes on without one.</summary>
    const float patience = 10;

    Dictionary<AdType, AdManagerHandler> adManagerHandlers = [];
    bool assetsLoaded;
    SlotAd? watched;   // with a reward: whoever has asked for one waits below the overlay until it is over
    float? waited;

    /// <summary>Null without an ad engine.</summary>
    public QADEManager? Qade { get; private set; }

    /// <summary>What an ad is being watched for; null while none is.</summary>
    public RewardedAdContext? RewardedContext { get; private set; }

    /// <summary>Whether the player waits for an ad with a reward, or watches it.</summary>
    internal bool IsWatched => watched is not null;

    /// <summary>Told when an ad ends that a player watched for a reward.</summary>
    public event Action<RewardedAdContext>? RewardedAdComplete;

    public AppManager AppManager => _appManager;

    /// <summary>How the game is tuned for this player.</summary>
    public PlayerData? PlayerData => ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var data) ? data : null;

    public bool SdkInitialized => Qade is { IsInitialized: true };

    // ---- Life ----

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
        (RewardedContext, RewardedAdComplete, watched, waited, assetsLoaded) = (null, null, null, null, false);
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

    // ---- Asking for ads ----

    public bool ValidateUserEligibleForAds(AdType adType) => HandlerOf(adType)?.ValidateUserEligibleForAds(Qade) == true;

    public void AttemptPrecacheAd(AdType adType) => HandlerOf(adType)?.AttemptPrecacheAd(Qade);

    /// <summary>Shows an ad, if the player may see one. While one with a reward is on its way, or there, no other comes.</summary>
    public void AttemptShowAd(AdType adType)
    {
        if (adType is not AdType.REWARDED || watched is null) HandlerOf(adType)?.AttemptShowAd(Qade);
    }

    public void DestroyAd(AdType adType) => HandlerOf(adType)?.AttemptDestroyAd(Qade);

    /// <summary>So many levels lie between two ads.</summary>
    public void OnLevelAttempted()
    {
        if (HandlerOf(AdType.INTERSTITIAL) is AdManagerInterstitialHandler handler) handler.OnLevelAttempted();
    }

    /// <summary>The daily caps begin again.</summary>
    public void OnNewDayRefresh()
    {
        foreach (var handler in adManagerHandlers.Values) handler.OnNewDayRefresh();
    }

    AdManagerHandler? HandlerOf(AdType adType) => adManagerHandlers.GetValueOrDefault(adType);

    AdManagerRewardedHandler? RewardedHandler => HandlerOf(AdType.REWARDED) as AdManagerRewardedHandler;

    /// <summary>A library that says nothing must not keep the player waiting for ever. Minimised, nobody waits.</summary>
    protected override void OnFrameUpdate()
    {
        if (silencedBy is { IsDisposed: true }) SetGameAudioState(adDismissed: true);
        if (watched is { IsDisposed: true }) RewardedHandler?.CompleteRewardContext(success: false);
        if (waited is not { } seconds || Scene.Clock.IsPaused) return;
        waited = seconds + Scene.Clock.UnscaledDelta;
        if (waited <= patience) return;
        Log<AdManager>.Warn("The ad engine has not answered in time.");
        RewardedHandler?.GiveUp();
    }

    /// <summary>The player has asked for an ad, and can do nothing else until it is over.</summary>
    internal void WaitFor(SlotAd ad)
    {
        (watched, waited) = (ad, 0);
        ToggleLoadingOverlay(true);
    }

    /// <summary>The ad is there, or will not come.</summary>
    internal void StopWaiting() => waited = null;

    // ---- Watching for a reward ----

    /// <summary>Says what the next ad is watched for. Null when there is no such offer.</summary>
    /// <param name="rewardedConfigName">The offer.</param>
    /// <param name="extraData">What the caller wants to have back.</param>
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

    /// <summary>An ad that was to be paid for is over. The player goes on in any case.</summary>
    public void OnRewardedContextComplete(RewardedAdContext? context)
    {
        if (watched is not null) ToggleLoadingOverlay(false);   // another's stays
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

    /// <summary>Does one step of several that all have to be tried.</summary>
    internal static void Attempt(Action step)
    {
        try { step(); }
        catch (Exception failure) { Log<AdManager>.Error(failure, "A step after an ad has failed."); }
    }

    // ---- While an ad covers the game ----

    SlotAd? silencedBy;

    /// <summary>The game is silent while an ad shows. The player's own settings stay as they are.</summary>
    public void SetGameAudioState(bool adDismissed)
    {
        if (adDismissed) silencedBy = null;
        if (Object.Scene is { } scene) scene.Sound.IsSilent = !adDismissed;
    }

    /// <inheritdoc cref="SetGameAudioState"/>
    /// <param name="ad">Which one. When it is ended without a word, the game is heard again.</param>
    internal void Silence(object? ad)
    {
        silencedBy = ad as SlotAd;
        SetGameAudioState(adDismissed: false);
    }

    // ---- Counts ----

    public void TrackAdCallback(string counterSubFamily, int value, string?[] parameters) => AppManager.data.countCall(StatsCommon.Ads, counterSubFamily, value, parameters);

    /// <summary>An ad for which the player gets something.</summary>
    public sealed class RewardedAdContext
    {
        /// <summary>What it is watched for.</summary>
        public string? Name { get; init; }

        public QadeRewardedAdConfig? ConfigData { get; init; }

        /// <summary>Whether it was watched to its end.</summary>
        public bool IsSuccessful { get; set; }

        public bool IsGranted { get; set; }

        /// <summary>What whoever asked for it wants to have back.</summary>
        public object? Data { get; init; }

        public bool CanGrantRewards => IsSuccessful && !IsGranted && ConfigData is not null;

        public void Complete(bool success) => IsSuccessful = success;

        /// <summary>Another one takes its place before it was paid. It holds nothing that would have to be let go.</summary>
        public void CleanUp() { }
    }
}
