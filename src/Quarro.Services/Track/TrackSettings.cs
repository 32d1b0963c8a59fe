using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Track;

/// <summary>The settings for tracking. Created by its <see cref="Builder"/>.</summary>
public sealed class TrackSettings
{
    TrackSettings() { }

    public BatchedTrackSettings? BatchedTrackSettings { get; private init; }

    /// <summary>The folder that stores reports until they are sent.</summary>
    public string? StoragePath { get; private init; }

    /// <summary>Null for <see cref="Draft5StandardPropsStrategy"/>.</summary>
    public StandardPropsStrategyBase? StandardPropsStrategy { get; private init; }

    public string? AppVersion { get; private init; }

    /// <summary>Whether this is one of the maker's servers, not a player's game.</summary>
    public bool InitializeForServer { get; private init; }

    /// <summary>The interval of <see cref="TrackHeartbeat"/>.</summary>
    public int TrackHeartbeatIntervalSecs { get; private init; }

    public class Builder
    {
        public BatchedTrackSettings.Builder? BatchedTrackSettings = new(
            new(maxQueuedJobs: 2000, maxConcurrentBatches: 1, maxBatchSize: 1000, interval: 5, maxRetries: 0),
            new(maxQueuedJobs: 10000, maxConcurrentBatches: 1, maxBatchSize: 1000, interval: 5, maxRetries: 5),
            maxBatchesSentBeforeFlood: 100, maxCallsSentBeforeFlood: 50000, maxCallsQueuedBeforeFlood: 50000, TimeSpan.FromSeconds(60));

        public string? StoragePath;
        public StandardPropsStrategyBase? StandardPropsStrategy;
        public string? AppVersion;
        public bool InitializeForServer;
        public int TrackHeartbeatIntervalSecs = TrackServiceConstants.TrackHeartbeatDefaultIntervalSecs;

        public Builder() { }

        public Builder(TrackSettings settings)
        {
            if (settings.BatchedTrackSettings is { } batched) BatchedTrackSettings = new(batched);
            StoragePath = settings.StoragePath;
            StandardPropsStrategy = settings.StandardPropsStrategy;
            AppVersion = settings.AppVersion;
            InitializeForServer = settings.InitializeForServer;
            TrackHeartbeatIntervalSecs = settings.TrackHeartbeatIntervalSecs;
        }

        /// <summary>Creates the settings. Returns null, and logs that, if the folder or the settings of the queues are missing.</summary>
        public TrackSettings? Build() =>
            Preconditions.NotNull(StoragePath, "StoragePath") & Preconditions.NotNull(BatchedTrackSettings, "TrackSettings")
                ? new()
                {
                    BatchedTrackSettings = BatchedTrackSettings.Build(),
                    StoragePath = StoragePath,
                    StandardPropsStrategy = StandardPropsStrategy,
                    AppVersion = AppVersion,
                    InitializeForServer = InitializeForServer,
                    TrackHeartbeatIntervalSecs = TrackHeartbeatIntervalSecs,
                }
                : null;
    }
}
