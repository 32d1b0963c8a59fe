using System.Collections;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.Tasks;

/// <summary>Connects the engine's coroutines with tasks, so that each can wait for the other. Only for the main thread.</summary>
public static class VesselTaskUtil
{
    /// <summary>The maximum number of coroutines that this class runs at the same time.</summary>
    public const int MaxVesselCoroutines = 256;

    static readonly Lock vesselCoroutinesLock = new();
    static readonly HashSet<IEnumerator> vesselCoroutines = [];

    public static IVesselTaskRunner Runner => VesselTaskRunnerComponent.GetOrCreateInstance();

    /// <summary>
    /// Runs an iterator as a coroutine of the engine. The task completes with it, fails with its exception, and is cancelled as soon as the
    /// token is.
    /// </summary>
    public static Task RunVesselCoroutine(IEnumerator routine, CancellationToken cancellationToken)
    {
        var runner = Runner;
        var source = new TaskCompletionSource<bool>();
        var registration = default(CancellationTokenRegistration);
        IEnumerator? wrapper = null;
        wrapper = VesselCoroutineRunner(routine, End, cancellationToken);
        if (!AddVesselCoroutine(wrapper))
        {
            source.SetException(new InvalidOperationException("Too many Vessel coroutines are created."));
            return source.Task;
        }
        registration = cancellationToken.Register(() =>
        {
            RemoveVesselCoroutine(wrapper);
            source.TrySetCanceled();
        });
        runner.RunCoroutine(wrapper);
        return source.Task;

        void End(Exception? failure)
        {
            registration.Unregister();
            RemoveVesselCoroutine(wrapper!);
            if (failure is null) source.TrySetResult(true);
            else source.TrySetException(failure);
        }
    }

    /// <summary>
    /// Starts a coroutine that waits for the task, but no longer than the timeout. Other engine coroutines can yield the returned handle; it is
    /// null if there is nothing to wait for, or if too many coroutines are running.
    /// </summary>
    public static Routine? ToVesselCoroutine(Task task, TimeSpan? timeout)
    {
        var runner = Runner;
        return ToVesselCoroutineInternal(task, timeout) is { } routine ? runner.RunCoroutine(routine) : null;
    }

    /// <summary>
    /// Returns a coroutine that waits for the task, but no longer than the timeout. The caller has to start it. Null if too many are running.
    /// </summary>
    public static IEnumerator? ToVesselCoroutineInternal(Task task, TimeSpan? timeout)
    {
        IEnumerator? routine = null;
        routine = ToVesselCoroutineHelper(task, () => RemoveVesselCoroutine(routine!), timeout);
        return AddVesselCoroutine(routine) ? routine : null;
    }

    /// <summary>Runs an iterator within a coroutine. At its end, calls back with its exception or null.</summary>
    public static IEnumerator VesselCoroutineRunner(IEnumerator routine, Action<Exception?> endAction, CancellationToken cancellationToken)
    {
        var steps = new Stack<IEnumerator>([routine]);
        Exception? failure = null;
        try
        {
            while (!cancellationToken.IsCancellationRequested && Advance(steps, out failure)) yield return steps.Peek().Current;
        }
        finally { Release(steps, ref failure); }
        endAction(failure);
    }

    /// <summary>Advances every coroutine by one step, for programs in which no engine does so.</summary>
    public static void PumpVesselCoroutines()
    {
        IEnumerator[] routines;
        lock (vesselCoroutinesLock) routines = [.. vesselCoroutines];
        foreach (var routine in routines) routine.MoveNext();
    }

    /// <summary>Stops all coroutines. The tasks of those that were running never complete.</summary>
    public static void Cleanup()
    {
        VesselTaskRunnerComponent.Cleanup();
        lock (vesselCoroutinesLock) vesselCoroutines.Clear();
    }

    /// <summary>
    /// Advances to the next value to wait for. Returns false at the end or after an exception. Nested iterators are advanced here, too: the
    /// engine would hide their exceptions, and the task would never complete.
    /// </summary>
    static bool Advance(Stack<IEnumerator> steps, out Exception? failure)
    {
        failure = null;
        try
        {
            while (steps.TryPeek(out var top))
            {
                if (!top.MoveNext()) (steps.Pop() as IDisposable)?.Dispose();
                else if (top.Current is IEnumerator inner) steps.Push(inner);
                else return true;
            }
        }
        catch (Exception e) { failure = e; }
        return false;
    }

    /// <summary>
    /// Disposes the iterators that have not ended, which runs their finally blocks. Reports an exception from there, unless there is one
    /// already.
    /// </summary>
    static void Release(Stack<IEnumerator> steps, ref Exception? failure)
    {
        foreach (var step in steps)
        {
            try { (step as IDisposable)?.Dispose(); }
            catch (Exception e) { failure ??= e; }
        }
    }

    static IEnumerator ToVesselCoroutineHelper(Task task, Action endAction, TimeSpan? timeout)
    {
        var start = TimeUtil.CurrentDateTime();
        while (!task.IsCompleted)
        {
            yield return null;
            if (TimeUtil.CurrentDateTime() - start > timeout) break;
        }
        endAction();
    }

    static bool AddVesselCoroutine(IEnumerator routine)
    {
        lock (vesselCoroutinesLock)
        {
            var count = vesselCoroutines.Count;
            return Preconditions.False(count >= MaxVesselCoroutines, "Too many Vessel coroutines are created {0}", count)
                && vesselCoroutines.Add(routine);
        }
    }

    static void RemoveVesselCoroutine(IEnumerator routine)
    {
        lock (vesselCoroutinesLock) vesselCoroutines.Remove(routine);
    }
}
