using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Lets a coroutine of the kit wait for anything that a coroutine of the engine can yield.</summary>
public class YieldInstructionWrapper : ICoroutineWait
{
    readonly YieldRunner runner;
    readonly Routine? routine;
    Action? callback;

    public YieldInstructionWrapper(object? yieldInstruction, YieldRunner runner)
    {
        this.runner = runner;
        IEnumerator? vesselCoroutine = null;
        vesselCoroutine = runner.RunYieldInstruction(yieldInstruction, () =>
        {
            IsDone = true;
            CoroutineEnded?.Invoke(vesselCoroutine!);
            callback?.Invoke();
        });
        CoroutineStarted?.Invoke(vesselCoroutine);
        routine = runner.StartRoutine(vesselCoroutine);
    }

    /// <summary>Raised on the main thread before the engine coroutine that does the waiting starts. Receives that coroutine.</summary>
    public static event Action<IEnumerator>? CoroutineStarted;

    /// <summary>Raised on the main thread when the engine coroutine that did the waiting has ended. Receives that coroutine.</summary>
    public static event Action<IEnumerator>? CoroutineEnded;

    public bool IsDone { get; private set; }

    public void Cancel() => runner.OrNull()?.StopRoutine(routine);

    public void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher) => this.callback = callback;

    /// <summary>Ends the wait now and resumes the waiting coroutine.</summary>
    public void FinishNow()
    {
        Cancel();
        IsDone = true;
        callback?.Invoke();
    }
}
