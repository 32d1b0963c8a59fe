/*
 * Checks what VesselCore sets up in a scene: a dispatcher for log lines and one for tasks, both
 * emptied on the main thread as frames pass. The tests write markers to the engine's log, where
 * Seen reads them back in order. Logging, tasks and the default dispatcher are static, so the
 * constructor clears them before each test and Dispose sets logging up again for the other tests.
 */
using System.Collections;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel;
using Vessel.Tests;

namespace Quarro.Core.Tests.VesselUtil;

public sealed class StartTests : SceneTest
{
    /// <summary>
    /// Captured before the constructor body sets the output to null, so that Dispose can put it
    /// back.
    /// </summary>
    readonly TextWriter? output = EngineLog.Output;
    readonly CapturedEngineLog engineLog = new();

    public StartTests()
    {
        EngineLog.Output = null;
        Config.ClearAppenders();
        Config.Current = null;
        TaskUtil.Cleanup();
    }

    public override void Dispose()
    {
        TaskUtil.Cleanup();
        Config.ClearAppenders();
        // Clearing the appenders also cuts off the captured log of other tests, so it is connected
        // again afterwards.
        CapturedLog.Route();
        ErrorSink.SetTarget(Console.Error.WriteLine);
        engineLog.Dispose();
        EngineLog.Output = output;
        base.Dispose();
    }

    /// <summary>The last word of each entry in the engine's log. The callbacks of the tests write there, too, which shows their order.</summary>
    IEnumerable<string> Seen => engineLog.Texts.Select(static text => text[(text.LastIndexOf(' ') + 1)..]);

    static IEnumerator Routine()
    {
        yield return null;
        EngineLog.Info("routine");
    }

    [Fact]
    public void Log_lines_and_delays_of_other_threads_run_on_the_main_thread_in_the_next_frame()
    {
        using var dispatcher = VesselCore.Start();
        var mainThread = Thread.CurrentThread;
        dispatcher.GenerateHeartBeat()!.HeartBeat += () => EngineLog.Info("beat");
        // The callback runs once the routine has ended, so "task" must follow "routine".
        TaskUtil.RunVesselCoroutine(Routine())!.Callback(_ => { EngineLog.Info("task"); });

        Worker.Run(() =>
        {
            Log<StartTests>.Info("logged");
            // Writes "lost" if the callback runs on the worker thread, which would break the
            // expected list.
            TaskUtil.Delay(TimeSpan.Zero).Callback(_ => { EngineLog.Info(Thread.CurrentThread == mainThread ? "delayed" : "lost"); });
            Log<StartTests>.Warn("warned");
        });
        Assert.Empty(Seen);

        Frames(1);
        // Log lines come before the delay although "warned" was written after the delay had been
        // requested, because they have a dispatcher of their own that runs first.
        Assert.Equal(["logged", "warned", "delayed", "beat", "routine", "task"], Seen);
    }

    [Fact]
    public void A_second_start_reuses_the_dispatcher_of_the_scene_and_a_new_scene_gets_a_new_one()
    {
        VesselThreadDispatcher dispatcher;
        using (var first = new Scene())
        {
            dispatcher = VesselCore.Start();
            Assert.Equal("Vessel QLogger Dispatcher, Vessel Thread Dispatcher", Helpers(first));
            // Cleanup does not give up the scene's dispatcher: the next read of DefaultDispatcher
            // finds the same one, and starting again adds no second pair of helpers.
            TaskUtil.Cleanup();
            Assert.Same(dispatcher, TaskUtil.DefaultDispatcher);
            Assert.Same(dispatcher, VesselCore.Start());
            Assert.Equal("Vessel QLogger Dispatcher, Vessel Thread Dispatcher", Helpers(first));
        }
        // The dispatcher ends with its scene, which is why the next scene has to get a new one.
        Assert.True(dispatcher.IsDisposed);

        using var next = new Scene();
        Assert.Same(VesselCore.Start(), TaskUtil.DefaultDispatcher);
        Assert.Equal("Vessel QLogger Dispatcher, Vessel Thread Dispatcher", Helpers(next));

        // Names are sorted, so the order in which the helpers were created does not matter.
        static string Helpers(Scene scene) => string.Join(", ", scene.Roots.Select(static root => root.Name).Order());
    }

    [Fact]
    public void Only_the_main_thread_creates_the_shared_dispatcher()
    {
        VesselCore.Register();
        // The using block disposes the dispatcher right after it became the default, and a
        // disposed default is replaced on the next read.
        using (var leftOver = new ManualThreadDispatcher(invokeOnThisThread: true)) TaskUtil.DefaultDispatcher = leftOver;   // other tests may have left one that is not disposed
        Worker.Run(static () =>
        {
            // Without a shared dispatcher the worker gets an immediate one, on which a zero delay
            // is already complete when Delay returns.
            Assert.True(TaskUtil.Delay(TimeSpan.Zero).IsCompleted);
            Assert.IsType<ImmediateThreadDispatcher>(TaskUtil.DefaultDispatcher);
        });
        Assert.Null(Scene.FindByName("Vessel Thread Dispatcher"));

        // This read on the main thread creates the scene's dispatcher; from then on worker threads
        // and Start get the same one.
        var made = Assert.IsType<VesselThreadDispatcher>(TaskUtil.DefaultDispatcher);
        Worker.Run(() => Assert.Same(made, TaskUtil.DefaultDispatcher));
        Assert.Same(made, VesselCore.Start());
    }
}
