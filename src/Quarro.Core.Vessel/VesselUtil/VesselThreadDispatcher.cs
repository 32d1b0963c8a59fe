using Quarro.Core.Util;
using Vessel;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.VesselUtil;

/// <summary>
/// Runs work on the main thread, which is the thread that makes the dispatcher: its own at once, that of other threads in the next
/// frame. Its one heartbeat beats after that, in every frame. It ends with its scene.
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
        if (disposing) Script.Object.DestroyNow();   // and with it all timers
    }
}
