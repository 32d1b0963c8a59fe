using System.Collections.Concurrent;
using System.Diagnostics;

namespace Vessel;

/// <summary>The kind of a log entry. Listeners store and send the numbers, so these must not change.</summary>
public enum LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 }

/// <summary>An entry of the engine's log.</summary>
/// <param name="IsCaught">Whether an exception was caught by code that handles it, and is only reported.</param>
public readonly record struct LogEntry(string Text, string Stack, LogKind Kind, bool IsCaught = false);

/// <summary>The engine's log. Entries can be written on any thread; listeners are called on the main thread.</summary>
public static class EngineLog
{
    static readonly ConcurrentQueue<LogEntry> waiting = new();
    static int mainThread = Environment.CurrentManagedThreadId;
    [ThreadStatic] static bool isCallingListeners;

    /// <summary>Raised on the main thread for every entry, in the order in which they were written.</summary>
    public static event Action<LogEntry>? Written;

    /// <summary>The writer to which entries are also printed: standard error by default, null for none.</summary>
    public static TextWriter? Output { get; set; } = Console.Error;

    /// <summary>Whether only errors are printed to <see cref="Output"/>. Listeners receive all entries.</summary>
    public static bool ShowsErrorsOnly { get; set; }

    public static void Info(string text) => Write(LogKind.Log, text);

    public static void Warning(string text) => Write(LogKind.Warning, text);

    public static void Error(string text) => Write(LogKind.Error, text);

    /// <summary>Logs an exception. Inner exceptions are only part of the stack, so that equal failures have the same text.</summary>
    /// <param name="mark">Appended to the stack, so that listeners know which code caught the exception; null if none did.</param>
    public static void Exception(Exception exception, string? mark = null) =>
        Write(LogKind.Exception, $"{exception.GetType().Name}: {exception.Message}", mark is null ? StackOf(exception) : StackOf(exception) + mark, isCaught: mark is not null);

    public static void Write(LogKind kind, string text, string? stack = null, bool isCaught = false)
    {
        if (!ShowsErrorsOnly || kind is not (LogKind.Log or LogKind.Warning))
        {
            Print(kind == LogKind.Log ? text : $"{kind}: {text}");
            if (stack is not null) Print(stack);
        }
        if (Written is null) return;

        waiting.Enqueue(new(text, stack ?? new StackTrace(1, fNeedFileInfo: true).ToString(), kind, isCaught));
        if (Environment.CurrentManagedThreadId == mainThread) CallListeners();
    }

    static void Print(string line)
    {
        try { Output?.WriteLine(line); }
        catch (IOException) { Output = null; }   // the terminal was closed
    }

    internal static string? StackOf(Exception exception) => exception.InnerException is null ? exception.StackTrace : exception.ToString();

    /// <summary>Makes the calling thread the main thread, on which listeners are called.</summary>
    internal static void ClaimMainThread() => mainThread = Environment.CurrentManagedThreadId;

    /// <summary>Calls the listeners for all queued entries. Runs in every frame for the entries of other threads.</summary>
    internal static void CallListeners()
    {
        if (isCallingListeners) return;   // a listener has written an entry: the running loop below delivers it next
        isCallingListeners = true;
        try
        {
            while (waiting.TryDequeue(out var entry))
                foreach (var listener in Delegate.EnumerateInvocationList(Written))
                    CallListener(listener, entry);
        }
        finally { isCallingListeners = false; }
    }

    static void CallListener(Action<LogEntry> listener, LogEntry entry)
    {
        try { listener(entry); }
        catch (Exception failure) { Print($"A listener of the engine's log failed: {failure}"); }
    }
}
