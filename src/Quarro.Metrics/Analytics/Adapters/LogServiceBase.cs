using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;

namespace Quarro.Metrics.Analytics.Adapters;

/// <summary>Takes the measurements of analytics, and tells when they are sent.</summary>
public abstract class LogServiceBase
{
    public event EventHandler<LogEventArgs<Result>>? BeginLog;
    public event EventHandler<LogEventArgs<LogBatchResult>>? BeginLogBatch;

    /// <summary>Lets go of whatever tells it of calls.</summary>
    public virtual void ClearTelemetryEvents() { }

    public abstract void LogPerformance(LogPerformanceBuilder builder);
    public abstract void LogLoadTime(LogLoadTimeBuilder builder);
    public abstract void LogCrash(LogCrashBuilder builder);

    /// <summary>What comes from now on waits for <see cref="EndBatch"/>, and is sent together.</summary>
    public abstract void StartBatch();

    public abstract void EndBatch();

    public void RaiseBeginLog(object? sender, LogEventArgs<Result> e) => BeginLog?.Invoke(sender, e);

    public void RaiseBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> e) => BeginLogBatch?.Invoke(sender, e);
}
