/*
 * Checks that a dispatcher runs work on the main thread, either at once or in the next frame,
 * together with its timers, heartbeat and delays. Callbacks append words to one list, so a single
 * string comparison proves both what ran and in which order. Work from other threads goes through
 * a worker that is joined before the test goes on, so it is queued by the time a frame is run.
 */
using Quarro.Core.Tasks;
using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Core.Tests.VesselUtil;

public sealed class VesselThreadDispatcherTests : SceneTest
{
    readonly CapturedLog log = new();
    readonly VesselThreadDispatcher dispatcher;
    readonly List<string> ran = [];

    public VesselThreadDispatcherTests() => dispatcher = new();

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    string Ran => string.Join(' ', ran);

    void Run(string name) => dispatcher.Invoke(() => ran.Add(name));

    [Fact]
    public void Actions_from_the_main_thread_run_immediately_and_those_from_other_threads_in_the_next_frame()
    {
        dispatcher.GenerateHeartBeat()!.HeartBeat += () => ran.Add("beat");
        Assert.Same(dispatcher.GenerateHeartBeat(), dispatcher.GenerateHeartBeat());
        Worker.Run(() =>
        {
            // The broken action costs one log line and does not stop the one queued after it. An
            // Invoke inside a queued action is already on the main thread, so "nested" comes
            // before "2", and the heartbeat follows the queue.
            Run("1");
            dispatcher.Invoke(() => throw new IOException("broken"));
            dispatcher.Invoke(() =>
            {
                Run("nested");
                ran.Add("2");
            });
        });
        Run("main");
        Assert.Equal("main", Ran);
        Frames(1);
        Assert.Equal("main 1 nested 2 beat", Ran);
        Assert.Equal("Exception thrown during execution", Assert.Single(log.Lines).Message);
    }

    [Fact]
    public void Timers_run_on_the_main_thread_whichever_thread_starts_them()
    {
        VesselTimer timer = null!;
        Worker.Run(() => timer = (VesselTimer)dispatcher.StartTimer(TimeSpan.FromSeconds(1), () => ran.Add("ran"))!);
        Frames(1);   // starts it
        Scene.Pause(true);   // timers also run while the game is minimised
        Frames(1, seconds: 0.9);
        Assert.Equal("", Ran);
        // The restart discards the 0.9 seconds already counted: 1.4 is still short of 1.5, and 0.2
        // more passes it. The 5 seconds after that show that the timer fires only once.
        Worker.Run(() => timer.RestartWithTime(1.5f));
        Frames(1);
        Frames(1, seconds: 1.4);
        Assert.Equal("", Ran);
        Frames(1, seconds: 0.2);
        Frames(1, seconds: 5);
        Assert.Equal("ran", Ran);

        timer.RestartWithTime(TimeSpan.FromSeconds(1));
        timer.Cancel();
        Frames(2, seconds: 5);
        Assert.Equal("ran", Ran);
    }

    [Fact]
    public void A_VesselHeartBeat_is_raised_in_every_frame_until_it_is_disposed()
    {
        var heartBeat = new VesselHeartBeat(dispatcher.Script);
        heartBeat.HeartBeat += () => ran.Add("beat");
        Frames(2);
        Worker.Run(heartBeat.Dispose);
        Frames(3);
        Assert.Equal("beat beat", Ran);
    }

    [Fact]
    public void A_pending_delay_completes_when_its_scene_is_disposed()
    {
        Task delay = null!;
        Worker.Run(() => delay = TaskUtil.Delay(TimeSpan.Zero, dispatcher));
        // Even a zero delay is pending here, because no frame has run since it was requested.
        Assert.False(delay.IsCompleted);
        Scene.Dispose();
        Assert.True(delay.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_disposed_dispatcher_leaves_nothing_in_the_scene()
    {
        var timer = dispatcher.StartTimer(TimeSpan.Zero, () => ran.Add("never"))!;
        dispatcher.Dispose();
        Assert.Null(Scene.FindByName("Vessel Thread Dispatcher"));
        timer.RestartWithTime(TimeSpan.Zero);
        Frames(3);
        Assert.Empty(log.Lines);
        Run("refused");
        Assert.Null(dispatcher.GenerateHeartBeat());
        Assert.Equal("", Ran);
        Assert.Equal(2, log.Lines.Count);
    }
}
