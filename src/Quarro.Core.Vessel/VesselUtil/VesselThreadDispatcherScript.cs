using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>The dispatcher's component in the scene. In each frame, it runs the actions that other threads have posted, then raises the heartbeat.</summary>
public class VesselThreadDispatcherScript : MainThreadScript<Action>
{
    /// <summary>Raised when the component is destroyed, with its scene or its dispatcher.</summary>
    public event Action? Ended;

    /// <summary>The heartbeat that is raised in each frame after the posted actions.</summary>
    public ManualHeartBeat? HeartBeat { get; set; }

    public void Invoke(Action action) => Add(action);

    public VesselTimer StartTimer(TimeSpan delay, Action action) => new(delay, action, this);

    /// <summary>The coroutine of a timer. It waits in real time, so that the timer also runs while the game is minimised.</summary>
    public static IEnumerator RunAfter(TimeSpan delay, Action action)
    {
        yield return Wait.RealSeconds((float)delay.TotalSeconds);
        action();
    }

    protected override void Handle(Action action) => ThreadDispatcherBase.RunLogged<VesselThreadDispatcher>(action);

    protected override void OnUpdate()
    {
        base.OnUpdate();
        HeartBeat?.Pump();
    }

    protected override void OnDestroyed() => Ended?.Invoke();
}
