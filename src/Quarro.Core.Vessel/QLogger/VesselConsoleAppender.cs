using Vessel;

namespace Quarro.Core.QLogger;

/// <summary>
/// Writes to the engine's log on the main thread only, which is the thread that makes the appender. It needs a scene; once that
/// has ended, its lines go nowhere.
/// </summary>
public sealed class VesselConsoleAppender : AppenderBase
{
    readonly QLoggerDispatcherScript script = Scene.Current.Create("Vessel QLogger Dispatcher").Add<QLoggerDispatcherScript>();

    public VesselConsoleAppender() => script.IsVesselThread = true;

    /// <summary>Whether its lines reach the scene of now.</summary>
    public bool IsInCurrentScene => script.IsInCurrentScene;

    public override void ProcessLoggedMessages() => script.OrNull()?.ProcessLoggedMessages();

    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred) =>
        script.OrNull()?.AddLogMessage(level, name, message, e, stackTrace, timeOccurred);
}
