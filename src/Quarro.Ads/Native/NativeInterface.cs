using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>
/// The one place from which the native ad library is called. It is written in Java, and answers later, by messages to the
/// <see cref="NativeMessageReceiver"/>. Whatever an operation needs and has not got makes it do nothing.
/// </summary>
public static partial class NativeInterface
{
    public const string HelperClass = "com.quarro.ads.engine.vessel.VesselHelper";
    public const string TargetingContextClass = "com.quarro.ads.engine.vessel.VesselTargetingContext";
    public const string OptionsClass = "com.quarro.ads.engine.ClientConfigOptions";
    public const string AuthorizationClass = "com.quarro.ads.platform.QapAnonymousAuthorization";

    /// <summary>Where the library sends its messages.</summary>
    public const string ReceiverName = "QuarroMobileAdsObject";

    static NativeMessageReceiver? createdMessageReceiver;

    /// <summary>Java's class for nearly all operations; null until the library is first started.</summary>
    internal static string? Helper { get; set; }

    // ---- The runner ----

    /// <summary>Makes the object that hears the library, unless there is one in this scene.</summary>
    public static void CreateNativeMessageReceiver()
    {
        if (!createdMessageReceiver.Exists()) createdMessageReceiver = Scene.Current.Create(ReceiverName).Add<NativeMessageReceiver>();
    }

    public static void StartAdsRunner(TargetingContext context, string? appId, int clientId, AdClientConfigOptions options)
    {
        var activity = Java.Activity;
        var authorization = Java.CallStatic<object>(AuthorizationClass, "getSharedInstance", appId);
        Helper = HelperClass;
        if (appId is not null)
            Tell("start", activity, authorization, appId, clientId, context.Handle.NativeObject, options.Handle.NativeObject, Device.EngineVersion);
    }

    public static void StartStandInAdLoad() => Tell("startStandInAdLoad", Java.Activity);
    public static void PauseAdsRunner() => Tell("pause");
    public static void ResumeAdsRunner() => Tell("resume");
    public static bool StartedAdsRunner => Ask<bool>("isStarted");
    public static bool PausedAdsRunner => Ask<bool>("isPaused");
    public static string? Version() => Ask<string>("version");
    public static NativeHandle SetQadeAppLoadId(long appLoadId) => new(Ask<object>("setQadeAppLoadId", appLoadId));

    public static void SetEnvironment(string? environment)
    {
        if (environment is not null) Tell("setEnvironment", environment);
    }

    // ---- Ads ----

    public static NativeHandle CreateBannerAd(string? slotName, int maxAdWidth, int maxAdHeight) =>
        slotName is null ? default : new(Ask<object>("createBannerView", Java.Activity, slotName, maxAdWidth, maxAdHeight));

    public static void SetBannerAdPosition(NativeHandle ad, int x, int y, int width, int height)
    {
        if (ad != default) Tell("setFrame", Java.Activity, ad.NativeObject, x, y, width, height);
    }

    public static void ShowBannerAd(NativeHandle ad) => TellOf(ad, "showBannerAd");
    public static void HideBannerAd(NativeHandle ad) => TellOf(ad, "hide");
    public static void DestroyBannerAd(NativeHandle ad) => TellOf(ad, "destroyBannerAd");

    public static NativeHandle CreateInterstitialAd(string? slotName) => slotName is null ? default : new(Ask<object>("createInterstitialAd", Java.Activity, slotName));
    public static void PrecacheInterstitialAd(NativeHandle ad) => TellOf(ad, "precacheInterstitialAd");
    public static bool InterstitialAdIsAvailable(NativeHandle ad) => AskOf<bool>(ad, "isInterstitialAdAvailable");
    public static void ShowInterstitialAd(NativeHandle ad) => ShowInterstitialAd(ad, null);
    public static void ShowInterstitialAd(NativeHandle ad, string? surfaceName) => TellOf(ad, "showInterstitialAd", surfaceName);
    public static void DestroyInterstitialAd(NativeHandle ad) => TellOf(ad, "destroyInterstitialAd");
    public static string? InterstitialAdOfferImageUrl(NativeHandle ad) => AskOf<string>(ad, "getOfferImageURL");

    public static NativeHandle CreatePrestitialAd(string? slotName) => slotName is null ? default : new(Ask<object>("createPrestitialAd", Java.Activity, slotName));
    public static void PrecachePrestitialAd(NativeHandle ad) => TellOf(ad, "precachePrestitialAd");
    public static bool PrestitialAdIsAvailable(NativeHandle ad) => AskOf<bool>(ad, "isPrestitialAdAvailable");
    public static void ShowPrestitialAdIfAvailable(NativeHandle ad) => TellOf(ad, "showIfAvailable");
    public static void DestroyPrestitialAd(NativeHandle ad) => TellOf(ad, "destroyPrestitialAd");

    public static NativeHandle CreateRewardedAd(string? slotName) =>
        slotName is null || Helper is null || Java.Activity is not { } activity ? default
        : new(Ask<object>("createRewardedAd", Java.Call<object>(activity, "getApplicationContext"), slotName));

    public static void PrecacheRewardedAd(NativeHandle ad) => TellOf(ad, "precacheRewardedAd");
    public static void ShowRewardedAd(NativeHandle ad) => ShowRewardedAd(ad, null);
    public static void ShowRewardedAd(NativeHandle ad, string? surfaceName) => TellOf(ad, "showRewardedAd", Java.Activity, surfaceName);
    public static void DestroyRewardedAd(NativeHandle ad) => TellOf(ad, "destroyRewardedAd");
    public static bool RewardedAdIsAvailable(NativeHandle ad) => AskOf<bool>(ad, "isAvailable");
    public static NativeHandle RewardedAdReward(NativeHandle ad) => new(AskOf<object>(ad, "getReward"));
    public static string? RewardedAdOfferImageUrl(NativeHandle ad) => AskOf<string>(ad, "getOfferImageURL");
    public static void DidPrompt(NativeHandle ad, string? surfaceName) => TellOf(ad, "didPrompt", surfaceName);
    public static void DidPromptAccept(NativeHandle ad, string? surfaceName) => TellOf(ad, "didPromptAccept", surfaceName);
    public static void DidSurface(NativeHandle ad, string? surfaceName) => TellOf(ad, "didSurface", surfaceName);
    public static void DidSurfaceClick(NativeHandle ad, string? surfaceName) => TellOf(ad, "didSurfaceClick", surfaceName);
    public static void DidNotOfferRewardedAd(NativeHandle ad) => TellOf(ad, "didNotOfferAd");

    // ---- Rewards and credits, which the library names first ----

    public static NativeHandle CreateRewardWithNativeMessage(string? text) => NativeHandle.Find(text, GetRewardFromHash);
    public static object? GetRewardFromHash(int hashCode) => Ask<object>("getRewardFromMap", hashCode);
    public static string? RewardType(NativeHandle reward) => AskOf<string>(reward, "getRewardType");
    public static string? RewardValue(NativeHandle reward) => AskOf<string>(reward, "getRewardValue");
    public static string? RewardValidity(NativeHandle reward) => AskOf<string>(reward, "getValidity");
    public static string? RewardValiditySignature(NativeHandle reward) => AskOf<string>(reward, "getValiditySignature");
    public static void DestroyReward(NativeHandle reward) => TellOf(reward, "destroyReward");

    public static NativeHandle CreateCreditWithNativeMessage(string? text) => NativeHandle.Find(text, GetCreditFromHash);
    public static object? GetCreditFromHash(int hashCode) => Ask<object>("getCreditFromMap", hashCode);
    public static void NotifyCreditGranted(NativeHandle credit) => TellOf(credit, "notifyCreditProcessed");
    public static void DestroyCredit(NativeHandle credit) => TellOf(credit, "destroyCredit");

    public static void ValidateCredit(NativeHandle credit)
    {
        if (credit != default) Tell("validateCredit", Java.Activity, credit.NativeObject);
    }

    // ---- Custom content: line items are known by their ids, without a loader ----

    public static NativeHandle CreateCustomContentLoader() => new(Ask<object>("createCustomContentLoader"));

    public static void LoadCustomContent(NativeHandle loader, string? adSlotName)
    {
        if (loader != default) Tell("loadCustomContent", Java.Activity, loader.NativeObject, adSlotName);
    }

    public static void DestroyCustomContentLoader(NativeHandle loader) => TellOf(loader, "destroyCustomContentLoader");
    public static void DestroyCustomContent(NativeHandle _, string? lineItemId) => Tell("destroyCustomContent", lineItemId);
    public static void TrackDisplayedCustomContent(NativeHandle _, string? lineItemId) => Tell("trackDisplayedCustomContent", lineItemId);
    public static void TrackFailedToDisplayCustomContent(NativeHandle _, string? lineItemId, string? errorMessage) => Tell("trackFailedToDisplayCustomContent", lineItemId, errorMessage);
    public static void HandleAndTrackClickedCustomContent(NativeHandle _, string? lineItemId, string? url) => Tell("trackAndHandleClickedCustomContent", lineItemId, url);
    public static void TrackClickedCustomContent(NativeHandle _, string? lineItemId, string? url) => Tell("trackClickedCustomContent", lineItemId, url);

    // ---- Who is shown ads ----

    public static NativeHandle CreateTargetingContext() => new(Java.New(TargetingContextClass));

    /// <summary>Java reclaims it by itself.</summary>
    public static void DestroyTargetingContext(NativeHandle _) { }

    public static void SetAppNetworkUserId(NativeHandle context, string? userId) => Set(context, "setAppNetworkUserId", userId);
    public static void SetPlayerId(NativeHandle context, string? playerId) => Set(context, "setPlayerId", playerId);
    public static void SetQLiveId(NativeHandle context, string? qLiveId) => Set(context, "setQLiveId", qLiveId);
    public static void SetQLiveToken(NativeHandle context, string? qLiveToken) => Set(context, "setQLiveToken", qLiveToken);
    public static void SetFacebookId(NativeHandle context, string? facebookId) => Set(context, "setFacebookId", facebookId);
    public static void SetFacebookToken(NativeHandle context, string? facebookToken) => Set(context, "setFacebookToken", facebookToken);
    public static void SetKpvId(NativeHandle context, string? kpvId) => Set(context, "setKpvId", kpvId);
    public static void SetKpvToken(NativeHandle context, string? kpvToken) => Set(context, "setKpvToken", kpvToken);
    public static void SetUserAuthInfo(NativeHandle context, string? snId, string? snQid, string? snAuthToken) => Set(context, "setUserAuthInfo", snId, snQid, snAuthToken);
    public static void AddTargetingParameter(NativeHandle context, TargetingParameter parameter) => Set(context, "addGlobalTargetingParameter", parameter.key, parameter.value);
    public static void RemoveTargetingParameter(NativeHandle context, string? key) => Set(context, "removeGlobalTargetingParameter", key);
    public static void RemoveTargetingParameters(NativeHandle context) => Set(context, "removeAllGlobalTargetingParameters");

    // ---- How the library works ----

    public static NativeHandle CreateClientConfigOptions() => new(Java.New(OptionsClass));
    public static void SetDevelopmentModeEnabled(NativeHandle options, bool enabled) => Set(options, "setDevelopmentModeEnabled", enabled);
    public static void SetMoPubDebugLogEnabled(NativeHandle options, bool enabled) => Set(options, "setMoPubDebugLogEnabled", enabled);
    public static void SetBannerHiddenLoadEnabled(NativeHandle options, bool enabled) => Set(options, "setBannerHiddenLoadEnabled", enabled);
    public static void SetStandInAdLoadEnabled(NativeHandle options, bool enabled) => Set(options, "setStandInAdLoadEnabled", enabled);
    public static void SetAdaptiveRotateEnabled(NativeHandle options, bool enabled) => Set(options, "setAdaptiveRotateEnabled", enabled);
    public static void SetContinueLoadingEnabled(NativeHandle options, bool enabled) => Set(options, "setContinueLoadingEnabled", enabled);
    public static void SetMopubTracingEnabled(NativeHandle options, bool enabled) => Set(options, "setMopubTracingEnabled", enabled);
    public static void SetMoatEnabled(NativeHandle options, bool enabled) => Set(options, "setMoatEnabled", enabled);
    public static void SetAmazonPrebidEnabled(NativeHandle options, bool enabled) => Set(options, "setAmazonPrebidEnabled", enabled);

    /// <summary>There is none on this platform.</summary>
    public static void SetAutomatedInAppPurchaseTrackingEnabled(NativeHandle _, bool enabled) { }

    public static bool LoggingEnabled { set => Tell("enableLog", value); }
    public static bool MemoryLoggingEnabled { set => Tell("enableMemoryLog", value); }
    public static bool MemoryThresholdEnabled { set => Tell("enableMemoryThreshold", value); }
    public static long MemoryThreshold { set => Tell("setMemoryThresholdValue", value); }

    // ---- Asking players whether they may be followed: only Apple's devices do ----

    public static bool CanRequestTrackingAuthorization() => false;
    public static void RequestTrackingAuthorization() { }
    public static ulong TrackingAuthorizationStatus() => 0;

    // ---- The ways to Java ----

    static T? Ask<T>(string operation, params object?[] arguments) => Helper is null ? default : Java.CallStatic<T>(Helper, operation, arguments);

    static T? AskOf<T>(NativeHandle handle, string operation) => handle == default ? default : Ask<T>(operation, handle.NativeObject);

    static void Tell(string operation, params object?[] arguments) => Ask<object>(operation, arguments);

    static void TellOf(NativeHandle handle, string operation, params ReadOnlySpan<object?> arguments)
    {
        if (handle != default) Tell(operation, [handle.NativeObject, .. arguments]);
    }

    /// <summary>Calls an operation of the object itself, which works before the library is started.</summary>
    static void Set(NativeHandle handle, string operation, params object?[] arguments)
    {
        if (handle != default) Java.Call<object>(handle.NativeObject!, operation, arguments);
    }
}
