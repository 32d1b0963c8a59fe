namespace Quarro.Metrics.Analytics;

/// <summary>The outcome of a code flow; <see cref="Missing"/> if it was not ended in time.</summary>
public enum CodeFlowState { Success, Failure, Missing }

/// <summary>The id of a code flow that has begun; 0 for none.</summary>
public readonly record struct CodeFlowId(uint Id) : IComparable<CodeFlowId>
{
    /// <summary>Orders ids as they were issued, also across the overflow of the counter.</summary>
    public int CompareTo(CodeFlowId other) => unchecked((int)(Id - other.Id));
}

/// <summary>The id of a recorded event that has begun; 0 for none.</summary>
public readonly record struct RecordedEventId(uint Id) : IComparable<RecordedEventId>
{
    /// <summary>Orders ids as they were issued, also across the overflow of the counter.</summary>
    public int CompareTo(RecordedEventId other) => unchecked((int)(Id - other.Id));
}

/// <summary>
/// Measures what the program does: code flows, which succeed or fail, and recorded events, which have a duration. The methods return
/// whether they succeeded.
/// </summary>
public abstract class AnalyticsTelemetryBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public virtual bool BeginRecordedEvent(string? eventName, out RecordedEventId id) => BeginRecordedEvent(eventName, null, out id);

    /// <param name="eventUserData">Distinguishes events of the same name; may be null.</param>
    public abstract bool BeginRecordedEvent(string? eventName, string? eventUserData, out RecordedEventId id);

    public abstract bool EndRecordedEvent(RecordedEventId id);

    /// <summary>Records an event whose duration the caller has measured.</summary>
    public virtual bool OnRecordedEvent(string? eventName, TimeSpan duration) => OnRecordedEvent(eventName, null, duration);

    /// <inheritdoc cref="OnRecordedEvent(string, TimeSpan)"/>
    public abstract bool OnRecordedEvent(string? eventName, string? eventUserData, TimeSpan duration);

    public abstract bool BeginCodeFlow(string? codeFlowName, string? codeFlowUserData, out CodeFlowId id);
    public abstract bool EndCodeFlowWithSuccess(CodeFlowId id, string? successInfo);
    public abstract bool EndCodeFlowWithFailure(CodeFlowId id, string? errorInfo);

    /// <summary>Whether the game is running, so that measurements are accepted.</summary>
    public abstract bool IsActive { get; }

    protected abstract void Dispose(bool disposing);
}

/// <summary>Telemetry that follows the life cycle of the game: it sends reports at intervals, and excludes pauses from durations.</summary>
public abstract class DefaultAnalyticsTelemetryBase : AnalyticsTelemetryBase
{
    public abstract bool BeginProcessing();
    public abstract bool OnHeartBeat();
    public abstract bool OnAppResumed();
    public abstract bool OnAppPaused();
}
