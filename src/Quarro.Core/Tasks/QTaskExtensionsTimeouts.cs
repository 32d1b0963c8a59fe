using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

// Waiting for a task no longer than so long. The task itself goes on; whoever wants it to end cancels it.
public static partial class QTaskExtensions
{
    /// <summary>The task, as soon as it has ended in whatever way; canceled when the time is up before.</summary>
    public static Task<Task> Timeout(this Task task, TimeSpan duration, ThreadDispatcherBase? threadDispatcher) =>
        TimeoutCommon(task, duration, threadDispatcher);

    /// <inheritdoc cref="Timeout(Task, TimeSpan, ThreadDispatcherBase)"/>
    public static Task<Task<TTask>> Timeout<TTask>(this Task<TTask> task, TimeSpan duration, ThreadDispatcherBase? threadDispatcher) =>
        TimeoutCommon(task, duration, threadDispatcher);

    /// <summary>
    /// Calls the action when the task has ended, or with true when the time is up or <paramref name="forceTimeout"/> is canceled.
    /// A time-out cancels the task that comes back. Zero or less waits without a limit.
    /// </summary>
    public static Task CallbackWithTimeout(
        this Task task, Action<Task, bool> action, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher, CancellationToken forceTimeout = default) =>
        CallbackWithTimeoutCommon(task, action, timeout, threadDispatcher, forceTimeout);

    /// <inheritdoc cref="CallbackWithTimeout(Task, Action{Task, bool}, TimeSpan, ThreadDispatcherBase, CancellationToken)"/>
    public static Task CallbackWithTimeout<T>(
        this Task<T> task, Action<Task<T>, bool> action, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher) =>
        CallbackWithTimeoutCommon(task, action, timeout, threadDispatcher, forceTimeout: default);

    /// <summary>
    /// The task's value, or none when it does not come in time or at all; then the source is canceled, through which the task can
    /// be told to stop.
    /// </summary>
    public static async Task<Option<T>> WithTimeout<T>(
        this Task<T> task, TimeSpan timeout, CancellationTokenSource? taskCancellationTokenSource = null) where T : class =>
        await CompletesWithin(task, timeout, taskCancellationTokenSource) ? Option<T>.Create(task.Result) : Option<T>.None();

    /// <inheritdoc cref="WithTimeout"/>
    public static async Task<T?> WithTimeoutStruct<T>(
        this Task<T> task, TimeSpan timeout, CancellationTokenSource? taskCancellationTokenSource = null) where T : struct =>
        await CompletesWithin(task, timeout, taskCancellationTokenSource) ? task.Result : null;

    /// <summary>Blocks until the task has ended or the time is up, and tells nothing of either.</summary>
    public static void SafeWait(this Task task, TimeSpan timeout)
    {
        try { task.Wait(timeout); }
        catch (Exception)
        {
            // Whoever needs the outcome asks the task.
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
