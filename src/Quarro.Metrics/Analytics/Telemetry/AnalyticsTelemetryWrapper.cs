using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Metrics.Analytics;

/// <summary>The ids of a call that is being measured.</summary>
public readonly record struct TelemetryData(CodeFlowId CodeFlowId, RecordedEventId RecordedEventId)
{
    /// <summary>Records the outcome of the call, unless the game has ended meanwhile.</summary>
    internal void Finish<T>(AnalyticsTelemetryBase telemetry, Task<T> call) where T : Result
    {
        if (!telemetry.IsActive) return;

        if (call.IsFaulted) telemetry.EndCodeFlowWithFailure(CodeFlowId, "TaskFaulted");
        else if (call.IsCanceled) telemetry.EndCodeFlowWithFailure(CodeFlowId, "TaskCanceled");
        else if (call.Result.IsSuccessful) telemetry.EndCodeFlowWithSuccess(CodeFlowId, "success");
        else telemetry.EndCodeFlowWithFailure(CodeFlowId, StringUtil.ToStringInvariant(call.Result.ErrorInfo?.Error) is { Length: > 0 } error ? error : "unknown");
        telemetry.EndRecordedEvent(RecordedEventId);
    }
}

/// <summary>Measures asynchronous calls, each as a code flow and a recorded event.</summary>
/// <param name="userData">The user data for all of these measurements.</param>
public sealed class AnalyticsTelemetryWrapper(AnalyticsTelemetryBase analyticsTelemetry, string? userData)
{
    public TelemetryData BeginTelemetry(string methodId)
    {
        analyticsTelemetry.BeginCodeFlow(methodId, userData, out var flow);
        analyticsTelemetry.BeginRecordedEvent(methodId, userData, out var recorded);
        return new(flow, recorded);
    }

    /// <summary>Returns a task with the outcome of the call, which completes when the measurement has been recorded.</summary>
    public Task<T> WrapWithTelemetry<T>(string methodId, Task<T> call) where T : Result
    {
        if (!analyticsTelemetry.IsActive) return call;

        var begun = BeginTelemetry(methodId);
        return call.Callback(ended =>
        {
            begun.Finish(analyticsTelemetry, ended);
            return ended;
        });
    }

    /// <inheritdoc cref="WrapWithTelemetry{T}"/>
    public Task WrapWithTelemetry(string methodId, Task call) =>
        analyticsTelemetry.IsActive ? WrapWithTelemetry(methodId, call.CallbackOrForwardErrors(static _ => Result.Success())) : call;
}
