/*
 * Names this package and its version in public constants, which LogNameToPackageInfoCache can read
 * by field name.
 */
namespace Quarro.Qdk.Services.Log;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Log";
    public const string PackageVersion = "2.0.7";
}
