using System.Collections;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Joins the kit's routines and the engine's.</summary>
public static class VesselCoroutines
{
    /// <summary>Lets the kit's routines yield the engine's waits, and null for one frame.</summary>
    public static ICoroutineAdapter CreateAdapter() => new VesselCoroutineAdapter();

    /// <summary>A routine for the engine that begins one of the kit's, unless it runs already, and waits for it.</summary>
    public static IEnumerator ToVessel(Coroutines coroutines, IEnumerator rawCoroutine)
    {
        var routine = CustomCoroutine.Wrap(rawCoroutine);
        if (!routine.Started && coroutines.Begin(routine) is null) yield break;
        while (!routine.Executed) yield return null;
    }
}
