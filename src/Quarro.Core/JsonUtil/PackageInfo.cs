/*
 * Gives the package name and version as constants, which callers compile in.
 */
namespace Quarro.Core.JsonUtil;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.JsonUtil";
    public const string PackageVersion = "1.1.1";
}
