/*
 * Supplies the package's name and version as constants, which other assemblies copy in when they
 * are compiled.
 */
namespace Quarro.Qdk.Services.Identity;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Identity";
    public const string PackageVersion = "4.2.0";
}
