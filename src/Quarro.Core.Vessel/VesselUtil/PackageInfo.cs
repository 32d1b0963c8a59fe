/*
 * Holds compile-time constants; assemblies using them keep old values until rebuilt.
 */
namespace Quarro.Core.VesselUtil;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.VesselUtil";
    public const string PackageVersion = "2.1.0";
}
