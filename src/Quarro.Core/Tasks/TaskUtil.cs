using System.Collections;
using System.Reflection;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>
/// Waits for tasks, runs them in turn, and connects them with the engine's coroutines. Callbacks run on the thread that completes a task,
/// except those of <see cref="Delay(TimeSpan, CancellationToken, ThreadDispatcherBase)"/>, which run on a dispatcher.
/// </summary>
public static class TaskUtil
{
    /// <summary>The number of ids that may have running or waiting tasks at the same time.</summary>
    public const int MaxExclusiveTasks = 256;

    static readonly Dictionary<string, TaskLock> exclusiveTasks = [];   // the queue of each id that has tasks; also the lock for all of them
    static readonly Lock threadDispatcherLock = new();
    static ThreadDispatcherBase? cachedThreadDispatcher;

    /// <summary>
    /// The dispatcher for delays that specify none. It is the one of the main thread, created when the main thread first reads this. Until
    /// then, and without an engine, this returns a dispatcher that runs actions at once.
    /// </summary>
    public static ThreadDispatcherBase DefaultDispatcher
    {
        get
        {
            lock (threadDispatcherLock)
            {
                if (cachedThreadDispatcher is { IsDisposed: false }) return cachedThreadDispatcher;
                return ReflectionHelper.TryResolve<ThreadDispatcherBase>("Quarro.Core.VesselUtil.VesselThreadDispatcher", out var mainThread)
                    ? cachedThreadDispatcher = mainThread
                    : new ImmediateThreadDispatcher();
            }
        }
        set
        {
            lock (threadDispatcherLock) cachedThreadDispatcher = value;
        }
    }

    /// <summary>Runs tasks with the same id one after another, in the order of the calls. Without an id, tasks of the same creator method are queued.</summary>
    /// <returns>A task that completes like the created one.</returns>
    public static Task RunExclusively(Func<Task> taskCreator, string? id = null) => RunExclusivelyCommon<bool>(taskCreator, id);

    /// <inheritdoc cref="RunExclusively(Func{Task}, string)"/>
    public static Task<T> RunExclusively<T>(Func<Task<T>> taskCreator, string? id = null) => RunExclusivelyCommon<T>(taskCreator, id);

    /// <summary>Returns the first task that completes, fails or is cancelled.</summary>
    public static Task<Task> WhenAny(params Task[] tasks) => InternalWhenAny(Checked(tasks, mayBeEmpty: false));

    /// <inheritdoc cref="WhenAny(Task[])"/>
    public static Task<Task> WhenAny(IEnumerable<Task> tasks) => InternalWhenAny(Checked(tasks, mayBeEmpty: false));

    /// <inheritdoc cref="WhenAny(Task[])"/>
    public static Task<Task<TResult>> WhenAny<TResult>(params Task<TResult>[] tasks) => InternalWhenAny(Checked(tasks, mayBeEmpty: false));

    /// <inheritdoc cref="WhenAny(Task[])"/>
    public static Task<Task<TResult>> WhenAny<TResult>(IEnumerable<Task<TResult>> tasks) => InternalWhenAny(Checked(tasks, mayBeEmpty: false));

    /// <summary>Completes when all tasks have ended. Fails with their exceptions, if there are any, or is cancelled, if one of them was.</summary>
    public static Task WhenAll(params Task[] tasks) => InternalWhenAll(Checked(tasks), static _ => true);

    /// <inheritdoc cref="WhenAll(Task[])"/>
    public static Task WhenAll(IEnumerable<Task> tasks) => InternalWhenAll(Checked(tasks), static _ => true);

    /// <inheritdoc cref="WhenAll(Task[])"/>
    /// <returns>The values in the order of the tasks.</returns>
    public static Task<TResult[]> WhenAll<TResult>(params Task<TResult>[] tasks) => InternalWhenAll(Checked(tasks), ResultsOf);

    /// <inheritdoc cref="WhenAll{TResult}(Task{TResult}[])"/>
    public static Task<TResult[]> WhenAll<TResult>(IEnumerable<Task<TResult>> tasks) => InternalWhenAll(Checked(tasks), ResultsOf);

    /// <inheritdoc cref="Delay(TimeSpan, CancellationToken, ThreadDispatcherBase)"/>
    public static Task Delay(TimeSpan delay, ThreadDispatcherBase? threadDispatcher = null) => Delay(delay, CancellationToken.None, threadDispatcher);

    /// <summary>
    /// Completes after the delay, on the dispatcher's thread, or on any thread if the dispatcher is disposed before. The first dispatcher
    /// that is passed here becomes the default, unless there is one.
    /// </summary>
    public static Task Delay(TimeSpan delay, CancellationToken cancellationToken, ThreadDispatcherBase? threadDispatcher = null)
    {
        var source = new TaskCompletionSource<bool>();
        var chosen = ChooseDispatcher(threadDispatcher);
        QTaskExtensions.WhenDone(Task.Delay(delay, TimeUtil.Clock, cancellationToken), ended =>
        {
            var watch = chosen.Ended.Register(() => QTaskExtensions.TryMarshalResults(source, ended));   // runs at once if the dispatcher is disposed already
            if (!source.Task.IsCompleted) chosen.Invoke(() =>
            {
                watch.Dispose();
                QTaskExtensions.TryMarshalResults(source, ended);
            });
        });
        return source.Task;
    }

    /// <summary>
    /// Stops the engine's coroutines and clears the ids in use; tasks that are queued still run in turn. Keeps the default dispatcher
    /// unless it is disposed, because the next start of the kit uses it again.
    /// </summary>
    public static void Cleanup()
    {
        HandOffToVesselTaskUtil(nameof(Cleanup));
        lock (exclusiveTasks) exclusiveTasks.Clear();
        lock (threadDispatcherLock)
            if (cachedThreadDispatcher is { IsDisposed: true }) cachedThreadDispatcher = null;
    }

    /// <summary>Starts a coroutine in the engine that waits for the task. Returns the engine's handle, or null without the engine.</summary>
    public static object? ToVesselCoroutine(Task task, TimeSpan? timeout = null) => HandOffToVesselTaskUtil(nameof(ToVesselCoroutine), task, timeout);

    /// <summary>Returns an engine coroutine that waits for the task, for the caller to start, or null without the engine.</summary>
    public static IEnumerator? ToVesselCoroutineInternal(Task task, TimeSpan? timeout = null) =>
        HandOffToVesselTaskUtil(nameof(ToVesselCoroutineInternal), task, timeout) as IEnumerator;

    /// <summary>Advances the engine's coroutines by one step, for programs in which no engine does so.</summary>
    public static void PumpVesselCoroutines() => HandOffToVesselTaskUtil(nameof(PumpVesselCoroutines));

    /// <summary>Runs an iterator as a coroutine of the engine. Returns a task that completes with it, or null without the engine.</summary>
    public static Task? RunVesselCoroutine(IEnumerator routine) =>
        HandOffToVesselTaskUtil(nameof(RunVesselCoroutine), routine, CancellationToken.None) as Task;

    static Task<T> RunExclusivelyCommon<T>(Func<Task> taskCreator, string? id)
    {
        id ??= $"{taskCreator.Method.DeclaringType?.FullName}.{taskCreator.Method.Name}";
        Action? start;
        Task<T> result;
        lock (exclusiveTasks)
        {
            if (!exclusiveTasks.TryGetValue(id, out var queue))
            {
                var count = exclusiveTasks.Count;
                if (!Preconditions.False(count >= MaxExclusiveTasks, "Too many exclusive tasks are created {0}", count))
                    return Task.FromException<T>(new InvalidOperationException($"Too many exclusive tasks are created {count}"));
                exclusiveTasks.Add(id, queue = new ExclusiveLock(id));
            }
            start = queue.Enqueue(taskCreator, out result);
        }
        start?.Invoke();
        return result;
    }

    static TTask[] Checked<TTask>(IEnumerable<TTask> tasks, bool mayBeEmpty = true) where TTask : Task
    {
        ArgumentNullException.ThrowIfNull(tasks);
        var copy = tasks.ToArray();
        if (copy.Contains(null)) throw new ArgumentException("The tasks argument included a null value.", nameof(tasks));
        if (copy.Length == 0 && !mayBeEmpty) throw new ArgumentException("The tasks argument contains no tasks.", nameof(tasks));
        return copy;
    }

    static Task<TTask> InternalWhenAny<TTask>(TTask[] tasks) where TTask : Task
    {
        var first = new TaskCompletionSource<TTask>();
        Action<Task> end = ended => first.TrySetResult((TTask)ended);
        foreach (var task in tasks) QTaskExtensions.WhenDone(task, end);
        return first.Task;
    }

    static Task<TResult> InternalWhenAll<TTask, TResult>(TTask[] tasks, Func<TTask[], TResult> getResult) where TTask : Task
    {
        if (tasks.Length == 0) return Task.FromResult(getResult(tasks));

        var all = new TaskCompletionSource<TResult>();
        var faults = new List<Exception>();
        var canceled = false;
        var left = tasks.Length;
        Action<Task> end = ended =>
        {
            lock (faults)
            {
                if (ended.IsFaulted) faults.Add(QTaskExtensions.FaultOf(ended));
                canceled |= ended.IsCanceled;
                if (--left > 0) return;
            }
            if (faults.Count > 0) all.SetException(faults);
            else if (canceled) all.SetCanceled();
            else all.SetResult(getResult(tasks));
        };
        foreach (var task in tasks) QTaskExtensions.WhenDone(task, end);
        return all.Task;
    }

    static TResult[] ResultsOf<TResult>(Task<TResult>[] tasks) => Array.ConvertAll(tasks, static task => task.Result);

    static ThreadDispatcherBase ChooseDispatcher(ThreadDispatcherBase? given)
    {
        if (given is null) return DefaultDispatcher;
        lock (threadDispatcherLock)
            if (cachedThreadDispatcher is null or { IsDisposed: true }) cachedThreadDispatcher = given;
        return given;
    }

    static object? HandOffToVesselTaskUtil(string methodName, params object?[] args) =>
        ReflectionHelper.TryResolveStaticMethod("Quarro.Core.Tasks.VesselTaskUtil", methodName, out var method)
            ? method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, args, null)
            : null;

    /// <summary>The queue of an id, which is removed when its last task has completed.</summary>
    sealed class ExclusiveLock(string id) : TaskLock
    {
        private protected override Action? TakeNext()
        {
            lock (exclusiveTasks)
            {
                var next = base.TakeNext();
                if (next is null && exclusiveTasks.GetValueOrDefault(id) == this) exclusiveTasks.Remove(id);
                return next;
            }
        }
    }
}
