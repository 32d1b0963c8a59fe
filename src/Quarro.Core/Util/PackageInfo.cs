namespace Quarro.Core.Util;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.Util";
    public const string PackageVersion = "3.1.0";
}
