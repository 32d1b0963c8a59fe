using System.Globalization;
using Vessel;

namespace Quarro.Core.QLogger;

/// <summary>Brings log lines to the main thread: its own are written at once, those of other threads with the next frame.</summary>
public sealed class QLoggerDispatcherScript : Component
{
    readonly Lock lockObj = new();
    Queue<LogMessage> writeQueue = new();   // where other threads add, under the lock
    Queue<LogMessage> readQueue = new();    // the main thread's alone

    public Thread? VesselThread { get; set; }

    /// <summary>Whether the caller is on the main thread. Set it to make that so.</summary>
    public bool IsVesselThread
    {
        get => Thread.CurrentThread == VesselThread;
        set => VesselThread = value ? Thread.CurrentThread : null;
    }

    public void AddLogMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        if (IsVesselThread) WriteMessage(level, name, message, e, timeOccurred);
        else lock (lockObj) writeQueue.Enqueue(new(level, name, message, e, stackTrace, timeOccurred));
    }

    /// <summary>Writes the lines that wait; does nothing on other threads.</summary>
    public void ProcessLoggedMessages()
    {
        if (IsVesselThread) WriteAllMessages();
    }

    protected override void OnUpdate() => WriteAllMessages();

    void WriteAllMessages()
    {
        lock (lockObj)
        {
            if (writeQueue.Count == 0) return;
            (writeQueue, readQueue) = (readQueue, writeQueue);
        }
        while (readQueue.TryDequeue(out var line)) WriteMessage(line.Level, line.Name, line.Message, line.Exception, line.TimeOccurred);
    }

    static void WriteMessage(LogLevel level, string name, string message, Exception? e, DateTime timeOccurred)
    {
        var line = string.Create(CultureInfo.InvariantCulture,
            $"{timeOccurred.ToLocalTime():yyyy-MM-dd HH:mm:ss.fffffffzzz} [{name}] {level.Indicator()}: {message}");
        EngineConsole.Write(level, e is null ? line : line + " - with exception:", e);
    }
}
