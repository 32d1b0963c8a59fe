/*
 * Turns each builder into a metric object and passes it to the log service, either at once or,
 * between StartBatch and EndBatch, by way of the waiting list. The three Log methods all go
 * through Take, which makes that choice. The metric constructors check the values and copy them
 * into a dictionary, so a builder can be changed and used again as soon as the call returns. If
 * the service is a KitLogService, its events are forwarded to the subscribers of this object until
 * ClearTelemetryEvents is called.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Log;
using KitLogService = Quarro.Qdk.Services.Log.LogServiceBase;

namespace Quarro.Metrics.Analytics.Adapters.Implementations;

/// <summary>Sends measurements to the maker's log service, and ignores whether that succeeds.</summary>
public sealed class QdkLogServiceAdapter : LogServiceBase
{
    readonly ILogService logService;
    readonly int batchLimit;
    readonly List<IPerformanceMetric> waiting = [];
    bool isBatching;

    /// <param name="batchLimit">The number of measurements in a batch. When it is full, the oldest one is dropped.</param>
    public QdkLogServiceAdapter(ILogService logService, int batchLimit = 500)
    {
        (this.logService, this.batchLimit) = (logService, batchLimit);
        // The events are reached through KitLogService. With another ILogService the adapter still
        // logs, but forwards no events.
        if (logService is not KitLogService service) return;
        service.BeginLog += RaiseBeginLog;
        service.BeginLogBatch += RaiseBeginLogBatch;
    }

    public override void ClearTelemetryEvents()
    {
        if (logService is not KitLogService service) return;
        service.BeginLog -= RaiseBeginLog;
        service.BeginLogBatch -= RaiseBeginLogBatch;
    }

    public override void LogPerformance(LogPerformanceBuilder builder) => Take(new LogPerformanceMetric(builder));

    public override void LogLoadTime(LogLoadTimeBuilder builder) => Take(new LogLoadTimeMetric(builder));

    public override void LogCrash(LogCrashBuilder builder) => Take(new LogCrashMetric(builder));

    public override void StartBatch()
    {
        // Batches do not nest. A second StartBatch fails the check and leaves the running batch
        // with what it has collected.
        if (Preconditions.False(isBatching, "mBatchMode")) isBatching = true;
    }

    public override void EndBatch()
    {
        if (!Preconditions.True(isBatching, "mBatchMode")) return;

        if (waiting.Count > 0) logService.LogPerformance(waiting).IgnoreErrors();
        waiting.Clear();
        isBatching = false;
    }

    void Take(IPerformanceMetric metric)
    {
        if (!isBatching)
        {
            ServiceUtils.IgnoreErrors(logService.LogPerformance(metric));
            return;
        }
        // Room is made before the new metric is added. With the default limit of 500, the 501st
        // metric pushes out the first, and the count stays at 500.
        if (waiting.Count >= batchLimit)
        {
            Log<QdkLogServiceAdapter>.Warn("mPerformanceMetricsList has reached its batching limit of {0}. Removing oldest metric.", batchLimit);
            waiting.RemoveAt(0);
        }
        waiting.Add(metric);
    }

    /// <summary>
    /// A measurement in the format of the log service. Values are checked in groups: if one is invalid, its whole group is left out.
    /// </summary>
    public abstract class LogMetricBase : IPerformanceMetric
    {
        /// <summary>
        /// ToJson hands out this same dictionary, not a copy.
        /// </summary>
        readonly Dictionary<string, object?> members = [];

        protected LogMetricBase(string metricName, LogBuilderBase builder)
        {
            // The results are collected before the decision, so one bad value does not hide the
            // others. On failure Metric stays empty and none of the shared values are put, but the
            // constructor of the subclass still runs and checks its own group.
            var checks = new MultiPreconditions();
            checks.False(string.IsNullOrEmpty(builder.Category), "string.IsNullOrEmpty(builder.Category)");
            checks.False(string.IsNullOrEmpty(builder.GamePhase), "string.IsNullOrEmpty(builder.GamePhase)");
            checks.False(string.IsNullOrEmpty(builder.AppVersion), "string.IsNullOrEmpty(builder.AppVersion)");
            checks.True(builder.MemoryUsageMB >= 0, "builder.MemoryUsageMB >= 0");
            if (!checks.IsSuccessful) return;

            Metric = metricName;
            Put("category", builder.Category);
            Put("gamePhase", builder.GamePhase);
            Put("appVersion", builder.AppVersion);
            Put("memUsageMB", builder.MemoryUsageMB);
            Put("sessionId", builder.SessionId);
            if (builder.DeviceModel is { } model) Put("deviceModel", model);
            // Written as a number, not as a name.
            if (builder.ClientId is { } client) Put("clientId", (int)client);
            if (builder.DeviceMemoryMB is { } memory) Put("deviceMemoryMB", memory);
            if (builder.CarrierName is { } carrier) Put("carrierName", carrier);
        }

        public string Metric { get; } = "";

        public Dictionary<string, object?> ToJson() => members;

        private protected void Put(string name, object? value) => members[name] = value;
    }

    public sealed class LogPerformanceMetric : LogMetricBase
    {
        public LogPerformanceMetric(LogPerformanceBuilder builder) : base("analytics_performance", builder)
        {
            // The single & evaluates both checks even if the first fails. They form one group,
            // because a frame time is only put together with the number of samples behind it.
            if (!(Preconditions.True(builder.FrameTime >= 0, "builder.FrameTime >= 0") & Preconditions.True(builder.NumberOfSamples > 0, "builder.NumberOfSamples > 0")))
                return;
            Put("frameTime", builder.FrameTime);
            Put("numberOfSamples", builder.NumberOfSamples);
        }
    }

    public sealed class LogLoadTimeMetric : LogMetricBase
    {
        public LogLoadTimeMetric(LogLoadTimeBuilder builder) : base("analytics_load_time", builder)
        {
            if (Preconditions.True(builder.LoadTime >= 0, "builder.LoadTime >= 0")) Put("loadTime", builder.LoadTime);
        }
    }

    public sealed class LogCrashMetric : LogMetricBase
    {
        public LogCrashMetric(LogCrashBuilder builder) : base("analytics_crash", builder)
        {
            // The duration has no check of its own, but it is left out together with an empty
            // CrashInfo.
            if (!Preconditions.False(string.IsNullOrEmpty(builder.CrashInfo), "string.IsNullOrEmpty(builder.CrashInfo)")) return;
            Put("crashInfo", builder.CrashInfo);
            Put("sessionDuration", builder.SessionDuration);
        }
    }
}
