/*
 * Checks the bridge between tasks and routines of the engine in both directions. Steps notes its
 * progress in ran, so a test can see how far a routine came and whether it was cleaned up, and
 * frames are advanced by hand. The second class measures timeouts with a controlled clock.
 * VesselTaskUtil keeps its running routines in static state, so the tests end with Cleanup.
 */
using System.Collections;
using Quarro.Core.Tasks;
using Vessel;
using Vessel.Tests;

namespace Quarro.Core.Tests.Tasks;

public sealed class VesselTaskUtilTests : SceneTest
{
    readonly List<string> ran = [];

    public override void Dispose()
    {
        VesselTaskUtil.Cleanup();
        base.Dispose();
    }

    /// <summary>
    /// "step" is added when the routine is resumed after a value, "over" when it ends or is
    /// disposed. A single null must be passed as [null], because a bare null would be taken for the
    /// array itself.
    /// </summary>
    IEnumerator Steps(params object?[] yielded)
    {
        try
        {
            foreach (var value in yielded)
            {
                yield return value;
                ran.Add("step");
            }
        }
        finally { ran.Add("over"); }
    }

    static IEnumerator Failing()
    {
        yield return null;
        throw new IOException("broken");
    }

    /// <summary>
    /// Throws a second exception while the first one is unwinding. The task must still report the
    /// first, "broken".
    /// </summary>
    static IEnumerator FailingAtItsEnd(IEnumerator inner)
    {
        try { yield return inner; }
        finally { throw new IOException("end"); }
    }

    [Fact]
    public void The_task_of_a_routine_completes_when_the_routine_has_ended()
    {
        // A routine without a yield ends within the call, before any frame, and leaves the first
        // "over" in the list.
        Assert.True(VesselTaskUtil.RunVesselCoroutine(Steps(), default).IsCompletedSuccessfully);
        var task = VesselTaskUtil.RunVesselCoroutine(Steps(Wait.Seconds(2), Steps([null])), default);
        // Two frames make 1.8 seconds, less than the wait of 2. The third makes 2.7, so the outer
        // routine goes on and starts the nested one, which needs one more frame.
        Frames(2, seconds: 0.9);
        Assert.Equal(["over"], ran);
        Frames(1, seconds: 0.9);
        Assert.False(task.IsCompleted);
        Frames(1);
        Assert.True(task.IsCompletedSuccessfully);
        Assert.Equal(["over", "step", "step", "over", "step", "over"], ran);
    }

    [Fact]
    public void An_exception_in_a_routine_faults_its_task()
    {
        var direct = VesselTaskUtil.RunVesselCoroutine(Failing(), default);
        var nested = VesselTaskUtil.RunVesselCoroutine(Steps(FailingAtItsEnd(Failing())), default);
        Frames(1);
        Assert.Equal("broken", direct.Exception!.InnerException!.Message);
        Assert.Equal("broken", nested.Exception!.InnerException!.Message);
        // The outer routine is not resumed after the nested failure, so there is no "step", but
        // its finally block has run.
        Assert.Equal(["over"], ran);
    }

    [Fact]
    public void A_canceled_routine_is_not_resumed()
    {
        using var stop = new CancellationTokenSource();
        var task = VesselTaskUtil.RunVesselCoroutine(Steps(null, null), stop.Token);
        stop.Cancel();
        // The task is canceled at once, without waiting for the next frame.
        Assert.True(task.IsCanceled);
        Frames(1);
        Assert.Equal(["over"], ran);
        Assert.True(VesselTaskUtil.RunVesselCoroutine(Steps([null]), stop.Token).IsCanceled);
        Assert.Equal(["over"], ran);   // the second routine was never started
    }

    [Fact]
    public void A_routine_is_refused_while_the_maximum_number_is_running()
    {
        using var log = new CapturedLog();
        using var stop = new CancellationTokenSource();
        VesselTaskUtil.RunVesselCoroutine(Steps([null]), stop.Token);
        // Starts at 1 because the routine above has taken the first place. These tasks never end,
        // so their places stay taken.
        for (var i = 1; i < VesselTaskUtil.MaxVesselCoroutines; i++) VesselTaskUtil.ToVesselCoroutine(new TaskCompletionSource().Task, null);
        Assert.Equal("Too many Vessel coroutines are created.", VesselTaskUtil.RunVesselCoroutine(Steps(), default).Exception!.InnerException!.Message);
        Assert.Null(VesselTaskUtil.ToVesselCoroutine(Task.CompletedTask, null));
        Assert.EndsWith("Too many Vessel coroutines are created 256", log.Messages.First());
        stop.Cancel();
        // Canceling the first routine has freed one place, so a new one is accepted again.
        Assert.True(VesselTaskUtil.RunVesselCoroutine(Steps(), default).IsCompletedSuccessfully);

        VesselTaskUtil.Cleanup();
        Assert.Null(Scene.FindByName("Vessel Task Runner"));
        // Cleanup has given back the places and removed the runner object, and the next call must
        // work without it.
        Assert.NotNull(VesselTaskUtil.ToVesselCoroutine(new TaskCompletionSource().Task, null));
    }
}

/// <summary>
/// Shares a collection with the other tests that use KitClock, since xUnit does not run classes of
/// one collection in parallel.
/// </summary>
[Collection(nameof(KitClock))]
public sealed class VesselTaskWaitTests
{
    [Fact]
    public void A_routine_waits_for_a_task_until_its_timeout_at_most()
    {
        using var clock = new KitClock();
        using var scene = new Scene();
        var work = new TaskCompletionSource();
        var patient = VesselTaskUtil.ToVesselCoroutine(work.Task, null)!;
        var hasty = VesselTaskUtil.ToVesselCoroutine(work.Task, TimeSpan.FromSeconds(2))!;
        // Nothing is left to wait for, so no routine is created.
        Assert.Null(VesselTaskUtil.ToVesselCoroutine(Task.CompletedTask, null));
        clock.Pass(2);
        // The scene itself moves on by no time, so the timeout must come from the clock. At
        // exactly 2 seconds it has not passed yet, at 2.1 it has.
        scene.Step(TimeSpan.Zero);
        Assert.True(hasty.IsRunning);
        clock.Pass(0.1);
        scene.Step(TimeSpan.Zero);
        Assert.False(hasty.IsRunning);
        Assert.True(patient.IsRunning);
        work.SetResult();
        // The routine looks at the task when the scene steps, so one more step follows before the
        // check.
        scene.Step(TimeSpan.Zero);
        Assert.False(patient.IsRunning);
        VesselTaskUtil.Cleanup();
    }
}
