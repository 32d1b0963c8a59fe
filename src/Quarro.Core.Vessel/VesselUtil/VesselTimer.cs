using Quarro.Core.Util;
using Vessel;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.VesselUtil;

/// <summary>Runs its action on the main thread after a delay. Any thread may use it; it stops when its dispatcher component is destroyed.</summary>
public class VesselTimer : ITimer
{
    readonly VesselThreadDispatcherScript script;
    readonly Action action;
    Routine? routine;   // only used by the main thread

    public VesselTimer(TimeSpan delay, Action action, VesselThreadDispatcherScript script)
    {
        (this.script, this.action) = (script, action);
        script.Invoke(() => Start(delay));
    }

    public void Cancel()
    {
        if (!script.IsDestroyed) script.Invoke(() => script.StopRoutine(routine));
    }

    public void RestartWithTime(TimeSpan newTime)
    {
        if (script.IsDestroyed) return;
        script.Invoke(() =>
        {
            Cancel();
            Start(newTime);
        });
    }

    /// <param name="newTime">In seconds.</param>
    public void RestartWithTime(float newTime) => RestartWithTime(Duration.FromSeconds(newTime));

    void Start(TimeSpan delay) => routine = script.StartRoutine(VesselThreadDispatcherScript.RunAfter(delay, action));
}
