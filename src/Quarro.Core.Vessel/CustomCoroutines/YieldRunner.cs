using System.Collections;
using Quarro.Core.QLogger;
using Vessel;
using Vessel.Net;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Runs the engine coroutines that wait for <see cref="YieldInstructionWrapper"/>.</summary>
public class YieldRunner : Component
{
    public IEnumerator RunYieldInstruction(object? yieldInstruction, Action callback)
    {
        Log<YieldInstructionWrapper>.Trace("Waiting for Vessel instruction: {0}", yieldInstruction);
        yield return yieldInstruction is HttpRequest request ? global::Vessel.Wait.Until(() => request.IsDone) : yieldInstruction;
        callback();
    }

    /// <summary>Destroys the runner in the next frame, and with it all its coroutines.</summary>
    public void Kill() => Scene.Post(SafeKill);

    public void SafeKill() => Object.DestroyNow();
}
