using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.SocialEngine.Core;

/// <summary>The settings for sending log records to the maker. Created by a <see cref="Builder"/>.</summary>
public sealed class LogSettings
{
    /// <summary>A pattern for the names of the loggers whose lines are sent; null to send none.</summary>
    public string? SplunkLoggingMatchPattern { get; private init; }

    public LogLevel SplunkLoggingLevel { get; private init; }

    /// <summary>The share of these lines that is sent: 1 for all, 0 for none.</summary>
    public int SplunkLoggingSampleRate { get; private init; }

    /// <summary>The folder in which records are stored until they are sent.</summary>
    public string? StoragePath { get; private init; }

    public BatcherSettings? LogBatcherSettings { get; private init; }
    public BatcherSettings? PerformanceBatcherSettings { get; private init; }

    public sealed class Builder
    {
        public string? SplunkLoggingMatchPattern = ".*";
        public LogLevel SplunkLoggingLevel = LogLevel.Error;
        public int SplunkLoggingSampleRate = 1;
        public string? StoragePath = DeviceInfo.PersistentDataPath;
        public BatcherSettings? LogBatcherSettings = new(maxQueuedJobs: 10000, maxConcurrentBatches: 16, maxBatchSize: 2000, interval: 5, maxRetries: 3);
        public BatcherSettings? PerformanceBatcherSettings = new(maxQueuedJobs: 10000, maxConcurrentBatches: 16, maxBatchSize: 2000, interval: 5, maxRetries: 3);

        public LogSettings Build() => new()
        {
            SplunkLoggingMatchPattern = SplunkLoggingMatchPattern,
            SplunkLoggingLevel = SplunkLoggingLevel,
            SplunkLoggingSampleRate = SplunkLoggingSampleRate,
            StoragePath = StoragePath,
            LogBatcherSettings = LogBatcherSettings,
            PerformanceBatcherSettings = PerformanceBatcherSettings,
        };
    }
}
