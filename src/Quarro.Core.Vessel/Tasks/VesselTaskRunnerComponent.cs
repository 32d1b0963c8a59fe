using System.Collections;
using Vessel;

namespace Quarro.Core.Tasks;

/// <summary>Runs coroutines in the engine.</summary>
public interface IVesselTaskRunner
{
    /// <summary>Returns the engine's handle, or null if the coroutine ended with its first step.</summary>
    Routine? RunCoroutine(IEnumerator routine);
}

/// <summary>The component on which the engine runs the kit's coroutines. There is one, created when first needed.</summary>
public class VesselTaskRunnerComponent : Component, IVesselTaskRunner
{
    static VesselTaskRunnerComponent? instance;

    public static VesselTaskRunnerComponent GetOrCreateInstance() =>
        instance.OrNull() ?? (instance = Scene.Current.Create("Vessel Task Runner").Add<VesselTaskRunnerComponent>());

    /// <summary>Destroys the component, and so stops all its coroutines.</summary>
    public static void Cleanup()
    {
        instance.OrNull()?.Object.DestroyNow();
        instance = null;
    }

    public virtual Routine? RunCoroutine(IEnumerator routine) => StartRoutine(routine);
}

/// <summary>Provides the runner as an interface.</summary>
public static class VesselTaskRunnerProvider
{
    public static IVesselTaskRunner GetOrCreateInstance() => VesselTaskRunnerComponent.GetOrCreateInstance();

    public static void Cleanup() => VesselTaskRunnerComponent.Cleanup();
}
