/*
 * Names the Varo package and its version in compile-time constants.
 */
namespace Quarro.Qdk.Services.Varo;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Varo";
    public const string PackageVersion = "1.2.3";
}
