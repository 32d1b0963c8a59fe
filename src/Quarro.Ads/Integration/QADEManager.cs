using System.Globalization;
using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Ads.Engine.Integration;

/// <summary>
/// The game's access to the ad engine: a component in the scene. Callers name slots, and do not hold ads. This part starts the library and passes
/// settings and data about the player to it; the other part manages the ads and forwards their events.
/// </summary>
public sealed partial class QADEManager : Component
{
    static QADEManager? instance;

    // ---- Set by the scene ----

    public string? AppID;
    public int ClientID;
    public AdsRunner.QAPEnvironment Environment = AdsRunner.QAPEnvironment.production;
    public bool DevelopmentModeEnabled;
    public bool MoPubDebugLogEnabled;
    public bool MoPubTracingEnabled;
    public bool MoatEnabled;
    public bool AmazonPrebidEnabled;
    public bool AutomatedInAppPurchaseTrackingEnabled;
    public bool AdaptiveBannerRotateEnabled;
    public bool BannerHiddenLoadEnabled;
    public bool ContinueLoadingI12Enabled;

    /// <summary>A width for callers that lay out banners. Not used for banners that are created without a size, whose size the library chooses.</summary>
    public int DefaultMaxAdWidth;

    /// <summary>The height that belongs to <see cref="DefaultMaxAdWidth"/>.</summary>
    public int DefaultMaxAdHeight;

    /// <summary>The ad engine; null when the game has none.</summary>
    public static QADEManager? Instance
    {
        get
        {
            if (!instance.Exists() && TestMode && Scene.HasCurrent && Scene.Current.Find<QADEManager>() is { } found) (instance = found).Initizalize();
            return instance.OrNull();
        }
    }

    /// <summary>Whether <see cref="Instance"/> searches the scene for an ad engine if none has registered itself yet.</summary>
    public static bool TestMode { get; private set; }

    public static void SetTestMode(bool testMode) => TestMode = testMode;

    /// <summary>Whether the library has reported that it can show ads.</summary>
    public bool IsInitialized { get; private set; }

    public AdsRunner adsRunner { get; private set; } = null!;
    public AdClientConfigOptions adClientConfigOptions { get; private set; } = null!;

    /// <summary>Raised with the library's message when a library has started.</summary>
    public event Action<AdsRunner.SDK, string?>? OnSDKInitialized;

    public event Action<ulong>? OnRequestIDFATrackingAuthorizationCompletion;

    protected override void OnCreated()
    {
        if (instance.Exists() && instance != this)
        {
            EngineLog.Warning("Another instance of QADEManager already exists. Destroying this object");
            Object.Destroy();
            return;
        }
        if (!instance.Exists()) Initizalize();
        instance = this;
    }

    protected override void OnDestroyed()
    {
        if (instance != this) return;
        StopListening();
        EndAds();
        instance = null;
    }

    public void Initizalize() => (targetingContext, adClientConfigOptions, adsRunner) = (new(), new(), new());

    // ---- The library ----

    /// <param name="clientID">The kind of device.</param>
    /// <param name="appID">The game's id for advertisers.</param>
    public void InitializeSDK(int clientID, string? appID)
    {
        AppID = appID;
        InitializeSDK(clientID);
    }

    /// <summary>Starts the library. Ads that still exist, for example after a restart of the game, are disposed.</summary>
    public void InitializeSDK(int clientID)
    {
        ClientID = clientID;
        EndAds();
        var options = adClientConfigOptions;
        options.DevelopmentModeEnabled = DevelopmentModeEnabled;
        options.MoPubDebugLogEnabled = MoPubDebugLogEnabled;
        options.MopubTracingEnabled = MoPubTracingEnabled;
        options.AdaptiveBannerRotateEnabled = AdaptiveBannerRotateEnabled;
        options.BannerHiddenLoadEnabled = BannerHiddenLoadEnabled;
        options.ContinueLoadingI12Enabled = ContinueLoadingI12Enabled;
        StopListening();
        AdsRunner.MediatorSdkInitializationFinished += AdsRunnerMediatorSdkInitializationFinished;
        AdsRunner.RequestIDFATrackingAuthorizationCompletion += AdsRunnerRequestIDFATrackingAuthorizationCompletion;
        Credit.CreditAvailable += CreditAvailable;
        adsRunner.SetEnvironment(Environment);
        adsRunner.Start(targetingContext, AppID, ClientID, options);
        (options.MoatEnabled, options.AmazonPrebidEnabled, options.AutomatedInAppPurchaseTrackingEnabled) = (MoatEnabled, AmazonPrebidEnabled, AutomatedInAppPurchaseTrackingEnabled);
    }

    void StopListening()
    {
        AdsRunner.MediatorSdkInitializationFinished -= AdsRunnerMediatorSdkInitializationFinished;
        AdsRunner.RequestIDFATrackingAuthorizationCompletion -= AdsRunnerRequestIDFATrackingAuthorizationCompletion;
        Credit.CreditAvailable -= CreditAvailable;
    }

    void AdsRunnerMediatorSdkInitializationFinished(AdsRunner.SDK sdk, string message)
    {
        IsInitialized = true;
        foreach (var listener in Delegate.EnumerateInvocationList(OnSDKInitialized)) InvokeListener(() => listener(sdk, message));
    }

    void AdsRunnerRequestIDFATrackingAuthorizationCompletion(string message)
    {
        if (ulong.TryParse(message, NumberStyles.None, CultureInfo.InvariantCulture, out var status)) OnRequestIDFATrackingAuthorizationCompletion?.Invoke(status);
        else EngineLog.Warning("The ad library sent an invalid status for the permission to track the player.");
    }

    /// <summary>The version of the bridge to the library.</summary>
    public string GetSDKVersion() => AdsRunner.VesselSDKVersion;

    public void Pause() => adsRunner.Pause();

    public void Resume() => adsRunner.Resume();

    public bool IsPaused() => adsRunner.Paused;

    // ---- Settings ----

    public void SetAppID(string? appID) => AppID = appID;

    public void SetClientID(int clientID) => ClientID = clientID;

    public void SetEnvironment(AdsRunner.QAPEnvironment environment)
    {
        Environment = environment;
        adsRunner.SetEnvironment(environment);
    }

    public void SetDevelopmentModeEnabled(bool enabled) => Set(ref DevelopmentModeEnabled, enabled, static (options, on) => options.DevelopmentModeEnabled = on);
    public void SetAdaptiveBannerRotateEnabled(bool enabled) => Set(ref AdaptiveBannerRotateEnabled, enabled, static (options, on) => options.AdaptiveBannerRotateEnabled = on);
    public void SetBannerHiddenLoadEnabled(bool enabled) => Set(ref BannerHiddenLoadEnabled, enabled, static (options, on) => options.BannerHiddenLoadEnabled = on);
    public void SetContinueLoadingI12Enabled(bool enabled) => Set(ref ContinueLoadingI12Enabled, enabled, static (options, on) => options.ContinueLoadingI12Enabled = on);
    public void SetMoPubTracingEnabled(bool enabled) => Set(ref MoPubTracingEnabled, enabled, static (options, on) => options.MopubTracingEnabled = on);
    public void SetMoatEnabled(bool enabled) => Set(ref MoatEnabled, enabled, static (options, on) => options.MoatEnabled = on);
    public void SetAmazonPrebidEnabled(bool enabled) => Set(ref AmazonPrebidEnabled, enabled, static (options, on) => options.AmazonPrebidEnabled = on);
    public void SetMoPubDebugLogEnabled(bool enabled) => Set(ref MoPubDebugLogEnabled, enabled, static (options, on) => options.MoPubDebugLogEnabled = on);

    public void SetAutomatedInAppPurchaseTrackingEnabled(bool enabled) =>
        Set(ref AutomatedInAppPurchaseTrackingEnabled, enabled, static (options, on) => options.AutomatedInAppPurchaseTrackingEnabled = on);

    void Set(ref bool field, bool enabled, Action<AdClientConfigOptions, bool> pass)
    {
        field = enabled;
        pass(adClientConfigOptions, enabled);
    }

    // ---- Data about the player ----

    public void SetUserAuthInfo(string? snId, string? snQid, string? snAuthToken) => targetingContext.UserAuthInfo(snId, snQid, snAuthToken);

    public void SetUserPlayerId(string? playerId) => targetingContext.PlayerId = playerId;

    public void SetUserFacebook(string? facebookId, string? facebookToken)
    {
        targetingContext.FacebookId = facebookId;
        targetingContext.FacebookToken = facebookToken;
    }

    public void SetUserQLive(string? qLiveId, string? qLiveToken)
    {
        targetingContext.QLiveId = qLiveId;
        targetingContext.QLiveToken = qLiveToken;
    }

    public void SetUserKpv(string? kpvId, string? kpvToken)
    {
        targetingContext.KpvId = kpvId;
        targetingContext.KpvToken = kpvToken;
    }

    public void AddTargetingParameter(string? key, string? value) => targetingContext.AddTargetingParameter(new(key, value));

    public void RemoveTargetingParameter(string? key) => targetingContext.RemoveTargetingParameter(key);

    // ---- Permission to track the player, for which only Apple's devices ask ----

    public bool CanRequestTrackingAuthorization() => NativeInterface.CanRequestTrackingAuthorization();

    public void RequestTrackingAuthorization() => NativeInterface.RequestTrackingAuthorization();

    public ulong TrackingAuthorizationStatus() => NativeInterface.TrackingAuthorizationStatus();

    // ---- Calling listeners ----

    static void Raise(EventHandler? listeners, object? sender, EventArgs e)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) InvokeListener(() => listener(sender, e));
    }

    static void Raise<T>(EventHandler<T>? listeners, object? sender, T e)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) InvokeListener(() => listener(sender, e));
    }

    /// <summary>Calls a listener and logs its exception, so that the other listeners are called, too.</summary>
    static void InvokeListener(Action listener)
    {
        try { listener(); }
        catch (Exception failure) { Log<QADEManager>.Error(failure, "A listener of the ad engine threw an exception."); }
    }
}
