namespace Quarro.Core.QLogger;

/// <summary>Receives the lines that loggers route to it, on the thread that logs.</summary>
public interface IAppender
{
    void WriteMessage(LogLevel level, string name, string message, Exception? e);
}

/// <summary>An appender that also learns when a line was logged and, if it asks for it, from where.</summary>
public abstract class AppenderBase : IAppender
{
    public virtual void WriteMessage(LogLevel level, string name, string message, Exception? e) =>
        WriteMessage(level, name, message, e, null, DateTime.UtcNow);

    /// <summary>Whether it wants call stacks at all; <see cref="UsesStackTraceForLevel"/> says for which levels.</summary>
    public virtual bool UsesStackTrace => false;

    public virtual bool UsesStackTraceForLevel(LogLevel logLevel) => false;

    /// <summary>Writes what is held back, if anything is.</summary>
    public virtual void ProcessLoggedMessages() { }

    public abstract void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred);
}

/// <summary>Writes lines to standard output.</summary>
public class ConsoleAppender : AppenderBase
{
    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        var line = FormattableString.Invariant($"{timeOccurred:yyyy-MM-dd HH:mm:sszzz} [{name}] {level.Indicator()}: {message}");
        Console.Out.WriteLine(e is null ? line : $"{line}\n  Exception: {e.GetType().FullName}: {e.Message}\n{e.StackTrace}");
    }
}
