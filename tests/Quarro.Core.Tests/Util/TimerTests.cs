/*
 * Checks timers, heartbeats and duration rounding without real waiting. A KitClock made for each
 * test moves time on when Pass is called, which drives both the threaded timer and the
 * dispatcher's heartbeat; MockTimer and ManualHeartBeat are advanced by hand instead. Because the
 * clock is shared state, the class is in the same collection as TimeTests.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

[Collection(nameof(KitClock))]
public sealed class TimerTests : IDisposable
{
    readonly KitClock clock = new();

    public void Dispose() => clock.Dispose();

    [Fact]
    public void A_timer_runs_its_action_once_on_its_dispatcher_and_can_be_restarted()
    {
        // The dispatcher queues actions even from this thread, so they wait for ProcessQueue.
        var dispatcher = new ManualThreadDispatcher(invokeOnThisThread: false);
        var runs = 0;
        var timer = (ThreadedTimer)dispatcher.StartTimer(TimeSpan.FromSeconds(1), () => runs++)!;
        int After(double seconds)
        {
            clock.Pass(seconds);
            // Counting starts after the clock has moved, so an action that ran directly on the
            // timer and not through the queue would be missed and fail the test.
            var before = runs;
            dispatcher.ProcessQueue();
            return runs - before;
        }

        Assert.Equal(0, After(0.9));
        // Restarting drops the 0.9 seconds already spent: the action is due 2 seconds from here,
        // at 1.9 + 0.1.
        timer.RestartWithTime(TimeSpan.FromSeconds(2));
        Assert.Equal(0, After(1.9));
        Assert.Equal(1, After(0.1));
        Assert.Equal(0, After(60));
        // A timer that has already run can be started again, and a plain number means seconds.
        timer.RestartWithTime(1.5f);
        Assert.Equal(1, After(1.5));
        timer.RestartWithTime(1);
        timer.Cancel();
        Assert.Equal(0, After(60));
    }

    [Fact]
    public void A_mock_timer_runs_when_more_than_its_delay_was_simulated()
    {
        using var log = new CapturedLog();
        var runs = 0;
        var timer = new MockTimer(TimeSpan.FromSeconds(1), () => runs++);
        // Returns the total number of runs so far, unlike the helper of the test above, which
        // returns the new ones.
        int After(double seconds)
        {
            timer.FakeUpdateDelay(TimeSpan.FromSeconds(seconds));
            return runs;
        }

        Assert.Equal(0, After(0.6));
        // 0.6 + 0.4 reaches the delay exactly, which is not enough; the next 0.1 goes past it. The
        // same holds for 1.5 seconds and one more millisecond below.
        Assert.Equal(0, After(0.4));
        Assert.Equal(1, After(0.1));
        timer.RestartWithTime(1.5f);
        Assert.Equal(1, After(1.5));
        Assert.Equal(2, After(0.001));
        timer.Cancel();
        Assert.Equal(2, After(5));
        timer.Dispose();
        timer.Cancel();
        Assert.Equal(2, After(5));
        // Using a stopped or disposed timer does not throw but is logged, and the last word of
        // each message tells the state.
        Assert.Equal(["timerStopped", "disposed", "disposed"], log.Messages.Select(message => message.Split(' ')[^1]));
    }

    [Fact]
    public void The_heartbeat_of_a_dispatcher_is_raised_until_it_is_disposed()
    {
        using var dispatcher = new ImmediateThreadDispatcher();
        var heartBeat = dispatcher.GenerateHeartBeat()!;
        Assert.NotSame(heartBeat, dispatcher.GenerateHeartBeat());
        var beats = 0;
        heartBeat.HeartBeat += () => beats++;
        // Three beats in 0.3 seconds mean one every 0.1 seconds.
        clock.Pass(0.3);
        Assert.Equal(3, beats);
        heartBeat.Dispose();
        clock.Pass(1);
        Assert.Equal(3, beats);
    }

    [Fact]
    public void After_a_handler_throws_the_following_ones_are_skipped_until_the_next_heartbeat()
    {
        using var log = new CapturedLog();
        var called = new List<string>();
        var heartBeat = new ManualHeartBeat();
        // Pumping without a handler has to be harmless.
        heartBeat.Pump();
        heartBeat.HeartBeat += () => called.Add("first");
        heartBeat.HeartBeat += () => throw new IOException("broken");
        heartBeat.HeartBeat += () => called.Add("never");
        heartBeat.Dispose();   // does nothing, since several classes share the heartbeat
        heartBeat.Pump();
        heartBeat.Pump();
        Assert.Equal(["first", "first"], called);
        // The exception is caught and logged once per pump, so Pump does not throw and the
        // handlers stay subscribed.
        Assert.All(log.Lines, line => Assert.IsType<IOException>(line.Exception));
        Assert.Equal(2, log.Lines.Count);
    }

    /// <summary>
    /// Halves are rounded away from zero: 0.5 ms becomes 1, where rounding to even would give 0,
    /// and -1.5 ms becomes -2.
    /// </summary>
    [Theory]
    [InlineData(0.0005, 1)]
    [InlineData(-0.0015, -2)]
    [InlineData(1.0004, 1000)]
    public void Durations_are_whole_milliseconds(double seconds, int milliseconds) =>
        Assert.Equal(TimeSpan.FromMilliseconds(milliseconds), Duration.FromSeconds(seconds));
}
