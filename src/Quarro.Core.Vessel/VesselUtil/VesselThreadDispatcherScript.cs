using System.Collections;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>The dispatcher's foot in the scene: runs what other threads have posted, then beats, once a frame.</summary>
public class VesselThreadDispatcherScript : MainThreadScript<Action>
{
    /// <summary>Raised when the scene has ended, or the dispatcher.</summary>
    public event Action? Ended;

    /// <summary>Beats after the posted actions of each frame.</summary>
    public ManualHeartBeat? HeartBeat { get; set; }

    public void Invoke(Action action) => Add(action);

    public VesselTimer StartTimer(TimeSpan delay, Action action) => new(delay, action, this);

    /// <summary>The routine of a timer. It goes by real time, so that time passes also while the game is minimised.</summary>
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
