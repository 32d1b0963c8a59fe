using System.Collections;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.Tasks;

/// <summary>Joins the engine's routines and the kit's tasks: either can wait for the other. To be called on the main thread.</summary>
public static class VesselTaskUtil
{
    /// <summary>How many of these routines may run at the same time.</summary>
    public const int MaxVesselCoroutines = 256;

    static readonly Lock vesselCoroutinesLock = new();
    static readonly HashSet<IEnumerator> vesselCoroutines = [];

    public static IVesselTaskRunner Runner => VesselTaskRunnerComponent.GetOrCreateInstance();

    /// <summary>Runs the routine. The task ends with it, faults with what it throws, and is canceled at once with the token.</summary>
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

    /// <summary>Starts a routine that waits for the task, no longer than the time-out; for other routines to yield.</summary>
    public static Routine? ToVesselCoroutine(Task task, TimeSpan? timeout)
    {
        var runner = Runner;
        return ToVesselCoroutineInternal(task, timeout) is { } routine ? runner.RunCoroutine(routine) : null;
    }

    /// <summary>The same routine for the caller to start; null when there are too many.</summary>
    public static IEnumerator? ToVesselCoroutineInternal(Task task, TimeSpan? timeout)
    {
        IEnumerator? routine = null;
        routine = ToVesselCoroutineHelper(task, () => RemoveVesselCoroutine(routine!), timeout);
        return AddVesselCoroutine(routine) ? routine : null;
    }

    /// <summary>Runs a routine within another and calls back at its end, with what it has thrown.</summary>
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

    /// <summary>Takes one step of every routine, where no engine does.</summary>
    public static void PumpVesselCoroutines()
    {
        IEnumerator[] routines;
        lock (vesselCoroutinesLock) routines = [.. vesselCoroutines];
        foreach (var routine in routines) routine.MoveNext();
    }

    /// <summary>Ends all routines. The tasks of those that were running stay as they are.</summary>
    public static void Cleanup()
    {
        VesselTaskRunnerComponent.Cleanup();
        lock (vesselCoroutinesLock) vesselCoroutines.Clear();
    }

    /// <summary>
    /// Goes on to the next thing to wait for. Routines that the routine yields are stepped here too: the engine would keep what they
    /// throw to itself, and whoever waits for the task would wait for ever.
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

    /// <summary>Runs the finally blocks of a routine cut short. Whoever waits for it learns also of their failure.</summary>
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
