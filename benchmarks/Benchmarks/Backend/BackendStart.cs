using System.Net;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Logging;
using Tallowmere.Backend;

namespace Benchmarks.Backend;

/// <summary>
/// The time that the game's own back end needs to start. The baseline is the smallest web application of the framework.
/// Each run is a new process, because the game starts its back end only once.
/// </summary>
[SimpleJob(RunStrategy.ColdStart, launchCount: 10, warmupCount: 0, iterationCount: 1)]
public class BackendStart
{
    readonly string folder = Directory.CreateTempSubdirectory("backend").FullName;

    [Benchmark(Baseline = true)]
    public async Task SmallestWebApplication()
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.WebHost.ConfigureKestrel(options => options.Listen(IPAddress.Loopback, 0));
        var application = builder.Build();
        application.Run(context => context.Response.WriteAsync("true"));
        await application.StartAsync();
    }

    [Benchmark]
    public async Task Backend() => await BackendServer.Start(new BackendOptions { Folder = folder });

    [GlobalCleanup]
    public void Clean() => Directory.Delete(folder, recursive: true);
}
