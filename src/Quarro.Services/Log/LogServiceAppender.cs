using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>
/// Sends log lines to the log service, together with information about the device. Lines about the sending of logs are left out:
/// otherwise each failure to send a line would create the next line.
/// </summary>
public sealed class LogServiceAppender : AppenderBase
{
    const int StackTraceMaxLength = 5000;

    static readonly string logServiceAppenderNameSpace = typeof(LogServiceAppender).Namespace!;

    static readonly Dictionary<LogLevel, string> logLevelToString = new()
    {
        [LogLevel.Trace] = "trace",
        [LogLevel.Debug] = "debug",
        [LogLevel.Info] = "info",
        [LogLevel.Warn] = "warn",
        [LogLevel.Error] = "error",
    };

    readonly LogSampler? logSampler;
    readonly ILogService? logService;
    IEntryModifier[] modifiers = [];   // replaced instead of changed, since lines are logged on all threads

    /// <param name="logSampler">Selects the share of the lines, or of the players, that is sent; null to send all lines.</param>
    /// <param name="logService">Receives the records.</param>
    /// <param name="entryModifiers">Change each record before it is sent.</param>
    public LogServiceAppender(LogSampler? logSampler, ILogService logService, IEnumerable<IEntryModifier>? entryModifiers = null)
    {
        if (!Preconditions.NotNull(logService, "logService")) return;

        (this.logSampler, this.logService) = (logSampler, logService);
        modifiers = [.. entryModifiers ?? [], new EntryModifierPackageInfo()];
        SetDeviceInfo(DeviceInfoBatchModifiers);
        SetVesselInfo(DeviceInfoBatchModifiers);
    }

    /// <summary>Changes a log record before it is sent.</summary>
    public interface IEntryModifier
    {
        void Modify(Dictionary<string, string> entry);
    }

    /// <summary>Information about the device at the time when this appender was created. It is sent with each record.</summary>
    public Dictionary<string, string> DeviceInfoBatchModifiers { get; } = [];

    public override bool UsesStackTrace => true;

    public override bool UsesStackTraceForLevel(LogLevel logLevel) => logLevel == LogLevel.Error;

    public void AddEntryModifier(IEntryModifier modifier) => modifiers = [.. modifiers, modifier];

    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        if (!IsSampled) return;

        if (e is AggregateException { InnerExceptions.Count: > 0 } several)
            foreach (var inner in several.Flatten().InnerExceptions) Send(level, name, message, inner, null, timeOccurred);
        else Send(level, name, message, e, e is null ? stackTrace : null, timeOccurred);
    }

    public static void SetDeviceInfo(IDictionary<string, string> entry)
    {
        entry["DeviceOS"] = DeviceInfo.OperatingSystem;
        entry["DeviceId"] = DeviceInfo.DeviceUniqueIdentifier;
        entry["DeviceCarrier"] = DeviceInfo.CarrierName;
        entry["DeviceLocale"] = DeviceInfo.LocaleCode;
        entry["DeviceTimeZone"] = DeviceInfo.TimeZone;
        entry["DeviceFormFactor"] = DeviceInfo.FormFactor.ToString();
        entry["DeviceManufacturer"] = DeviceInfo.Manufacturer;
        entry["DeviceModel"] = DeviceInfo.DeviceModel;
        entry["DeviceClientId"] = DeviceInfo.ClientId.ToString();
        entry["DevicePlatform"] = DeviceInfo.Platform.ToString();
    }

    public static void SetVesselInfo(IDictionary<string, string> entry) => entry["VesselVersion"] = Vessel.Device.EngineVersion;

    bool IsSampled
    {
        get
        {
            if (logSampler is null) return true;
            lock (logSampler) return logSampler.IsSampled(Config.PlayerId);   // a sampler must not be used by several threads at once
        }
    }

    void Send(LogLevel level, string name, string message, Exception? exception, string? stackTrace, DateTime time)
    {
        if (logService is not { IsDisposed: false } || IsOwn(name, message)) return;

        var entry = new Dictionary<string, string>
        {
            ["logName"] = name,
            ["logLevel"] = logLevelToString[level],
            ["message"] = message,
            ["occurredAtTime"] = new DateTimeOffset(time).ToString("yyyy-MM-dd HH:mm:sszzz", CultureInfo.InvariantCulture),
        };
        if (exception is not null)
        {
            var chain = ChainOf(exception).ToList();
            entry["exceptionType"] = string.Join('-', chain.Select(static e => e.GetType().Name));
            entry["exceptionMessage"] = chain[^1].Message;
            stackTrace = chain[^1].StackTrace ?? "null";
        }
        if (stackTrace is not null) entry["stackTrace"] = stackTrace.Length > StackTraceMaxLength ? stackTrace[..StackTraceMaxLength] : stackTrace;

        foreach (var modifier in modifiers) modifier.Modify(entry);
        logService.Log([new LogEntry(logLevelToString[level], entry)], DeviceInfoBatchModifiers).IgnoreErrors();
    }

    static bool IsOwn(string name, string message) =>
        message.Contains("log/v1", StringComparison.Ordinal) || message.Contains("Dropping log messages", StringComparison.Ordinal)
        || name.Contains(logServiceAppenderNameSpace, StringComparison.Ordinal) || name == typeof(FileJobStorageLog).FullName;

    /// <summary>Returns an exception and its inner exceptions, outermost first.</summary>
    static IEnumerable<Exception> ChainOf(Exception exception)
    {
        for (var e = exception; e is not null; e = e.InnerException) yield return e;
    }
}
