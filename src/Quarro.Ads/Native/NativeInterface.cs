/*
 * Translates the operations of the ad classes into calls of Java methods by name. Most go through
 * Call or CallOn to static methods of the class in Helper, while targeting contexts and options
 * are Java objects whose own methods Set calls. StartAdsRunner sets Helper; until then an
 * operation that needs it returns the default value: false, null or an empty handle. Handles
 * connect the two sides: creating an ad wraps its Java object, and later messages name that object
 * by its hash code.
 */
using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>
/// Calls the native ad library, which is written in Java and responds later, with messages to the <see cref="NativeMessageReceiver"/>. An operation does
/// nothing if something that it needs is missing.
/// </summary>
public static partial class NativeInterface
{
    /// <summary>
    /// Java classes and methods are found by these texts at run time. The C# compiler cannot check
    /// them, so a name that changes on the Java side has to be changed here as well.
    /// </summary>
    public const string HelperClass = "com.quarro.ads.engine.vessel.VesselHelper";
    public const string TargetingContextClass = "com.quarro.ads.engine.vessel.VesselTargetingContext";
    public const string OptionsClass = "com.quarro.ads.engine.ClientConfigOptions";
    public const string AuthorizationClass = "com.quarro.ads.platform.QapAnonymousAuthorization";

    /// <summary>The name of the object to which the library sends its messages.</summary>
    public const string ReceiverName = "QuarroMobileAdsObject";

    /// <summary>
    /// Kept between starts, so that a second start in the same scene does not create a second
    /// receiver.
    /// </summary>
    static NativeMessageReceiver? createdMessageReceiver;

    /// <summary>The Java class with nearly all operations; null until the library is first started.</summary>
    internal static string? Helper { get; set; }

    // ---- The runner ----

    /// <summary>Creates the object that receives the library's messages, unless this scene has one.</summary>
    public static void CreateNativeMessageReceiver()
    {
        // Exists is asked instead of a plain test for null, because the field can still refer to a
        // receiver that went away with its scene. It also covers the first call, when the field is
        // null.
        if (!createdMessageReceiver.Exists()) createdMessageReceiver = Scene.Current.Create(ReceiverName).Add<NativeMessageReceiver>();
    }

    public static void StartAdsRunner(TargetingContext context, string? appId, int clientId, AdClientConfigOptions options)
    {
        var activity = Java.Activity;
        // Uses Java.CallStatic directly, because Call would address the helper class, and would do
        // nothing at all while Helper is still null.
        var authorization = Java.CallStatic<object>(AuthorizationClass, "getSharedInstance", appId);
        // Has to come before the start, because Call skips every operation while Helper is null.
        // It is set even if appId is null, so later operations reach Java although "start" was not
        // sent.
        Helper = HelperClass;
        if (appId is not null)
            Call("start", activity, authorization, appId, clientId, context.Handle.NativeObject, options.Handle.NativeObject, Device.EngineVersion);
    }

    /// <summary>
    /// The activity is fetched anew for each operation that needs it and is not stored here.
    /// </summary>
    public static void StartStandInAdLoad() => Call("startStandInAdLoad", Java.Activity);
    public static void PauseAdsRunner() => Call("pause");
    public static void ResumeAdsRunner() => Call("resume");
    /// <summary>
    /// False before the first start, because Call then returns the default of bool without asking
    /// Java.
    /// </summary>
    public static bool StartedAdsRunner => Call<bool>("isStarted");
    public static bool PausedAdsRunner => Call<bool>("isPaused");
    public static string? Version() => Call<string>("version");
    /// <summary>
    /// Wraps the object that Java returns. Before the first start there is none, and the handle
    /// equals Zero.
    /// </summary>
    public static NativeHandle SetQadeAppLoadId(long appLoadId) => new(Call<object>("setQadeAppLoadId", appLoadId));

    public static void SetEnvironment(string? environment)
    {
        // A null environment is not passed on, so the library keeps the one it has.
        if (environment is not null) Call("setEnvironment", environment);
    }

    // ---- Ads ----

    public static NativeHandle CreateBannerAd(string? slotName, int maxAdWidth, int maxAdHeight) =>
        slotName is null ? default : new(Call<object>("createBannerView", Java.Activity, slotName, maxAdWidth, maxAdHeight));

    public static void SetBannerAdPosition(NativeHandle ad, int x, int y, int width, int height)
    {
        // Cannot use CallOn, which puts the ad first; "setFrame" takes the activity before the ad.
        // The test for an empty handle is therefore repeated here.
        if (ad != default) Call("setFrame", Java.Activity, ad.NativeObject, x, y, width, height);
    }

    public static void ShowBannerAd(NativeHandle ad) => CallOn(ad, "showBannerAd");
    public static void HideBannerAd(NativeHandle ad) => CallOn(ad, "hide");
    public static void DestroyBannerAd(NativeHandle ad) => CallOn(ad, "destroyBannerAd");

    /// <summary>
    /// Yields an empty handle for a null slot name and also before the first start, when Call
    /// returns null. The other operations on the ad then do nothing, so callers need no check of
    /// their own.
    /// </summary>
    public static NativeHandle CreateInterstitialAd(string? slotName) => slotName is null ? default : new(Call<object>("createInterstitialAd", Java.Activity, slotName));
    public static void PrecacheInterstitialAd(NativeHandle ad) => CallOn(ad, "precacheInterstitialAd");
    public static bool InterstitialAdIsAvailable(NativeHandle ad) => CallOn<bool>(ad, "isInterstitialAdAvailable");
    public static void ShowInterstitialAd(NativeHandle ad) => ShowInterstitialAd(ad, null);
    /// <summary>
    /// A null surface name is still sent as an argument: Java gets the ad and null, never the ad
    /// alone. The overload without a name relies on this.
    /// </summary>
    public static void ShowInterstitialAd(NativeHandle ad, string? surfaceName) => CallOn(ad, "showInterstitialAd", surfaceName);
    public static void DestroyInterstitialAd(NativeHandle ad) => CallOn(ad, "destroyInterstitialAd");
    public static string? InterstitialAdOfferImageUrl(NativeHandle ad) => CallOn<string>(ad, "getOfferImageURL");

    public static NativeHandle CreatePrestitialAd(string? slotName) => slotName is null ? default : new(Call<object>("createPrestitialAd", Java.Activity, slotName));
    public static void PrecachePrestitialAd(NativeHandle ad) => CallOn(ad, "precachePrestitialAd");
    public static bool PrestitialAdIsAvailable(NativeHandle ad) => CallOn<bool>(ad, "isPrestitialAdAvailable");
    public static void ShowPrestitialAdIfAvailable(NativeHandle ad) => CallOn(ad, "showIfAvailable");
    public static void DestroyPrestitialAd(NativeHandle ad) => CallOn(ad, "destroyPrestitialAd");

    /// <summary>
    /// Checks Helper and the activity itself, unlike the other creating methods, because an
    /// argument is already a call on the activity. That call would run before Call could test
    /// Helper. The ad gets the application context, not the activity.
    /// </summary>
    public static NativeHandle CreateRewardedAd(string? slotName) =>
        slotName is null || Helper is null || Java.Activity is not { } activity ? default
        : new(Call<object>("createRewardedAd", Java.Call<object>(activity, "getApplicationContext"), slotName));

    public static void PrecacheRewardedAd(NativeHandle ad) => CallOn(ad, "precacheRewardedAd");
    public static void ShowRewardedAd(NativeHandle ad) => ShowRewardedAd(ad, null);
    /// <summary>
    /// Here the activity follows the ad, so CallOn fits: the arguments are the ad, the activity and
    /// the surface name.
    /// </summary>
    public static void ShowRewardedAd(NativeHandle ad, string? surfaceName) => CallOn(ad, "showRewardedAd", Java.Activity, surfaceName);
    public static void DestroyRewardedAd(NativeHandle ad) => CallOn(ad, "destroyRewardedAd");
    public static bool RewardedAdIsAvailable(NativeHandle ad) => CallOn<bool>(ad, "isAvailable");
    /// <summary>
    /// Before the start, or if the ad has no reward, the result is a handle without an object,
    /// which equals Zero.
    /// </summary>
    public static NativeHandle RewardedAdReward(NativeHandle ad) => new(CallOn<object>(ad, "getReward"));
    public static string? RewardedAdOfferImageUrl(NativeHandle ad) => CallOn<string>(ad, "getOfferImageURL");
    public static void DidPrompt(NativeHandle ad, string? surfaceName) => CallOn(ad, "didPrompt", surfaceName);
    public static void DidPromptAccept(NativeHandle ad, string? surfaceName) => CallOn(ad, "didPromptAccept", surfaceName);
    public static void DidSurface(NativeHandle ad, string? surfaceName) => CallOn(ad, "didSurface", surfaceName);
    public static void DidSurfaceClick(NativeHandle ad, string? surfaceName) => CallOn(ad, "didSurfaceClick", surfaceName);
    public static void DidNotOfferRewardedAd(NativeHandle ad) => CallOn(ad, "didNotOfferAd");

    // ---- Rewards and credits, which the library creates ----

    public static NativeHandle CreateRewardWithNativeMessage(string? text) => NativeHandle.Find(text, GetRewardFromHash);
    /// <summary>
    /// Find calls this with the hash code from a message. If it returns null, the handle keeps the
    /// hash code but has no object: for the text "123" the hash is 123, yet the handle equals Zero
    /// under the operators.
    /// </summary>
    public static object? GetRewardFromHash(int hashCode) => Call<object>("getRewardFromMap", hashCode);
    public static string? RewardType(NativeHandle reward) => CallOn<string>(reward, "getRewardType");
    public static string? RewardValue(NativeHandle reward) => CallOn<string>(reward, "getRewardValue");
    public static string? RewardValidity(NativeHandle reward) => CallOn<string>(reward, "getValidity");
    public static string? RewardValiditySignature(NativeHandle reward) => CallOn<string>(reward, "getValiditySignature");
    public static void DestroyReward(NativeHandle reward) => CallOn(reward, "destroyReward");

    /// <summary>
    /// A null text counts as hash code 0, while a text that is no integer throws a
    /// NativeMessageException. Credit uses the result to find or create its own object for the
    /// claim.
    /// </summary>
    public static NativeHandle CreateCreditWithNativeMessage(string? text) => NativeHandle.Find(text, GetCreditFromHash);
    public static object? GetCreditFromHash(int hashCode) => Call<object>("getCreditFromMap", hashCode);
    public static void NotifyCreditGranted(NativeHandle credit) => CallOn(credit, "notifyCreditProcessed");
    public static void DestroyCredit(NativeHandle credit) => CallOn(credit, "destroyCredit");

    public static void ValidateCredit(NativeHandle credit)
    {
        // The activity comes before the credit, so the empty handle is tested here and not by
        // CallOn.
        if (credit != default) Call("validateCredit", Java.Activity, credit.NativeObject);
    }

    // ---- Content that the game draws itself; items are identified by their ids, without a loader ----

    public static NativeHandle CreateCustomContentLoader() => new(Call<object>("createCustomContentLoader"));

    public static void LoadCustomContent(NativeHandle loader, string? adSlotName)
    {
        // The slot name may be null and is then passed on as null; only a missing loader stops the
        // request.
        if (loader != default) Call("loadCustomContent", Java.Activity, loader.NativeObject, adSlotName);
    }

    public static void DestroyCustomContentLoader(NativeHandle loader) => CallOn(loader, "destroyCustomContentLoader");
    /// <summary>
    /// The loader's handle is not tested in this group, so the call goes out even if the loader has
    /// no Java object, provided that Helper is set.
    /// </summary>
    public static void DestroyCustomContent(NativeHandle _, string? lineItemId) => Call("destroyCustomContent", lineItemId);
    public static void TrackDisplayedCustomContent(NativeHandle _, string? lineItemId) => Call("trackDisplayedCustomContent", lineItemId);
    public static void TrackFailedToDisplayCustomContent(NativeHandle _, string? lineItemId, string? errorMessage) => Call("trackFailedToDisplayCustomContent", lineItemId, errorMessage);
    public static void HandleAndTrackClickedCustomContent(NativeHandle _, string? lineItemId, string? url) => Call("trackAndHandleClickedCustomContent", lineItemId, url);
    public static void TrackClickedCustomContent(NativeHandle _, string? lineItemId, string? url) => Call("trackClickedCustomContent", lineItemId, url);

    // ---- Data about the player ----

    public static NativeHandle CreateTargetingContext() => new(Java.New(TargetingContextClass));

    /// <summary>Does nothing, because Java frees the object by itself.</summary>
    public static void DestroyTargetingContext(NativeHandle _) { }

    /// <summary>
    /// The methods for the context go through Set, because a context is filled before the library
    /// starts: AdsRunner.Start adds the version to it before StartAdsRunner sets Helper.
    /// </summary>
    public static void SetAppNetworkUserId(NativeHandle context, string? userId) => Set(context, "setAppNetworkUserId", userId);
    public static void SetPlayerId(NativeHandle context, string? playerId) => Set(context, "setPlayerId", playerId);
    public static void SetQLiveId(NativeHandle context, string? qLiveId) => Set(context, "setQLiveId", qLiveId);
    public static void SetQLiveToken(NativeHandle context, string? qLiveToken) => Set(context, "setQLiveToken", qLiveToken);
    public static void SetFacebookId(NativeHandle context, string? facebookId) => Set(context, "setFacebookId", facebookId);
    public static void SetFacebookToken(NativeHandle context, string? facebookToken) => Set(context, "setFacebookToken", facebookToken);
    public static void SetKpvId(NativeHandle context, string? kpvId) => Set(context, "setKpvId", kpvId);
    public static void SetKpvToken(NativeHandle context, string? kpvToken) => Set(context, "setKpvToken", kpvToken);
    /// <summary>
    /// The three values belong to one account and are sent in a single call, in the order that the
    /// Java method expects.
    /// </summary>
    public static void SetUserAuthInfo(NativeHandle context, string? snId, string? snQid, string? snAuthToken) => Set(context, "setUserAuthInfo", snId, snQid, snAuthToken);
    /// <summary>
    /// Java takes the key and the value as two arguments, so the parameter is taken apart here.
    /// </summary>
    public static void AddTargetingParameter(NativeHandle context, TargetingParameter parameter) => Set(context, "addGlobalTargetingParameter", parameter.key, parameter.value);
    public static void RemoveTargetingParameter(NativeHandle context, string? key) => Set(context, "removeGlobalTargetingParameter", key);
    public static void RemoveTargetingParameters(NativeHandle context) => Set(context, "removeAllGlobalTargetingParameters");

    // ---- Settings ----

    public static NativeHandle CreateClientConfigOptions() => new(Java.New(OptionsClass));
    /// <summary>
    /// Options are written through Set for the same reason as contexts: AdsRunner.Start creates
    /// them and sets this one while Helper may still be null.
    /// </summary>
    public static void SetDevelopmentModeEnabled(NativeHandle options, bool enabled) => Set(options, "setDevelopmentModeEnabled", enabled);
    public static void SetMoPubDebugLogEnabled(NativeHandle options, bool enabled) => Set(options, "setMoPubDebugLogEnabled", enabled);
    public static void SetBannerHiddenLoadEnabled(NativeHandle options, bool enabled) => Set(options, "setBannerHiddenLoadEnabled", enabled);
    public static void SetStandInAdLoadEnabled(NativeHandle options, bool enabled) => Set(options, "setStandInAdLoadEnabled", enabled);
    public static void SetAdaptiveRotateEnabled(NativeHandle options, bool enabled) => Set(options, "setAdaptiveRotateEnabled", enabled);
    public static void SetContinueLoadingEnabled(NativeHandle options, bool enabled) => Set(options, "setContinueLoadingEnabled", enabled);
    public static void SetMopubTracingEnabled(NativeHandle options, bool enabled) => Set(options, "setMopubTracingEnabled", enabled);
    public static void SetMoatEnabled(NativeHandle options, bool enabled) => Set(options, "setMoatEnabled", enabled);
    public static void SetAmazonPrebidEnabled(NativeHandle options, bool enabled) => Set(options, "setAmazonPrebidEnabled", enabled);

    /// <summary>Does nothing, because this platform has no automatic tracking of purchases.</summary>
    public static void SetAutomatedInAppPurchaseTrackingEnabled(NativeHandle _, bool enabled) { }

    /// <summary>
    /// These four settings go to the helper class and can only be written. Nothing is stored here,
    /// so Logger and AdsRunner keep copies of those values that they also let callers read.
    /// </summary>
    public static bool LoggingEnabled { set => Call("enableLog", value); }
    public static bool MemoryLoggingEnabled { set => Call("enableMemoryLog", value); }
    public static bool MemoryThresholdEnabled { set => Call("enableMemoryThreshold", value); }
    public static long MemoryThreshold { set => Call("setMemoryThresholdValue", value); }

    // ---- Permission to track the player, for which only Apple's devices ask ----

    public static bool CanRequestTrackingAuthorization() => false;
    /// <summary>
    /// Returns at once and sends nothing to the library, so no completion message follows from it.
    /// </summary>
    public static void RequestTrackingAuthorization() { }
    public static ulong TrackingAuthorizationStatus() => 0;

    // ---- Calling Java ----

    static T? Call<T>(string operation, params object?[] arguments) => Helper is null ? default : Java.CallStatic<T>(Helper, operation, arguments);

    /// <summary>
    /// The comparison looks at the object and not at the hash code, so a handle that has a hash
    /// code but no object counts as empty. The result is then the default of T, such as false for
    /// bool or null for string.
    /// </summary>
    static T? CallOn<T>(NativeHandle handle, string operation) => handle == default ? default : Call<T>(operation, handle.NativeObject);

    /// <summary>
    /// For operations whose result is not needed; it is asked for as an object and discarded.
    /// </summary>
    static void Call(string operation, params object?[] arguments) => Call<object>(operation, arguments);

    static void CallOn(NativeHandle handle, string operation, params ReadOnlySpan<object?> arguments)
    {
        // Puts the object in front of the other arguments, in a new array. ShowInterstitialAd with
        // the surface name "shop" sends the ad and "shop"; HideBannerAd sends just the ad.
        if (handle != default) Call(operation, [handle.NativeObject, .. arguments]);
    }

    /// <summary>Calls a method of the object itself, which works before the library is started.</summary>
    static void Set(NativeHandle handle, string operation, params object?[] arguments)
    {
        // The object cannot be null here, because a handle without one equals default. Helper is
        // not consulted.
        if (handle != default) Java.Call<object>(handle.NativeObject!, operation, arguments);
    }
}
