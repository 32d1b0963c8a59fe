namespace Quarro.Core.QLogger.Vessel;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.QLogger.Vessel";
    public const string PackageVersion = "2.1.0";
}
