using System.Collections.Concurrent;
using System.Diagnostics;

namespace Vessel;

/// <summary>What an entry of the engine's log is about. The values are part of what listeners store and send.</summary>
public enum LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 }

/// <summary>One entry as listeners see it.</summary>
/// <param name="IsCaught">Whether an exception was dealt with, and is only reported.</param>
public readonly record struct LogEntry(string Text, string Stack, LogKind Kind, bool IsCaught = false);

/// <summary>The engine's log: takes entries from any thread, tells its listeners on the main thread only.</summary>
public static class EngineLog
{
    static readonly ConcurrentQueue<LogEntry> waiting = new();
    static int mainThread = Environment.CurrentManagedThreadId;
    [ThreadStatic] static bool telling;

    /// <summary>Raised on the main thread for every entry, in the order in which they were written.</summary>
    public static event Action<LogEntry>? Written;

    /// <summary>Where entries are shown besides; standard error unless a test or a tool takes them.</summary>
    public static TextWriter? Output { get; set; } = Console.Error;

    /// <summary>Whether <see cref="Output"/> gets no warnings or information. Listeners are told of every entry.</summary>
    public static bool ShowsErrorsOnly { get; set; }

    public static void Info(string text) => Write(LogKind.Log, text);

    public static void Warning(string text) => Write(LogKind.Warning, text);

    public static void Error(string text) => Write(LogKind.Error, text);

    /// <summary>Writes what was thrown. What it was caused by stands in the stack: equal failures are known by their text.</summary>
    /// <param name="exception">What was thrown.</param>
    /// <param name="mark">Stands below the stack, so that a listener knows who has caught it. Without one, nobody has.</param>
    public static void Exception(Exception exception, string? mark = null) =>
        Write(LogKind.Exception, $"{exception.GetType().Name}: {exception.Message}", mark is null ? StackOf(exception) : StackOf(exception) + mark, isCaught: mark is not null);

    public static void Write(LogKind kind, string text, string? stack = null, bool isCaught = false)
    {
        if (!ShowsErrorsOnly || kind is not (LogKind.Log or LogKind.Warning))
        {
            Show(kind == LogKind.Log ? text : $"{kind}: {text}");
            if (stack is not null) Show(stack);
        }
        if (Written is null) return;

        waiting.Enqueue(new(text, stack ?? new StackTrace(1, fNeedFileInfo: true).ToString(), kind, isCaught));
        if (Environment.CurrentManagedThreadId == mainThread) Tell();
    }

    static void Show(string line)
    {
        try { Output?.WriteLine(line); }
        catch (IOException) { Output = null; }   // nobody reads it any more: the terminal is closed
    }

    internal static string? StackOf(Exception exception) => exception.InnerException is null ? exception.StackTrace : exception.ToString();

    /// <summary>Makes the calling thread the one on which listeners are told.</summary>
    internal static void ClaimMainThread() => mainThread = Environment.CurrentManagedThreadId;

    /// <summary>Tells the listeners what other threads have written since the last frame.</summary>
    internal static void Tell()
    {
        if (telling) return;   // a listener that logs is told after the entry it is looking at
        telling = true;
        try
        {
            while (waiting.TryDequeue(out var entry))
                foreach (var listener in Delegate.EnumerateInvocationList(Written))
                    TellOne(listener, entry);
        }
        finally { telling = false; }
    }

    static void TellOne(Action<LogEntry> listener, LogEntry entry)
    {
        try { listener(entry); }
        catch (Exception failure) { Show($"A listener of the engine's log failed: {failure}"); }
    }
}
