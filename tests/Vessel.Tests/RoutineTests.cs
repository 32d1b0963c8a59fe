/*
 * Checks how routines start, wait, fail and end together with the object that runs them. The tests
 * start iterators on a small Host component and step the scene with Frames, while the iterators
 * write words to a list. The order of these words shows at which point each step ran. The list and
 * the host are instance fields, so xUnit gives every test fresh ones.
 */
using System.Collections;

namespace Vessel.Tests;

public class RoutineTests : SceneTest
{
    class Host : Component;

    readonly List<string> log = [];
    Host host = null!;

    /// <summary>
    /// Created on first use and then kept, so that the routines of one test share an object.
    /// </summary>
    Host Home => host ??= Scene.Create("host").Add<Host>();

    [Fact]
    public void The_first_step_runs_at_once_and_a_routine_that_has_then_finished_returns_null()
    {
        Assert.Null(Home.StartRoutine(Steps()));
        Assert.Equal(["only"], log);
        IEnumerator Steps() { log.Add("only"); yield break; }
    }

    [Fact]
    public void A_routine_waits_for_frames_time_conditions_and_other_routines()
    {
        var ready = false;
        Home.StartRoutine(Outer());
        log.Add("returned");
        Frames(1); log.Add("|");
        // The frame of two seconds exceeds the wait of 1.5, so "slept" follows at once. Inner
        // starts in the same frame, but its condition is still false, which leaves the next frame
        // without a word.
        Frames(1, seconds: 2); log.Add("|");
        Frames(1); ready = true; log.Add("|");
        Frames(1);
        Assert.Equal("returned next | slept | | inner outer", string.Join(' ', log));

        IEnumerator Outer()
        {
            yield return null; log.Add("next");
            yield return Wait.Seconds(1.5f); log.Add("slept");
            yield return Home.StartRoutine(Inner()); log.Add("outer");
        }
        IEnumerator Inner() { yield return Wait.Until(() => ready); log.Add("inner"); }
    }

    [Fact]
    public void Deactivating_an_object_ends_its_routines_and_runs_their_finally_blocks()
    {
        // The first step has already entered the try block here, since a finally block only runs
        // for an iterator that got that far. The missing "resumed" shows that activating the
        // object again does not revive the routine.
        var routine = Home.StartRoutine(Steps())!;
        Home.Object.SetActive(false);
        Home.Object.SetActive(true);
        Frames(2);
        Assert.False(routine.IsRunning);
        Assert.Equal(["cleaned"], log);

        IEnumerator Steps()
        {
            try { yield return null; log.Add("resumed"); }
            finally { log.Add("cleaned"); }
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // the waiting routine belongs to a child, which is deactivated after its parent
    public void Deactivation_ends_routines_that_wait_for_another_one_without_a_further_step(bool onChild)
    {
        var waits = onChild ? new SceneObject("child", Home.Object).Add<Host>() : Home;
        var awaited = Home.StartRoutine(Endless())!;
        waits.StartRoutine(Waiting());
        var outside = Scene.Create("outside").Add<Host>().StartRoutine(Waiting())!;
        Home.Object.SetActive(false);
        // Ending the awaited routine must not wake anything within SetActive itself; the outside
        // routine goes on in the following frame.
        Assert.Empty(log);
        Frames(1);
        Assert.Equal(["woken"], log);   // only the routine on the object that is still active
        Assert.False(outside.IsRunning);

        IEnumerator Waiting() { yield return awaited; log.Add("woken"); }
        static IEnumerator Endless() { while (true) yield return null; }
    }

    [Fact]
    public void An_exception_in_a_routine_is_logged_and_the_routine_that_waits_for_it_continues()
    {
        using var engineLog = new CapturedEngineLog();
        Routine? failing = null;
        // Waiting starts Failing, which survives its first step and throws in a later frame. By
        // then its routine is assigned to the variable, so that Failure can be read.
        Home.StartRoutine(Waiting());
        Frames(2);

        Assert.Equal("woken", Assert.Single(log));
        Assert.Equal("broken", failing!.Failure!.Message);
        var entry = Assert.Single(engineLog.Entries);
        Assert.Equal((LogKind.Exception, "InvalidOperationException: broken"), (entry.Kind, entry.Text));
        Assert.Contains("the cause", entry.Stack);

        IEnumerator Waiting() { yield return failing = Home.StartRoutine(Failing()); log.Add("woken"); }
        IEnumerator Failing() { yield return null; throw new InvalidOperationException("broken", new TimeoutException("the cause")); }
    }
}
