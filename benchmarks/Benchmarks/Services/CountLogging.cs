using System.Buffers;
using System.Text.Json;
using BenchmarkDotNet.Attributes;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Benchmarks.Services;

/// <summary>
/// The time for which a thousand counts hold up their caller. They are written to the disk in the background, and each iteration begins when those of
/// the last one are written. The baseline only formats the same JSON with .NET's writer; logging may take at most ten times as long.
/// </summary>
[SimpleJob(warmupCount: 100, iterationCount: 100), MemoryDiagnoser]
public class CountLogging
{
    const int Counts = 1000;

    readonly string folder = Directory.CreateTempSubdirectory("track").FullName;
    readonly Taxonomy taxonomy = new("level", "word", "bonus", "12", "candle");
    readonly ArrayBufferWriter<byte> buffer = new();
    TrackPackage package = null!;

    [IterationSetup(Target = nameof(Package))]
    public void Begin()
    {
        Config.Current = new([new(true, LogLevel.Error, ".*", ["console"], null, safeMode: false)]);
        VesselServices.Register();
        var dispatcher = new ImmediateThreadDispatcher();
        var net = new NetPackage(new WebClientNoOp(), dispatcher, new NetSettings.Builder().Build(), null);
        var common = new ServicesCommonPackage(net, new ServicesSettings.Builder { QuarroAppId = "7", ThreadDispatcher = dispatcher }.Build());
        var session = new ServiceSession(null, new Qid(20_000_000_001), Snid.QisGameAccount, new("20000000001"), null);
        session.SetPlayerId(new(20_000_000_001));
        common.Client.SetSession(session);
        package = new(common, new ManualHeartBeat(), net, dispatcher, new InMemoryPreferences(), new TrackSettings.Builder { StoragePath = folder }.Build()!);
        package.Service.InitializeAppLoadId("Benchmark");
    }

    /// <summary>Waits until all counts are written, and deletes their files.</summary>
    [IterationCleanup(Target = nameof(Package))]
    public void End()
    {
        package.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Benchmark(Baseline = true)]
    public int Utf8JsonWriter()
    {
        buffer.ResetWrittenCount();
        using var writer = new Utf8JsonWriter(buffer);
        for (var i = 0; i < Counts; i++)
        {
            writer.WriteStartObject();
            writer.WriteString("counter", "word_found");
            writer.WriteNumber("clientDeviceTs", TimeUtil.CurrentTimestamp());
            writer.WriteNumber("value", i);
            writer.WriteString("kingdom", taxonomy.Kingdom);
            writer.WriteString("phylum", taxonomy.Phylum);
            writer.WriteString("class", taxonomy.Class);
            writer.WriteString("family", taxonomy.Family);
            writer.WriteString("genus", taxonomy.Genus);
            writer.WriteString("appLoadId", "-6743259877195946861");
            writer.WriteString("playerId", "20000000001");
            writer.WriteEndObject();
            writer.Reset();
        }
        return buffer.WrittenCount;
    }

    [Benchmark]
    public void Package()
    {
        for (var i = 0; i < Counts; i++) package.Service.LogCount("word_found", i, taxonomy);
    }
}
