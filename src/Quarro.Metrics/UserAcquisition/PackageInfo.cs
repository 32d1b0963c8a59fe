/*
 * Names the package and takes its version from UATracker.Version.
 */
namespace Quarro.Metrics.UserAcquisition;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Metrics.UserAcquisition";
    public const string PackageVersion = UATracker.Version;
}
