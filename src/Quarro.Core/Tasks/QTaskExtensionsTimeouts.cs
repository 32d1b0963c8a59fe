using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

// Methods that wait for a task with a time limit. A timeout does not stop the task itself; for that, the caller has to cancel it.
public static partial class QTaskExtensions
{
    /// <summary>
    /// Returns a task whose result is this task, available as soon as this task has completed, failed or been cancelled. If the time is up
    /// before that, the returned task is cancelled.
    /// </summary>
    public static Task<Task> Timeout(this Task task, TimeSpan duration, ThreadDispatcherBase? threadDispatcher) =>
        TimeoutCommon(task, duration, threadDispatcher);

    /// <inheritdoc cref="Timeout(Task, TimeSpan, ThreadDispatcherBase)"/>
    public static Task<Task<TTask>> Timeout<TTask>(this Task<TTask> task, TimeSpan duration, ThreadDispatcherBase? threadDispatcher) =>
        TimeoutCommon(task, duration, threadDispatcher);

    /// <summary>
    /// Calls the action when the task has completed, or with true when the time is up or <paramref name="forceTimeout"/> is cancelled. A
    /// timeout also cancels the returned task. A <paramref name="timeout"/> of zero or less means no limit.
    /// </summary>
    public static Task CallbackWithTimeout(
        this Task task, Action<Task, bool> action, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher, CancellationToken forceTimeout = default) =>
        CallbackWithTimeoutCommon(task, action, timeout, threadDispatcher, forceTimeout);

    /// <inheritdoc cref="CallbackWithTimeout(Task, Action{Task, bool}, TimeSpan, ThreadDispatcherBase, CancellationToken)"/>
    public static Task CallbackWithTimeout<T>(
        this Task<T> task, Action<Task<T>, bool> action, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher) =>
        CallbackWithTimeoutCommon(task, action, timeout, threadDispatcher, forceTimeout: default);

    /// <summary>
    /// Returns the task's value, or none when the task fails or does not complete in time. In that case the token source is cancelled, so
    /// that the task can stop.
    /// </summary>
    public static async Task<Option<T>> WithTimeout<T>(
        this Task<T> task, TimeSpan timeout, CancellationTokenSource? taskCancellationTokenSource = null) where T : class =>
        await CompletesWithin(task, timeout, taskCancellationTokenSource) ? Option<T>.Create(task.Result) : Option<T>.None();

    /// <inheritdoc cref="WithTimeout"/>
    public static async Task<T?> WithTimeoutStruct<T>(
        this Task<T> task, TimeSpan timeout, CancellationTokenSource? taskCancellationTokenSource = null) where T : struct =>
        await CompletesWithin(task, timeout, taskCancellationTokenSource) ? task.Result : null;

    /// <summary>Blocks until the task has completed or the time is up. Ignores an exception of the task.</summary>
    public static void SafeWait(this Task task, TimeSpan timeout)
    {
        try { task.Wait(timeout); }
        catch (Exception)
        {
            // The caller can read the outcome from the task.
        }
    }

    static Task<TTask> TimeoutCommon<TTask>(TTask task, TimeSpan duration, ThreadDispatcherBase? threadDispatcher) where TTask : Task
    {
        var result = new TaskCompletionSource<TTask>();
        var stopDelay = new CancellationTokenSource();
        WhenDone(TaskUtil.WhenAny(task, TaskUtil.Delay(duration, stopDelay.Token, threadDispatcher)), race =>
        {
            using (stopDelay)
            {
                if (((Task<Task>)race).Result != task)
                {
                    result.SetCanceled();
                    return;
                }
                stopDelay.Cancel();
                result.SetResult(task);
            }
        });
        return result.Task;
    }

    static Task CallbackWithTimeoutCommon<TTask>(
        TTask task, Action<TTask, bool> action, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher, CancellationToken forceTimeout) where TTask : Task
    {
        if (timeout <= TimeSpan.Zero) return CallbackCommon(task, AsFunction<TTask>(done => action(done, false)));

        var result = new TaskCompletionSource<bool>();
        var stopDelay = new CancellationTokenSource();
        var forced = new TaskCompletionSource();
        var registration = forceTimeout.Register(() => forced.TrySetResult());
        var delay = TaskUtil.Delay(timeout, stopDelay.Token, threadDispatcher);
        WhenDone(TaskUtil.WhenAny(task, forced.Task, delay), race =>
        {
            using (stopDelay)
            {
                registration.Unregister();
                var timedOut = ((Task<Task>)race).Result != task;
                if (!timedOut) stopDelay.Cancel();
                try { action(task, timedOut); }
                catch (Exception e)
                {
                    result.SetException(e);
                    return;
                }
                if (timedOut) result.SetCanceled();
                else result.MarshalResults(task);
            }
        });
        return result.Task;
    }

    static async Task<bool> CompletesWithin(Task task, TimeSpan timeout, CancellationTokenSource? taskCancellationTokenSource)
    {
        if (timeout < TimeSpan.Zero) throw new ArgumentOutOfRangeException(nameof(timeout), $"wrong timeout: {timeout}");

        var inTime = timeout == TimeSpan.Zero;
        if (!inTime)
        {
            using var stopDelay = new CancellationTokenSource();
            inTime = await TaskUtil.WhenAny(task, TaskUtil.Delay(timeout, stopDelay.Token)) == task;
            stopDelay.Cancel();
        }
        if (inTime && task.IsCompletedSuccessfully) return true;
        taskCancellationTokenSource?.Cancel();
        return false;
    }
}
