using Quarro.Core.Util;
using Vessel;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.VesselUtil;

/// <summary>
/// Runs actions on the main thread, which must be the thread that creates the dispatcher: at once if they come from there, otherwise in the
/// next frame. Its only heartbeat is raised after them in every frame. The dispatcher is disposed with its scene.
/// </summary>
public class VesselThreadDispatcher : ThreadDispatcherBase
{
    readonly ManualHeartBeat heartBeat = new();

    public VesselThreadDispatcher()
    {
        Script = Scene.Current.Create("Vessel Thread Dispatcher").Add<VesselThreadDispatcherScript>();
        Script.HeartBeat = heartBeat;
        Script.IsVesselThread = true;
        Script.Ended += () => IsDisposed = true;
    }

    public VesselThreadDispatcherScript Script { get; }

    public override void Invoke(Action action)
    {
        if (CheckNotDisposed()) Script.Invoke(action);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        CheckNotDisposed() ? Script.StartTimer(delay, action) : null;

    public override IHeartBeat? GenerateHeartBeat() => CheckNotDisposed() ? heartBeat : null;

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        IsDisposed = true;
        if (disposing) Script.Object.DestroyNow();   // which also stops all timers
    }
}
