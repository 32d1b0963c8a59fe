using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Metrics.UserAcquisition.ExternalFacades;
using Vessel;
using Key = Quarro.Metrics.UserAcquisition.TrackerParameterKeys;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>Sends events to the attribution library. Events that occur before the tracking session starts are queued.</summary>
public partial class AdjustTrackerStrategy : TrackerStrategyBase
{
    /// <summary>Parameters that the maker's event tracking already has.</summary>
    static readonly HashSet<string> neverMirrored = [Key.EventName, Key.GameId, Key.ClientDeviceTs, Key.AppLoadId, Key.SDKVersion];

    readonly AdjustSettings adjustSettings;
    readonly AdjustWrapperBase adjustWrapper;
    readonly TrackServiceBase? trackService;
    readonly Queue<UAEventParams> untrackedEventQueue = new();
    SceneObject? adjustObject;
    bool disposed;

    /// <param name="trackService">The maker's event tracking; null if events are only sent to the attribution library.</param>
    public AdjustTrackerStrategy(TrackServiceBase? trackService, AdjustSettings settings)
    {
        (this.trackService, adjustSettings) = (trackService, settings);
        adjustWrapper = settings.AdjustWrapperOverride ?? new AdjustWrapper();
        Log<AdjustTrackerStrategy>.Trace(
            "AdjustTrackerStrategy instantiated with adjustSettings {0}, trackService {1}, adjustWrapper {2}.", settings, trackService, adjustWrapper);
    }

    sealed record UAEventParams(
        string EventName, string? CurrencyCode, double Revenue, TransactionInfo? TransactionInfo, IEnumerable<KeyValuePair<string, string?>>? Parameters);

    bool IsAlive => Preconditions.False(disposed, "disposed");

    // ---- The start ----

    public override bool StartTrackingSession(SessionStartSettings? settings)
    {
        Log<AdjustTrackerStrategy>.Trace("Attempting to initialize Adjust.");
        if (!(IsAlive & Preconditions.NotNull(settings, "settings"))) return false;

        trackingSessionSettings = settings;
        if (trackingSessionStarted)
        {
            Log<AdjustTrackerStrategy>.Info("Adjust is already enabled.");
            return true;
        }
        if (string.IsNullOrEmpty(adjustSettings.AppToken))
        {
            Log<AdjustTrackerStrategy>.Error("Adjust failed to initialize: Invalid app token.");
            return false;
        }
        if (!HasRequiredTokens())
        {
            Log<AdjustTrackerStrategy>.Error("Adjust failed to initialize: Not all of the required events have had their tokens defined.");
            return false;
        }
        Start(settings);
        return true;
    }

    /// <summary>Whether all required events have a token. Logs an error for each that has none.</summary>
    bool HasRequiredTokens()
    {
        var hasAll = true;
        foreach (var required in Enum.GetValues<TrackerEvent>().Where(IsRequired).Order())
        {
            if (adjustSettings.GetEventToken(required.ToString()) is not null) continue;
            Log<AdjustTrackerStrategy>.Error("Required event \"{0}\" has not been given a specified token in the Adjust Settings instance.", required);
            hasAll = false;
        }
        return hasAll;
    }

    bool IsRequired(TrackerEvent known) => known switch
    {
        TrackerEvent.PurchaseFailed or TrackerEvent.PurchaseUnknown or TrackerEvent.PurchaseNotVerified => adjustSettings.UsingPurchaseVerification,
        _ => known > 0,
    };

    void Start(SessionStartSettings session)
    {
        adjustObject = adjustWrapper.CreateAdjustObject();
        adjustWrapper.AddPurchaseComponent(adjustObject);
        if (!Enum.IsDefined(session.LogLevel) || !Enum.IsDefined(session.Environment)) throw new NotImplementedException();

        var configuration = new AttributionConfig(adjustSettings.AppToken!, session.Environment)
        {
            LogLevel = session.LogLevel,
            EventBufferingEnabled = adjustSettings.EventBufferingEnabled,
            SendInBackground = adjustSettings.SendInBackground,
            IsSkAdNetworkDisabled = adjustSettings.DisableAdjustSkAdNetwork,
            AppSecret = FindAppSecret(),
            ReceiverName = AdjustWrapper.AdjustObjectName,
            EventSuccess = HandleEventSuccess,
            EventFailure = HandleEventFailure,
            AttributionChanged = HandleAttributionChanged,
            DeferredDeepLink = HandleDeferredDeepLink,
        };
        adjustWrapper.AddSessionCallbackParameter(Key.QID, session.QID);
        if (trackService is not null) UpdateAppLoadId(trackService.CurrentAppLoadId);
        adjustWrapper.Initialize(configuration);
        adjustWrapper.SetEnabled(true);
        trackingSessionStarted = true;
        Log<AdjustTrackerStrategy>.Debug("Adjust initialized successfully.");

        if (untrackedEventQueue.Count > 0) Log<AdjustTrackerStrategy>.Debug("Tracking events in untracked event queue.");
        while (untrackedEventQueue.TryDequeue(out var waiting)) Send(waiting);
        TrackDevice();
    }

    (long, long, long, long, long)? FindAppSecret()
    {
        var (id, info1, info2, info3, info4) = (adjustSettings.SecretID, adjustSettings.Info1, adjustSettings.Info2, adjustSettings.Info3, adjustSettings.Info4);
        if (id >= 1 && info1 >= 1 && info2 >= 1 && info3 >= 1 && info4 >= 1) return (id, info1, info2, info3, info4);

        Log<AdjustTrackerStrategy>.Warn(
            "Setting up Adjust in the UA SDK without an app secret is deprecated. Not having this means your game may not securely transmit correct install data. "
            + "Please ask the user acquisition team for one.");
        return null;
    }

    /// <summary>Sets the app-load id, which is added to every event from now on.</summary>
    public void UpdateAppLoadId(long appLoadId)
    {
        if (IsAlive) adjustWrapper.AddSessionCallbackParameter(Key.AppLoadId, appLoadId.ToString(CultureInfo.InvariantCulture));
    }

    // ---- Events ----

    public override bool TrackEvent(
        string? eventName, string? currencyCode, double revenue, TransactionInfo? transactionInfo, IEnumerable<KeyValuePair<string, string?>>? parameters)
    {
        if (!(IsAlive && Preconditions.NotNull(eventName, "eventName"))) return false;

        var reported = new UAEventParams(eventName, currencyCode, revenue, transactionInfo, parameters);
        if (adjustSettings.EnableQTrackAdjustEvents && trackService is not null) Mirror(reported);   // once, and not again when it is sent from the queue
        if (trackingSessionStarted) return Send(reported);

        Log<AdjustTrackerStrategy>.Debug(
            "StartTrackingSession has not been called yet. Keeping {0} in a queue for sending when StartTrackingSession has been called.", eventName);
        if (untrackedEventQueue.Count >= adjustSettings.MaxEventQueueSize)
        {
            Log<AdjustTrackerStrategy>.Error(
                "Failed to queue up event {0} because we hit the max number of events to keep in memory. Please change your AdjustSettings to store more.", eventName);
            return false;
        }
        untrackedEventQueue.Enqueue(reported);
        return true;
    }

    public override bool HasCustomEventDefinition(string? eventName) =>
        IsAlive && Preconditions.NotNull(eventName, "eventName") && adjustSettings.HasEventDefinition(eventName);

    bool Send(UAEventParams reported)
    {
        var name = reported.EventName;
        if (GetToken(name) is not { } token)
        {
            Log<AdjustTrackerStrategy>.Error("TrackCustomEvent call failed, no token defined for event \"{0}\".", name);
            return false;
        }

        BeginEvent(name, token);
        Log<AdjustTrackerStrategy>.Trace("Tracking {0} with {1}", name, GetType().Name);
        var attributionEvent = new AttributionEvent(token) { Revenue = RevenueOf(reported) };
        attributionEvent.CallbackParameters.Add(new(Key.EventName, name));
        if (reported.TransactionInfo is { } transaction) attributionEvent.CallbackParameters.Add(new(Key.TransactionId, transaction.TransactionId));
        attributionEvent.CallbackParameters.AddRange(reported.Parameters ?? []);
        adjustWrapper.TrackEvent(attributionEvent);
        Log<AdjustTrackerStrategy>.Debug("Successfully dispatched event tracking for {0} to Adjust.", name);
        return true;
    }

    string? GetToken(string eventName) =>
        adjustSettings.GetEventToken(eventName == Key.AdjustDeviceTrackingEventName ? nameof(TrackerEvent.AdjustDeviceTracking) : eventName);

    static (double, string)? RevenueOf(UAEventParams reported) =>
        reported.Revenue != 0 && !string.IsNullOrEmpty(reported.CurrencyCode) ? (reported.Revenue, reported.CurrencyCode) : null;

    /// <summary>Also sends an event to the maker's event tracking.</summary>
    void Mirror(UAEventParams reported)
    {
        var name = reported.EventName;
        if (GetToken(name) is not { } token)
        {
            Log<AdjustTrackerStrategy>.Error("QTrackAdjustEvents call failed, no token defined for event \"{0}\".", name);
            return;
        }

        trackService!.LogEvent(new QTrackAdjustEventToken { AdjustEventName = name, AdjustEventToken = token });
        if (RevenueOf(reported) is var (amount, currency))
            trackService.LogEvent(new QTrackAdjustEventRevenue { AdjustEventName = name, RevenueAmount = amount, CurrencyCode = currency });

        var facts = new QTrackAdjustEventCallbackParameter { AdjustEventName = name };
        if (reported.TransactionInfo is { } transaction) (facts.CallbackKey, facts.CallbackValue) = (Key.TransactionId, transaction.TransactionId);
        facts.CallbackDictionary = MembersOf(reported.Parameters);
        if (facts.CallbackValue is not null || facts.CallbackDictionary is not null) trackService.LogEvent(facts);
        Log<AdjustTrackerStrategy>.Debug("Successfully dispatched event tracking for {0} to QTrack.", name);
    }

    static string? MembersOf(IEnumerable<KeyValuePair<string, string?>>? parameters)
    {
        var members = parameters?.Where(static fact => !neverMirrored.Contains(fact.Key)).ToList();
        if (members is not { Count: > 0 }) return null;

        var json = new JsonFragment();
        json.ObjectBegin();
        foreach (var (key, value) in members) json.Put(key, value);
        json.ObjectEnd();
        return json.ToString();
    }

    // ---- The device ----

    /// <summary>Reports the device to the library and, after the library's first successful answer, to the maker's event tracking.</summary>
    void TrackDevice()
    {
        Log<AdjustTrackerStrategy>.Trace("Tracking Install/DAU stat for Adjust and qTrack.");
        if (trackService is not null) OnEventSuccess += ReportToMaker;
        TrackEvent(Key.AdjustDeviceTrackingEventName, null, 0, null, [new(Key.ClientDeviceTs, TimeUtil.CurrentTimestamp().ToString(CultureInfo.InvariantCulture))]);
        Log<AdjustTrackerStrategy>.Trace("Succesfully dispatched the adjust_device_tracking stat to Adjust.");

        void ReportToMaker(EventSuccess? success)
        {
            OnEventSuccess -= ReportToMaker;
            var (id, kind) = FindDeviceId();
            string?[] values =
            [
                Key.AdjustDeviceTrackingEventName, id, DeviceInfo.OperatingSystem, DeviceInfo.Platform.ToString(), DeviceInfo.DeviceModel, kind,
                trackingSessionSettings!.GameBundleVersion, success?.AdId,
            ];
            Log<AdjustTrackerStrategy>.TraceParams(
                "[adjust_device_tracking qTrack call] key: {0}, value1: {1}, kingdom: {2}, phylum: {3}, class: {4}, family: {5}, genus: {6}, value4: {7}", values);
            trackService.LogAssociate(values[0], values[1], values[2], values[3], values[4], values[5], values[6], values[7]);
            Log<AdjustTrackerStrategy>.Trace("Succesfully dispatched the adjust_device_tracking stat to qTrack.");
        }
    }

    static (string Id, string Kind) FindDeviceId() =>
        DeviceInfo.GoogleAdvertisingId is not DeviceInfo.UnknownValue and var advertising ? (advertising, "gpsadid")
        : DeviceInfo.AndroidId is not DeviceInfo.UnknownValue and var android ? (android, "aid")
        : (DeviceInfo.DeviceUniqueIdentifier, "duid");

    // ---- Not needed here: the library detects pauses by itself, and the other two methods are for iOS ----

    public override void OnApplicationPaused() { }
    public override void OnApplicationResumed() { }
    public override void UpdateConversionValue(int conversionValue) { }
    public override void SkAdRegisterForAttribution() { }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (!disposing || adjustObject is null) return;

        Log<AdjustTrackerStrategy>.Trace("Attempting to tear down Adjust.");
        adjustObject.DestroyNow();
        Log<AdjustTrackerStrategy>.Debug("Adjust tear down successful.");
        trackingSessionStarted = false;
    }
}
