using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>A key that identifies a message and the visits and installations that result from it.</summary>
public sealed class SendKeyResult : Result
{
    public SendKeyResult(string? sendKey) => SendKey = sendKey;
    public SendKeyResult(ErrorInfo errorInfo) : base(errorInfo) { }

    public string? SendKey { get; }
}

/// <summary>Whether the service has accepted each of several reports, in their order.</summary>
public sealed class TrackMultiResult : Result
{
    public TrackMultiResult(List<bool> callResults) => CallResults = callResults;
    public TrackMultiResult(ErrorInfo errorInfo, bool isRetryable) : base(errorInfo) => IsRetryable = isRetryable;

    /// <summary>Null if the request failed.</summary>
    public List<bool>? CallResults { get; }

    /// <summary>Whether the same request may succeed if it is sent again.</summary>
    public bool IsRetryable { get; }
}

/// <summary>The error of one report in a batch: a code of the service, or one of these values.</summary>
public enum LogBatchCallError { Unknown = -1, InternalError = -2 }

/// <summary>The result of each report in a batch, in their order.</summary>
public sealed class LogBatchResult
{
    LogBatchResult(List<Result<LogBatchCallError>> callResults) => CallResults = callResults;

    public List<Result<LogBatchCallError>> CallResults { get; }

    public static LogBatchResult Success(List<Result<LogBatchCallError>> callResults) => new(callResults);
}

/// <summary>The error of a request that failed as a whole, so that nothing is known about its reports.</summary>
public sealed record LogBatchError(bool IsRetryable);

/// <summary>The result of each event, in their order.</summary>
public sealed class LogEventsResult
{
    LogEventsResult(List<Result<TrackEventError>> eventResults) => EventResults = eventResults;

    public List<Result<TrackEventError>> EventResults { get; }

    public static LogEventsResult Success(List<Result<TrackEventError>> eventResults) => new(eventResults);
}

/// <summary>The error of a request that failed as a whole, so that nothing is known about its events.</summary>
public sealed record LogEventsError(bool IsRetryable);

/// <summary>The settings that the tracking service has for an app.</summary>
public sealed class AnalyticsFlowResult : Result
{
    public AnalyticsFlowResult(string? analyticsFlow, bool isSandbox) => (AnalyticsFlow, IsSandbox) = (analyticsFlow, isSandbox);
    public AnalyticsFlowResult(ErrorInfo errorInfo) : base(errorInfo) { }

    public string? AnalyticsFlow { get; }
    public bool IsSandbox { get; }
}
