/*
 * Gives the package's name and version as constants, which the compiler copies into calling
 * assemblies.
 */
namespace Quarro.Metrics.QTrack;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Metrics.QTrack";
    public const string PackageVersion = "2.0.4";
}
