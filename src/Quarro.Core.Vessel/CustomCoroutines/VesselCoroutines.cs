using System.Collections;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Connects the coroutines of the kit with those of the engine.</summary>
public static class VesselCoroutines
{
    /// <summary>Creates the adapter that lets the kit's coroutines yield the engine's waits. Yielding null waits for one frame.</summary>
    public static ICoroutineAdapter CreateAdapter() => new VesselCoroutineAdapter();

    /// <summary>Returns an engine coroutine that starts one of the kit's, unless that has been started before, and waits for it.</summary>
    public static IEnumerator ToVessel(Coroutines coroutines, IEnumerator rawCoroutine)
    {
        var routine = CustomCoroutine.Wrap(rawCoroutine);
        if (!routine.Started && coroutines.Begin(routine) is null) yield break;
        while (!routine.Executed) yield return null;
    }
}
