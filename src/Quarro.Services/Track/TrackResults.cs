using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>A key by which a message, and what comes of it, is known.</summary>
public sealed class SendKeyResult : Result
{
    public SendKeyResult(string? sendKey) => SendKey = sendKey;
    public SendKeyResult(ErrorInfo errorInfo) : base(errorInfo) { }

    public string? SendKey { get; }
}

/// <summary>Which of several reports were taken, in their order.</summary>
public sealed class TrackMultiResult : Result
{
    public TrackMultiResult(List<bool> callResults) => CallResults = callResults;
    public TrackMultiResult(ErrorInfo errorInfo, bool isRetryable) : base(errorInfo) => IsRetryable = isRetryable;

    /// <summary>Null when nothing can be said about them.</summary>
    public List<bool>? CallResults { get; }

    /// <summary>Whether sending the same again may help.</summary>
    public bool IsRetryable { get; }
}

/// <summary>The error that the service has for one report of a batch: its own number, or one of these.</summary>
public enum LogBatchCallError { Unknown = -1, InternalError = -2 }

/// <summary>What became of each report of a batch, in their order.</summary>
public sealed class LogBatchResult
{
    LogBatchResult(List<Result<LogBatchCallError>> callResults) => CallResults = callResults;

    public List<Result<LogBatchCallError>> CallResults { get; }

    public static LogBatchResult Success(List<Result<LogBatchCallError>> callResults) => new(callResults);
}

/// <summary>Nothing can be said about the single reports.</summary>
public sealed record LogBatchError(bool IsRetryable);

/// <summary>What became of each event, in their order.</summary>
public sealed class LogEventsResult
{
    LogEventsResult(List<Result<TrackEventError>> eventResults) => EventResults = eventResults;

    public List<Result<TrackEventError>> EventResults { get; }

    public static LogEventsResult Success(List<Result<TrackEventError>> eventResults) => new(eventResults);
}

/// <summary>Nothing can be said about the single events.</summary>
public sealed record LogEventsError(bool IsRetryable);

/// <summary>How the tracking service wants an app to report.</summary>
public sealed class AnalyticsFlowResult : Result
{
    public AnalyticsFlowResult(string? analyticsFlow, bool isSandbox) => (AnalyticsFlow, IsSandbox) = (analyticsFlow, isSandbox);
    public AnalyticsFlowResult(ErrorInfo errorInfo) : base(errorInfo) { }

    public string? AnalyticsFlow { get; }
    public bool IsSandbox { get; }
}
