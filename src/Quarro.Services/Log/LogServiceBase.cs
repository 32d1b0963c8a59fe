using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Log;

/// <summary>A performance metric from the player's device, such as a load time.</summary>
public interface IPerformanceMetric
{
    string Metric { get; }

    Dictionary<string, object?> ToJson();
}

/// <summary>Sends log records and performance metrics to the maker's log service.</summary>
public interface ILogService : IDisposable
{
    bool IsDisposed { get; }

    Task<Result> Log(string level, Dictionary<string, string> entry);

    /// <param name="batchModifiers">Fields that are the same for all records of the batch.</param>
    Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null);

    Task<Result> LogPerformance(IPerformanceMetric metric);
    Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics);
}

/// <inheritdoc/>
public abstract class LogServiceBase : ILogService
{
    bool disposed;

    /// <summary>Raised when a single record or metric is about to be sent.</summary>
    public event EventHandler<LogEventArgs<Result>>? BeginLog;

    /// <summary>Raised when several records or metrics are about to be sent together.</summary>
    public event EventHandler<LogEventArgs<LogBatchResult>>? BeginLogBatch;

    public virtual bool IsDisposed => disposed;

    public abstract Task<Result> Log(string level, Dictionary<string, string> entry);
    public abstract Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null);
    public abstract Task<Result> LogPerformance(IPerformanceMetric metric);
    public abstract Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics);

    public virtual void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    protected void RaiseBeginLog(object? sender, LogEventArgs<Result> e) => BeginLog?.Invoke(sender, e);

    protected void RaiseBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> e) => BeginLogBatch?.Invoke(sender, e);

    /// <summary>Returns why a record cannot be sent, or null if it can.</summary>
    protected string? ProblemWith(string level, Dictionary<string, string> entry)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.True(!string.IsNullOrEmpty(level), "!string.IsNullOrEmpty(level)");
        if (checks.NotNull(entry, "entry")) checks.True(entry.Count > 0, "entry.Count > 0");
        return checks.IsSuccessful ? null : checks.ErrorMessage;
    }

    /// <summary>Returns why records or metrics cannot be sent, or null if they can.</summary>
    protected string? ProblemWith(object sent, string name)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.NotNull(sent, name);
        return checks.IsSuccessful ? null : checks.ErrorMessage;
    }

    /// <summary>Returns a completed task with a success or an error, for calls that only queue their entries or are rejected.</summary>
    /// <param name="problem">The error message; null for a success.</param>
    protected static Task<Result> Answer(string? problem) => Task.FromResult(problem is null ? Result.Success() : Result.Error(null, problem));

    /// <inheritdoc cref="Answer(string)"/>
    protected static Task<LogBatchResult> Answer(int count, string? problem) => Task.FromResult(problem is null
        ? new LogBatchResult([.. Enumerable.Range(0, count).Select(static _ => Result.Success())]) : new(problem));
}
