/*
 * Keeps a table of ads for each kind and lets the game reach them by slot name. Requests to load
 * or show go through AdTable.TryTake, which makes a missing ad with the Make method that the
 * constructor gave the table; lookups, hiding and destroying create nothing. The Make methods
 * subscribe to a new ad's events and forward them through Raise, which calls the remaining
 * listeners even if one throws. Credits take a separate path: InitializeSDK subscribes
 * CreditAvailable, which validates each credit and raises the result. InitializeSDK also calls
 * EndAds, so ads made before it do not survive it.
 */
using Vessel;

namespace Quarro.Ads.Engine.Integration;

// The ads. Callers name a slot to load or show its ad, which is created if needed.
public sealed partial class QADEManager
{
    readonly AdTable<BannerAd> bannerAds;
    readonly AdTable<CustomContentLoader> customContentLoaders;
    readonly AdTable<InterstitialAd> interstitialAds;
    readonly AdTable<PrestitialAd> prestitialAds;
    readonly AdTable<RewardedAd> rewardedAds;
    TargetingContext targetingContext = null!;   // set in Initizalize

    /// <summary>
    /// Nothing is created here: a table calls its factory when a slot is first requested, and logs
    /// its text when TryTake gets no slot. Banners need a lambda to add the default size. Loaders
    /// ignore the slot, because they receive it later, with each load.
    /// </summary>
    public QADEManager()
    {
        bannerAds = new(slot => MakeBanner(slot, BannerAd.DefaultMaxAdWidth, BannerAd.DefaultMaxAdHeight), "Banner Ad: null or empty Ad Slot.");
        customContentLoaders = new(_ => MakeLoader(), "CustomContentLoader: null or empty Ad Slot.");
        interstitialAds = new(MakeInterstitial, "Interstitial Ad: null or empty Ad Slot.");
        prestitialAds = new(MakePrestitial, "Prestitial Ad: null or empty Ad Slot.");
        rewardedAds = new(MakeRewarded, "Rewareded Ad: null or empty Ad Slot.");
    }

    /// <summary>Disposes all ads, including those that are loading or displayed.</summary>
    public void EndAds()
    {
        // Clear also removes the entries, so the tables stay usable and the next request for a
        // slot makes a new ad instead of finding a disposed one.
        bannerAds.Clear();
        customContentLoaders.Clear();
        prestitialAds.Clear();
        interstitialAds.Clear();
        rewardedAds.Clear();
    }

    public bool IsNullOrEmptyAdSlot(string? slot) => string.IsNullOrEmpty(slot);

    // ---- Banners ----

    public event EventHandler? OnBannerAdDisplayed;
    public event EventHandler? OnBannerAdClicked;
    public event EventHandler? OnBannerAdFailedToDisplay;
    public event EventHandler<AdEventArgs>? OnBannerAdFailedMemoryThreshold;

    /// <summary>
    /// Tells whether the table holds an ad, not whether that ad has loaded or is visible. A null
    /// slot gives false.
    /// </summary>
    public bool IsBannerAdExists(string? slot) => bannerAds.Has(slot);

    /// <summary>
    /// Only looks the ad up: an unknown or null slot gives null, without a warning.
    /// </summary>
    public BannerAd? GetBannerAd(string? slot) => bannerAds[slot];

    public void CreateBannerAd(string slot) => CreateBannerAd(slot, BannerAd.DefaultMaxAdWidth, BannerAd.DefaultMaxAdHeight);

    /// <summary>
    /// The size counts only at creation. If a slot was created with 320 by 50 and is requested
    /// again with 728 by 90, an error is logged and the first banner stays as it was. The slot must
    /// not be null, because the table's dictionary throws on a null key.
    /// </summary>
    public void CreateBannerAd(string slot, int maxAdWidth, int maxAdHeight)
    {
        if (bannerAds.Has(slot)) EngineLog.Error($"Banner Ad for {slot} already available");
        else bannerAds.Create(slot, _ => MakeBanner(slot, maxAdWidth, maxAdHeight));
    }

    /// <summary>
    /// Unlike CreateBannerAd, this accepts an existing banner silently and returns it, whatever its
    /// size. A null or empty slot logs a warning and gives null.
    /// </summary>
    public BannerAd? CreateBannerAdIfNotExists(string? slot) => bannerAds.TryTake(slot, out var ad) ? ad : null;

    public void ShowBannerAd(string? slot)
    {
        // A banner that is created here has the default size. For another size, call
        // CreateBannerAd with that size first.
        if (!bannerAds.TryTake(slot, out var ad)) return;
        ad.Show();
        // Records that the call was made, not that the banner is visible; the outcome arrives as
        // OnBannerAdDisplayed or OnBannerAdFailedToDisplay.
        EngineLog.Info($"Banner Ad for {slot} show called");
    }

    /// <summary>
    /// The banner stays in the table, so a later ShowBannerAd uses the same one with its size. An
    /// unknown slot is ignored.
    /// </summary>
    public void HideBannerAd(string? slot) => bannerAds[slot]?.Hide();

    public void SetBannerPosition(string? slot, int x, int y, int width, int height)
    {
        // A position alone does not create a banner, so the banner must have been created or shown
        // before.
        if (bannerAds[slot] is { } ad) ad.SetPosition(x, y, width, height);
        else EngineLog.Error($"Banner Ad for {slot} not available");
    }

    /// <summary>
    /// The size goes with the banner: if ShowBannerAd is called next, it makes a new one with the
    /// default size.
    /// </summary>
    public void DestroyBannerAd(string? slot) => bannerAds.Destroy(slot);

    BannerAd MakeBanner(string slot, int maxAdWidth, int maxAdHeight)
    {
        var ad = new BannerAd(slot, maxAdWidth, maxAdHeight);
        // The lambda reads the event when the ad raises its own, so listeners that are added after
        // the ad was created are called as well. The other Make methods rely on this too.
        ad.AdDisplayed += (sender, e) => Raise(OnBannerAdDisplayed, sender, e);
        ad.AdClicked += (sender, e) => Raise(OnBannerAdClicked, sender, e);
        ad.AdFailedToDisplay += (sender, e) => Raise(OnBannerAdFailedToDisplay, sender, e);
        ad.AdFailedMemoryThreshold += (sender, e) => Raise(OnBannerAdFailedMemoryThreshold, sender, e);
        EngineLog.Info($"Banner Ad for {slot} created");
        return ad;
    }

    // ---- Custom content ----

    public event EventHandler<CustomContentLoader.ContentLoadedEventArgs>? OnCustomContentFailedToLoad;
    public event EventHandler<CustomContentLoader.ContentLoadedEventArgs>? OnCustomContentLoaded;
    public event EventHandler<CustomContentLoader.ClickEventArgs>? OnCustomContentFailedHandleClick;
    public event EventHandler<CustomContentLoader.ClickEventArgs>? OnCustomContentHandledClick;

    public bool IsCustomContentExists(string? slot) => customContentLoaders.Has(slot);

    public CustomContentLoader? GetCustomContentLoader(string? slot) => customContentLoaders[slot];

    /// <summary>
    /// Keeps an existing loader without complaint. A missing slot only logs the table's warning.
    /// </summary>
    public void CreateCustomContentLoader(string? slot) => customContentLoaders.TryTake(slot, out _);

    public CustomContentLoader? CreateCustomContentIfNotExists(string? slot) => customContentLoaders.TryTake(slot, out var loader) ? loader : null;

    /// <summary>
    /// The slot is needed twice: to find or make the loader, and to tell it what to load, since
    /// MakeLoader does not give it a slot. With a null or empty slot no loader is returned and
    /// nothing is loaded.
    /// </summary>
    public void LoadCustomContentLoader(string? slot) => CreateCustomContentIfNotExists(slot)?.loadCustomContent(slot);

    public void DestroyCustomContentLoader(string? slot) => customContentLoaders.Destroy(slot);

    CustomContentLoader MakeLoader()
    {
        var loader = new CustomContentLoader();
        loader.ContentFailedToLoad += (sender, e) => Raise(OnCustomContentFailedToLoad, sender, e);
        loader.ContentLoaded += (sender, e) => Raise(OnCustomContentLoaded, sender, e);
        loader.FailedHandleClick += (sender, e) => Raise(OnCustomContentFailedHandleClick, sender, e);
        loader.HandledClick += (sender, e) => Raise(OnCustomContentHandledClick, sender, e);
        return loader;
    }

    // ---- Interstitials ----

    public event EventHandler? OnInterstitialAdLoaded;
    public event EventHandler? OnInterstitialAdFailedToLoad;
    /// <summary>
    /// The desktop simulation queues a skip message before the dismissal when an ad without a
    /// reward is closed early. Code that resumes the game should therefore wait for the dismissal
    /// and not act on both.
    /// </summary>
    public event EventHandler? OnInterstitialAdSkipped;
    public event EventHandler<InterstitialAdEventArgs>? OnInterstitialAdDismissed;
    public event EventHandler<InterstitialAdEventArgs>? OnInterstitialAdDisplayed;
    public event EventHandler<InterstitialAdEventArgs>? OnInterstitialAdFailedToDisplay;
    public event EventHandler<InterstitialAdEventArgs>? OnInterstitialAdClicked;
    public event EventHandler<InterstitialAdEventArgs>? OnInterstitialAdFailedMemoryThreshold;

    public bool IsInterstitialAdExists(string? slot) => interstitialAds.Has(slot);

    public InterstitialAd? GetInterstitialAd(string? slot) => interstitialAds[slot];

    public void CreateInterstitialAd(string? slot)
    {
        // Checked here so that the warning names this method; TryTake would log the table's
        // general text. Create itself does not check the slot. Unlike for banners, an existing ad
        // is kept without an error.
        if (IsNullOrEmptyAdSlot(slot)) Logger.LogWarning("CreateInterstitialAd: null or empty Ad Slot.");
        else interstitialAds.Create(slot!);
    }

    public InterstitialAd? CreateInterstitialAdIfNotExists(string? slot) => interstitialAds.TryTake(slot, out var ad) ? ad : null;

    public void PrecacheInterstitialAd(string? slot)
    {
        // The ad is created if needed, so no separate call to CreateInterstitialAd is required
        // before precaching.
        if (!interstitialAds.TryTake(slot, out var ad)) return;
        ad.Precache();
        EngineLog.Info($"Interstitial Ad for {slot}  Precache called");
    }

    /// <param name="slot">The slot of the ad.</param>
    /// <param name="surfaceName">The place in the game from which the ad is shown.</param>
    public void ShowInterstitialAd(string? slot, string? surfaceName = null)
    {
        // This may create an ad that has not loaded anything. In the desktop simulation, showing
        // such an interstitial reports a failed display, so precache it and wait for
        // OnInterstitialAdLoaded first.
        if (!interstitialAds.TryTake(slot, out var ad)) return;
        ad.Show(surfaceName);
        EngineLog.Info($"Interstitial Ad for {slot} surfaceName: {surfaceName} show called");
    }

    /// <summary>
    /// Null when the slot has no ad; asking for the image does not create one.
    /// </summary>
    public string? GetInterstitialImageURL(string? slot) => interstitialAds[slot]?.OfferImageUrl;

    public void DestroyInterstitialAd(string? slot) => interstitialAds.Destroy(slot);

    InterstitialAd MakeInterstitial(string slot)
    {
        var ad = new InterstitialAd(slot);
        ad.AdLoaded += (sender, e) => Raise(OnInterstitialAdLoaded, sender, e);
        ad.AdDismissed += (sender, e) => Raise(OnInterstitialAdDismissed, sender, e);
        ad.AdDisplayed += (sender, e) => Raise(OnInterstitialAdDisplayed, sender, e);
        ad.AdFailedToDisplay += (sender, e) => Raise(OnInterstitialAdFailedToDisplay, sender, e);
        ad.AdFailedToLoad += (sender, e) => Raise(OnInterstitialAdFailedToLoad, sender, e);
        ad.AdSkipped += (sender, e) => Raise(OnInterstitialAdSkipped, sender, e);
        ad.AdClicked += (sender, e) => Raise(OnInterstitialAdClicked, sender, e);
        // Forwarded by a public method instead of a lambda, so other code can call it to raise the
        // same event.
        ad.AdFailedMemoryThreshold += InterstitialAdAdFailedMemoryThreshold;
        return ad;
    }

    public void InterstitialAdAdFailedMemoryThreshold(object? sender, InterstitialAdEventArgs e) => Raise(OnInterstitialAdFailedMemoryThreshold, sender, e);

    // ---- Prestitials ----

    public event EventHandler? OnPrestitialAdLoaded;
    /// <summary>
    /// Prestitials are shown without a surface name, and their events pass plain EventArgs, so a
    /// listener can tell the ads apart only by the sender.
    /// </summary>
    public event EventHandler? OnPrestitialAdDismissed;
    public event EventHandler? OnPrestitialAdDisplayed;
    public event EventHandler? OnPrestitialAdFailedToDisplay;
    public event EventHandler? OnPrestitialAdFailedToLoad;
    public event EventHandler? OnPrestitialAdSkipped;
    public event EventHandler? OnPrestitialAdClicked;

    public bool IsPrestitialAdExists(string? slot) => prestitialAds.Has(slot);

    public PrestitialAd? GetPrestitialAd(string? slot) => prestitialAds[slot];

    public void CreatePrestitialAd(string? slot)
    {
        // As for interstitials, the check comes first because Create accepts a slot without
        // testing it.
        if (IsNullOrEmptyAdSlot(slot)) Logger.LogWarning("CreatePrestitialAd: null or empty Ad Slot.");
        else prestitialAds.Create(slot!);
    }

    public PrestitialAd? CreatePrestitialAdIfNotExists(string? slot) => prestitialAds.TryTake(slot, out var ad) ? ad : null;

    public void PrecachePrestitialAd(string? slot) => CreatePrestitialAdIfNotExists(slot)?.Precache();

    /// <summary>
    /// Creates a missing ad and shows it at once, without precaching it. A null or empty slot logs
    /// a warning and shows nothing.
    /// </summary>
    public void ShowPrestitialAd(string? slot) => CreatePrestitialAdIfNotExists(slot)?.Show();

    public void DestroyPrestitialAd(string? slot) => prestitialAds.Destroy(slot);

    PrestitialAd MakePrestitial(string slot)
    {
        var ad = new PrestitialAd(slot);
        ad.AdLoaded += (sender, e) => Raise(OnPrestitialAdLoaded, sender, e);
        ad.AdDismissed += (sender, e) => Raise(OnPrestitialAdDismissed, sender, e);
        ad.AdDisplayed += (sender, e) => Raise(OnPrestitialAdDisplayed, sender, e);
        ad.AdFailedToDisplay += (sender, e) => Raise(OnPrestitialAdFailedToDisplay, sender, e);
        ad.AdFailedToLoad += (sender, e) => Raise(OnPrestitialAdFailedToLoad, sender, e);
        ad.AdSkipped += (sender, e) => Raise(OnPrestitialAdSkipped, sender, e);
        ad.AdClicked += (sender, e) => Raise(OnPrestitialAdClicked, sender, e);
        return ad;
    }

    // ---- Rewarded ads ----

    public event EventHandler? OnRewardedAdLoaded;
    public event EventHandler? OnRewardedAdFailedToLoad;
    public event EventHandler? OnRewardedAdSkipped;
    /// <summary>
    /// Tells how the ad ended. The type and value of the reward come separately, with
    /// OnCreditValidationSuccess, so grant rewards there.
    /// </summary>
    public event EventHandler<RewardedAdEventArgs>? OnRewardedAdDismissedWithResult;
    public event EventHandler<RewardedAdEventArgs>? OnRewardedAdDisplayed;
    public event EventHandler<RewardedAdEventArgs>? OnRewardedAdFailedToDisplay;
    public event EventHandler<RewardedAdEventArgs>? OnRewardedAdClicked;
    public event EventHandler<RewardedAdEventArgs>? OnRewardedAdFailedMemoryThreshold;

    public bool IsRewardedAdExists(string? slot) => rewardedAds.Has(slot);

    public RewardedAd? GetRewardedAd(string? slot) => rewardedAds[slot];

    /// <summary>
    /// Keeps an existing ad. The slot must not be null, as the dictionary throws;
    /// CreateRewardedAdIfNotExists logs a warning instead.
    /// </summary>
    public void CreateRewardedAd(string slot) => rewardedAds.Create(slot);

    public RewardedAd? CreateRewardedAdIfNotExists(string? slot) => rewardedAds.TryTake(slot, out var ad) ? ad : null;

    public void PrecacheRewardedAd(string? slot)
    {
        if (!rewardedAds.TryTake(slot, out var ad)) return;
        ad.Precache();
        EngineLog.Info($"Rewarded Ad for {slot} Precache called");
    }

    /// <inheritdoc cref="ShowInterstitialAd"/>
    public void ShowRewardedAd(string? slot, string? surfaceName = null)
    {
        // In the desktop simulation a rewarded ad that has not loaded yet is loaded and then
        // displayed, so precaching shortens the wait but is not required there, unlike for
        // interstitials.
        if (!rewardedAds.TryTake(slot, out var ad)) return;
        ad.Show(surfaceName);
        EngineLog.Info($"Rewarded Ad for {slot} surfaceName: {surfaceName} show called");
    }

    public string? GetRewardedAdImageURL(string? slot) => rewardedAds[slot]?.OfferImageUrl;

    /// <summary>
    /// This and the next four methods pass on what the game did with its offer of an ad. They reach
    /// only an ad that exists: for an unknown slot the report is dropped, and no ad is created for
    /// it.
    /// </summary>
    public void DidPromptRewardedAd(string? slot, string? surfaceName) => rewardedAds[slot]?.DidPrompt(surfaceName);
    public void DidPromptAcceptRewardedAd(string? slot, string? surfaceName) => rewardedAds[slot]?.DidPromptAccept(surfaceName);
    public void DidSurfaceRewardedAd(string? slot, string? surfaceName) => rewardedAds[slot]?.DidSurface(surfaceName);
    public void DidSurfaceClickRewardedAd(string? slot, string? surfaceName) => rewardedAds[slot]?.DidSurfaceClick(surfaceName);
    public void DidNotOfferAdRewardedAd(string? slot) => rewardedAds[slot]?.DidNotOfferAd();

    /// <summary>
    /// Not subscribed to any event, because the library does not report that a rewarded ad was skipped. It reports whether the player has earned
    /// the reward when the ad is closed.
    /// </summary>
    public void RewardedAdAdSkipped(object? sender, EventArgs e) => Raise(OnRewardedAdSkipped, sender, e);

    public void DestroyRewardedAd(string? slot) => rewardedAds.Destroy(slot);

    /// <summary>
    /// Dismissal is forwarded with its result, which takes the place of a skip event for this kind.
    /// </summary>
    RewardedAd MakeRewarded(string slot)
    {
        var ad = new RewardedAd(slot);
        ad.AdLoaded += (sender, e) => Raise(OnRewardedAdLoaded, sender, e);
        ad.AdDisplayed += (sender, e) => Raise(OnRewardedAdDisplayed, sender, e);
        ad.AdFailedToDisplay += (sender, e) => Raise(OnRewardedAdFailedToDisplay, sender, e);
        ad.AdFailedToLoad += (sender, e) => Raise(OnRewardedAdFailedToLoad, sender, e);
        ad.AdDismissedWithResult += (sender, e) => Raise(OnRewardedAdDismissedWithResult, sender, e);
        ad.AdClicked += (sender, e) => Raise(OnRewardedAdClicked, sender, e);
        ad.AdFailedMemoryThreshold += RewardedAdAdFailedMemoryThreshold;
        return ad;
    }

    public void RewardedAdAdFailedMemoryThreshold(object? sender, RewardedAdEventArgs e) => Raise(OnRewardedAdFailedMemoryThreshold, sender, e);

    // ---- Credits: each one is validated, and the result is raised as an event ----

    const string VALIDATION_ERROR_STRING = "Validation Error";

    public event Action<CreditSuccessEventArgs>? OnCreditValidationSuccess;
    public event Action<CreditFailureEventArgs>? OnCreditValidationFailure;

    /// <summary>
    /// Handles a credit from the library's static event, which StopListening unsubscribes. The ad
    /// tables are not consulted, so a credit is processed even if the ad of its slot has been
    /// destroyed.
    /// </summary>
    void CreditAvailable(Credit credit)
    {
        // Copied first, because both callbacks dispose the credit before the listeners receive
        // these names.
        var (slot, surface) = (credit.SlotName, credit.SurfaceName);
        credit.Validate(
            reward =>
            {
                var (type, value, validity, signature) = (reward.Type, reward.Value, reward.Validity, reward.ValiditySignature);
                EngineLog.Info($"{type}, {value}; Validity: {validity}; ValiditySignature: {signature} at surface:{surface}");
                EngineLog.Info($"{type} = {value}");
                // Must come before Dispose, which ends the use of the credit. It also precedes the
                // listeners, so the notification does not depend on whether they succeed.
                credit.NotifyGranted();
                credit.Dispose();
                // Each listener gets its own arguments, built from the copied values.
                // InvokeListener catches exceptions, so a failing listener stops neither the
                // others nor the disposal of the reward below. Without listeners the loop does
                // nothing.
                foreach (var listener in Delegate.EnumerateInvocationList(OnCreditValidationSuccess)) InvokeListener(() => listener(new(slot, surface, type, value, validity, signature)));
                reward.Dispose();
            },
            (errorCode, errorMessage) =>
            {
                EngineLog.Info($"QAPUIRewardedManager CreditAvailable() failed with error[{errorCode},{errorMessage}");
                // These four refusals are answered with NotifyGranted although the player gets no
                // reward and the failure event is still raised. An expired claim, for example, is
                // notified and then disposed; a credit with any other error code is only disposed.
                if (errorCode is Credit.E_W2E_EXCEEDED_LIMIT_FOR_TIME_PERIOD or Credit.E_W2E_INVALID_SIGNATURE or Credit.E_W2E_EXPIRED_CLAIM or Credit.E_W2E_REWARD_CLAIMED)
                    credit.NotifyGranted();
                credit.Dispose();
                // Listeners get an empty type and the fixed text, not the library's code and
                // message, which appear only in the log.
                foreach (var listener in Delegate.EnumerateInvocationList(OnCreditValidationFailure)) InvokeListener(() => listener(new(slot, surface, "", VALIDATION_ERROR_STRING)));
            });
    }
}
