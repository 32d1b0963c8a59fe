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
/// What the whole kit costs in a frame in which there is nothing to send, beside the scene of <see cref="BoardFrame"/>: at most a hundredth,
/// and it allocates nothing.
/// </summary>
[MemoryDiagnoser]
public class KitFrame
{
    readonly BoardFrame board = new();
    readonly Frames frames = new();
    SocialEngine kit = null!;

    [GlobalSetup]
    public void SetUp()
    {
        board.SetUp();
        _ = new Scene();   // for the kit alone
        VesselCore.Start();
        Device.DataPath = Directory.CreateTempSubdirectory("kit-frame").FullName;
        Config.Current = new([new(true, LogLevel.Warn, ".*", ["console"], null, safeMode: false)]);
        kit = new(new SocialEngineSettings.Builder("7", "1.4.0")
        {
            CommonSettings = new CommonSettings.Builder { ConsoleLoggingMatchPattern = null, OverrideThreadDispatcher = frames }.Build(),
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
        frames.Beat.Pump();
    }

    /// <summary>Beats when it is told to.</summary>
    sealed class Frames : ImmediateThreadDispatcher
    {
        public ManualHeartBeat Beat { get; } = new();

        public override IHeartBeat? GenerateHeartBeat() => Beat;
    }
}
