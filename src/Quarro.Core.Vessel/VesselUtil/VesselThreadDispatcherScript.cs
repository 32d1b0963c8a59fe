using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>The dispatcher's foot in the scene: runs what other threads have posted, then beats, once a frame.</summary>
public class VesselThreadDispatcherScript : Component
{
    readonly MainThreadQueue<Action> actions = new(ThreadDispatcherBase.RunLogged<VesselThreadDispatcher>);

    /// <summary>Beats after the posted actions of each frame.</summary>
    public ManualHeartBeat? HeartBeat { get; set; }

    public Thread? VesselThread
    {
        get => actions.MainThread;
        set => actions.MainThread = value;
    }

    /// <summary>Whether the caller is on the main thread. Set it to make that so.</summary>
    public bool IsVesselThread
    {
        get => actions.IsMainThread;
        set => actions.IsMainThread = value;
    }

    public void Invoke(Action action) => actions.Add(action);

    public VesselTimer StartTimer(TimeSpan delay, Action action) => new(delay, action, this);

    /// <summary>The routine of a timer.</summary>
    public static IEnumerator RunAfter(TimeSpan delay, Action action)
    {
        yield return Wait.Seconds((float)delay.TotalSeconds);
        action();
    }

    protected override void OnUpdate()
    {
        actions.Drain();
        HeartBeat?.Pump();
    }
}
