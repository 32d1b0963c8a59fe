using Quarro.Services.Tests.Track;
using Xunit.MicrosoftTestingPlatform;
using Xunit.Runner.InProc.SystemConsole;

namespace Quarro.Services.Tests;

/// <summary>Runs the tests. One of them also starts this program as a game, which it kills.</summary>
static class Program
{
    static Task<int> Main(string[] args)
    {
        if (args is [nameof(KilledGame), var folder, var services, var name]) KilledGame.Run(folder, new(services), name);
        return args.Contains("--server") || args.Contains("--internal-msbuild-node")
            ? TestPlatformTestFramework.RunAsync(args, SelfRegisteredExtensions.AddSelfRegisteredExtensions)
            : ConsoleRunner.Run(args);
    }
}
