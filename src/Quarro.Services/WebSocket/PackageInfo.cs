/*
 * Holds this package's name and version as compile-time constants.
 */
namespace Quarro.Core.WebSocket;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.WebSocket";
    public const string PackageVersion = "1.0.0";
}
