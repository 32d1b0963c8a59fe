namespace Quarro.Core.QLogger;

/// <summary>Receives the messages that loggers send to it, on the thread that logs.</summary>
public interface IAppender
{
    void WriteMessage(LogLevel level, string name, string message, Exception? e);
}

/// <summary>An appender that also receives the time of a message and, on request, the stack trace of the call that logged it.</summary>
public abstract class AppenderBase : IAppender
{
    public virtual void WriteMessage(LogLevel level, string name, string message, Exception? e) =>
        WriteMessage(level, name, message, e, null, DateTime.UtcNow);

    /// <summary>Whether the appender needs stack traces for any level. <see cref="UsesStackTraceForLevel"/> returns the same for a single level.</summary>
    public virtual bool UsesStackTrace => false;

    public virtual bool UsesStackTraceForLevel(LogLevel logLevel) => false;

    /// <summary>Writes the messages that the appender has buffered, if any.</summary>
    public virtual void ProcessLoggedMessages() { }

    public abstract void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred);
}

/// <summary>Writes messages to standard output.</summary>
public class ConsoleAppender : AppenderBase
{
    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        var line = FormattableString.Invariant($"{timeOccurred:yyyy-MM-dd HH:mm:sszzz} [{name}] {level.Indicator()}: {message}");
        Console.Out.WriteLine(e is null ? line : $"{line}\n  Exception: {e.GetType().FullName}: {e.Message}\n{e.StackTrace}");
    }
}
