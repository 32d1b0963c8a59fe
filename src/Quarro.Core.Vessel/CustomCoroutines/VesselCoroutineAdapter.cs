using Vessel;
using Vessel.Net;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Has the engine do its own kinds of waiting, on an object in the scene that is made when it is needed.</summary>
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
