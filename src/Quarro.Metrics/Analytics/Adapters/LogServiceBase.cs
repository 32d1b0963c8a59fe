using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;

namespace Quarro.Metrics.Analytics.Adapters;

/// <summary>Receives the measurements of analytics, and raises an event whenever it sends some.</summary>
public abstract class LogServiceBase
{
    public event EventHandler<LogEventArgs<Result>>? BeginLog;
    public event EventHandler<LogEventArgs<LogBatchResult>>? BeginLogBatch;

    /// <summary>Stops forwarding the events of the underlying log service.</summary>
    public virtual void ClearTelemetryEvents() { }

    public abstract void LogPerformance(LogPerformanceBuilder builder);
    public abstract void LogLoadTime(LogLoadTimeBuilder builder);
    public abstract void LogCrash(LogCrashBuilder builder);

    /// <summary>Starts a batch: measurements are collected until <see cref="EndBatch"/>, and then sent together.</summary>
    public abstract void StartBatch();

    public abstract void EndBatch();

    public void RaiseBeginLog(object? sender, LogEventArgs<Result> e) => BeginLog?.Invoke(sender, e);

    public void RaiseBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> e) => BeginLogBatch?.Invoke(sender, e);
}
