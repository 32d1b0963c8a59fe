/*
 * Holds the package's name and version as constants, which the compiler copies into code that uses
 * them.
 */
namespace Quarro.Authentication;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Authentication";
    public const string PackageVersion = "1.0.0";
}
