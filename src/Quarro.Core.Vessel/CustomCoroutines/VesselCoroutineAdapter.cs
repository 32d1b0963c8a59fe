using Vessel;
using Vessel.Net;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Lets the kit's coroutines yield the engine's waits. These run on a scene object that is created when first needed.</summary>
public class VesselCoroutineAdapter : ICoroutineAdapter
{
    YieldRunner? yieldRunner;

    public virtual ICoroutineWait? Convert(object? src) =>
        src is null or global::Vessel.Wait or Routine or IRoutineCondition or HttpRequest ? new YieldInstructionWrapper(src, Runner) : null;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposing) yieldRunner.OrNull()?.Kill();
    }

    YieldRunner Runner => yieldRunner.OrNull() ?? (yieldRunner = Scene.Current.Create("Vessel Coroutine Runner").Add<YieldRunner>());
}
