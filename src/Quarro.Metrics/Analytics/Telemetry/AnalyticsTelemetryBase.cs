namespace Quarro.Metrics.Analytics;

/// <summary>How an operation ended; <see cref="Missing"/> for one that nobody has ended in time.</summary>
public enum CodeFlowState { Success, Failure, Missing }

/// <summary>An operation under way. 0 for none.</summary>
public readonly record struct CodeFlowId(uint Id) : IComparable<CodeFlowId>
{
    /// <summary>Orders ids as they were issued, also across the overflow of the counter.</summary>
    public int CompareTo(CodeFlowId other) => unchecked((int)(Id - other.Id));
}

/// <summary>A span that is being timed. 0 for none.</summary>
public readonly record struct RecordedEventId(uint Id) : IComparable<RecordedEventId>
{
    /// <summary>Orders ids as they were issued, also across the overflow of the counter.</summary>
    public int CompareTo(RecordedEventId other) => unchecked((int)(Id - other.Id));
}

/// <summary>
/// Measures what the program does: code flows, which succeed or fail, and recorded events, which take their time. Every operation says
/// whether it did what it was asked for.
/// </summary>
public abstract class AnalyticsTelemetryBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public virtual bool BeginRecordedEvent(string? eventName, out RecordedEventId id) => BeginRecordedEvent(eventName, null, out id);

    /// <param name="eventUserData">Tells events of the same name apart.</param>
    public abstract bool BeginRecordedEvent(string? eventName, string? eventUserData, out RecordedEventId id);

    public abstract bool EndRecordedEvent(RecordedEventId id);

    /// <summary>Takes a span that somebody else has timed.</summary>
    public virtual bool OnRecordedEvent(string? eventName, TimeSpan duration) => OnRecordedEvent(eventName, null, duration);

    /// <inheritdoc cref="OnRecordedEvent(string, TimeSpan)"/>
    public abstract bool OnRecordedEvent(string? eventName, string? eventUserData, TimeSpan duration);

    public abstract bool BeginCodeFlow(string? codeFlowName, string? codeFlowUserData, out CodeFlowId id);
    public abstract bool EndCodeFlowWithSuccess(CodeFlowId id, string? successInfo);
    public abstract bool EndCodeFlowWithFailure(CodeFlowId id, string? errorInfo);

    /// <summary>Whether the game runs, and with it this.</summary>
    public abstract bool IsActive { get; }

    protected abstract void Dispose(bool disposing);
}

/// <summary>Goes with the game: it sends now and then, and leaves pauses out.</summary>
public abstract class DefaultAnalyticsTelemetryBase : AnalyticsTelemetryBase
{
    public abstract bool BeginProcessing();
    public abstract bool OnHeartBeat();
    public abstract bool OnAppResumed();
    public abstract bool OnAppPaused();
}
