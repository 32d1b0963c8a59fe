using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Waits for the given time, and completes on the dispatcher's thread.</summary>
public delegate Task TaskDelayer(TimeSpan delay, CancellationToken cancellationToken, ThreadDispatcherBase? threadDispatcher);

/// <summary>Repeats an operation until it succeeds, with growing delays between the attempts.</summary>
public class RetryHelper<T> where T : Result
{
    readonly Func<Task<T>> task;
    readonly int maxRetries;
    readonly TimeSpan initialDelay;
    readonly TimeSpan maxRetryDelay;
    readonly double retryIntervalMultiplier;
    readonly Logger log;
    readonly ThreadDispatcherBase? threadDispatcher;
    readonly TaskDelayer taskDelayer;
    CancellationTokenSource? retryDelayCancellationSource;   // cancels the current delay; null when no delay is running

    /// <param name="task">Makes one attempt. A cancelled attempt ends the retries.</param>
    /// <param name="maxRetries">The maximum number of attempts after the first one.</param>
    /// <param name="taskDelayer">Waits between the attempts; null for <c>TaskUtil.Delay</c>.</param>
    public RetryHelper(
        Func<Task<T>> task, int maxRetries, TimeSpan initialDelay, double retryIntervalMultiplier, TimeSpan maxRetryDelay, Logger? log,
        ThreadDispatcherBase? threadDispatcher, TaskDelayer? taskDelayer = null)
    {
        var checks = new MultiPreconditions();
        checks.True(retryIntervalMultiplier >= 1, "retryIntervalMultiplier >= 1");
        checks.True(maxRetryDelay.TotalSeconds >= 0, "maxRetryDelay.TotalSeconds >= 0");
        checks.True(maxRetries >= 0, "For infinite retries, set maxRetries to int.MaxValue");
        checks.True(initialDelay >= TimeSpan.Zero, "initialDelay >= 0");
        this.task = task;
        this.maxRetries = maxRetries;
        this.threadDispatcher = threadDispatcher;
        this.initialDelay = initialDelay;
        this.retryIntervalMultiplier = retryIntervalMultiplier;
        this.maxRetryDelay = maxRetryDelay;
        this.log = log ?? Log<RetryHelper>.Instance;
        this.taskDelayer = taskDelayer ?? TaskUtil.Delay;
    }

    public bool IsStopped { get; private set; }

    /// <returns>A task that completes with the result of the last attempt.</returns>
    public Task<T> RunTask()
    {
        var outcome = new TaskCompletionSource<T>();
        Follow(task(), 0, initialDelay, outcome);
        return outcome.Task;
    }

    /// <summary>Skips the current delay, if there is one, and makes the next attempt now.</summary>
    public void ForceRetryNow() => retryDelayCancellationSource?.Cancel();

    /// <summary>Ends the retries after the current attempt or, during a delay, after the next one.</summary>
    public void Stop() => IsStopped = true;

    void Follow(Task<T> attempt, int retries, TimeSpan currentDelay, TaskCompletionSource<T> outcome) => attempt.Callback(ended =>
    {
        if (IsStopped || retries >= maxRetries || ended.IsCanceled || ended is { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) outcome.MarshalResults(ended);
        else RetryAfterDelay(ended, retries, currentDelay, outcome);
    });

    void RetryAfterDelay(Task<T> failed, int retries, TimeSpan currentDelay, TaskCompletionSource<T> outcome)
    {
        var (type, name) = (task.Method.DeclaringType?.FullName, task.Method.Name);
        if (failed.IsFaulted) log.Warn(failed.Exception.InnerException, "{0}.{1}: Faulted, will retry in {2} seconds.", type, name, currentDelay.TotalSeconds);
        else log.WarnParams("{0}.{1}: Failed, will retry in {2} seconds.  Error: {3}", type, name, currentDelay.TotalSeconds, failed.Result.ErrorInfo);

        var source = retryDelayCancellationSource = new();
        taskDelayer(currentDelay, source.Token, threadDispatcher).Callback(_ =>
        {
            retryDelayCancellationSource = null;
            log.InfoParams("{0}.{1}: retrying number {2} with delay time of {3}", type, name, retries + 1, currentDelay);
            try { Follow(task(), retries + 1, NextDelay(currentDelay), outcome); }
            catch (Exception e) { outcome.SetException(e); }
        });
    }

    TimeSpan NextDelay(TimeSpan delay)
    {
        var ticks = delay.Ticks * retryIntervalMultiplier;
        return ticks >= maxRetryDelay.Ticks ? maxRetryDelay : new((long)ticks);
    }
}

/// <summary>The type under whose name retry helpers log if they are given no logger.</summary>
public sealed class RetryHelper;
