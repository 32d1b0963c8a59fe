/*
 * Checks when PeriodicJobScheduler raises OnUpdate, with a clock and a heartbeat that the tests
 * move by hand. Time alone starts nothing: RunsAfter moves the clock, pumps the heartbeat and
 * returns the total number of runs so far, not just the new ones. The default settings give an
 * interval of 60 seconds.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

[Collection(nameof(KitClock))]
public sealed class PeriodicJobSchedulerTests : IDisposable
{
    readonly CapturedLog log = new();
    readonly KitClock clock = new();
    readonly ManualHeartBeat heartBeat = new();
    readonly PeriodicJobScheduler scheduler;
    int runs;

    public PeriodicJobSchedulerTests()
    {
        scheduler = new(heartBeat, new PeriodicJobSchedulerSettings.Builder().Build()!);
        scheduler.OnUpdate += (_, _) => runs++;
    }

    public void Dispose()
    {
        clock.Dispose();
        log.Dispose();
    }

    int RunsAfter(double seconds)
    {
        clock.Pass(seconds);
        heartBeat.Pump();
        return runs;
    }

    [Fact]
    public void The_job_runs_at_the_first_heartbeat_after_each_interval()
    {
        Assert.True(scheduler.Start());
        Assert.False(scheduler.Start());
        // Without a delay, the first heartbeat after Start already runs the job.
        Assert.Equal(1, RunsAfter(0));
        Assert.Equal(1, RunsAfter(59));
        Assert.Equal(2, RunsAfter(2));
        // The second run came at 61 seconds, one second late. The next interval counts from that
        // run, so at 120 seconds only 59 have passed and the job must wait.
        Assert.Equal(2, RunsAfter(59));
        Assert.True(scheduler.Stop());
        Assert.False(scheduler.Stop());
        Assert.Equal(2, RunsAfter(60));

        // The argument delays the first run and replaces the immediate one.
        scheduler.Start(TimeSpan.FromSeconds(100));
        Assert.Equal(2, RunsAfter(99));
        Assert.Equal(3, RunsAfter(1));
    }

    [Fact]
    public void Setting_the_clock_back_does_not_stop_the_job()
    {
        scheduler.Start(TimeSpan.FromDays(1));
        Assert.Equal(0, RunsAfter(0));
        clock.Now -= TimeSpan.FromHours(1);
        // The clock now stands before the time of the start, so the job runs at once instead of
        // waiting out the day and the extra hour. After that the normal 60 seconds apply.
        Assert.Equal(1, RunsAfter(0));
        Assert.Equal(1, RunsAfter(59));
        Assert.Equal(2, RunsAfter(1));
    }

    [Fact]
    public void An_exception_in_a_listener_is_logged_and_a_heartbeat_during_a_run_is_ignored()
    {
        // Pumps from inside a run. If the scheduler reacted to this heartbeat, it would call the
        // listener again, without end.
        scheduler.OnUpdate += (_, _) => heartBeat.Pump();
        scheduler.OnUpdate += (_, _) => throw new IOException("broken");
        var beats = 0;
        scheduler.Start();
        heartBeat.HeartBeat += () => beats++;
        Assert.Equal(1, RunsAfter(0));
        // The outer and the nested heartbeat both reach this later subscriber, so the exception
        // did not stop them.
        Assert.Equal(2, beats);
        Assert.Null(Assert.Single(log.Lines).Exception);
    }

    [Fact]
    public void Invalid_intervals_are_ignored_and_a_disposed_scheduler_no_longer_runs()
    {
        // Refused, so the old interval stays. The builder answers the same mistake by returning
        // null.
        scheduler.Interval = TimeSpan.Zero;
        Assert.Equal(TimeSpan.FromSeconds(60), scheduler.Interval);
        Assert.Null(new PeriodicJobSchedulerSettings.Builder { Interval = TimeSpan.Zero }.Build());
        scheduler.Start();
        scheduler.Dispose();
        Assert.Equal(0, RunsAfter(100));
        // Once disposed, the scheduler still answers these reads, with fixed values instead of an
        // exception.
        Assert.Equal((PeriodicJobSchedulerState.Stopped, TimeSpan.Zero), (scheduler.State, scheduler.Interval));
    }
}
