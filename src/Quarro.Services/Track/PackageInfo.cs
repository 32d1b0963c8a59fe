/*
 * Holds the package's name and version as constants known at compile time.
 */
namespace Quarro.Qdk.Services.Track;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Track";
    public const string PackageVersion = "2.3.0";
}
