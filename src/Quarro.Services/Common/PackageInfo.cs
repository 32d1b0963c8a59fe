/*
 * Holds the package's name and version as constants, usable in attributes.
 */
namespace Quarro.Qdk.Services.Common;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Common";
    public const string PackageVersion = "1.0.0";
}
