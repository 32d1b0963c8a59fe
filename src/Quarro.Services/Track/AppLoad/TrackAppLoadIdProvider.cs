using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Creates the app-load ids, and reports them through the service that the caller passes. The cold id identifies one run of the game, from its
/// start to its end. The current id also changes whenever the game returns to the foreground. Both are created when one of them is first needed.
/// </summary>
public abstract class TrackAppLoadIdProviderBase
{
    public abstract long? CurrentAppLoadId(TrackServiceBase trackService);

    public abstract long? ColdAppLoadId(TrackServiceBase trackService);

    public abstract long? InitializeAppLoadId(TrackServiceBase trackService);

    public abstract long? RefreshAppLoadId(TrackServiceBase trackService);

    /// <param name="action">The name of the operation that caused the call, for the report.</param>
    public abstract long? InitializeAppLoadId(TrackServiceBase trackService, string? action, bool analyticsTriggered);

    /// <inheritdoc cref="InitializeAppLoadId(TrackServiceBase, string, bool)"/>
    public abstract long? RefreshAppLoadId(TrackServiceBase trackService, string? action, bool analyticsTriggered);
}

/// <inheritdoc/>
public sealed class TrackAppLoadIdProvider : TrackAppLoadIdProviderBase
{
    public const string PREFS_WARM_APP_LOAD_ID_KEY = "Quarro_QDK_Services_Track_warm_app_load_id";
    public const string PREFS_COLD_APP_LOAD_ID_KEY = "Quarro_QDK_Services_Track_cold_app_load_id";
    public const string PREFS_COLD_APP_LOAD_ID_COUNT_KEY = "Quarro_QDK_Services_Track_cold_app_load_id_counter";
    public const string PREFS_APP_VERSION_KEY = "Quarro_QDK_Services_Track_app_version";

    const string deprecatedApi = "DeprecatedAPI";

    readonly Lock appLoadIdLock = new();   // reentrant, since reports that are made under this lock read the ids
    readonly PreferencesBase prefs = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly TrackHooks trackHooks = null!;
    readonly string? appVersion;
    readonly bool initializeForServer;
    volatile Ids? ids;   // null until an id is first needed
    long warmAppLoadIdCounter;

    public TrackAppLoadIdProvider(PreferencesBase prefs, ServiceClientBase serviceClient, TrackHooks trackHooks, string? appVersion, bool initializeForServer)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(prefs, "prefs");
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(trackHooks, "trackHooks");
        if (checks.IsSuccessful)
        {
            this.prefs = prefs;
            this.serviceClient = serviceClient;
            this.trackHooks = trackHooks;
            this.appVersion = appVersion;
            this.initializeForServer = initializeForServer;
        }
    }

    public override long? CurrentAppLoadId(TrackServiceBase trackService)
    {
        if (ids is null) InitializeAppLoadId(trackService, nameof(CurrentAppLoadId), false);
        return ids?.Current;
    }

    public override long? ColdAppLoadId(TrackServiceBase trackService)
    {
        if (ids is null) InitializeAppLoadId(trackService, nameof(ColdAppLoadId), false);
        return ids?.Cold;
    }

    public override long? InitializeAppLoadId(TrackServiceBase trackService) => InitializeAppLoadId(trackService, deprecatedApi, false);

    public override long? RefreshAppLoadId(TrackServiceBase trackService) => RefreshAppLoadId(trackService, deprecatedApi, false);

    /// <summary>
    /// Creates the ids of this run, reports them together with data about the game and the device, and returns the cold id. Further calls only
    /// return that id.
    /// </summary>
    public override long? InitializeAppLoadId(TrackServiceBase trackService, string? action, bool analyticsTriggered)
    {
        lock (appLoadIdLock)
        {
            if (ids is not null) return ids.Cold;
            try
            {
                Log<TrackAppLoadIdProvider>.Trace("TrackAppLoadIdProvider: InternalInitializeAppLoadId called.");
                var id = TrackUtils.GenerateAppLoadId(initializeForServer);
                ids = new(id, id);

                var lastCold = prefs.GetLong(PREFS_COLD_APP_LOAD_ID_KEY, id);
                prefs.SetLong(PREFS_COLD_APP_LOAD_ID_KEY, id);
                prefs.SetLong(PREFS_COLD_APP_LOAD_ID_COUNT_KEY, prefs.GetLong(PREFS_COLD_APP_LOAD_ID_COUNT_KEY) + 1);
                warmAppLoadIdCounter = 0;

                var serverLoadId = SetServerLoadId(id);
                foreach (var known in ColdMetadata(lastCold, serverLoadId, action, analyticsTriggered))
                    ServiceUtils.IgnoreErrors(trackService.LogEvent(known.ToTrackEvent()!));

                prefs.DeleteKey(PREFS_WARM_APP_LOAD_ID_KEY);
                prefs.Save();
                trackHooks.RaiseAppLoadIdInitialized(id);
            }
            catch (Exception e) { Log<TrackAppLoadIdProvider>.Error(e, "InternalInitializeAppLoadId() failed"); }
            return ids?.Cold;
        }
    }

    /// <summary>Creates and reports a new current id, since the game has returned to the foreground.</summary>
    public override long? RefreshAppLoadId(TrackServiceBase trackService, string? action, bool analyticsTriggered)
    {
        lock (appLoadIdLock)
        {
            try
            {
                Log<TrackAppLoadIdProvider>.Trace("TrackAppLoadIdProvider: RefreshAppLoadId called.");
                if (ids is null) InitializeAppLoadId(trackService, "OnRefreshAppLoadId", analyticsTriggered);
                var cold = ids!.Cold;
                if (prefs.HasKey(PREFS_WARM_APP_LOAD_ID_KEY))   // the last report may not have arrived
                    ServiceUtils.IgnoreErrors(trackService.LogCount("warm_app_load_id", cold));

                var warm = TrackUtils.GenerateAppLoadId(initializeForServer);
                ids = new(cold, warm);
                prefs.SetLong(PREFS_WARM_APP_LOAD_ID_KEY, warm);
                QTrackEvent[] known =
                [
                    new QTrackWarmAppLoadId(analyticsTriggered) { ColdAppLoadId = cold, Action = action },
                    new QTrackServerLoadId { ServerLoadId = SetServerLoadId(warm) },
                    new QTrackWarmAppLoadCounter { WarmAppLoadCounter = ++warmAppLoadIdCounter },
                ];
                trackService.LogEvents([.. known.Select(static fact => fact.ToTrackEvent()!)]).Callback(sent =>
                {
                    if (sent is { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) Confirm(warm);
                });

                prefs.Save();
                trackHooks.RaiseAppLoadIdRefreshed(warm);
                return warm;
            }
            catch (Exception e)
            {
                Log<TrackAppLoadIdProvider>.Error(e, "RefreshAppLoadId() failed");
                return null;
            }
        }
    }

    void Confirm(long warm)
    {
        lock (appLoadIdLock)
        {
            if (prefs.GetLong(PREFS_WARM_APP_LOAD_ID_KEY) != warm) return;
            prefs.DeleteKey(PREFS_WARM_APP_LOAD_ID_KEY);
            prefs.Save();
        }
    }

    /// <summary>Adds the id to all further requests, in the form that servers use, and returns that form.</summary>
    long SetServerLoadId(long appLoadId)
    {
        var serverLoadId = ComputeServerLoadId(appLoadId);
        serviceClient.SetQkAppLoadId(serverLoadId);
        return serverLoadId;
    }

    /// <summary>Returns the form of an app-load id that servers use: an even number.</summary>
    public static long ComputeServerLoadId(long appLoadId) => TrackUtils.ToServerLoadId(appLoadId);

    // ---- The events that are reported with a new cold id: they describe the game and the device ----

    IEnumerable<QTrackEvent> ColdMetadata(long lastCold, long serverLoadId, string? action, bool analyticsTriggered)
    {
        yield return new QTrackColdAppLoadId(analyticsTriggered) { ColdAppLoadId = lastCold, Action = action };
        yield return new QTrackServerLoadId { ServerLoadId = serverLoadId };
        yield return new QTrackQdkVersion { PackageName = "track", QdkVersion = PackageInfo.PackageVersion };
        yield return new QTrackQdkLanguage();
        yield return new QTrackClientBuildVersion { ClientBuildVersion = appVersion };
        if (ShouldReportOperatingSystem()) yield return new QTrackClientOsVersion();
        yield return new QTrackClientMake();
        yield return new QTrackClientModelVersion();
        yield return new QTrackClientNetworkCarrier();
        yield return new QTrackClientNetworkConnection();
        yield return new QTrackColdAppLoadCounter { ColdAppLoadCounter = prefs.GetLong(PREFS_COLD_APP_LOAD_ID_COUNT_KEY) };
        if (!string.IsNullOrEmpty(appVersion) && prefs.GetString(PREFS_APP_VERSION_KEY) != appVersion)
        {
            yield return new QTrackDeviceMemoryCapacityBytes();
            prefs.SetString(PREFS_APP_VERSION_KEY, appVersion);
        }
        if (IsKnown(DeviceInfo.TimeZone)) yield return new QTrackTimeZone();
        if (IsKnown(DeviceInfo.LocaleCode)) yield return new QTrackDeviceLocale();
        yield return new QTrackRemainingDeviceMemory();
        if (IsKnown(DeviceInfo.DeviceModel)) yield return new QTrackDeviceModel { Model = DeviceInfo.DeviceModel };
        yield return new QTrackAndroidId { AndroidId = DeviceInfo.AndroidId };
        yield return new QTrackGoogleAid { GoogleAid = DeviceInfo.GoogleAdvertisingId };
        yield return new QTrackPlayerDemographicsData
        {
            SourceLocation = QTrackPlayerDemographicsData.SourceLocationInternal,
            SurfaceLocation = "appLoadId-metadata",
            SourceAppId = serviceClient.Settings?.QuarroAppId,
        };
    }

    static bool IsKnown(string value) => value is not ("" or DeviceInfo.UnknownValue);

    /// <summary>Returns whether to report the operating system: it has changed, or the last report was long ago. If so, stores that it was reported.</summary>
    bool ShouldReportOperatingSystem()
    {
        const char separator = '%';   // between the time of the last report and the operating system
        var (now, system) = (TimeUtil.CurrentDateTime(), DeviceInfo.OperatingSystem);
        var stored = prefs.GetString(QTrackClientOsVersion.ClientOsVersionKey);
        if (stored != "")
        {
            if (stored.Split(separator, 2) is not [var time, var reported]) return false;
            _ = long.TryParse(time, NumberStyles.Integer, CultureInfo.InvariantCulture, out var lastTime);
            var age = now - TimeUtil.TimestampToDateTime(lastTime);   // negative if the clock was set back since then
            if (reported == system && age.Days is >= 0 and <= QTrackClientOsVersion.UpdateInterval) return false;
        }
        prefs.SetString(QTrackClientOsVersion.ClientOsVersionKey, TimeUtil.DateTimeToTimestamp(now).ToString(CultureInfo.InvariantCulture) + separator + system);
        return true;
    }

    /// <summary>The cold and the current app-load id. Immutable, so that no thread reads a half-finished update.</summary>
    sealed record Ids(long Cold, long Current);
}
