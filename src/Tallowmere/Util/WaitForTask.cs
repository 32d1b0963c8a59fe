using Vessel;

namespace Tallowmere.Util;

/// <summary>Lets a routine wait until a task has completed, or until a number of seconds of real time have passed; 0 for no limit.</summary>
public sealed class WaitForTask : IRoutineCondition
{
    readonly Task task;
    readonly float maxWaitTime;
    readonly double startTime = Now;

    public WaitForTask(Task task, float maxWaitTime)
    {
        ArgumentNullException.ThrowIfNull(task);
        if (maxWaitTime < 0) throw new ArgumentException(nameof(maxWaitTime));
        (this.task, this.maxWaitTime) = (task, maxWaitTime);
    }

    public bool KeepsWaiting => !task.IsCompleted && (maxWaitTime == 0 || Now - startTime < maxWaitTime);

    static double Now => Scene.Current.Clock.RealTime;
}
