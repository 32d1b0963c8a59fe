using Vessel;

namespace Quarro.Core.QLogger;

/// <summary>
/// Writes to the engine's log on the main thread, which must be the thread that creates the appender. Needs a scene; when that has ended,
/// messages are dropped.
/// </summary>
public sealed class VesselConsoleAppender : AppenderBase
{
    readonly QLoggerDispatcherScript script = Scene.Current.Create("Vessel QLogger Dispatcher").Add<QLoggerDispatcherScript>();

    public VesselConsoleAppender() => script.IsVesselThread = true;

    /// <summary>Whether the appender belongs to the current scene, so that its messages are written.</summary>
    public bool IsInCurrentScene => script.IsInCurrentScene;

    public override void ProcessLoggedMessages() => script.OrNull()?.ProcessLoggedMessages();

    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred) =>
        script.OrNull()?.AddLogMessage(level, name, message, e, stackTrace, timeOccurred);
}
