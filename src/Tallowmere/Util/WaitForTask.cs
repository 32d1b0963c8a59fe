using Vessel;

namespace Tallowmere.Util;

/// <summary>Lets a routine wait for a task, but no longer than so many seconds of real time; 0 is without limit.</summary>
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
