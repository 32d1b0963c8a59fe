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
    readonly TextWriter? output = EngineLog.Output;
    readonly List<string> seen = [];

    public StartTests()
    {
        EngineLog.Output = null;
        EngineLog.Written += See;
        Config.ClearAppenders();
        Config.Current = null;
        TaskUtil.Cleanup();
    }

    public override void Dispose()
    {
        TaskUtil.Cleanup();
        Config.ClearAppenders();
        CapturedLog.Route();
        ErrorSink.SetTarget(Console.Error.WriteLine);
        EngineLog.Written -= See;
        EngineLog.Output = output;
        base.Dispose();
    }

    void See(LogEntry entry) => seen.Add(entry.Text[(entry.Text.LastIndexOf(' ') + 1)..]);

    IEnumerator Routine()
    {
        yield return null;
        seen.Add("routine");
    }

    [Fact]
    public void What_workers_log_and_hand_over_meets_tasks_and_routines_in_one_frame_of_the_main_thread()
    {
        using var dispatcher = VesselCore.Start();
        var mainThread = Thread.CurrentThread;
        dispatcher.GenerateHeartBeat()!.HeartBeat += () => seen.Add("beat");
        TaskUtil.RunVesselCoroutine(Routine())!.Callback(_ => { seen.Add("task"); });

        Worker.Run(() =>
        {
            Log<StartTests>.Info("logged");
            TaskUtil.Delay(TimeSpan.Zero).Callback(_ => { seen.Add(Thread.CurrentThread == mainThread ? "delayed" : "lost"); });
            Log<StartTests>.Warn("warned");
        });
        Assert.Empty(seen);

        Frames(1);
        Assert.Equal(["logged", "warned", "delayed", "beat", "routine", "task"], seen);
    }
}
