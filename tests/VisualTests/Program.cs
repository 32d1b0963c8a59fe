using Xunit.MicrosoftTestingPlatform;

namespace VisualTests;

/// <summary>
/// Started by the test runner, it drives all scenes without a window. Started by a person, it shows them in one,
/// beginning with the scene that is named, if any.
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
