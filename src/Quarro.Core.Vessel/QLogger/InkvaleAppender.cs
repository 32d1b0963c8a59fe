namespace Quarro.Core.QLogger;

/// <summary>Writes to the engine's log at once, on the thread that logs.</summary>
public sealed class InkvaleAppender : AppenderBase
{
    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        var line = FormattableString.Invariant($"{timeOccurred.ToLocalTime():yyyy-MM-dd HH:mm:ss.fffffffzzz} (v) [{name}] {level.Indicator()}: {message}");
        if (e is not null) line += $" - with exception: {e.Message} - Stack trace: {stackTrace} - Exception stack: {e.StackTrace}";
        EngineConsole.Write(level, line, e);
    }
}
