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
/// What a start of the game pays for a back end of its own, beside the smallest web application that the framework offers.
/// Each run is a fresh process: a player starts the game once.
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
