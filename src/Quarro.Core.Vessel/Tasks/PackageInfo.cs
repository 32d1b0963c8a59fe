namespace Quarro.Core.Tasks.Vessel;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.Tasks.Vessel";
    public const string PackageVersion = "3.0.2";
}
