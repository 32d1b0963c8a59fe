using Quarro.Core.VesselUtil;

namespace Quarro.Core.QLogger;

/// <summary>Writes log messages to the engine's log, on the main thread only.</summary>
public sealed class QLoggerDispatcherScript : MainThreadScript<LogMessage>
{
    public void AddLogMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred) =>
        Add(new(level, name, message, e, stackTrace, timeOccurred));

    /// <summary>Writes the queued messages. Does nothing on other threads.</summary>
    public void ProcessLoggedMessages()
    {
        if (IsVesselThread) Drain();
    }

    protected override void Handle(LogMessage message)
    {
        var line = FormattableString.Invariant(
            $"{message.TimeOccurred.ToLocalTime():yyyy-MM-dd HH:mm:ss.fffffffzzz} [{message.Name}] {message.Level.Indicator()}: {message.Message}");
        EngineConsole.Write(message.Level, message.Exception is null ? line : line + " - with exception:", message.Exception);
    }
}
