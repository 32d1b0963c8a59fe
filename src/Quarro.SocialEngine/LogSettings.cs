using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.SocialEngine.Core;

/// <summary>How log records go to the maker. Made by its <see cref="Builder"/>.</summary>
public sealed class LogSettings
{
    /// <summary>Which loggers' lines are sent; null for none.</summary>
    public string? SplunkLoggingMatchPattern { get; private init; }

    public LogLevel SplunkLoggingLevel { get; private init; }

    /// <summary>How many of these lines: 1 for all, 0 for none.</summary>
    public int SplunkLoggingSampleRate { get; private init; }

    /// <summary>The folder in which they wait.</summary>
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
