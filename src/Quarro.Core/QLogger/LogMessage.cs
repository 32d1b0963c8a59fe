/*
 * Holds one log entry, with the time and stack trace supplied by its creator, so that writing it
 * later does not change them. The constructors chain down to the one that sets the common
 * properties, and each adds at most one form of stack trace.
 */
using System.Diagnostics;

namespace Quarro.Core.QLogger;

/// <summary>A logged message that is stored to be written later.</summary>
public sealed class LogMessage
{
    readonly string? logStackTraceString;

    public LogMessage(Logger? logger, LogLevel level, string name, string message, Exception? exception, string? logStackTraceAsString, DateTime timeOccurred)
        : this(level, name, message, exception, logStackTraceAsString, timeOccurred) => Logger = logger;

    /// <summary>
    /// A literal null as the stack trace is ambiguous between this constructor and the StackTrace
    /// one; it needs a cast or a typed variable.
    /// </summary>
    public LogMessage(LogLevel level, string name, string message, Exception? exception, string? logStackTraceAsString, DateTime timeOccurred)
        : this(level, name, message, exception, timeOccurred) => logStackTraceString = logStackTraceAsString;

    public LogMessage(LogLevel level, string name, string message, Exception? exception, StackTrace? logStackTrace, DateTime timeOccurred)
        : this(level, name, message, exception, timeOccurred) => LogStackTrace = logStackTrace;

    public LogMessage(LogLevel level, string name, string message, Exception? exception, DateTime timeOccurred)
    {
        Level = level;
        Name = name;
        Message = message;
        Exception = exception;
        TimeOccurred = timeOccurred;
    }

    public Logger? Logger { get; }
    public LogLevel Level { get; }
    public string Name { get; }
    public string Message { get; }
    public Exception? Exception { get; }
    public StackTrace? LogStackTrace { get; }
    public DateTime TimeOccurred { get; }

    /// <summary>
    /// Text given at construction is returned as it is; otherwise the StackTrace is formatted anew
    /// at each read. Null means that neither was given.
    /// </summary>
    public string? LogStackTraceAsString => logStackTraceString ?? LogStackTrace?.ToString();
}
