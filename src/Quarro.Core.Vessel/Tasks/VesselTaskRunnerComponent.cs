using System.Collections;
using Vessel;

namespace Quarro.Core.Tasks;

/// <summary>Has the engine run routines.</summary>
public interface IVesselTaskRunner
{
    /// <summary>Gives the engine's handle; null when the routine ended with its first step.</summary>
    Routine? RunCoroutine(IEnumerator routine);
}

/// <summary>The one object of the scene on which the kit's routines run; made when it is needed.</summary>
public class VesselTaskRunnerComponent : Component, IVesselTaskRunner
{
    static VesselTaskRunnerComponent? instance;

    public static VesselTaskRunnerComponent GetOrCreateInstance() =>
        instance.OrNull() ?? (instance = Scene.Current.Create("Vessel Task Runner").Add<VesselTaskRunnerComponent>());

    /// <summary>Ends the runner and all that runs on it.</summary>
    public static void Cleanup()
    {
        instance.OrNull()?.Object.DestroyNow();
        instance = null;
    }

    public virtual Routine? RunCoroutine(IEnumerator routine) => StartRoutine(routine);
}

/// <summary>The runner for those that need not know what it is.</summary>
public static class VesselTaskRunnerProvider
{
    public static IVesselTaskRunner GetOrCreateInstance() => VesselTaskRunnerComponent.GetOrCreateInstance();

    public static void Cleanup() => VesselTaskRunnerComponent.Cleanup();
}
