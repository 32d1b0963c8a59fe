/*
 * Counts the generated reports by type and periodically sends the counts as a report of their own.
 * TrackHooks events feed the counters, a periodic job calls Heartbeat, and Heartbeat reads and
 * resets the counters and passes one call to the batched service. The results of that service's
 * flushes come back through OnBatchFlush, which stops or restarts the job. The counters and the
 * sequence number are shared between these handlers and guarded by statsLock.
 */
using System.Globalization;
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>The settings of <see cref="TrackHeartbeat"/>. Created by its <see cref="Builder"/>.</summary>
public sealed class TrackHeartbeatSettings
{
    /// <summary>
    /// Private, so that other classes have to go through the builder, which checks the interval.
    /// </summary>
    TrackHeartbeatSettings() { }

    public TimeSpan Interval { get; set; }

    /// <inheritdoc cref="TrackSettings.InitializeForServer"/>
    public bool InitializeForServer { get; set; }

    public class Builder
    {
        public TimeSpan Interval = TimeSpan.FromSeconds(TrackServiceConstants.TrackHeartbeatDefaultIntervalSecs);
        public bool InitializeForServer;

        public Builder() { }

        public Builder(TrackHeartbeatSettings settings) => (Interval, InitializeForServer) = (settings.Interval, settings.InitializeForServer);

        /// <summary>
        /// An interval of zero or less fails the check and gives null, which the constructor of
        /// TrackHeartbeat treats as a request for the default settings.
        /// </summary>
        public TrackHeartbeatSettings? Build() =>
            Preconditions.True(Interval > TimeSpan.Zero, "Interval > TimeSpan.Zero") ? new() { Interval = Interval, InitializeForServer = InitializeForServer } : null;
    }
}

public abstract class TrackHeartbeatBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>
/// Reports at regular intervals how many reports of each type were created, so that the maker can determine how many are lost. Only one player
/// in a thousand sends these numbers. Pauses while batches cannot be sent.
/// </summary>
public sealed class TrackHeartbeat : TrackHeartbeatBase
{
    /// <summary>The app id under which the maker's statistics store these numbers.</summary>
    public const string HEARTBEAT_APP_ID = "1000001";

    public const int CLIENT_SAMPLE_RATE = 1000;
    public const int SERVER_SAMPLE_RATE = 1;
    public const int BATCH_FLUSH_FAILURE_HEARTBEAT_PAUSE_COUNT = 10;

    /// <summary>
    /// Guards trackApiStats and sequenceId, so that no count is added between reading the counters
    /// and clearing them.
    /// </summary>
    readonly Lock statsLock = new();
    readonly int[] trackApiStats = new int[TrackApi.TrackApis.Count];   // indexed by the id of the type
    readonly BatchedTrackServiceBase batchedTrackService = null!;
    readonly TrackHooksBase trackHooks = null!;
    readonly ServicesCommonPackageBase servicesCommon = null!;
    readonly string kingdom = "MobileQDKHeartbeatV1.0";
    long? coldAppLoadId;
    long sequenceId;
    int consecutiveBatchFlushFailureCount;
    bool disposed;

    /// <param name="settings">Null for the default settings.</param>
    public TrackHeartbeat(
        BatchedTrackServiceBase batchedTrackService, IHeartBeat heartBeat, TrackHooksBase trackHooks, ServicesCommonPackageBase servicesCommon,
        TrackHeartbeatSettings? settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(batchedTrackService, "batchedTrackService");
        checks.NotNull(heartBeat, "heartBeat");
        checks.NotNull(trackHooks, "trackHooks");
        checks.NotNull(servicesCommon, "servicesCommon");
        // After a failed check nothing is subscribed and JobScheduler stays null, which is how
        // Dispose knows that there is nothing to undo.
        if (!checks.IsSuccessful) return;

        (this.batchedTrackService, this.trackHooks, this.servicesCommon) = (batchedTrackService, trackHooks, servicesCommon);
        Settings = settings ?? new TrackHeartbeatSettings.Builder().Build()!;
        // Servers use their own kingdom, which keeps their numbers apart from those of games.
        if (Settings.InitializeForServer) (kingdom, SampleRate) = ("ServerQDKHeartbeatV1.0", SERVER_SAMPLE_RATE);

        JobScheduler = new PeriodicJobScheduler(heartBeat, new PeriodicJobSchedulerSettings.Builder { Interval = Settings.Interval }.Build()!);
        JobScheduler.Start(Settings.Interval);
        JobScheduler.OnUpdate += Heartbeat;
        trackHooks.AppLoadIdInitialized += OnAppLoadIdInitialized;
        trackHooks.TrackCallsGenerated += OnTrackCallsGenerated;
        batchedTrackService.OnBatchFlush += OnBatchFlush;
    }

    public PeriodicJobSchedulerBase? JobScheduler { get; }

    public TrackHeartbeatSettings? Settings { get; }

    /// <summary>One in this many players sends these reports: 1000 for games, 1 for servers.</summary>
    public int SampleRate { get; } = CLIENT_SAMPLE_RATE;

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (JobScheduler is null) return;

        JobScheduler.Dispose();
        trackHooks.AppLoadIdInitialized -= OnAppLoadIdInitialized;
        trackHooks.TrackCallsGenerated -= OnTrackCallsGenerated;
        batchedTrackService.OnBatchFlush -= OnBatchFlush;
    }

    /// <summary>
    /// A rate of 1 is tested first because it needs no session. Otherwise a signed-in player is
    /// required: with a rate of 1000, player id 5000 is sampled and 5001 is not.
    /// </summary>
    bool IsSampled => SampleRate == 1
        || servicesCommon.Client.Session is { HasPlayerId: true } session && session.PlayerId.Value % SampleRate == 0;

    void Heartbeat(object? sender, PeriodicJobSchedulerUpdateEventArgs args)
    {
        var isSampled = IsSampled;
        var counts = new StringBuilder();
        long sum = 0, number;
        lock (statsLock)
        {
            for (var id = 0; isSampled && id < trackApiStats.Length; id++)
            {
                // Lists every type, even those with a count of 0, as id:count pairs in the form
                // "0:0;1:2;2:0".
                counts.Append(CultureInfo.InvariantCulture, $"{(id > 0 ? ";" : "")}{id}:{trackApiStats[id]}");
                sum += trackApiStats[id];
            }
            // Also clears the counters for players who are not sampled. Otherwise, if a sampled
            // player signed in later, the first heartbeat would include counts from before.
            Array.Clear(trackApiStats);
            if (!isSampled) return;
            // Only sampled heartbeats use up a number, starting at 0, so a heartbeat that gets
            // lost leaves a gap in the sequence.
            number = sequenceId++;
        }

        var call = batchedTrackService.GetTrackCallFactory()?.CreateCountTrack(
            TrackServiceConstants.ImplementationTag, sum,
            new(kingdom, "", servicesCommon.Settings.QuarroAppId, number.ToString(CultureInfo.InvariantCulture), counts.ToString()),
            coldAppLoadId?.ToString(CultureInfo.InvariantCulture), overrideAppId: HEARTBEAT_APP_ID);
        if (call is null) return;

        // Adds the flag to the tag and keeps those already set.
        call.Tag |= TrackCallTag.HeartbeatStat;
        ServiceUtils.IgnoreErrors(batchedTrackService.LogBatch([call]));
    }

    /// <summary>
    /// Until this event arrives the id is null, and heartbeats are sent without it.
    /// </summary>
    void OnAppLoadIdInitialized(object? sender, AppLoadIdInitializedEventArgs args) => coldAppLoadId = args.AppLoadId;

    void OnTrackCallsGenerated(object? sender, TrackCallsGeneratedEventArgs args)
    {
        lock (statsLock) trackApiStats[TrackApi.TrackApiByType(args.TrackType).Id] += args.Count;
    }

    /// <summary>
    /// Only flushes with normal priority count. Nine failures followed by a success start again
    /// from 0, while the tenth failure in a row stops the job. Counting goes on during the pause,
    /// so the first heartbeat after it covers the whole time since the last one.
    /// </summary>
    void OnBatchFlush(object? sender, OnBatchFlushEventArgs args)
    {
        if (args.IsHighPriority) return;
        if (args.Success)
        {
            consecutiveBatchFlushFailureCount = 0;
            JobScheduler!.Start();
        }
        else if (Interlocked.Increment(ref consecutiveBatchFlushFailureCount) >= BATCH_FLUSH_FAILURE_HEARTBEAT_PAUSE_COUNT) JobScheduler!.Stop();
    }
}
