/*
 * Holds the kit's core package name and version as constants.
 */
namespace Quarro.SocialEngine.Core;

public static class PackageInfo
{
    public const string PackageName = "Quarro.SocialEngine.Core";
    public const string PackageVersion = "1.0.0";
}
