using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Log;

/// <summary>Something measured on the player's device.</summary>
public interface IPerformanceMetric
{
    string Metric { get; }

    Dictionary<string, object?> ToJson();
}

/// <summary>Sends log records and measurements to the maker.</summary>
public interface ILogService : IDisposable
{
    bool IsDisposed { get; }

    Task<Result> Log(string level, Dictionary<string, string> entry);

    /// <param name="entries">The records.</param>
    /// <param name="batchModifiers">What is the same for all records that are sent together.</param>
    Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null);

    Task<Result> LogPerformance(IPerformanceMetric metric);
    Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics);
}

/// <inheritdoc/>
public abstract class LogServiceBase : ILogService
{
    bool disposed;

    /// <summary>Raised when a single record or measurement is about to be sent.</summary>
    public event EventHandler<LogEventArgs<Result>>? BeginLog;

    /// <summary>Raised when several are about to be sent together.</summary>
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

    /// <summary>What is wrong with a record; null for nothing.</summary>
    protected string? ProblemWith(string level, Dictionary<string, string> entry)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.True(!string.IsNullOrEmpty(level), "!string.IsNullOrEmpty(level)");
        if (checks.NotNull(entry, "entry")) checks.True(entry.Count > 0, "entry.Count > 0");
        return checks.IsSuccessful ? null : checks.ErrorMessage;
    }

    /// <summary>What is wrong with whatever else is to be sent; null for nothing.</summary>
    protected string? ProblemWith(object sent, string name)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.NotNull(sent, name);
        return checks.IsSuccessful ? null : checks.ErrorMessage;
    }

    /// <summary>The answer to a single call that sends nothing now.</summary>
    /// <param name="problem">Null when all is well.</param>
    protected static Task<Result> Answer(string? problem) => Task.FromResult(problem is null ? Result.Success() : Result.Error(null, problem));

    /// <inheritdoc cref="Answer(string)"/>
    protected static Task<LogBatchResult> Answer(int count, string? problem) => Task.FromResult(problem is null
        ? new LogBatchResult([.. Enumerable.Range(0, count).Select(static _ => Result.Success())]) : new(problem));
}
