/*
 * Gives the messaging package's name and version as compile-time constants.
 */
namespace Quarro.Qdk.Services.Messaging;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Messaging";
    public const string PackageVersion = "1.1.0";
}
