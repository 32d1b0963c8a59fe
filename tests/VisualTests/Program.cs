using Xunit.MicrosoftTestingPlatform;

namespace VisualTests;

/// <summary>
/// Runs all scenes as tests if the test runner has started this program. Otherwise it opens the browser, with the scene
/// that the first argument names, if any.
/// </summary>
static class Program
{
    static int Main(string[] args)
    {
        if (args.Contains("--server") || args.Contains("--internal-msbuild-node"))
            return TestPlatformTestFramework.RunAsync(args, SelfRegisteredExtensions.AddSelfRegisteredExtensions).GetAwaiter().GetResult();
        Browser.Run(args.FirstOrDefault() ?? "");
        return 0;
    }
}
