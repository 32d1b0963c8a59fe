/*
 * Holds the name and version of the tasks package as constants.
 */
namespace Quarro.Core.Tasks;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.Tasks";
    public const string PackageVersion = "2.0.11";
}
