/*
 * Builds the tracking services and connects them. The constructor creates the hooks first, then
 * the app-load id provider and the raw service that use them, then the batched service on top of
 * the raw one, and finally the heartbeat that observes the batched service and the hooks. Reports
 * enter through Service, and IsHighPriorityTrackCall decides which of two queues, each with its
 * own folder and settings, takes them. CreateDefaultTrackSettings prepares settings for the
 * constructor.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Qdk.Services.Track;

public abstract class TrackPackageBase : ServicePackage
{
    public abstract TrackServiceBase Service { get; }
    public abstract BatchedTrackServiceBase BatchedService { get; }
    public abstract TrackHooksBase TrackHooks { get; }
}

/// <summary>The services that report what happens in the game. Reports are stored on the disk and sent in batches, if necessary after a restart.</summary>
public sealed class TrackPackage : TrackPackageBase
{
    /// <summary>
    /// Holds names instead of TrackApi instances because a track call carries its type as text.
    /// </summary>
    static readonly HashSet<string> highPriorityTypes =
    [
        .. new[]
        {
            TrackApi.LogInstall, TrackApi.LogInstallSendKey, TrackApi.LogUninstall, TrackApi.LogSession, TrackApi.LogLanguage, TrackApi.LogDemographic,
            TrackApi.LogMilestone, TrackApi.LogLevel, TrackApi.LogPayment, TrackApi.LogEconomy, TrackApi.LogSocialNetworkTransition,
        }.Select(static api => api.TrackType),
    ];

    readonly BatchedTrackServiceBase batchedService = null!;
    readonly TrackHooks hooks = null!;

    public TrackPackage(
        ServicesCommonPackageBase servicesCommon, IHeartBeat heartBeat, NetPackageBase net, ThreadDispatcherBase threadDispatcher, PreferencesBase prefs,
        TrackSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(heartBeat, "heartBeat");
        checks.NotNull(net, "net");
        checks.NotNull(threadDispatcher, "threadDispatcher");
        checks.NotNull(prefs, "prefs");
        checks.NotNull(settings, "settings");
        // If an argument is missing, nothing is created: the fields and the properties set here
        // stay null.
        if (!checks.IsSuccessful) return;

        var client = servicesCommon.Client;
        hooks = new();
        AppLoadIdProvider = new TrackAppLoadIdProvider(prefs, client, hooks, settings.AppVersion, settings.InitializeForServer);
        AppTransparencyProvider = new TrackAppTransparencyProvider(prefs, settings.InitializeForServer);
        // Has to exist before the batched service is built, since Storage takes the track call
        // factory from it.
        RawService = new TrackServiceJson(client, AppLoadIdProvider, hooks, settings.StandardPropsStrategy, AppTransparencyProvider);
        BatchedTrackSettings = settings.BatchedTrackSettings!;

        // Warns only if the path was set explicitly, is the engine's folder, and that folder
        // differs from DeviceInfo.PersistentDataPath. The path is used all the same.
        if (settings.StoragePath is { Length: > 0 } wanted && wanted != DeviceInfo.PersistentDataPath && wanted == Device.DataPath)
            Log<TrackPackage>.Warn("Track calls are being stored in the engine's persistent data folder, which may lead to errors.  Use DeviceInfo.PersistentDataPath instead.");

        // The two folder names must differ, or both queues would share their files. They must also
        // stay the same between releases, because reports left from an earlier run are looked for
        // there.
        batchedService = new BatchedTrackService(
            RawService, client, net.NetStatus, heartBeat, BatchedTrackSettings,
            Storage("trackCallsNormal", BatchedTrackSettings.NormalPrioritySettings), Storage("trackCallsHigh", BatchedTrackSettings.HighPrioritySettings),
            IsHighPriorityTrackCall, AppLoadIdProvider, hooks, AppTransparencyProvider);
        // The last step, because its constructor subscribes to events of the batched service and
        // the hooks.
        TrackHeartbeat = new TrackHeartbeat(batchedService, heartBeat, hooks, servicesCommon, new TrackHeartbeatSettings.Builder
        {
            Interval = TimeSpan.FromSeconds(settings.TrackHeartbeatIntervalSecs),
            InitializeForServer = settings.InitializeForServer,
        }.Build());
        Own(batchedService, hooks, TrackHeartbeat);

        // Evaluated twice, once per queue. Only a null path is replaced by the default folder.
        FileTrackStorage Storage(string folder, BatcherSettings? batcherSettings) => new(
            threadDispatcher, RawService.GetTrackCallFactory()!, Path.Combine(settings.StoragePath ?? DeviceInfo.PersistentDataPath, folder), batcherSettings!);
    }

    /// <summary>The service that the whole kit uses for its reports: the batched one.</summary>
    public override TrackServiceBase Service => BatchedService;

    public override BatchedTrackServiceBase BatchedService => UnlessDisposed(batchedService);

    public override TrackHooksBase TrackHooks => UnlessDisposed(hooks);

    /// <summary>Sends every report at once, without queueing it.</summary>
    public TrackServiceBase RawService { get; } = null!;

    public BatchedTrackSettings BatchedTrackSettings { get; } = null!;
    public TrackAppLoadIdProviderBase AppLoadIdProvider { get; } = null!;
    public TrackAppTransparencyProviderBase AppTransparencyProvider { get; } = null!;
    public TrackHeartbeatBase TrackHeartbeat { get; } = null!;

    /// <param name="storagePath">Null for <see cref="DeviceInfo.PersistentDataPath"/>.</param>
    /// <param name="trackHeartbeatInterval">In seconds.</param>
    public static TrackSettings? CreateDefaultTrackSettings(
        string? storagePath, BatchedTrackSettings? batchedTrackSettings, ServicesCommonPackageBase? servicesCommon, string? appVersion, bool initializeForServer,
        int trackHeartbeatInterval)
    {
        // Without the common services there is no client for the strategy below, so the caller
        // gets null and has to check for it.
        if (servicesCommon is null) return null;

        // The strategy keeps the client and reads its session at each write, so these settings can
        // be created before a player signs in.
        var settings = new TrackSettings.Builder
        {
            StoragePath = storagePath ?? DeviceInfo.PersistentDataPath,
            StandardPropsStrategy = new Draft5StandardPropsStrategy(servicesCommon.Client),
            AppVersion = appVersion,
            InitializeForServer = initializeForServer,
            TrackHeartbeatIntervalSecs = trackHeartbeatInterval,
        };
        // Makes a new object from the caller's settings. With null, the value that the builder
        // already has is kept.
        if (batchedTrackSettings is not null) settings.BatchedTrackSettings = new(batchedTrackSettings);
        return settings.Build();
    }

    /// <summary>Whether a track call is sent through the queue with high priority, which has more retries.</summary>
    public static bool IsHighPriorityTrackCall(TrackCallBase trackCall) => trackCall.TrackType is { } type && highPriorityTypes.Contains(type);
}
