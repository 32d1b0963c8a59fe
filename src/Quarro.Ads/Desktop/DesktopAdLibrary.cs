using Vessel;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>
/// Stands in for the native library's Java classes on a desktop computer, with their operations: it shows what <see cref="AdHouse"/> has
/// to show. It needs no network, and neither keeps nor logs who the player is.
/// </summary>
static class DesktopAdLibrary
{
    static AdHouse? house;

    /// <summary>The one in this scene; null until the library has been started there.</summary>
    static AdHouse? House => house.Exists() && Scene.HasCurrent && house.Object.Scene == Scene.Current ? house : null;

    // ---- The session ----

    public static void start(object activity, Authorization authorization, string appId, int clientId, TargetingContext? context, Options? options, string engineVersion)
    {
        house = House ?? Scene.Current.Find<AdHouse>() ?? AdHouse.Make();
        house.Open();
    }

    public static void startStandInAdLoad(object activity) { }
    public static void pause() => House?.IsPaused = true;
    public static void resume() => House?.IsPaused = false;
    public static bool isStarted() => House is not null;
    public static bool isPaused() => House is { IsPaused: true };
    public static void setEnvironment(string environment) { }
    public static string version() => "8.10.0";
    public static object? setQadeAppLoadId(long appLoadId) => null;

    // ---- Ads ----

    public static BannerSpot? createBannerView(object activity, string slotName, int maxAdWidth, int maxAdHeight) => House is { } open ? new(open, slotName) : null;
    public static void setFrame(object activity, BannerSpot banner, int x, int y, int width, int height) => banner.Place(x, y, width, height);
    public static void showBannerAd(BannerSpot banner) => banner.Show();
    public static void hide(BannerSpot banner) => banner.Hide();
    public static void destroyBannerAd(BannerSpot banner) => banner.Destroy();

    public static FullScreenSpot? createInterstitialAd(object activity, string slotName) => Make("Interstitial", slotName);
    public static void precacheInterstitialAd(FullScreenSpot ad) => ad.Load();
    public static bool isInterstitialAdAvailable(FullScreenSpot ad) => ad.HasLoaded;
    public static void showInterstitialAd(FullScreenSpot ad, string? surfaceName) => ad.Show(surfaceName);
    public static void destroyInterstitialAd(FullScreenSpot ad) => ad.Destroy();

    public static FullScreenSpot? createPrestitialAd(object activity, string slotName) => Make("Prestitial", slotName);
    public static void precachePrestitialAd(FullScreenSpot ad) => ad.Load();
    public static bool isPrestitialAdAvailable(FullScreenSpot ad) => ad.HasLoaded;
    public static void showIfAvailable(FullScreenSpot ad) { if (ad.HasLoaded) ad.Show(null); }
    public static void destroyPrestitialAd(FullScreenSpot ad) => ad.Destroy();

    public static FullScreenSpot? createRewardedAd(object context, string slotName) => Make(FullScreenSpot.Rewarded, slotName);
    public static void precacheRewardedAd(FullScreenSpot ad) => ad.Load();
    public static void showRewardedAd(FullScreenSpot ad, object activity, string? surfaceName) => ad.Show(surfaceName);
    public static void destroyRewardedAd(FullScreenSpot ad) => ad.Destroy();
    public static bool isAvailable(FullScreenSpot ad) => ad.HasLoaded;
    public static Token? getReward(FullScreenSpot ad) => House?.MakeReward();
    public static void didPrompt(FullScreenSpot ad, string? surfaceName) { }
    public static void didPromptAccept(FullScreenSpot ad, string? surfaceName) { }
    public static void didSurface(FullScreenSpot ad, string? surfaceName) { }
    public static void didSurfaceClick(FullScreenSpot ad, string? surfaceName) { }
    public static void didNotOfferAd(FullScreenSpot ad) { }

    /// <summary>The town's shops have no pictures on the net.</summary>
    public static string? getOfferImageURL(FullScreenSpot ad) => null;

    static FullScreenSpot? Make(string kind, string slotName) => House is { } open ? new(open, kind, slotName) : null;

    // ---- What a watched ad is worth ----

    public static Token? getCreditFromMap(int hash) => House?.FindToken(hash);
    public static Token? getRewardFromMap(int hash) => House?.FindToken(hash);
    public static void validateCredit(object activity, Token credit) => House?.Validate(credit);
    public static void notifyCreditProcessed(Token credit) { }
    public static void destroyCredit(Token credit) => House?.Forget(credit);
    public static void destroyReward(Token reward) => House?.Forget(reward);
    public static string getRewardType(Token reward) => "attention";
    public static string getRewardValue(Token reward) => "1";
    public static string getValidity(Token reward) => "valid";
    public static string getValiditySignature(Token reward) => "";

    // ---- Ads that the game draws itself ----

    public static ContentDesk? createCustomContentLoader() => House is { } open ? new(open) : null;
    public static void loadCustomContent(object activity, ContentDesk desk, string? adSlotName) => desk.Load(adSlotName ?? "");
    public static void destroyCustomContentLoader(ContentDesk desk) => desk.Close();
    public static void destroyCustomContent(string? lineItemId) { }
    public static void trackDisplayedCustomContent(string? lineItemId) { }
    public static void trackFailedToDisplayCustomContent(string? lineItemId, string? errorMessage) { }
    public static void trackClickedCustomContent(string? lineItemId, string? url) { }
    public static void trackAndHandleClickedCustomContent(string? lineItemId, string? url) => House?.HandleClick(lineItemId ?? "", url ?? "");

    // ---- Logs: there is nothing to say ----

    public static void enableLog(bool enabled) { }
    public static void enableMemoryLog(bool enabled) { }
    public static void enableMemoryThreshold(bool enabled) { }
    public static void setMemoryThresholdValue(long value) { }

    // ---- The objects ----

    /// <summary>Whatever Java can name by a number. No two are alike.</summary>
    public abstract class Numbered
    {
        static int last;

        readonly int number = Interlocked.Increment(ref last);

        public int hashCode() => number;
    }

    /// <summary>A credit, or the reward for it.</summary>
    public sealed class Token : Numbered
    {
        public string Slot { get; init; } = "";
        public bool IsPaid { get; set; }
    }

    public sealed class Authorization : Numbered
    {
        public static Authorization getSharedInstance(string? appId) => new();
    }

    /// <summary>The town's shops serve everybody alike.</summary>
    public sealed class TargetingContext : Numbered
    {
        public void setAppNetworkUserId(string? id) { }
        public void setPlayerId(string? id) { }
        public void setQLiveId(string? id) { }
        public void setQLiveToken(string? token) { }
        public void setFacebookId(string? id) { }
        public void setFacebookToken(string? token) { }
        public void setKpvId(string? id) { }
        public void setKpvToken(string? token) { }
        public void setUserAuthInfo(string? network, string? user, string? token) { }
        public void addGlobalTargetingParameter(string? key, string? value) { }
        public void removeGlobalTargetingParameter(string? key) { }
        public void removeAllGlobalTargetingParameters() { }
    }

    public sealed class Options : Numbered
    {
        public void setDevelopmentModeEnabled(bool enabled) { }
        public void setMoPubDebugLogEnabled(bool enabled) { }
        public void setBannerHiddenLoadEnabled(bool enabled) { }
        public void setStandInAdLoadEnabled(bool enabled) { }
        public void setAdaptiveRotateEnabled(bool enabled) { }
        public void setContinueLoadingEnabled(bool enabled) { }
        public void setMopubTracingEnabled(bool enabled) { }
        public void setMoatEnabled(bool enabled) { }
        public void setAmazonPrebidEnabled(bool enabled) { }
    }
}
