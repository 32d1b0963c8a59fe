namespace Quarro.Core.Platform;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.Platform";
    public const string PackageVersion = "1.0.0";
}
