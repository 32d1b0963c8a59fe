using System.Collections;

namespace Vessel.Tests;

public class RoutineTests : SceneTest
{
    class Host : Component;

    readonly List<string> log = [];
    Host host = null!;

    Host Home => host ??= Scene.Create("host").Add<Host>();

    [Fact]
    public void The_first_step_runs_at_once_and_a_finished_routine_gives_no_handle()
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
    public void Switching_the_object_off_ends_its_routines_and_runs_their_finally_blocks()
    {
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
    [InlineData(true)]   // the one that waits is on a child, which goes off after its parent
    public void Switching_off_ends_who_waits_for_another_without_a_further_step(bool onChild)
    {
        var waits = onChild ? new SceneObject("child", Home.Object).Add<Host>() : Home;
        var awaited = Home.StartRoutine(Endless())!;
        waits.StartRoutine(Waiting());
        var outside = Scene.Create("outside").Add<Host>().StartRoutine(Waiting())!;
        Home.Object.SetActive(false);
        Assert.Empty(log);
        Frames(1);
        Assert.Equal(["woken"], log);   // only who is still there
        Assert.False(outside.IsRunning);

        IEnumerator Waiting() { yield return awaited; log.Add("woken"); }
        static IEnumerator Endless() { while (true) yield return null; }
    }

    [Fact]
    public void A_failing_step_is_reported_and_wakes_whoever_waits()
    {
        using var engineLog = new CapturedEngineLog();
        Routine? failing = null;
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
