/*
 * Gives the name and version of this package as compile-time constants.
 */
namespace Quarro.Core.ErrorHandling;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.ErrorHandling";
    public const string PackageVersion = "0.5.15";
}
