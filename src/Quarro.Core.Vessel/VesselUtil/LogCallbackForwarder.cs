using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>
/// Forwards entries of the engine's log to a logger, and so to its appenders. The owner subscribes <see cref="Handler(LogEntry)"/> to <see
/// cref="EngineLog.Written"/>, and unsubscribes it before disposing this object.
/// </summary>
/// <param name="logger">Receives the entries, and is disposed with this object.</param>
/// <param name="preventRecursion">Whether to skip entries that loggers themselves have written to the engine's log.</param>
public class LogCallbackForwarder(Logger logger, bool preventRecursion) : IDisposable
{
    const string Format = "{0}\n{1}";

    public LogCallbackForwarder() : this("Quarro.Core.VesselUtil.LogCallbackForwarder", preventRecursion: true) { }

    public LogCallbackForwarder(string logName, bool preventRecursion) : this(new Logger(logName), preventRecursion) { }

    public void Handler(LogEntry entry) => Handler(entry.Text, entry.Stack, entry.Kind);

    public void Handler(string condition, string stackTrace, LogKind type)
    {
        if (preventRecursion && ContainsRecursion(stackTrace)) return;
        switch (type)
        {
            case LogKind.Error or LogKind.Assert or LogKind.Exception: logger.Error(Format, condition, stackTrace); break;
            case LogKind.Warning: logger.Warn(Format, condition, stackTrace); break;
            case LogKind.Log: logger.Info(Format, condition, stackTrace); break;
        }
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposing) logger.Dispose();
    }

    static bool ContainsRecursion(string stackTrace) =>
        stackTrace.Contains("ConsoleAppender") || stackTrace.Contains("QLogger") || stackTrace.Contains("LogCallbackForwarder");
}
