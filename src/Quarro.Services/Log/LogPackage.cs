using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

public abstract class LogPackageBase : ServicePackage
{
    public abstract LogServiceBase Service { get; }
    public abstract BatcherSettings LogBatcherSettings { get; }
    public abstract BatcherSettings PerformanceBatcherSettings { get; }
}

/// <summary>The log service over the service client that all services share.</summary>
public sealed class LogPackage : LogPackageBase
{
    readonly LogServiceBase service = null!;
    readonly BatcherSettings logBatcherSettings = null!, performanceBatcherSettings = null!;

    /// <param name="servicesCommon">The service client and its settings.</param>
    /// <param name="heartBeat">Says when to send.</param>
    /// <param name="threadDispatcher">The main thread.</param>
    /// <param name="prefs">Like the two beside it, needed to keep records in files.</param>
    /// <param name="storagePath">The folder for these files.</param>
    /// <param name="logBatcherSettings">How to batch records; null for the usual way.</param>
    /// <param name="performanceBatcherSettings">How to batch measurements; null for the usual way.</param>
    public LogPackage(
        ServicesCommonPackageBase servicesCommon, IHeartBeat heartBeat, ThreadDispatcherBase? threadDispatcher, PreferencesBase? prefs, string? storagePath,
        BatcherSettings? logBatcherSettings = null, BatcherSettings? performanceBatcherSettings = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(heartBeat, "heartBeat");
        if (!checks.IsSuccessful) return;

        this.logBatcherSettings = logBatcherSettings ??= BatchedLogService.DefaultSettings;
        this.performanceBatcherSettings = performanceBatcherSettings ??= BatchedLogService.DefaultSettings;

        FileJobStorage<LogEntry>? logStorage = null, queueStorage = null;
        if (threadDispatcher is not null && prefs is not null && storagePath is not null) (logStorage, queueStorage) = (Storage("logCalls"), Storage("queuedCalls"));
        else Log<LogPackage>.Warn("Consider creating LogServicePackage with threadDispatcher, prefs and storagePath parameters to redirect the logs to storage in case of impossibility of sending.");

        // Modifiers are given with almost every record, so they are not worth a write to the preferences each time.
        service = new BatchedLogService(
            new LogService(servicesCommon.Client, servicesCommon.Settings, queueStorage), heartBeat,
            logBatcherSettings, performanceBatcherSettings, logStorage, queueStorage, prefs: null);
        Own(service);

        FileJobStorage<LogEntry> Storage(string folder) =>
            new(threadDispatcher, "logCalls", Path.Combine(storagePath, folder), "LogCalls", logBatcherSettings, new LogJobSerializer());
    }

    public override LogServiceBase Service => WhileAlive(service);
    public override BatcherSettings LogBatcherSettings => WhileAlive(logBatcherSettings);
    public override BatcherSettings PerformanceBatcherSettings => WhileAlive(performanceBatcherSettings);
}
