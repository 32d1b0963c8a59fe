/*
 * Starts, pauses and queries the native library through NativeInterface, and turns the library's
 * session messages into static events. Each overload of Start ends in the one that takes options,
 * which prepares the targeting context and the message receiver before it starts the library.
 * Results come later: RaiseEventForNativeMessage picks the event by message type and passes on the
 * library's name and text. The events and the memory threshold are static, so all runners share
 * them.
 */
using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>Controls the running native library, and raises the events of its session.</summary>
public sealed class AdsRunner : IDisposable
{
    /// <summary>
    /// SetEnvironment sends the name of the value as text, such as "staging", so renaming a value
    /// changes what the library receives.
    /// </summary>
    public enum QAPEnvironment { staging, production }

    public enum Mediator { mopub }

    /// <summary>The libraries that can report events.</summary>
    public enum SDK { qade, mopub }

    public enum NativeMessageType { SessionStartSuccess, SessionStartFailure, MediatorSdkInitializationFinished, RequestIDFATrackingAuthorizationCompletion }

    public delegate void HandlerSessionStartSuccess(SDK sdkName, string message);
    public delegate void HandlerSessionStartFailure(SDK sdkName, string message);
    public delegate void HandlerMediatorSdkInitializationFinished(SDK sdkName, string message);
    public delegate void HandlerRequestIDFATrackingAuthorizationCompletion(string message);

    /// <summary>The version of the kit's interface to the library.</summary>
    public const string VesselSDKVersion = "8.10.0";

    /// <summary>The name of the targeting parameter that contains <see cref="VesselSDKVersion"/>.</summary>
    public const string VesselSDKVersionKey = "client.vesselVersion";

    /// <summary>
    /// NativeInterface has only setters for the threshold, so these two copies supply the getters.
    /// </summary>
    static bool memoryThresholdEnabled;
    static long memoryThreshold;

    public static event HandlerSessionStartSuccess? SessionStartSuccess;
    public static event HandlerSessionStartFailure? SessionStartFailure;
    public static event HandlerMediatorSdkInitializationFinished? MediatorSdkInitializationFinished;
    public static event HandlerRequestIDFATrackingAuthorizationCompletion? RequestIDFATrackingAuthorizationCompletion;

    public void Start(TargetingContext? context, string? appId, int clientId) => Start(context, appId, clientId, false);

    public void Start(TargetingContext? context, string? appId, int clientId, bool developmentMode) =>
        Start(context, appId, clientId, new AdClientConfigOptions { DevelopmentModeEnabled = developmentMode });

    public void Start(TargetingContext? context, string? appId, int clientId, AdClientConfigOptions options)
    {
        // The version is added to the caller's own context if there is one. A null context is
        // replaced, because StartAdsRunner reads its Handle.
        context ??= new();
        context.AddTargetingParameter(new(VesselSDKVersionKey, VesselSDKVersion));
        // The receiver has to exist before the start, so that the first messages of the session
        // have an object to go to.
        NativeInterface.CreateNativeMessageReceiver();
        NativeInterface.StartAdsRunner(context, appId, clientId, options);
        // Version has to come after StartAdsRunner, which sets Helper; before the first start it
        // returns null.
        EngineLog.Info("QADE SDK version: " + Version());
    }

    /// <summary>Returns the version of the native library.</summary>
    public string? Version() => NativeInterface.Version();

    public void StartStandInAdLoad() => NativeInterface.StartStandInAdLoad();

    public static void SetQadeAppLoadId(long appLoadId) => NativeInterface.SetQadeAppLoadId(appLoadId);

    public static bool MemoryThresholdEnabled
    {
        get => memoryThresholdEnabled;
        set => NativeInterface.MemoryThresholdEnabled = memoryThresholdEnabled = value;
    }

    public static long MemoryThreshold
    {
        get => memoryThreshold;
        set => NativeInterface.MemoryThreshold = memoryThreshold = value;
    }

    public void Pause() => NativeInterface.PauseAdsRunner();

    public void Resume() => NativeInterface.ResumeAdsRunner();

    public bool Started => NativeInterface.StartedAdsRunner;

    public bool Paused => NativeInterface.PausedAdsRunner;

    /// <summary>Sets the environment. Does nothing until the library has been started.</summary>
    public void SetEnvironment(QAPEnvironment environment) => NativeInterface.SetEnvironment(environment.ToString());

    /// <summary>
    /// The runner has no instance state to release, and disposing it sends nothing to the library.
    /// </summary>
    public void Dispose() => GC.SuppressFinalize(this);

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        // This message is not split into fields; its whole text goes to the handlers.
        if (type is NativeMessageType.RequestIDFATrackingAuthorizationCompletion)
        {
            RequestIDFATrackingAuthorizationCompletion?.Invoke(message);
            return;
        }
        var fields = new NativeMessage(message);
        // Only the exact text "mopub" gives SDK.mopub. Any other first field, such as "qade" or
        // "MoPub", gives SDK.qade.
        var (sdk, text) = (fields[0] == "mopub" ? SDK.mopub : SDK.qade, fields[1]);
        switch (type)
        {
            case NativeMessageType.MediatorSdkInitializationFinished: MediatorSdkInitializationFinished?.Invoke(sdk, text); break;
            case NativeMessageType.SessionStartFailure: SessionStartFailure?.Invoke(sdk, text); break;
            case NativeMessageType.SessionStartSuccess: SessionStartSuccess?.Invoke(sdk, text); break;
        }
    }
}
