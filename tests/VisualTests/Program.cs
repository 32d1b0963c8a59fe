using Xunit.MicrosoftTestingPlatform;

namespace VisualTests;

/// <summary>
/// Started by the test runner, it drives all scenes without a window; started by a person, it shows them.
/// </summary>
static class Program
{
    static async Task<int> Main(string[] args)
    {
        if (args.Contains("--server") || args.Contains("--internal-msbuild-node"))
            return await TestPlatformTestFramework.RunAsync(args, SelfRegisteredExtensions.AddSelfRegisteredExtensions);
        return await Xunit.Runner.InProc.SystemConsole.ConsoleRunner.Run(args);
    }
}
