using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>The result of sending several records or metrics together.</summary>
public sealed class LogBatchResult : Result
{
    public LogBatchResult(List<Result> entryResults) => EntryResults = entryResults;

    public LogBatchResult(string message, ErrorInfo? innerError = null, Exception? ex = null) : base(new ErrorInfo(null, message, innerError, ex)) { }

    /// <summary>The result of each entry, in the order in which they were sent. Null if the request failed.</summary>
    public List<Result>? EntryResults { get; }
}

/// <summary>The data of the event that records or metrics are about to be sent.</summary>
/// <param name="logTask">Completes when the service has responded.</param>
/// <param name="methodName">The name of the method that sends them.</param>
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
    /// <summary>Stores the records that the service did not accept, so that the next start sends them.</summary>
    /// <param name="result">The result of sending them; null if it is unknown.</param>
    internal static void StoreRefused(this IBatchedJobStorage<LogEntry> storage, List<LogEntry> sent, LogBatchResult? result)
    {
        for (var i = 0; i < sent.Count; i++)
            if (result?.EntryResults?.ElementAtOrDefault(i) is not { IsSuccessful: true }) storage.StoreForNextStart(sent[i]);
    }

    /// <summary>Marks the result of each entry as checked, so that an error in it is not reported.</summary>
    public static void IgnoreErrors(this Task<LogBatchResult>? task) => task?.Callback(static ended =>
    {
        if (ended.IsCompletedSuccessfully && ended.Result.PeekSuccessful()) ended.Result.EntryResults!.ForEach(static entry => entry.PreventUncheckedError());
    });
}
