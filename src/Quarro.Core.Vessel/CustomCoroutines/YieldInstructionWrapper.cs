using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Waits for what one of the engine's routines waits for.</summary>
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

    /// <summary>Raised on the main thread with each of the engine's routines that waits for the kit's.</summary>
    public static event Action<IEnumerator>? CoroutineStarted, CoroutineEnded;

    public bool IsDone { get; private set; }

    public void Cancel() => runner.OrNull()?.StopRoutine(routine);

    public void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher) => this.callback = callback;

    /// <summary>Goes on without waiting further.</summary>
    public void FinishNow()
    {
        Cancel();
        IsDone = true;
        callback?.Invoke();
    }
}
