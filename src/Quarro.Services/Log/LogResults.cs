using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>How it went with records or measurements that were sent together.</summary>
public sealed class LogBatchResult : Result
{
    public LogBatchResult(List<Result> entryResults) => EntryResults = entryResults;

    public LogBatchResult(string message, ErrorInfo? innerError = null, Exception? ex = null) : base(new ErrorInfo(null, message, innerError, ex)) { }

    /// <summary>One for each that was sent, in the same order. Null for a failure.</summary>
    public List<Result>? EntryResults { get; }
}

/// <summary>Something is about to be sent.</summary>
/// <param name="logTask">Ends when the service has answered.</param>
/// <param name="methodName">Who sends it.</param>
public sealed class LogEventArgs<T>(Task<T> logTask, string methodName) : EventArgs
{
    public Task<T> LogTask { get; } = logTask;
    public string MethodName { get; } = methodName;
}

public sealed class QueuedLogResultEventArgs(LogBatchResult result) : EventArgs
{
    public LogBatchResult Result { get; } = result;
}

public enum LogEntryDroppedCause
{
    QueueSizeExceeded,
    MaxRetriesReached,
    Canceled,
    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
}

public sealed class LogEntryDroppedEventArgs(LogEntry droppedCall, LogEntryDroppedCause cause, string? cancelReason) : EventArgs
{
    public LogEntry DroppedCall { get; } = droppedCall;
    public LogEntryDroppedCause Cause { get; } = cause;
    public string? CancelReason { get; } = cancelReason;
}

public static class Extensions
{
    /// <summary>Leaves the records that the service did not take to the next start.</summary>
    /// <param name="result">How it went with them; null when nobody knows.</param>
    internal static void StoreRefused(this IBatchedJobStorage<LogEntry> storage, List<LogEntry> sent, LogBatchResult? result)
    {
        for (var i = 0; i < sent.Count; i++)
            if (result?.EntryResults?.ElementAtOrDefault(i) is not { IsSuccessful: true }) storage.StoreForNextStart(sent[i]);
    }

    /// <summary>Says that nobody needs to look at how each record fared.</summary>
    public static void IgnoreErrors(this Task<LogBatchResult>? task) => task?.Callback(static ended =>
    {
        if (ended.IsCompletedSuccessfully && ended.Result.PeekSuccessful()) ended.Result.EntryResults!.ForEach(static entry => entry.PreventUncheckedError());
    });
}
