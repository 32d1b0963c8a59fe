using System.Globalization;
using Quarro.Core.VesselUtil;
using Vessel;

namespace Quarro.Core.QLogger;

/// <summary>Brings log lines to the main thread: its own are written at once, those of other threads with the next frame.</summary>
public sealed class QLoggerDispatcherScript : Component
{
    readonly MainThreadQueue<LogMessage> lines = new(Write);

    public Thread? VesselThread
    {
        get => lines.MainThread;
        set => lines.MainThread = value;
    }

    /// <summary>Whether the caller is on the main thread. Set it to make that so.</summary>
    public bool IsVesselThread
    {
        get => lines.IsMainThread;
        set => lines.IsMainThread = value;
    }

    public void AddLogMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred) =>
        lines.Add(new(level, name, message, e, stackTrace, timeOccurred));

    /// <summary>Writes the lines that wait; does nothing on other threads.</summary>
    public void ProcessLoggedMessages()
    {
        if (IsVesselThread) lines.Drain();
    }

    protected override void OnUpdate() => lines.Drain();

    static void Write(LogMessage message)
    {
        var line = string.Create(CultureInfo.InvariantCulture,
            $"{message.TimeOccurred.ToLocalTime():yyyy-MM-dd HH:mm:ss.fffffffzzz} [{message.Name}] {message.Level.Indicator()}: {message.Message}");
        EngineConsole.Write(message.Level, message.Exception is null ? line : line + " - with exception:", message.Exception);
    }
}
