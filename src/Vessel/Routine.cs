using System.Collections;

namespace Vessel;

/// <summary>
/// A condition for which a routine waits after it has yielded this object. Instead, a routine can yield null (to continue in the next frame), another
/// routine or a task (to wait for its end), or an enumerator with further steps.
/// </summary>
public abstract class Wait
{
    /// <summary>Continues at the end of the frame, just before it is drawn.</summary>
    public static readonly Wait EndOfFrame = new EndOfFrameWait();

    /// <summary>Continues after a number of scaled seconds. The object has no state, so one can be yielded any number of times.</summary>
    public static Wait Seconds(float seconds) => new SecondsWait(seconds, scaled: true);

    /// <summary>Continues after a number of real seconds, also while the time scale is 0.</summary>
    public static Wait RealSeconds(float seconds) => new SecondsWait(seconds, scaled: false);

    /// <summary>Continues when a condition holds, which is checked once per frame.</summary>
    public static Wait Until(Func<bool> condition) => new ConditionWait(condition);

    internal sealed class EndOfFrameWait : Wait;
    internal sealed class SecondsWait(float seconds, bool scaled) : Wait
    {
        public double DueAt(Clock clock) => Now(clock) + seconds;
        public double Now(Clock clock) => scaled ? clock.Time : clock.RealTime;
    }
    internal sealed class ConditionWait(Func<bool> condition) : Wait { public bool Holds => condition(); }
}

/// <summary>
/// Implemented by classes of other projects whose objects a routine can yield. The routine waits as long as <see cref="KeepsWaiting"/> is true, which
/// is checked in every frame.
/// </summary>
public interface IRoutineCondition
{
    bool KeepsWaiting { get; }
}

/// <summary>A coroutine: a method that runs over several frames. <see cref="Component.StartRoutine"/> starts one.</summary>
public sealed class Routine
{
    readonly Stack<IEnumerator> steps = new();
    readonly RoutineRunner runner;
    List<Routine>? waiters;   // routines that continue when this one ends
    object? awaited;   // what the routine has yielded last
    double due;   // when a wait for a number of seconds is over, on the clock that it uses
    int yieldedIn;   // the number of the frame in which the routine has yielded last
    bool stepping;   // whether a step of the method is running
    bool stopped;

    internal Routine(RoutineRunner runner, Component owner, IEnumerator first)
    {
        (this.runner, Owner) = (runner, owner);
        steps.Push(first);
    }

    public Component Owner { get; }

    public bool IsRunning { get; private set; } = true;

    /// <summary>The exception that has ended the routine; null if there was none.</summary>
    public Exception? Failure { get; private set; }

    internal bool WaitsForEndOfFrame => awaited is Wait.EndOfFrameWait;

    /// <summary>Ends the routine at its current step. Its <c>finally</c> blocks run.</summary>
    public void Stop()
    {
        if (!IsRunning) return;
        if (stepping) { stopped = true; return; }   // stops itself: the step that runs now is its last
        End();
    }

    internal void ResumeIfDue(bool endOfFrame)
    {
        if (IsRunning && !stepping && WaitsForEndOfFrame == endOfFrame) Step(static routine => { if (routine.IsDue()) routine.Advance(); });
    }

    internal void Step() => Step(static routine => routine.Advance());

    void Advance()
    {
        while (!stopped && steps.TryPeek(out var top))
        {
            if (!top.MoveNext())
            {
                steps.Pop();
                (top as IDisposable)?.Dispose();
                continue;
            }
            if (top.Current is IEnumerator inner) { steps.Push(inner); continue; }
            awaited = top.Current;
            yieldedIn = runner.Clock.Frame;
            if (awaited is Wait.SecondsWait seconds) due = seconds.DueAt(runner.Clock);
            if (awaited is Routine other)
            {
                if (!other.IsRunning) continue;
                (other.waiters ??= []).Add(this);
            }
            break;
        }
    }

    /// <summary>Runs a part of the routine; an exception ends the routine. If the routine has ended, resumes the routines that wait for it.</summary>
    void Step(Action<Routine> part)
    {
        stepping = true;
        Failure = Guard.Run(this, part);
        stopped |= Failure is not null;
        stepping = false;
        if (!stopped && steps.Count > 0) return;
        End();
        if (waiters is null) return;
        foreach (var waiter in waiters)
            if (waiter.IsRunning && waiter.awaited == this) waiter.Step();
    }

    bool IsDue() => awaited switch
    {
        Wait.EndOfFrameWait => true,
        Routine other => !other.IsRunning,   // a routine that ends by itself continues this one at once; one that is stopped does not, since both may be switched off
        _ when runner.Clock.Frame <= yieldedIn => false,
        Wait.SecondsWait seconds => seconds.Now(runner.Clock) >= due,
        Wait.ConditionWait condition => condition.Holds,
        IRoutineCondition condition => !condition.KeepsWaiting,
        Task task => task.IsCompleted,
        _ => true,
    };

    void End()
    {
        if (!IsRunning) return;
        IsRunning = false;
        while (steps.TryPop(out var step))
        {
            Guard.Run(step, static s => (s as IDisposable)?.Dispose());
        }
    }
}

/// <summary>Resumes the routines of a scene, once a frame, in the order in which they were started.</summary>
public sealed class RoutineRunner(Clock clock)
{
    readonly List<Routine> routines = [];

    internal Clock Clock => clock;

    internal Routine? Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine(this, owner, steps);
        routines.Add(routine);
        (owner.Routines ??= []).Add(routine);
        routine.Step();
        return routine.IsRunning ? routine : null;
    }

    internal void Resume() => Walk(endOfFrame: false);

    internal void ResumeAtEndOfFrame()
    {
        Walk(endOfFrame: true);
        routines.RemoveAll(static r => !r.IsRunning && r.Owner.Routines!.Remove(r));
    }

    void Walk(bool endOfFrame)
    {
        for (int i = 0, count = routines.Count; i < count; i++) routines[i].ResumeIfDue(endOfFrame);
    }
}
