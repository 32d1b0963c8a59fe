/*
 * Names the package and its version as constants that are compiled into callers.
 */
namespace Quarro.Core.CustomCoroutines;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.CustomCoroutines";
    public const string PackageVersion = "1.1.19";
}
