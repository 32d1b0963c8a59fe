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

/// <summary>Creates the log service with the shared service client.</summary>
public sealed class LogPackage : LogPackageBase
{
    readonly LogServiceBase service = null!;
    readonly BatcherSettings logBatcherSettings = null!;
    readonly BatcherSettings performanceBatcherSettings = null!;

    /// <param name="servicesCommon">The service client and its settings.</param>
    /// <param name="heartBeat">Triggers the sending of batches.</param>
    /// <param name="threadDispatcher">The dispatcher of the main thread. Records are stored in files only if this and the next two arguments are set.</param>
    /// <param name="prefs">Not used, but required to store records in files.</param>
    /// <param name="storagePath">The folder for the files with records.</param>
    /// <param name="logBatcherSettings">How records are batched; null for the default settings.</param>
    /// <param name="performanceBatcherSettings">How metrics are batched; null for the default settings.</param>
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

        // The modifiers are not stored: almost every record has some, and each would cost a write to the preferences.
        service = new BatchedLogService(
            new LogService(servicesCommon.Client, servicesCommon.Settings, queueStorage), heartBeat,
            logBatcherSettings, performanceBatcherSettings, logStorage, queueStorage, prefs: null);
        Own(service);

        FileJobStorage<LogEntry> Storage(string folder) =>
            new(threadDispatcher, "logCalls", Path.Combine(storagePath, folder), "LogCalls", logBatcherSettings, new LogJobSerializer());
    }

    public override LogServiceBase Service => UnlessDisposed(service);
    public override BatcherSettings LogBatcherSettings => UnlessDisposed(logBatcherSettings);
    public override BatcherSettings PerformanceBatcherSettings => UnlessDisposed(performanceBatcherSettings);
}
