using System.Collections;
using Quarro.Core.QLogger;
using Vessel;
using Vessel.Net;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Carries the engine's routines that do the waiting.</summary>
public class YieldRunner : Component
{
    public IEnumerator RunYieldInstruction(object? yieldInstruction, Action callback)
    {
        Log<YieldInstructionWrapper>.Trace("Waiting for Vessel instruction: {0}", yieldInstruction);
        yield return yieldInstruction is HttpRequest request ? global::Vessel.Wait.Until(() => request.IsDone) : yieldInstruction;
        callback();
    }

    /// <summary>Ends the runner, and all waiting on it, with the next frame.</summary>
    public void Kill() => Scene.Post(SafeKill);

    public void SafeKill() => Object.DestroyNow();
}
