/*
 * Holds the package's name and version as compile-time constants, which dependent assemblies copy
 * when they are compiled.
 */
namespace Quarro.Metrics.Notifications;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Metrics.Notifications";
    public const string PackageVersion = "1.0.0";
}
