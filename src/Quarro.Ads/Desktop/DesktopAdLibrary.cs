/*
 * Gives the game the ad library's static methods and passes the calls that matter to objects in
 * the current scene. start must come first: it finds or makes the network, and until then the
 * create methods return null. Each banner, full-screen ad and content loader keeps the network it
 * was created with, and later calls go straight to that object. Results come back as messages that
 * name an object by its hashCode, which the game can turn into a credit or reward through the
 * FromMap methods. Methods with empty bodies accept calls that have no effect in the simulation.
 */
using Vessel;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>
/// Simulates the native ad library on a desktop computer, with the methods of its Java classes. The ads come from <see cref="SimulatedAdNetwork"/>. It needs no
/// network, and neither stores nor logs data about the player.
/// </summary>
static class DesktopAdLibrary
{
    /// <summary>
    /// This static field outlives the scene, so it can refer to a network that is destroyed or
    /// belongs to another scene. Read it through Network, which checks both.
    /// </summary>
    static SimulatedAdNetwork? network;

    /// <summary>The ad network in the current scene; null until the library has been started there.</summary>
    static SimulatedAdNetwork? Network => network.Exists() && Scene.HasCurrent && network.Object.Scene == Scene.Current ? network : null;

    // ---- The session ----

    public static void start(object activity, Authorization authorization, string appId, int clientId, TargetingContext? context, Options? options, string engineVersion)
    {
        // Prefers the network already in use, then one that the scene contains, and makes a new
        // one only as the last resort. A second one would have its own clock, tokens and messages.
        network = Network ?? Scene.Current.Find<SimulatedAdNetwork>() ?? SimulatedAdNetwork.Make();
        // Runs on every start, also on a repeated one in the same scene: pending delays, messages,
        // tokens and displayed ads of the previous session are dropped, and a pause is lifted.
        // Success is reported by a message in a later frame, not by this method's return.
        network.Open();
    }

    public static void startStandInAdLoad(object activity) { }
    /// <summary>
    /// Stops the network's clock, so that messages and slot delays wait and continue where they
    /// were after resume. Before start, there is nothing to pause and the call is ignored.
    /// </summary>
    public static void pause() => Network?.IsPaused = true;
    public static void resume() => Network?.IsPaused = false;
    /// <summary>
    /// Becomes false again when the current scene changes, until start is called there.
    /// </summary>
    public static bool isStarted() => Network is not null;
    /// <summary>
    /// False while the network runs, but also when there is none.
    /// </summary>
    public static bool isPaused() => Network is { IsPaused: true };
    public static void setEnvironment(string environment) { }
    public static string version() => "8.10.0";
    public static object? setQadeAppLoadId(long appLoadId) => null;

    // ---- Ads ----

    public static SimulatedBanner? createBannerView(object activity, string slotName, int maxAdWidth, int maxAdHeight) => Network is { } open ? new(open, slotName) : null;
    /// <summary>
    /// The frame is in pixels of the screen, counted from its upper left corner.
    /// </summary>
    public static void setFrame(object activity, SimulatedBanner banner, int x, int y, int width, int height) => banner.Place(x, y, width, height);
    public static void showBannerAd(SimulatedBanner banner) => banner.Show();
    public static void hide(SimulatedBanner banner) => banner.Hide();
    public static void destroyBannerAd(SimulatedBanner banner) => banner.Destroy();

    /// <summary>
    /// Interstitial, prestitial and rewarded ads share one class, and only the kind given here
    /// tells them apart.
    /// </summary>
    public static SimulatedFullScreenAd? createInterstitialAd(object activity, string slotName) => Make("Interstitial", slotName);
    public static void precacheInterstitialAd(SimulatedFullScreenAd ad) => ad.Load();
    public static bool isInterstitialAdAvailable(SimulatedFullScreenAd ad) => ad.HasLoaded;
    public static void showInterstitialAd(SimulatedFullScreenAd ad, string? surfaceName) => ad.Show(surfaceName);
    public static void destroyInterstitialAd(SimulatedFullScreenAd ad) => ad.Destroy();

    public static SimulatedFullScreenAd? createPrestitialAd(object activity, string slotName) => Make("Prestitial", slotName);
    public static void precachePrestitialAd(SimulatedFullScreenAd ad) => ad.Load();
    public static bool isPrestitialAdAvailable(SimulatedFullScreenAd ad) => ad.HasLoaded;
    /// <summary>
    /// Checks first and does nothing without a loaded ad, whereas showInterstitialAd passes the
    /// call on in either case.
    /// </summary>
    public static void showIfAvailable(SimulatedFullScreenAd ad) { if (ad.HasLoaded) ad.Show(null); }
    public static void destroyPrestitialAd(SimulatedFullScreenAd ad) => ad.Destroy();

    public static SimulatedFullScreenAd? createRewardedAd(object context, string slotName) => Make(SimulatedFullScreenAd.Rewarded, slotName);
    public static void precacheRewardedAd(SimulatedFullScreenAd ad) => ad.Load();
    public static void showRewardedAd(SimulatedFullScreenAd ad, object activity, string? surfaceName) => ad.Show(surfaceName);
    public static void destroyRewardedAd(SimulatedFullScreenAd ad) => ad.Destroy();
    public static bool isAvailable(SimulatedFullScreenAd ad) => ad.HasLoaded;
    /// <summary>
    /// Makes and registers a new token on each call, whatever the ad. It can be found by its hash
    /// code until destroyReward or the next session.
    /// </summary>
    public static Token? getReward(SimulatedFullScreenAd ad) => Network?.MakeReward();
    public static void didPrompt(SimulatedFullScreenAd ad, string? surfaceName) { }
    public static void didPromptAccept(SimulatedFullScreenAd ad, string? surfaceName) { }
    public static void didSurface(SimulatedFullScreenAd ad, string? surfaceName) { }
    public static void didSurfaceClick(SimulatedFullScreenAd ad, string? surfaceName) { }
    public static void didNotOfferAd(SimulatedFullScreenAd ad) { }

    /// <summary>Returns null, because the simulated ads have no offer images.</summary>
    public static string? getOfferImageURL(SimulatedFullScreenAd ad) => null;

    /// <summary>
    /// Null means that start has not run in the current scene, so callers must check the result
    /// before they pass it to the other methods.
    /// </summary>
    static SimulatedFullScreenAd? Make(string kind, string slotName) => Network is { } open ? new(open, kind, slotName) : null;

    // ---- Credits and rewards ----

    public static Token? getCreditFromMap(int hash) => Network?.FindToken(hash);
    /// <summary>
    /// Credits and rewards lie in the same table, which works because no two tokens share a number.
    /// An unknown or forgotten number gives null.
    /// </summary>
    public static Token? getRewardFromMap(int hash) => Network?.FindToken(hash);
    /// <summary>
    /// The first call for a credit makes a reward and answers with both numbers: credit 7 and
    /// reward 8 give "7,8", and getRewardFromMap(8) then finds the reward. A further call for the
    /// same credit answers with a failure, because the first has marked it as paid.
    /// </summary>
    public static void validateCredit(object activity, Token credit) => Network?.Validate(credit);
    public static void notifyCreditProcessed(Token credit) { }
    /// <summary>
    /// Removes the token from the table only. Code that still holds the object can go on using it.
    /// </summary>
    public static void destroyCredit(Token credit) => Network?.Forget(credit);
    public static void destroyReward(Token reward) => Network?.Forget(reward);
    /// <summary>
    /// The type, value and validity are the same for all rewards, so the token is not read.
    /// </summary>
    public static string getRewardType(Token reward) => "attention";
    public static string getRewardValue(Token reward) => "1";
    public static string getValidity(Token reward) => "valid";
    public static string getValiditySignature(Token reward) => "";

    // ---- Content that the game draws itself ----

    public static SimulatedContentLoader? createCustomContentLoader() => Network is { } open ? new(open) : null;
    /// <summary>
    /// A null name becomes an empty one, so that the loader never receives null.
    /// </summary>
    public static void loadCustomContent(object activity, SimulatedContentLoader loader, string? adSlotName) => loader.Load(adSlotName ?? "");
    public static void destroyCustomContentLoader(SimulatedContentLoader loader) => loader.Close();
    public static void destroyCustomContent(string? lineItemId) { }
    public static void trackDisplayedCustomContent(string? lineItemId) { }
    public static void trackFailedToDisplayCustomContent(string? lineItemId, string? errorMessage) { }
    public static void trackClickedCustomContent(string? lineItemId, string? url) { }
    /// <summary>
    /// Reaches the loader that last handed out an item with this id; an unknown id is ignored. Null
    /// is replaced because a dictionary throws on a null key.
    /// </summary>
    public static void trackAndHandleClickedCustomContent(string? lineItemId, string? url) => Network?.HandleClick(lineItemId ?? "", url ?? "");

    // ---- Logging, which does nothing here ----

    public static void enableLog(bool enabled) { }
    public static void enableMemoryLog(bool enabled) { }
    public static void enableMemoryThreshold(bool enabled) { }
    public static void setMemoryThresholdValue(long value) { }

    // ---- Java objects ----

    /// <summary>The base of the simulated Java objects. The kit identifies each object by its hash code, so all hash codes are different.</summary>
    public abstract class Numbered
    {
        /// <summary>
        /// Shared by all derived classes, so that a banner and a credit cannot have the same number
        /// either. It is not reset by a new session.
        /// </summary>
        static int last;

        /// <summary>
        /// Increment returns the new value, so the first object gets 1. It is atomic: two threads
        /// cannot draw the same number, which would make the network's token table throw on the
        /// second Add.
        /// </summary>
        readonly int number = Interlocked.Increment(ref last);

        public int hashCode() => number;
    }

    /// <summary>The Java object for a credit, and also the one for its reward.</summary>
    public sealed class Token : Numbered
    {
        /// <summary>
        /// Filled in for credits; a reward's token leaves it empty.
        /// </summary>
        public string Slot { get; init; } = "";
        /// <summary>
        /// Set by the first validation, and makes later ones fail.
        /// </summary>
        public bool IsPaid { get; set; }
    }

    public sealed class Authorization : Numbered
    {
        /// <summary>
        /// Each call returns a new object with its own number, whatever the app id.
        /// </summary>
        public static Authorization getSharedInstance(string? appId) => new();
    }

    /// <summary>Ignores all data about the player, because everybody gets the same ads.</summary>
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

    /// <summary>
    /// start does not read the options, so the setters have nothing to store.
    /// </summary>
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
