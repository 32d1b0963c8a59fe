/*
 * Gives the network package's name and version as compile-time constants.
 */
namespace Quarro.Core.Net;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.Net";
    public const string PackageVersion = "1.0.0";
}
