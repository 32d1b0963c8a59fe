/*
 * Plain mutable carriers for one measurement each. The context that all kinds share sits in the
 * base class, each subclass adds its own values, and the log service adapter checks and copies
 * them when it is handed a builder.
 */
using Quarro.Core.Platform;

namespace Quarro.Metrics.Analytics.Adapters;

/// <summary>The data of a measurement that is to be logged.</summary>
public abstract class LogBuilderBase
{
    public string? Category;
    public string? GamePhase;
    public string? AppVersion;
    public double MemoryUsageMB;
    public string? SessionId;
    public string? DeviceModel;
    public ClientId? ClientId;
    public double? DeviceMemoryMB;
    public string? CarrierName;
}

public class LogPerformanceBuilder : LogBuilderBase
{
    public double FrameTime;
    public int NumberOfSamples;
}

public class LogLoadTimeBuilder : LogBuilderBase
{
    /// <summary>In seconds.</summary>
    public double LoadTime;
}

public class LogCrashBuilder : LogBuilderBase
{
    public string? CrashInfo;

    /// <summary>In seconds.</summary>
    public double SessionDuration;
}
