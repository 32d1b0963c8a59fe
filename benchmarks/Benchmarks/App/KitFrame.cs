using BenchmarkDotNet.Attributes;
using Benchmarks.Engine;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;
using Quarro.SocialEngine.Core;
using Vessel;

namespace Benchmarks.App;

/// <summary>
/// The time that the whole kit takes in a frame in which it has nothing to send. The baseline is a frame of <see cref="BoardFrame"/>: the kit may take
/// at most a hundredth of that, and may not allocate.
/// </summary>
[MemoryDiagnoser]
public class KitFrame
{
    readonly BoardFrame board = new();
    readonly ManualDispatcher dispatcher = new();
    SocialEngine kit = null!;

    [GlobalSetup]
    public void SetUp()
    {
        board.SetUp();
        _ = new Scene();   // the kit has a scene of its own
        VesselCore.Start();
        Device.DataPath = Directory.CreateTempSubdirectory("kit-frame").FullName;
        Config.Current = new([new(true, LogLevel.Warn, ".*", ["console"], null, safeMode: false)]);
        kit = new(new SocialEngineSettings.Builder("7", "1.4.0")
        {
            CommonSettings = new CommonSettings.Builder { ConsoleLoggingMatchPattern = null, OverrideThreadDispatcher = dispatcher }.Build(),
            AdjustSettings = new AdjustSettings.Builder("app").Build(),
            Notifications = new NotificationsSettings.Builder("en_US", "tallowmere").Build(),
        }.Build());
        kit.OnAppStarted();
        Kit();
    }

    [GlobalCleanup]
    public void End()
    {
        kit.Dispose();
        Directory.Delete(Device.DataPath, recursive: true);
    }

    [Benchmark(Baseline = true)]
    public void Board() => board.ByScene();

    [Benchmark]
    public void Kit()
    {
        kit.Update(1 / 60f);
        dispatcher.Beat.Pump();
    }

    /// <summary>Gives the kit a heartbeat that the benchmark triggers.</summary>
    sealed class ManualDispatcher : ImmediateThreadDispatcher
    {
        public ManualHeartBeat Beat { get; } = new();

        public override IHeartBeat? GenerateHeartBeat() => Beat;
    }
}
