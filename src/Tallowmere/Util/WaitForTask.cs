using Vessel;

namespace Tallowmere.Util;

/// <summary>Lets a routine wait for a task, but no longer than so many seconds of real time; 0 is without limit.</summary>
public sealed class WaitForTask : IRoutineCondition
{
    readonly Task _task;
    readonly float _maxWaitTime;
    readonly double _startTime = Now;

    public WaitForTask(Task task, float maxWaitTime)
    {
        ArgumentNullException.ThrowIfNull(task);
        if (maxWaitTime < 0) throw new ArgumentException(nameof(maxWaitTime));
        (_task, _maxWaitTime) = (task, maxWaitTime);
    }

    public bool KeepsWaiting => !_task.IsCompleted && (_maxWaitTime == 0 || Now - _startTime < _maxWaitTime);

    static double Now => Scene.Current.Clock.RealTime;
}
