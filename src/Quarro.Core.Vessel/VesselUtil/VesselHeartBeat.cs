using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Raises its event once per frame on the main thread, until it is disposed. Any thread may use it.</summary>
public class VesselHeartBeat : IHeartBeat
{
    readonly VesselThreadDispatcherScript script;
    Routine? routine;   // only used by the main thread
    bool disposed;

    public VesselHeartBeat(VesselThreadDispatcherScript script)
    {
        this.script = script;
        script.Invoke(() => routine = script.StartRoutine(Beat()));
    }

    public event Action? HeartBeat;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing && !script.IsDestroyed) script.Invoke(() => script.StopRoutine(routine));
    }

    IEnumerator Beat()
    {
        while (true)
        {
            HeartBeat?.Invoke();
            yield return null;
        }
    }
}
