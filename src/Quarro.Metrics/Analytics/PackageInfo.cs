/*
 * Ties the package version to the client version, so both change together.
 */
namespace Quarro.Metrics.Analytics;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Metrics.Analytics";
    public const string PackageVersion = AnalyticsService.ClientVersion;
}
