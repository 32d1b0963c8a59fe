/*
 * Holds the name and version of the logging package as constants.
 */
namespace Quarro.Core.QLogger;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.QLogger";
    public const string PackageVersion = "2.0.4";
}
