using System.Collections;
using Quarro.Core.Tests;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Util;

public class TaskAndTimingTests : GameTest
{
    class Host : Component;

    [Fact]
    public void A_unique_task_is_ended_only_by_its_own_id()
    {
        UniqueTask.Reset();
        Assert.Equal((true, 1), UniqueTask.TryStartUniqueTask());
        Assert.Equal((false, 1), UniqueTask.TryStartUniqueTask());
        Assert.False(UniqueTask.ClearTask(0));
        Assert.True(UniqueTask.ClearTask(1));
        Assert.Equal((true, 2), UniqueTask.TryStartUniqueTask());
        UniqueTask.Reset();
    }

    [Fact]
    public void A_routine_waits_for_a_task_at_most_for_the_given_time()
    {
        var task = new TaskCompletionSource();
        var log = new List<string>();
        var host = Scene.Create("host").Add<Host>();
        host.StartRoutine(Wait(0, "patient"));
        host.StartRoutine(Wait(2, "hasty"));
        Frames(3);
        Frames(1, seconds: 2);
        task.SetResult();
        Frames(1);
        Assert.Equal(["hasty", "patient"], log);
        Assert.Equal("maxWaitTime", Assert.Throws<ArgumentException>(() => new WaitForTask(task.Task, -1)).Message);

        IEnumerator Wait(float seconds, string name)
        {
            yield return new WaitForTask(task.Task, seconds);
            log.Add(name);
        }
    }

    [Fact]
    public void Nested_stopwatches_are_logged_with_the_totals_of_their_categories()
    {
        using var log = new CapturedLog();
        StopwatchStack.StopAndClearAll();
        StopwatchStack.Start("outer", "test");
        StopwatchStack.Start("inner", "test");
        StopwatchStack.Start("", "");
        for (var i = 0; i < 3; i++) Assert.False(StopwatchStack.StopPopAndLog(false)!.IsRunning);
        Assert.Null(StopwatchStack.StopPopAndLog(false));
        StopwatchStack.PrintAllAndClear();
        StopwatchStack.PrintAll();

        Assert.Equal("tried to pop empty stopwatch stack", log.Messages.First());
        var lines = log.Messages.ElementAt(1).ReplaceLineEndings("\n").Split('\n');
        Assert.Equal(["Stopwatch Logs:", "Stopwatch: inner took ", "Stopwatch: outer took ", "Categories:"], lines.Take(4).Select(line => line.Split("0.")[0]));
        Assert.Contains(lines, line => line.StartsWith("test took 0.", StringComparison.Ordinal));   // among the categories of everything that was timed before
        Assert.DoesNotContain("outer", log.Messages.ElementAt(2));
    }
}
